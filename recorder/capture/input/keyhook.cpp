/*
 * Reduces the key events of the whole system to at most one waiting shortcut. The hook procedure
 * runs on the hook's thread, decides from the key, the modifiers and the user's keyboard layout
 * whether a press is a command or text, and stores only commands. GetInfo takes the stored one
 * from another thread. Of typed text, only a flag remains that a phrase is open. It travels with
 * the next shortcut, so that IsForInputMethod can judge that one later, outside the hook. This
 * state is global, because Windows passes no object to a hook procedure.
 */
#include "recorder/capture/input/keyhook.h"

#include <algorithm>
#include <atomic>

#include "framework/wide.h"
#include "recorder/capture/input/hookedkeys.h"

namespace {

struct NamedKey
{
    int code;
    const char* name;
    // If false, the key is recorded only together with Ctrl, Alt or Win: Backspace alone edits
    // text, but Ctrl+Backspace is a command.
    bool countsAlone;
};
constexpr NamedKey NamedKeys[] = {
    {VK_ESCAPE, "Esc", true},      {VK_TAB, "Tab", true},        {VK_RETURN, "Enter", true},
    {VK_DELETE, "Delete", true},   {VK_LEFT, "Left", true},      {VK_RIGHT, "Right", true},
    {VK_UP, "Up", true},           {VK_DOWN, "Down", true},      {VK_SPACE, "Space", false},
    {VK_HOME, "Home", false},      {VK_END, "End", false},       {VK_PRIOR, "Page Up", false},
    {VK_NEXT, "Page Down", false}, {VK_INSERT, "Insert", false}, {VK_BACK, "Backspace", false}};

// Exchanged as a whole, so that the reader can't get the code of one key with the modifiers of
// another. A newer shortcut replaces one that hasn't been read.
std::atomic<KeyCombination> lastCombination;
std::atomic<bool> isPhraseOpen = false;

const NamedKey* FindNamed(int code)
{
    const auto found = std::ranges::find(NamedKeys, code, &NamedKey::code);
    return found != std::end(NamedKeys) ? found : nullptr;
}

bool IsDown(int code)
{
    return GetAsyncKeyState(code) < 0;
}

// Each thread has its own layout, so the hook's thread must ask for that of the foreground window.
HKL LayoutOfUser()
{
    return GetKeyboardLayout(GetWindowThreadProcessId(GetForegroundWindow(), nullptr));
}

// On many keyboards, Ctrl and Alt together type characters such as "@". Some use only Ctrl.
bool TypesCharacter(const KBDLLHOOKSTRUCT& key, UINT modifiers)
{
    // Without Ctrl, IsCommand alone tells text from commands.
    if (!(modifiers & MOD_CONTROL)) return false;
    BYTE state[256] = {};
    for (const auto& [general, modifier] :
         {std::pair(VK_CONTROL, MOD_CONTROL), {VK_MENU, MOD_ALT}, {VK_SHIFT, MOD_SHIFT}})
        if (modifiers & modifier) state[general] = 0x80;
    constexpr UINT keepState = 4; // otherwise, an accent that the user has typed before would be lost
    wchar_t text[8] = {};
    const int count =
        ToUnicodeEx(key.vkCode, key.scanCode, state, text, int(std::size(text)), keepState, LayoutOfUser());
    // Ctrl+C gives the control character 3, so it is a shortcut. Where Ctrl+Alt+Q gives "@", it is
    // text. A negative count means an accent that waits for its letter, and Ctrl+Backspace gives
    // 0x7F.
    return count < 0 || (count > 0 && text[0] > L' ' && text[0] != 0x7F);
}

// Returns whether the keys choose the keyboard's language or turn an input method on or off. Viewers don't
// need to know that.
bool ChangesInputLanguage(int code, UINT modifiers)
{
    if (code != VK_SPACE) return false;
    // Covers Win+Space, also with Shift or Ctrl, and Ctrl+Space in Chinese layouts.
    return (modifiers & ~(MOD_SHIFT | MOD_CONTROL)) == MOD_WIN ||
           (modifiers == MOD_CONTROL && PRIMARYLANGID(LOWORD(LayoutOfUser())) == LANG_CHINESE);
}

bool IsCommand(int code, UINT modifiers)
{
    if (ChangesInputLanguage(code, modifiers)) return false;
    const NamedKey* const named = FindNamed(code);
    if ((named && named->countsAlone) || (code >= VK_F1 && code <= VK_F24)) return true;
    // Pressing Ctrl is itself a key event with Ctrl as its code, and it must not appear as a
    // shortcut.
    const bool isModifier = std::ranges::count(ModifierKeys, code, &std::pair<int, UINT>::first) > 0 ||
                            (code >= VK_SHIFT && code <= VK_MENU);
    // Many keyboards use the right Alt key to type characters such as "@". On all keyboards, Alt with the
    // number pad types characters.
    const bool types = IsDown(VK_RMENU) || (modifiers == MOD_ALT && code >= VK_NUMPAD0 && code <= VK_NUMPAD9);
    // Shift isn't enough: Shift+A is text, Ctrl+Shift+A is a command. VK_PACKET carries a
    // character that a program has sent as input.
    return modifiers & ~MOD_SHIFT && !isModifier && !types && code != VK_PACKET;
}

// Enter and Esc end a phrase in an input method, and every character may begin one.
bool IsPhraseOpenAfter(KeyCombination keys)
{
    // Shortcuts such as Ctrl+S neither begin nor end a phrase.
    if (keys.modifiers & ~MOD_SHIFT) return keys.isInPhrase;
    if (keys.code == VK_RETURN || keys.code == VK_ESCAPE) return false;
    return keys.isInPhrase || (!FindNamed(keys.code) && MapVirtualKeyW(keys.code, MAPVK_VK_TO_CHAR) > L' ');
}

// Combinations with the Windows key work in every program.
bool IsRecorded(KeyCombination keys)
{
    return keys.modifiers & MOD_WIN || AreKeysRecorded(GetForegroundWindow());
}

LRESULT CALLBACK Watch(int code, WPARAM message, LPARAM details)
{
    // Windows requires that other codes are passed on without processing.
    if (code != HC_ACTION) return CallNextHookEx(nullptr, code, message, details);
    const auto& pressed = *reinterpret_cast<const KBDLLHOOKSTRUCT*>(details);
    const bool isPressed = message == WM_KEYDOWN || message == WM_SYSKEYDOWN;
    // Returning 1 keeps the key from the other programs. It is neither recorded nor does it change
    // the phrase.
    if (TakeHookedKey(pressed.vkCode, isPressed)) return 1;
    if (isPressed) {
        KeyCombination keys{uint16_t(pressed.vkCode)};
        for (const auto& [key, modifier] : ModifierKeys)
            if (IsDown(key)) keys.modifiers |= modifier;
        // Copy the flag before updating it: the Enter that ends a phrase must still carry true, or
        // IsForInputMethod couldn't recognize it.
        keys.isInPhrase = isPhraseOpen;
        isPhraseOpen = IsPhraseOpenAfter(keys);
        if (IsCommand(keys.code, keys.modifiers) && !TypesCharacter(pressed, keys.modifiers) &&
            IsRecorded(keys))
            lastCombination = keys;
    }
    return CallNextHookEx(nullptr, code, message, details);
}

CString KeyName(int code)
{
    if (const NamedKey* const named = FindNamed(code)) return named->name;
    if ((code >= VK_F1 && code <= VK_F24) || (code >= '0' && code <= 'Z')) return HotKeyName(code);
    wchar_t name[32] = {};
    // The function expects the scan code where a key message has it, from bit 16 on.
    GetKeyNameTextW(MapVirtualKeyW(code, MAPVK_VK_TO_VSC) << 16, name, int(std::size(name)));
    return Narrow(name);
}

} // namespace

