/*
 * Splits, trims and searches texts. SplitString and SplitStringToList share Split and differ only
 * in whether an empty rest after the last delimiter counts as a part. SplitAnyOfToList has a loop
 * of its own, because there each character of the delimiters separates.
 */
#include "common/text/strings.h"

#include <algorithm>

namespace {

// With a maximum of 3, "a,b,c,d" gives "a" and "b", because the loop returns as soon as it has 2
// parts. A negative maximum sets no limit either.
CStringArray Split(std::string_view text, std::string_view delimiter, int maximum,
                   std::string_view emptyPiece, bool emptyEnd)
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
    // For "a,", start is now 2, the size of the text, so only emptyEnd adds a part. Without any
    // delimiter, start is still 0 and the whole text is added.
    if (emptyEnd || start < text.size()) add(text.substr(start));
    return pieces;
}

} // namespace

CStringArray SplitString(std::string_view text, std::string_view delimiter, int maximum,
                         std::string_view emptyPiece)
{
    return Split(text, delimiter, maximum, emptyPiece, true);
}

CStringArray SplitStringToList(std::string_view text, std::string_view delimiter, int maximum,
                               std::string_view emptyPiece)
{
    return Split(text, delimiter, maximum, emptyPiece, false);
}

CStringArray SplitAnyOfToList(std::string_view text, std::string_view delimiters, bool skipEmpty,
                              std::string_view emptyPiece)
{
    CStringArray pieces;
    if (delimiters.empty()) return pieces;
    // In the last round, end is npos. substr then shortens the huge length to the rest of the
    // text, and the condition ends the loop before the new start is used.
    for (size_t start = 0, end = 0; end != text.npos; start = end + 1) {
        end = text.find_first_of(delimiters, start);
        const std::string_view piece = text.substr(start, end - start);
        if (!piece.empty())
            pieces.emplace_back(piece);
        else if (!skipEmpty)
            pieces.emplace_back(emptyPiece);
    }
    return pieces;
}

CString Trim(std::string_view text)
{
    const char* const blanks = " \t\r\n\v\f";
    const size_t first = text.find_first_not_of(blanks);
    // For " a b ", first is 1 and the last letter is at 3, so 3 characters remain, including the
    // blank between them.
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

CString LabelText(std::string_view text)
{
    CString doubled;
    for (const char letter : text) doubled.append(letter == '&' ? 2 : 1, letter);
    return doubled;
}
