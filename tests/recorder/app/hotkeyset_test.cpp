/*
 * Checks which global hot keys a HotKeySet holds for a window in different recorder states, and
 * whether key presses arrive when another keyboard hook takes them away. Follow is given the
 * window, the keys and the state; it registers what that state needs, gives back the rest, and
 * returns the keys that couldn't be had. Hot keys belong to the whole desktop, so a second window
 * can occupy one or find out whether it is taken. Registrations must be given back at the end, or
 * they would still be there for a later test.
 */
#include "recorder/app/hotkeyset.h"

#include <gtest/gtest.h>

#include "framework/wnd.h"
#include "recorder/capture/input/hookedkeys.h"
#include "recorder/capture/input/keyhook.h"
#include "tests/support/input.h"

TEST(HotKeySet, RegistersKeysOnlyWhileItNeedsThem)
{
    CWnd window, other;
    window.Create({.style = WS_POPUP});
    other.Create({.style = WS_POPUP});
    // RegisterHotKey fails for a combination that is registered already, so a short registration
    // by the second window shows whether the set holds the key. It is undone at once, as the probe
    // would otherwise occupy the key itself. Id 1 is kept for this; the lasting registrations of
    // that window have the ids 2 and 3.
    const auto isFree = [&](int code) {
        return RegisterHotKey(other, 1, 0, code) && UnregisterHotKey(other, 1);
    };
    HotKeySet set;
    HotKeys keys = DefaultHotKeys();
    set.Follow(window, keys, RecorderState::Idle);
    EXPECT_TRUE(!isFree(VK_F8) && isFree(VK_F7) && isFree(VK_F2));

    // F2 is now taken before the recording needs it. Follow has to return exactly that key and
    // still register the others, such as F7.
    RegisterHotKey(other, 2, 0, VK_F2);
    EXPECT_EQ(set.Follow(window, keys, RecorderState::Recording), std::vector{keys[MarkKey]});
    EXPECT_TRUE(!isFree(VK_F7) && isFree(VK_F6) && !set.Holds(MarkKey));
    set.Follow(window, keys, RecorderState::Paused);
    EXPECT_FALSE(isFree(VK_F6));
    // F2 is still occupied here, but the failure was already returned above, and a pause in
    // between doesn't make it new.
    EXPECT_TRUE(set.Follow(window, keys, RecorderState::Recording).empty()) << "the user has been told";
    UnregisterHotKey(other, 2);
    // The state is the same as in the call before, yet Follow must try the missing key again.
    EXPECT_TRUE(set.Follow(window, keys, RecorderState::Recording).empty());
    EXPECT_TRUE(set.Holds(MarkKey)) << "the other program has ended";

    EXPECT_TRUE(!isFree(VK_F5) && isFree(VK_F3) && isFree(VK_ESCAPE));
    // With the last argument, F3 and Escape are registered too. Without it they stay free, as the
    // line before shows.
    set.Follow(window, keys, RecorderState::Recording, true, true);
    EXPECT_TRUE(!isFree(VK_F3) && !isFree(VK_ESCAPE));

    set.Follow(window, keys, RecorderState::Recording, false);
    EXPECT_TRUE(isFree(VK_F5) && !isFree(VK_F7)) << "while only the webcam is recorded";

    // Before a recording, the user learns which keys won't work in it.
    RegisterHotKey(other, 3, 0, VK_F9);
    keys[PauseKey].code = VK_F9;
    EXPECT_EQ(set.Follow(window, keys, RecorderState::Idle), std::vector{keys[PauseKey]});
    EXPECT_TRUE(set.Follow(window, keys, RecorderState::Idle).empty());
    EXPECT_TRUE(set.Follow(window, keys, RecorderState::Recording).empty());
    keys[PauseKey].code = VK_F7;

    // Each of the two now wants the combination that the other one had, so an old registration
    // must not stand in the way of a new one.
    std::swap(keys[StartStopKey], keys[TrayIconKey]);
    EXPECT_TRUE(set.Follow(window, keys, RecorderState::Idle).empty());
    EXPECT_TRUE(set.Holds(StartStopKey) && set.Holds(TrayIconKey) && isFree(VK_F7) && isFree(VK_ESCAPE));
    // The set numbers its keys from 1. The loop also gives back F9, which the second window holds
    // with id 3; for an id that isn't registered, the call merely fails.
    for (int id = 1; id <= HotKeyCount; ++id) {
        UnregisterHotKey(window, id);
        UnregisterHotKey(other, id);
    }
}

static LRESULT CALLBACK TakeEveryKey(int, WPARAM, LPARAM)
{
    // A low-level hook that returns nonzero without calling the next one swallows the key, and
    // then Windows finds no hot key in it either.
    return 1;
}

// A virtual machine does so, and a remote session in full screen. The recording runs on there.
TEST(HotKeySet, ReceivesEachKeyOnceWhileRecording)
{
    struct Receiver : CWnd
    {
        Receiver()
        {
            OnMessage(WM_HOTKEY, &Receiver::Note);
            Create({.style = WS_POPUP});
        }
        LRESULT Note(WPARAM id, LPARAM)
        {
            // The id of a hot key is its index plus 1.
            received.push_back(int(id) - 1);
            return 0;
        }
        std::vector<int> received;
    } window;
    HotKeySet set;
    set.Follow(window, DefaultHotKeys(), RecorderState::Recording);
    for (const bool isVirtualMachine : {false, true})
        for (const bool isRecording : {false, true}) {
            // Windows calls the hook that was installed last first. Ours starts after the other
            // one and so sees the keys before they are swallowed.
            InputHook other(WH_KEYBOARD_LL, TakeEveryKey);
            KeyHook ours;
            ASSERT_TRUE(!isVirtualMachine || other.Start());
            ASSERT_TRUE(!isRecording || ours.Start());
            window.received.clear();
            HoldKey(VK_F7, isRecording ? 3 : 0); // Without our hook, Wine repeats hot keys.
            PressKey(VK_F7);
            PressKey(VK_F8);
            PressKey(VK_F8, VK_LSHIFT);
            // Holding F7 counts once in spite of its 3 repeats, the next press of F7 once more,
            // and F8 once. Shift+F8 is another combination and adds nothing.
            const std::vector<int> all{PauseKey, PauseKey, StartStopKey};
            EXPECT_EQ(window.received, isRecording || !isVirtualMachine ? all : std::vector<int>())
                << isVirtualMachine << isRecording;
        }
}

// Ctrl+Shift+Esc opens the Task Manager. It may run as administrator, and then no hook sees that these keys
// are released.
TEST(HotKeySet, LeavesTypedLettersAloneAfterAShortcutThatOpensAnotherProgram)
{
    CWnd window;
    window.Create({.style = WS_POPUP});
    ASSERT_TRUE(RegisterHookedKey(window, 1, {.code = 'S', .ctrl = true, .shift = true}));
    PrepareHookedKeys();
    const std::array shortcut{VK_LCONTROL, VK_LSHIFT, VK_ESCAPE};
    for (const int key : shortcut) {
        // TakeHookedKey is told here that the keys go down, but not that they come up again. The
        // real releases below reach only the system's own key state, so what a hook has noted
        // about Ctrl and Shift is out of date when S is typed.
        EXPECT_FALSE(TakeHookedKey(key, true));
        keybd_event(BYTE(key), 0, 0, 0);
        PumpMessages(50);
    }
    for (const int key : shortcut) keybd_event(BYTE(key), 0, KEYEVENTF_KEYUP, 0);
    PumpMessages(50);
    EXPECT_FALSE(TakeHookedKey('S', true));
    UnregisterHookedKey(window, 1);
}
