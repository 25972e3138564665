#include "recorder/settings/pages/shortcutsettingspage.h"

#include <algorithm>

#include "framework/app.h"
#include "recorder/resource.h"
#include "recorder/settings/resource.h"

ShortcutSettingsPage::ShortcutSettingsPage(RecorderSettings& settings)
    : SettingsPageBase(IDD_SHORTCUT_PAGE, settings)
{
    for (int action = 0; action < HotKeyCount; ++action) {
        const HotKeyInfo& info = HotKeyTable()[action];
        Control(info.list, lists[action]);
        // Checks only when the list closes, because the arrow keys may pass keys that are in use.
        OnControl(info.list, CBN_CLOSEUP, &ShortcutSettingsPage::CheckDuplicateKey);
        OnControl(info.list, CBN_SELCHANGE, &ShortcutSettingsPage::CheckDuplicateKey);
        Field(info.ctrl, &keys[action].ctrl); // hidden, like the next two
        Field(info.ctrl + info.step, &keys[action].alt);
        Field(info.ctrl + 2 * info.step, &keys[action].shift);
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
