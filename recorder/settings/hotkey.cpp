/*
 * Holds the table of hot keys and converts keys between codes, list indexes and names. A HotKey
 * stores what the user chose, while Modifiers adds what a plain letter needs. Name builds on
 * Modifiers, so it shows the combination that is really registered.
 */
#include "recorder/settings/hotkey.h"

#include <algorithm>

#include "recorder/settings/resource.h"

namespace {

constexpr int FunctionKeys = 12;

// In the order of HotKeyAction.
constexpr HotKeyInfo Table[] = {
    {VK_F8, "kaishitingzhiluxiang", UsedAlways, IDC_KEY_START, IDC_CTRL_START, 1},
    {VK_F7, "zantingjixuluxiang", UsedWhileRecording | UsedWhilePaused, IDC_KEY_PAUSE, IDC_CTRL_PAUSE, 1},
    {VK_F6, "zantingshidanzhenglu", UsedWhilePaused, IDC_KEY_ONE_FRAME, IDC_CTRL_ONE_FRAME, 1},
    {VK_F5, "dakaiguanbipingmu", UsedWhileRecording | UsedWhilePaused, IDC_KEY_DRAWING, IDC_CTRL_DRAWING, 1},
    {VK_F4, "yincangtuopantubiao", UsedAlways, IDC_KEY_TRAY, IDC_CTRL_TRAY, 2},
    {VK_F3, "pingmuhuabangongjuxiang", UsedWhileDrawing, IDC_KEY_TOOLBOX, IDC_CTRL_TOOLBOX, 2},
    {VK_F2, "zailuxiangshizengjiabiaoji", UsedWhileRecording, IDC_KEY_MARK, IDC_CTRL_MARK, 2},
};

bool IsFunctionKey(int code)
{
    return code >= VK_F1 && code <= VK_F24;
}

} // namespace

UINT HotKey::Modifiers() const
{
    const UINT chosen = (ctrl ? MOD_CONTROL : 0) | (alt ? MOD_ALT : 0) | (shift ? MOD_SHIFT : 0);
    // A function key or Esc may stand alone, so F8 stays F8. R without modifiers becomes
    // Ctrl+Shift+R, but with Alt it stays Alt+R.
    return chosen || IsFunctionKey(code) || code == VK_ESCAPE ? chosen : MOD_CONTROL | MOD_SHIFT;
}

CString HotKey::Name() const
{
    return ModifierNames(Modifiers()) + HotKeyName(code);
}

std::span<const HotKeyInfo, HotKeyCount> HotKeyTable()
{
    // The span has a fixed size, so this compiles only if the table has one row for each action.
    return Table;
}

HotKeys DefaultHotKeys()
{
    HotKeys keys;
    for (int action = 0; action < HotKeyCount; ++action) keys[action].code = Table[action].defaultCode;
    return keys;
}

int KeyCodeOfIndex(int index)
{
    index = std::clamp(index, 0, KeyChoices - 1);
    // Indexes 0 to 11 are F1 to F12, 12 is A and 37 is Z. Others are moved to the nearest end.
    return index < FunctionKeys ? VK_F1 + index : 'A' + index - FunctionKeys;
}

int IndexOfKeyCode(int code)
{
    // The reverse: R is 17 letters after A, so its index is 29.
    return IsFunctionKey(code) ? code - VK_F1 : code - 'A' + FunctionKeys;
}

CString HotKeyName(int code)
{
    if (code == VK_ESCAPE) return "Esc";
    return IsFunctionKey(code) ? Format("F%d", code - VK_F1 + 1) : CString(1, char(code));
}

CString ModifierNames(UINT modifiers)
{
    constexpr std::pair<UINT, const char*> names[] = {
        {MOD_WIN, "Win+"}, {MOD_CONTROL, "Ctrl+"}, {MOD_ALT, "Alt+"}, {MOD_SHIFT, "Shift+"}};
    CString text;
    for (const auto& [modifier, name] : names)
        if (modifiers & modifier) text += name;
    return text;
}
