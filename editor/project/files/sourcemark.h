// Tells whether another file has taken the place of a clip's source, such as a film from the next camera
// card.
#pragma once

#include "editor/project/content/timelineitem.h"

// Reads a few kilobytes. Projects contain the marks, so the calculation must never change. Returns an empty
// mark if the file can't be read.
SourceMark ReadSourceMark(std::string_view path);
// The same for a file with a `known` mark, or an empty one. Returns that mark if the size is still the same
// and a cloud folder has only a placeholder, because Windows would download the file.
SourceMark ReadSourceMark(std::string_view path, const SourceMark& known);
