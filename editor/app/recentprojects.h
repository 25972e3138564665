// The projects that were saved or opened last, the newest first.
#pragma once

#include "framework/text.h"

constexpr int MostRecentProjects = 10;

CStringArray ReadRecentProjects();
void RememberProject(const CString& path);
