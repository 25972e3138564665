#include "recorder/settings/hotkey.h"

#include <algorithm>

namespace {

constexpr int FunctionKeys = 12;

bool IsFunctionKey(int code)
{
    return code >= VK_F1 && code <= VK_F24;
}

} // namespace

UINT HotKey::Modifiers() const
{
    const UINT chosen = (ctrl ? MOD_CONTROL : 0) | (alt ? MOD_ALT : 0) | (shift ? MOD_SHIFT : 0);
    return chosen || IsFunctionKey(code) || code == VK_ESCAPE ? chosen : MOD_CONTROL | MOD_SHIFT;
}

CString HotKey::Name() const
{
    return ModifierNames(Modifiers()) + HotKeyName(code);
}

int KeyCodeOfIndex(int index)
{
    index = std::clamp(index, 0, KeyChoices - 1);
    return index < FunctionKeys ? VK_F1 + index : 'A' + index - FunctionKeys;
}

int IndexOfKeyCode(int code)
{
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