CString KeyCombination::Name() const
{
    return ModifierNames(modifiers) + KeyName(code);
}

bool KeyCombination::IsForInputMethod() const
{
    const NamedKey* const named = FindNamed(code);
    // These tests come first, so that the other program is only asked about keys such as Enter or
    // an arrow within a phrase.
    if (!isInPhrase || !named || !named->countsAlone || modifiers & ~MOD_SHIFT) return false;
    const HWND window = GetForegroundWindow();
    const LANGID language = LOWORD(LayoutOfUser());
    if (language != MAKELANGID(LANG_JAPANESE, SUBLANG_JAPANESE_JAPAN) &&
        language != MAKELANGID(LANG_CHINESE, SUBLANG_CHINESE_TRADITIONAL))
        return false;
    const HWND inputMethod = ImmGetDefaultIMEWnd(window);
    // A program that doesn't answer in time counts as 0, so the key is then shown as a normal one.
    // The caller waits for at most two such questions.
    const auto ask = [&](WPARAM question) {
        constexpr UINT patience = 20; // about the time of a frame
        DWORD_PTR answer = 0;
        const LRESULT isAnswered = SendMessageTimeoutW(inputMethod, WM_IME_CONTROL, question, 0,
                                                       SMTO_ABORTIFHUNG, patience, &answer);
        return isAnswered ? answer : 0;
    };
    constexpr WPARAM conversionMode = 1, openStatus = 5;
    return inputMethod && ask(openStatus) && ask(conversionMode) & IME_CMODE_NATIVE;
}

KeyHook::KeyHook() : InputHook(WH_KEYBOARD_LL, Watch)
{
    // The globals outlive the object, so input left from an earlier hook must be dropped.
    lastCombination = KeyCombination();
    isPhraseOpen = false;
    PrepareHookedKeys();
}

KeyCombination KeyHook::GetInfo()
{
    // Emptying it in the same step returns each shortcut only once.
    return lastCombination.exchange({});
}

void KeyHook::EndPhrase()
{
    isPhraseOpen = false;
}
