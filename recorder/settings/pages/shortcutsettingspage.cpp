#include "recorder/settings/pages/shortcutsettingspage.h"

#include <algorithm>

#include "framework/app.h"
#include "recorder/resource.h"
#include "recorder/settings/resource.h"

namespace {
// In the order of HotKeyAction. The check boxes are hidden on the page.
constexpr struct
{
    int list, ctrl, alt, shift;
} Controls[] = {{IDC_KEY_START, IDC_CTRL_START, IDC_CTRL_START + 1, IDC_CTRL_START + 2},
                {IDC_KEY_PAUSE, IDC_CTRL_PAUSE, IDC_CTRL_PAUSE + 1, IDC_CTRL_PAUSE + 2},
                {IDC_KEY_ONE_FRAME, IDC_CTRL_ONE_FRAME, IDC_CTRL_ONE_FRAME + 1, IDC_CTRL_ONE_FRAME + 2},
                {IDC_KEY_DRAWING, IDC_CTRL_DRAWING, IDC_CTRL_DRAWING + 1, IDC_CTRL_DRAWING + 2},
                {IDC_KEY_TOOLBOX, IDC_CTRL_TOOLBOX, IDC_CTRL_TOOLBOX + 2, IDC_CTRL_TOOLBOX + 4},
                {IDC_KEY_TRAY, IDC_CTRL_TRAY, IDC_CTRL_TRAY + 2, IDC_CTRL_TRAY + 4},
                {IDC_KEY_MARK, IDC_CTRL_MARK, IDC_CTRL_MARK + 2, IDC_CTRL_MARK + 4}};
} // namespace

ShortcutSettingsPage::ShortcutSettingsPage(RecorderSettings& settings)
    : SettingsPageBase(IDD_SHORTCUT_PAGE, settings)
{
    for (int action = 0; action < HotKeyCount; ++action) {
        const auto& [list, ctrl, alt, shift] = Controls[action];
        Control(list, lists[action]);
        // Checks only when the list closes, because the arrow keys may pass keys that are in use.
        OnControl(list, CBN_CLOSEUP, &ShortcutSettingsPage::CheckDuplicateKey);
        OnControl(list, CBN_SELCHANGE, &ShortcutSettingsPage::CheckDuplicateKey);
        Field(ctrl, &keys[action].ctrl);
        Field(alt, &keys[action].alt);
        Field(shift, &keys[action].shift);
    }
}

void ShortcutSettingsPage::LoadSettings()
{
    keys = settings.hotKeys;
    for (int action = 0; action < HotKeyCount; ++action) {
        HotKey choice = keys[action];
        for (int index = 0; index < KeyChoices; ++index) {
            choice.code = KeyCodeOfIndex(index);
            lists[action].Add(choice.Name());
        }
        lists[action].Select(IndexOfKeyCode(keys[action].code));
    }
}

bool ShortcutSettingsPage::SaveSettings()
{
    settings.hotKeys = keys;
    return settings.SaveShortcuts();
}

// Uses the selected key, or restores the previous one if another action has it.
void ShortcutSettingsPage::CheckDuplicateKey()
{
    for (int action = 0; action < HotKeyCount; ++action) {
        const int code = KeyCodeOfIndex(lists[action].Selected());
        if (code == keys[action].code || lists[action].Send(CB_GETDROPPEDSTATE)) continue;
        if (std::ranges::count(keys, code, &HotKey::code) == 0) {
            keys[action].code = code;
        } else {
            lists[action].Select(IndexOfKeyCode(keys[action].code));
            AfxMessageBox(IDS_KEY_TAKEN);
        }
    }
}
