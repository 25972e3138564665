// The list of the projects that were saved or opened last, starting with the latest one.
#pragma once

#include "framework/text.h"

constexpr int MostRecentProjects = 10;

CStringArray ReadRecentProjects();
void RememberProject(const CString& path);
// For a moment at which the folder of the projects may not respond.
void RememberProjectInBackground(const CString& path);
void ForgetProject(const CString& path);
