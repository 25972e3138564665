#include "common/files/textfile.h"

#include <windows.h>
#include <algorithm>
#include <optional>

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/text/strings.h"
#include "common/text/table.h"
#include "common/text/textcase.h"
#include "framework/file.h"
#include "framework/wide.h"

static CString UpToNul(CString text)
{
    text.resize(std::min(text.find('\0'), text.size()));
    return text;
}

// Returns the code page of other programs' texts. The code page of this process is UTF-8.
static UINT CodePageOfLocale(LCID locale)
{
    DWORD codePage = CP_ACP;
    GetLocaleInfoW(locale, LOCALE_IDEFAULTANSICODEPAGE | LOCALE_RETURN_NUMBER,
                   reinterpret_cast<wchar_t*>(&codePage), sizeof codePage / sizeof(wchar_t));
    return codePage;
}

static bool IsHigh(char byte)
{
    return uint8_t(byte) >= 0x80;
}

unsigned CodePageOfText(std::string_view bytes, unsigned system, unsigned user)
{
    constexpr unsigned Western = 1252;
    size_t high = 0, pairs = 0;
    for (size_t i = 0; i < bytes.size(); ++i) {
        high += IsHigh(bytes[i]);
        pairs += i > 0 && IsHigh(bytes[i]) && IsHigh(bytes[i - 1]);
    }
    return system == Western && user != CP_ACP && 2 * pairs > high ? user : system;
}

static bool IsUtf16(std::string_view bytes)
{
    return bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF");
}

static bool IsUtf8(std::string_view bytes)
{
    return bytes.empty() ||
           MultiByteToWideChar(CP_UTF8, MB_ERR_INVALID_CHARS, bytes.data(), int(bytes.size()), nullptr, 0);
}

// Removes an incomplete last character from UTF-8 text. If everything before it is ASCII, the text more
// likely uses a code page and stays unchanged.
static std::string_view WithoutCutCharacter(std::string_view bytes)
{
    if (bytes.empty()) return bytes;
    const std::string_view before = WholeCharacters(bytes, bytes.size() - 1);
    return std::ranges::any_of(before, IsHigh) && IsUtf8(before) ? before : bytes;
}

CString TextOfBytes(std::string_view bytes)
{
    if (IsUtf16(bytes)) {
        const bool littleEndian = bytes[0] == '\xFF';
        std::wstring wide;
        for (size_t i = 2; i + 1 < bytes.size(); i += 2) {
            const auto first = uint8_t(bytes[i]), second = uint8_t(bytes[i + 1]);
            wide += wchar_t(littleEndian ? second << 8 | first : first << 8 | second);
        }
        return Narrow(wide);
    }
    if (bytes.starts_with("\xEF\xBB\xBF")) bytes.remove_prefix(3);
    if (IsUtf8(bytes)) return CString(bytes);
    if (const std::string_view whole = WithoutCutCharacter(bytes); whole != bytes) return CString(whole);
    const int length = int(bytes.size());
    const UINT codePage =
        CodePageOfText(bytes, CodePageOfLocale(LOCALE_SYSTEM_DEFAULT), CodePageOfLocale(LOCALE_USER_DEFAULT));
    std::wstring wide(size_t(MultiByteToWideChar(codePage, 0, bytes.data(), length, nullptr, 0)), L'\0');
    MultiByteToWideChar(codePage, 0, bytes.data(), length, wide.data(), int(wide.size()));
    return Narrow(wide);
}

CString ReadTextFile(std::string_view path)
{
    bool isUtf16;
    return ReadTextFileDetect(path, isUtf16);
}

CString ReadTextFileDetect(std::string_view path, bool& isUtf16)
{
    const CString bytes = ReadWholeFile(path).value_or("");
    isUtf16 = IsUtf16(bytes);
    // Text after a NUL must not affect how the text before it is decoded.
    return isUtf16 ? UpToNul(TextOfBytes(bytes)) : TextOfBytes(UpToNul(bytes));
}

CString ReadTextFileRange(std::string_view path, int64_t offset, int64_t length)
{
    offset = std::max<int64_t>(offset, 0);
    const int64_t rest = std::max<int64_t>(GetFileSizeByName(path) - offset, 0);
    CString text(size_t(length > 0 ? std::min(length, rest) : rest), '\0');
    text.resize(ReadFileAt(path, text.data(), text.size(), offset));
    return UpToNul(text);
}

CString ReadTextFileFrom(std::string_view path, int64_t offset)
{
    return ReadTextFileRange(path, offset, -1);
}

bool WriteTextToFile(std::string_view path, std::string_view text)
{
    return ReplaceWholeFile(path, text);
}

bool AppendTextToFile(std::string_view path, std::string_view text)
{
    return AppendBufferToFile(path, text.data(), text.size());
}

CStringArray ReadTextFileToArray(std::string_view path, std::string_view separator)
{
    return SplitString(ReadTextFile(path), separator);
}

int CountTextFileLines(std::string_view path)
{
    return int(ReadTextFileToArray(path, "\r\n").size());
}

CStringArray ReadTextSectionToArray(std::string_view path, std::string_view start, std::string_view end)
{
    const CString text = ReadTextFile(path);
    const size_t marker = text.find(start);
    if (marker == text.npos) return {};
    const size_t from = marker + start.size();
    const size_t to = end.empty() ? text.npos : text.find(end, from);
    return SplitString(std::string_view(text).substr(from, to == text.npos ? to : to - from), "\r\n");
}

std::vector<CStringArray> ReadCommentedListFile(std::string_view path, size_t fields)
{
    return ParseCommentedLines(ReadTextFileToArray(path, "\r\n"), fields);
}

int FindTextInFile(std::string_view path, std::string_view sought, bool caseSensitive)
{
    const CString text = ReadTextFile(path);
    return caseSensitive ? int(text.find(sought)) : FindIgnoringCase(text, sought);
}

// Returns nothing if the file exists but can't be read. It must not be replaced then.
static std::optional<CString> TextToChange(std::string_view path)
{
    const auto bytes = ReadWholeFile(path);
    if (!bytes && FileExists(path)) return {};
    return TextOfBytes(bytes.value_or(""));
}

bool InsertTextInFile(std::string_view path, std::string_view marker, std::string_view text, bool behind)
{
    auto whole = TextToChange(path);
    const size_t found = whole ? whole->find(marker) : CString::npos;
    if (found == CString::npos) return false;
    whole->insert(behind ? found + marker.size() : found, text);
    return WriteTextToFile(path, *whole);
}

bool ReplaceTextInFile(std::string_view path, std::string_view old, std::string_view text)
{
    auto whole = TextToChange(path);
    if (!whole) return false;
    for (size_t at = 0; !old.empty() && (at = whole->find(old, at)) != whole->npos; at += text.size())
        whole->replace(at, old.size(), text);
    return WriteTextToFile(path, *whole);
}
