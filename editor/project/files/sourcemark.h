// Tells whether another file has taken the place of a clip's source, such as a film from the next camera
// card.
#pragma once

#include "editor/project/content/timelineitem.h"

// Reads a few kilobytes. Returns an empty mark if the file can't be read.
SourceMark ReadSourceMark(std::string_view path);
