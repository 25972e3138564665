#include "spare/common/strings.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

int FindFrom(std::string_view text, std::string_view sought, int start)
{
    return start < 0 || size_t(start) >= text.size() ? -1 : int(text.find(sought, start));
}

int CompareAt(std::string_view text, std::string_view pattern, int& position)
{
    const size_t start = size_t(std::clamp<ptrdiff_t>(position, 0, ptrdiff_t(text.size())));
    const auto [end, differs] =
        std::mismatch(text.begin() + start, text.end(), pattern.begin(), pattern.end());
    const bool found = differs == pattern.end();
    position = found ? -1 : int(end - text.begin());
    return found ? 0 : 1;
}

void ReplacePrefix(CString& text, std::string_view prefix, size_t length)
{
    text.replace(0, length, prefix);
}

CString HexEncode(std::string_view bytes)
{
    CString text;
    for (const unsigned char byte : bytes) text += Format("%02X", byte);
    return text;
}

std::optional<CString> HexDecode(std::string_view text)
{
    if (text.size() % 2) return {};
    CString bytes(text.size() / 2, '\0');
    for (size_t i = 0; i < bytes.size(); ++i) {
        const char* const end = text.data() + 2 * i + 2;
        uint8_t byte = 0;
        if (std::from_chars(end - 2, end, byte, 16).ptr != end) return {};
        bytes[i] = char(byte);
    }
    return bytes;
}
