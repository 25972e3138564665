#include "common/strings.h"

#include <algorithm>

CStringArray SplitString(std::string_view text, std::string_view delimiter, int maximum,
                         std::string_view emptyPiece)
{
    CStringArray pieces;
    if (text.empty() || delimiter.empty()) return pieces;
    if (maximum == 1) return {CString(text)};
    const auto add = [&](std::string_view piece) { pieces.emplace_back(piece.empty() ? emptyPiece : piece); };
    size_t start = 0;
    for (size_t end; (end = text.find(delimiter, start)) != text.npos; start = end + delimiter.size()) {
        add(text.substr(start, end - start));
        if (maximum > 0 && int(pieces.size()) == maximum - 1) return pieces;
    }
    add(text.substr(start));
    return pieces;
}

CString Trim(std::string_view text)
{
    const char* const blanks = " \t\r\n\v\f";
    const size_t first = text.find_first_not_of(blanks);
    return first == text.npos ? CString()
                              : CString(text.substr(first, text.find_last_not_of(blanks) - first + 1));
}

namespace {

template<class Array, class Value>
int IndexOf(const Array& array, const Value& value)
{
    const auto found = std::find(array.begin(), array.end(), value);
    return found == array.end() ? -1 : int(found - array.begin());
}

} // namespace

int FindStringInArray(std::span<const CString> array, std::string_view text)
{
    return IndexOf(array, text);
}

int FindIntInArray(std::span<const int> array, int value)
{
    return IndexOf(array, value);
}
