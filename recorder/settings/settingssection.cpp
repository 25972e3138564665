/*
 * Reads and writes a list of typed variables as one section of an ini file. In both directions,
 * the type of an entry's variable picks the lambda that converts it.
 */
#include "recorder/settings/settingssection.h"

#include <cstdlib>

#include "common/files/inifile.h"
#include "common/files/settings.h"
#include "common/text/textvalues.h"

namespace {

// Joins lambdas into one object for std::visit. Without the using declaration, a call would be
// ambiguous between the bases.
template<class... Forms>
struct OneOf : Forms...
{
    using Forms::operator()...;
};
template<class... Forms>
OneOf(Forms...) -> OneOf<Forms...>;

} // namespace

void SettingsSection::Read(const CString& path) const
{
    const CString text = ReadProfileText(path);
    for (const Entry& entry : entries) {
        const CString value = GetIniValue(text, name, entry.key);
        const int number = std::atoi(value.c_str());
        // The exact parameter types win over the generic lambda, which is left with the pointers
        // to bool, int, COLORREF and LONG.
        std::visit(OneOf{[&](CString* target) { *target = value; },
                         [&](LOGFONTW* font) { ParseLogFont(value, *font); },
                         [&](Option option) {
                             // With keys for the values 1 and 2, of which only the second reads as
                             // nonzero, the variable becomes 2. A zero never resets it.
                             if (number) *option.chosen = option.value;
                         },
                         [&](auto* target) { *target = number; }},
                   entry.value);
    }
}

bool SettingsSection::Write(const CString& path) const
{
    const OneOf asText{[](CString* text) { return *text; },
                       [](LOGFONTW* font) { return FormatLogFont(*font); },
                       [](Option option) { return Format("%d", *option.chosen == option.value); },
                       [](auto* number) { return Format("%d", int(*number)); }};
    std::vector<ProfileValue> values;
    for (const Entry& entry : entries) values.push_back({entry.key, std::visit(asText, entry.value)});
    return WriteProfileStrings(path, name, values);
}
