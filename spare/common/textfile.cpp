#include "spare/common/textfile.h"

#include <optional>

#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/text/strings.h"
#include "common/text/table.h"
#include "common/text/textcase.h"
#include "framework/file.h"
#include "spare/common/fileaccess.h"

bool AppendTextToFile(std::string_view path, std::string_view text)
{
    return AppendBufferToFile(path, text.data(), text.size());
}

int CountTextFileLines(std::string_view path)
{
    return int(ReadTextFileToArray(path, "\r\n").size());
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

std::vector<CStringArray> ReadCommentedListFile(std::string_view path, size_t fields)
{
    return ParseCommentedLines(ReadTextFileToArray(path, "\r\n"), fields);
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
