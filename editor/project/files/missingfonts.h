// Tells which fonts of a project this computer doesn't have. Their texts are shown in others, and may then
// need more room than their boxes have.
#pragma once

#include "editor/project/content/projectcontent.h"

CStringArray MissingFonts(const ProjectContent& content);
