// Reads and writes text files.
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

// Splits the text at the separators. An empty line, or a line break at the end, results in an empty element.
CStringArray ReadTextFileToArray(std::string_view path, std::string_view separator);
