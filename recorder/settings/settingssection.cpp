#include "recorder/settings/settingssection.h"

#include "common/files/settings.h"
#include "common/text/textvalues.h"

namespace {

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
    for (const Entry& entry : entries) {
        const CString& key = entry.key;
        std::visit(OneOf{[&](bool* flag) { *flag = ReadProfileBool(path, name, key); },
                         [&](CString* text) { *text = ReadProfileString(path, name, key); },
                         [&](LOGFONTW* font) { ParseLogFont(ReadProfileString(path, name, key), *font); },
                         [&](Option option) {
                             if (ReadProfileBool(path, name, key)) *option.chosen = option.value;
                         },
                         [&](auto* number) { *number = ReadProfileInt(path, name, key); }},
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
