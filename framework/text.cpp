/*
 * Formats texts in two passes, and shortens UTF-8 texts at the border of a character.
 */
#include "framework/text.h"

#include <cstdarg>
#include <cstdio>

CString Format(const char* format, ...)
{
    va_list arguments, again;
    va_start(arguments, format);
    va_copy(again, arguments);
    // This pass only measures. It uses up its argument list, so the second pass needs the copy.
    CString text(std::vsnprintf(nullptr, 0, format, arguments), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    va_end(arguments);
    return text;
}

std::string_view WholeCharacters(std::string_view text, size_t bytes)
{
    if (text.size() <= bytes) return text;
    while (bytes > 0 && (text[bytes] & 0xC0) == 0x80) --bytes;
    // The first byte left out now starts a character. With a limit of 2, "aé" (61 C3 A9) is cut to
    // "a", because A9 continues a character.
    return text.substr(0, bytes);
}
