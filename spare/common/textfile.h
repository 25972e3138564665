// Searches and changes text files.
#pragma once

#include "framework/text.h"

[[nodiscard]] bool AppendTextToFile(std::string_view path, std::string_view text);

int CountTextFileLines(std::string_view path);
// Returns the lines from the start marker up to the end marker, or to the end of the file without one.
// Returns nothing if the start marker is missing.
CStringArray ReadTextSectionToArray(std::string_view path, std::string_view start, std::string_view end);

// Returns the rows of a table, as described for ParseCommentedLines.
std::vector<CStringArray> ReadCommentedListFile(std::string_view path, size_t fields);

// Returns the position of the first match in bytes, or -1.
int FindTextInFile(std::string_view path, std::string_view text, bool caseSensitive = true);
// Both rewrite the whole file; a missing file counts as an empty one. The text is inserted before or after
// the first occurrence of the marker. Returns false if there is no marker.
[[nodiscard]] bool InsertTextInFile(std::string_view path, std::string_view marker, std::string_view text,
                                    bool behind);
[[nodiscard]] bool ReplaceTextInFile(std::string_view path, std::string_view old, std::string_view text);
