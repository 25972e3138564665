// Reads and changes text files and their lines.
//
// Our own files are UTF-8. Files of other programs may be UTF-16 with a byte order mark, or use the code page
// of the system or the user; they are converted to UTF-8.
#pragma once

#include "framework/text.h"

// Reads up to the first NUL character. Returns an empty text for a missing file.
CString ReadTextFile(std::string_view path);
CString ReadTextFileDetect(std::string_view path, bool& isUtf16);
// Returns the unconverted bytes from the offset to the first NUL character, which allows following a growing
// text. A length of 0 or less reads to the end, and a negative offset starts at the beginning.
CString ReadTextFileRange(std::string_view path, int64_t offset, int64_t length);
CString ReadTextFileFrom(std::string_view path, int64_t offset);
CString TextOfBytes(std::string_view bytes);
// Returns the code page in which to read a text that isn't Unicode. It is that of the system. But if that is
// the Western one, and most characters above ASCII follow each other, the text is in the user's language.
unsigned CodePageOfText(std::string_view bytes, unsigned system, unsigned user);

// Replaces the whole content of the file. After a failure, the old file is still there.
[[nodiscard]] bool WriteTextToFile(std::string_view path, std::string_view text);
[[nodiscard]] bool AppendTextToFile(std::string_view path, std::string_view text);

// Splits the text at the separators. An empty line, or a line break at the end, results in an empty element.
CStringArray ReadTextFileToArray(std::string_view path, std::string_view separator);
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
