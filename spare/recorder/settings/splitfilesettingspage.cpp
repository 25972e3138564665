#include "spare/recorder/settings/splitfilesettingspage.h"

#include "spare/recorder/settings/resource.h"

namespace {

enum Rule
{
    BySize,
    ByDuration
};

constexpr int LeastMegabytes = 5, MostMegabytes = 2000, MostMinutes = 10000;

} // namespace

SplitFileSettingsPage::SplitFileSettingsPage(RecorderSettings& settings, HWND parent)
    : SettingsPageBase(IDD_SPLIT_PAGE, settings, parent)
{
    Choice(IDC_SPLIT_BY_SIZE, rule);
    Field(IDC_SPLIT_MEGABYTES, &megabytes, LeastMegabytes, MostMegabytes);
    Field(IDC_SPLIT_MINUTES, &minutes, 1, MostMinutes);
}

SettingsSection SplitFileSettingsPage::Section()
{
    using Option = SettingsSection::Option;
    return {"SplitFile",
            {{"genjuwenjiandaxiao", Option{&rule, BySize}},
             {"wenjiandaxiao", &megabytes},
             {"genjuluxiangshichang", Option{&rule, ByDuration}},
             {"luxiangshichang", &minutes}}};
}

void SplitFileSettingsPage::LoadSettings()
{
    rule = settings.splitBySize ? BySize : ByDuration;
    Section().Read(settings.iniPath);
    if (megabytes < LeastMegabytes || megabytes > MostMegabytes) megabytes = LeastMegabytes;
    if (minutes <= 0 || minutes > MostMinutes) minutes = 60;
}

bool SplitFileSettingsPage::SaveSettings()
{
    settings.splitBySize = rule == BySize;
    settings.splitValue = settings.splitBySize ? megabytes : minutes;
    return Section().Write(settings.iniPath);
}
