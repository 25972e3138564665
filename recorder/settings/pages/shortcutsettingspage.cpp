#include "recorder/settings/pages/shortcutsettingspage.h"

#include <algorithm>

#include "framework/app.h"
#include "recorder/resource.h"
#include "recorder/settings/resource.h"

namespace {
// In the order of HotKeyAction.
constexpr int Lists[] = {IDC_KEY_START,   IDC_KEY_PAUSE, IDC_KEY_ONE_FRAME, IDC_KEY_DRAWING,
                         IDC_KEY_TOOLBOX, IDC_KEY_TRAY,  IDC_KEY_MARK};
} // namespace

ShortcutSettingsPage::ShortcutSettingsPage(RecorderSettings& settings)
    : SettingsPageBase(IDD_SHORTCUT_PAGE, settings)
{
    for (int action = 0; action < HotKeyCount; ++action) {
        Control(Lists[action], lists[action]);
        // Not before the list closes: the arrow keys pass over taken keys on their way.
        OnControl(Lists[action], CBN_CLOSEUP, &ShortcutSettingsPage::CheckDuplicateKey);
        OnControl(Lists[action], CBN_SELCHANGE, &ShortcutSettingsPage::CheckDuplicateKey);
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

// Takes the key of the list that has changed, or puts the list back.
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
