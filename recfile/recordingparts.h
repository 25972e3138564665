// The names that the recorder gives to its files, also if a recording has several.
#pragma once

#include "framework/text.h"

// Removes the extension: "C:\Films\Tour" for "C:\Films\Tour.mp4".
CString WithoutExtension(std::string_view path);
// Returns whether one of our recordings could have this name, which has no extension. Also accepts the names
// of further parts.
bool IsRecordingTitle(std::string_view title);
// A recording that is too large for one file continues in NAME_2, NAME_3 and so on. Returns the file and
// those that continue it, but no other takes that the user has numbered like this.
CStringArray PartsOf(const CString& file);
// Returns the name of a further part, whose number is at least 2.
CString NameOfPart(const CString& firstPart, int number);
// Returns the first part if the file has the name of a further one, and otherwise the file itself.
CString FirstPartOf(const CString& file);
