// Whole files as text, and their lines.
//
// Our own files are UTF-8. Those of others may be UTF-16 with its mark, or written in the code page of the
// system: their text comes as UTF-8, too.
#pragma once

#include "framework/text.h"

// Up to the first NUL. Empty for a missing file.
CString ReadTextFile(std::string_view path);
CString ReadTextFileDetect(std::string_view path, bool& isUtf16);
// The bytes from the offset on as they are, up to the first NUL: to follow a text that grows. A length of 0
// or less reaches to the end, a negative offset means the beginning.
CString ReadTextFileRange(std::string_view path, int64_t offset, int64_t length);
CString ReadTextFileFrom(std::string_view path, int64_t offset);
CString TextOfBytes(std::string_view bytes);

// The file holds that text and nothing else afterwards; a failure leaves the old file.
[[nodiscard]] bool WriteTextToFile(std::string_view path, std::string_view text);
[[nodiscard]] bool AppendTextToFile(std::string_view path, std::string_view text);

// The pieces between the separators. An empty line gives an empty piece, and so does a line break at the end.
CStringArray ReadTextFileToArray(std::string_view path, std::string_view separator);
int CountTextFileLines(std::string_view path);
// The lines from the start marker to the end marker behind it, or to the end of the file. Empty without the
// start.
CStringArray ReadTextSectionToArray(std::string_view path, std::string_view start, std::string_view end);

// A table with one row a line: fields between tabs, empty lines and those beginning with "//" left out. The
// result has that number of columns, all of the same length; a missing field is empty.
std::vector<CStringArray> ReadCommentedListFile(std::string_view path, size_t columns);
std::vector<CStringArray> ParseCommentedLines(const CStringArray& lines, size_t columns);

// The byte where the text first stands, or -1.
int FindTextInFile(std::string_view path, std::string_view text, bool caseSensitive = true);
// Both write the whole text anew; a missing file counts as an empty one. The text goes in front of the
// marker's first occurrence or behind it; false without the marker.
[[nodiscard]] bool InsertTextInFile(std::string_view path, std::string_view marker, std::string_view text,
                                    bool behind);
[[nodiscard]] bool ReplaceTextInFile(std::string_view path, std::string_view old, std::string_view text);
