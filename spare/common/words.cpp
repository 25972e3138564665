#include "spare/common/words.h"

#include <algorithm>

#include "common/text/strings.h"

namespace {

bool IsDigit(char c)
{
    return c >= '0' && c <= '9';
}

bool IsLetter(char c)
{
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

} // namespace

CString LeftChars(std::string_view text, int count)
{
    size_t end = 0;
    for (; end < text.size() && count > 0; --count) do
            ++end;
        while (end < text.size() && (text[end] & 0xC0) == 0x80);
    return CString(text.substr(0, end));
}

int FindFirstNonAscii(std::string_view text)
{
    const auto found = std::find_if(text.begin(), text.end(), [](char c) { return c & 0x80; });
    return found == text.end() ? -1 : int(found - text.begin());
}

bool IsAllDigits(std::string_view text)
{
    return std::all_of(text.begin(), text.end(), IsDigit);
}

CString FilterLettersOrDigits(CString text, KeptCharacters kept)
{
    std::erase_if(text, [&](char c) { return !(kept == KeepLetters ? IsLetter(c) : IsDigit(c)); });
    return text;
}

CStringArray SplitFiltered(std::string_view text, std::string_view delimiter, KeptCharacters kept)
{
    CStringArray pieces = SplitString(text, delimiter);
    for (CString& piece : pieces) piece = FilterLettersOrDigits(piece, kept);
    std::erase(pieces, "");
    return pieces;
}

CString GetWordInitials(std::string_view text)
{
    const CStringArray words = SplitStringToList(text, " ");
    if (words.size() < 2) return CString(text);
    CString initials;
    for (const CString& word : words) initials += LeftChars(Trim(word), 1);
    std::erase(initials, '.');
    return initials;
}

CString CapitaliseWords(std::string_view text)
{
    CString result(text);
    for (size_t i = 0; i < result.size(); ++i)
        if (i == 0 || result[i - 1] == ' ')
            if (result[i] >= 'a' && result[i] <= 'z') result[i] += 'A' - 'a';
    return result;
}
