/*
 * Reads or changes one value in the text of a settings file. FindPlace does the search for both
 * and returns views into the text that it was given, which must outlive them. SetIniValue applies
 * the positions to a copy of that text. Stored encodes line breaks and protects outer spaces and
 * quotes, and GetIniValue reverses this, so the two must be changed together.
 */
#include "common/files/inifile.h"

#include <algorithm>
#include <optional>

namespace {

constexpr std::string_view blanks = " \t\r\n";
// A value is a single line. Its line breaks are stored as the character U+2028.
constexpr std::string_view lineBreak = "\xE2\x80\xA8";

std::string_view Trimmed(std::string_view text)
{
    const size_t first = text.find_first_not_of(blanks);
    return first == text.npos ? text.substr(0, 0)
                              : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

char Lower(char c)
{
    // Only ASCII letters are changed, so the bytes of other UTF-8 characters must match exactly.
    return c >= 'A' && c <= 'Z' ? char(c + 32) : c;
}

bool SameName(std::string_view a, std::string_view b)
{
    return std::ranges::equal(a, b, {}, Lower, Lower);
}

// Windows removes the quotes around a value, which can therefore start and end with spaces.
std::string_view Unquoted(std::string_view value)
{
    value = Trimmed(value);
    // A single quote character is no pair, so it stays. Only the outer pair is removed.
    const bool quoted =
        value.size() >= 2 && value.front() == value.back() && (value.front() == '"' || value.front() == '\'');
    return quoted ? value.substr(1, value.size() - 2) : value;
}

CString Stored(std::string_view value)
{
    CString stored;
    for (size_t i = 0; i < value.size(); ++i) {
        // The "\n" that follows adds the mark, so "\r\n" is stored as one line break and not two.
        if (value[i] == '\r' && i + 1 < value.size() && value[i + 1] == '\n') continue;
        if (value[i] == '\r' || value[i] == '\n')
            stored += lineBreak;
        else
            stored += value[i];
    }
    // Adds quotes only if reading would otherwise lose something: a value with a space at its
    // start, or one that has quotes of its own.
    return Unquoted(stored) == stored ? stored : '"' + stored + '"';
}

// The place of a value, or the place for inserting it.
struct Place
{
    std::optional<std::string_view> line; // without its line break
    std::string_view value;
    std::optional<size_t> endOfSection; // after the last line that is not empty
};

Place FindPlace(std::string_view text, std::string_view section, std::string_view key)
{
    Place place;
    bool inside = false;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find('\n', start), text.size());
        std::string_view line = text.substr(start, end - start);
        start = end + 1;
        // The view ends before the line break, so replacing the line keeps the break.
        if (line.ends_with('\r')) line.remove_suffix(1);

        const std::string_view content = Trimmed(line);
        if (content.starts_with('[')) {
            if (inside) return place; // only the first section with this name counts
            // For "[Main]", the bracket is at 5, so 4 characters are taken. Without a closing
            // bracket, the rest of the line is the name.
            inside = SameName(Trimmed(content.substr(1, content.find(']') - 1)), section);
        }
        if (!inside || content.empty()) continue;
        // The header counts, too, so a section without values gets its first one directly below
        // it. Empty lines at the end stay behind the new value.
        place.endOfSection = size_t(line.data() + line.size() - text.data());
        const size_t equals = content.find('=');
        if (content.starts_with('[') || content.starts_with(';') || equals == content.npos) continue;
        if (!SameName(Trimmed(content.substr(0, equals)), key)) continue;
        place.line = line;
        // Only the first "=" separates, so a value may contain more of them.
        place.value = content.substr(equals + 1);
        return place;
    }
    return place;
}

} // namespace

CString GetIniValue(std::string_view text, std::string_view section, std::string_view key)
{
    CString value(Unquoted(FindPlace(text, section, key).value));
    // Skips the two characters just inserted.
    for (size_t at = 0; (at = value.find(lineBreak, at)) != value.npos; at += 2)
        value.replace(at, lineBreak.size(), "\r\n");
    return value;
}

CString SetIniValue(std::string_view text, std::string_view section, std::string_view key,
                    std::string_view value)
{
    CString result(text);
    const CString line = CString(key) + "=" + Stored(value);
    const Place place = FindPlace(text, section, key);
    // The whole line is replaced, so the key takes on the caller's spelling.
    if (place.line)
        result.replace(size_t(place.line->data() - text.data()), place.line->size(), line);
    else if (place.endOfSection)
        result.insert(*place.endOfSection, "\r\n" + line);
    else {
        // The new section must start on a line of its own.
        if (!result.empty() && !result.ends_with('\n')) result += "\r\n";
        result += "[" + CString(section) + "]\r\n" + line + "\r\n";
    }
    return result;
}
