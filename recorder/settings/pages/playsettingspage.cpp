#include "recorder/settings/pages/playsettingspage.h"

#include <algorithm>

#include "common/files/filedialogs.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "recorder/resource.h"
#include "recorder/settings/configblocks.h"
#include "recorder/settings/resource.h"
#include "recorder/settings/settingssection.h"

namespace {
constexpr int OptionTexts[] = {IDS_PLAY_LOOP,
                               IDS_PLAY_AUTO,
                               IDS_PLAY_EXIT_AT_END,
                               IDS_PLAY_CONTEXT_MENU,
                               IDS_PLAY_PROGRESS_WINDOW,
                               IDS_PLAY_CLICK_REMINDER,
                               IDS_PLAY_SHOW_TIME,
                               IDS_PLAY_ALLOW_CONTROLS,
                               IDS_PLAY_SHOW_CONTROLS};
}

PlaySettingsPage::PlaySettingsPage(RecorderSettings& settings, HWND parent, PlayerWindowSettings* recording)
    : SettingsPageBase(IDD_PLAY_PAGE, settings, parent), recording(recording)
{
    noCaption = false;
    title = "Playback settings";
    Choice(IDC_PLAYER_MAXIMIZED, player.mode);
    Field(IDC_PLAYER_NO_BORDER, &player.noBorder);
    Field(IDC_PLAYER_TITLE, &player.title, 0, sizeof(PlayerWindowBlock::title) - 1);
    Field(IDC_PLAYER_HAS_IMAGE, &hasImage);
    Field(IDC_PLAYER_IMAGE, &player.imageFile);
    for (size_t i = 0; i < options.size(); ++i) Field(IDC_PLAYER_OPTIONS + i, &options[i]);
    Control(IDC_PLAYER_BACKGROUND, background);
    Field(IDC_PLAYER_BACKGROUND, &player.backgroundColor);
    OnCommand(IDC_PLAYER_HAS_IMAGE, &PlaySettingsPage::EnableControls);
    OnCommand(IDC_PLAYER_CHOOSE_IMAGE, &PlaySettingsPage::ChooseImage);
    OnCommand(IDC_PLAYER_DEFAULT, &PlaySettingsPage::ShowDefaults);
    background.SetDefaultText(LoadText(IDS_COLOR_AUTO));
    background.SetCustomText(LoadText(IDS_COLOR_CUSTOM));
}

void PlaySettingsPage::LoadSettings()
{
    for (size_t i = 0; i < options.size(); ++i) SetItemText(IDC_PLAYER_OPTIONS + i, LoadText(OptionTexts[i]));
    player = recording ? *recording : ReadPlayerWindowSettings(settings.iniPath);
    ShowWindowSettings();
}

void PlaySettingsPage::ShowDefaults()
{
    player = {.mode = PlayerWindowSettings::Normal, .playControls = {0, 1, 0, 1, 0, 1, 1, 1, 1}};
    ShowWindowSettings();
}

void PlaySettingsPage::ShowWindowSettings()
{
    hasImage = !player.imageFile.empty();
    std::ranges::copy(player.playControls, options.begin());
    UpdateData(false);
    EnableControls();
}

bool PlaySettingsPage::SaveSettings()
{
    using Option = SettingsSection::Option;
    if (!hasImage) player.imageFile.clear();
    std::ranges::copy(options, player.playControls.begin());
    if (recording) {
        *recording = player;
        return true;
    }
    SettingsSection section{
        "QDEPlaySettings",
        {{"zuidahua", Option{&player.mode, PlayerWindowSettings::Maximized}},  // maximised
         {"putong", Option{&player.mode, PlayerWindowSettings::Normal}},       // normal
         {"quanping", Option{&player.mode, PlayerWindowSettings::FullScreen}}, // full screen
         {"quchuchuangkoubiankuang", &player.noBorder},                        // without the window's border
         {"chuangkoubiaoti", &player.title},                                   // title of the window
         {"beijingse", &player.backgroundColor},                               // background colour
         {"tupianwenjian", &player.imageFile}}};                               // picture file
    for (size_t i = 0; i < options.size(); ++i)
        section.entries.push_back({Format("bofangkongzhi%d", int(i) + 1), &options[i]});
    return section.Write(settings.iniPath) && WriteConfigBlock(settings.BlocksPath(), player);
}

void PlaySettingsPage::OnOK()
{
    if (!UpdateData(true)) return;
    if (SaveSettings()) return EndDialog(IDOK);
    AfxMessageBox(LoadText(IDS_SETTINGS_NOT_SAVED) + TakeWriteFault());
}

void PlaySettingsPage::EnableControls()
{
    EnableItems({IDC_PLAYER_IMAGE, IDC_PLAYER_CHOOSE_IMAGE}, IsChecked(IDC_PLAYER_HAS_IMAGE));
}

void PlaySettingsPage::ChooseImage()
{
    const CString path = ChooseOpenFile(*this, {{"BMP (*.bmp)", "*.bmp"}});
    if (!path.empty()) SetItemText(IDC_PLAYER_IMAGE, path);
}
