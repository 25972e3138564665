#include "common/files/textfile.h"

#include <windows.h>
#include <algorithm>

#include "common/files/fileaccess.h"
#include "common/text/strings.h"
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

CStringArray ReadTextFileToArray(std::string_view path, std::string_view separator)
{
    return SplitString(ReadTextFile(path), separator);
}
