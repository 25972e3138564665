// Copies the content of long projects quickly. Most of the time of a copy is spent on new memory, so this
// uses that of former copies. Any thread may call these functions.
#pragma once

#include "editor/project/content/projectcontent.h"

ProjectContent CopyContent(const ProjectContent& content);
// Keeps the memory of a content that is no longer needed for the next copy.
void RecycleContent(ProjectContent used);
