#include "tests/support/input.h"

#include <gtest/gtest.h>
#include <vector>

#include "framework/app.h"
#include "framework/wide.h"
#include "tests/support/activity.h"
#include "tests/support/waiting.h"

namespace {

CPoint hand;
struct
{
    HWND target = nullptr;
    CPoint place;
    ULONGLONG time = 0;
} lastPress;
HWND target; // of the next click; null if the point is outside the window

// Under Wine, the display also tells the desktop's process where the mouse was before each movement. That
// process then moves the mouse back, and on a busy computer, it may do so much later. So this waits for it.
void PutMouse()
{
    SetCursorPos(hand.x, hand.y);
    GetPixel(CClientDC(nullptr), 0, 0); // when the display answers, it has told the desktop's process
    SendMessageW(GetDesktopWindow(), WM_NULL, 0, 0);
    PumpMessages();
}

void HoldMouse()
{
    CPoint now;
    for (int i = 0; i < 20 && GetCursorPos(&now) && !(now == hand); ++i) PutMouse();
}

bool HasInside(HWND window, CPoint point)
{
    CRect client;
    GetClientRect(window, &client);
    return window != GetDesktopWindow() && PtInRect(&client, point);
}

// While another window opens or closes, it may cover the target and would get the click.
bool IsTargetUnderMouse()
{
    const HWND under = WindowFromPoint(hand); // for a disabled control, this is its parent
    if (!IsWindow(target) || under == target) return true;
    // Windows of other threads aren't asked whether they are transparent, which group boxes are.
    if (GetWindowThreadProcessId(target, nullptr) != GetCurrentThreadId())
        return GetAncestor(under, GA_ROOT) == GetAncestor(target, GA_ROOT);
    return IsChild(target, under) || IsChild(under, target);
}

// Under Wine, a busy program that paints itself late counts as the topmost one from then on, until the mouse
// moves above the window that really is there.
void MoveMouseABit()
{
    SetCursorPos(hand.x + 1, hand.y);
    PutMouse();
}

void AwaitTarget()
{
    const auto isFree = [] {
        if (IsTargetUnderMouse()) return true;
        if (onCoveredTarget) onCoveredTarget();
        MoveMouseABit();
        return IsTargetUnderMouse();
    };
    if (WaitUntil("the target of a click to lie under the mouse", isFree)) return;
    const HWND cover = WindowFromPoint(hand);
    ADD_FAILURE() << "Control " << GetDlgCtrlID(target) << " of \""
                  << WindowText(GetAncestor(target, GA_ROOT)) << "\" is covered by control "
                  << GetDlgCtrlID(cover) << " of \"" << WindowText(GetAncestor(cover, GA_ROOT)) << "\"";
}

void SendMouse(DWORD flags, int data = 0, UINT times = 1)
{
    HoldMouse();
    const int width = GetSystemMetrics(SM_CXSCREEN), height = GetSystemMetrics(SM_CYSCREEN);
    INPUT input{};
    input.type = INPUT_MOUSE;
    input.mi.dx = (hand.x * 65536 + width - 1) / width;
    input.mi.dy = (hand.y * 65536 + height - 1) / height;
    input.mi.dwFlags = flags | MOUSEEVENTF_MOVE | MOUSEEVENTF_ABSOLUTE;
    input.mi.mouseData = DWORD(data);
    SendInput(times, std::vector(times, input).data(), sizeof input);
    if (flags & MOUSEEVENTF_LEFTDOWN) lastPress = {target, hand, GetTickCount64()};
    PumpMessages();
}

// One event for both: on a busy computer, a button that is released later would count as held, and repeat. A
// program with a mouse hook, such as the recorder, would lose one of the two under Wine, so other programs
// get them separately.
void PressAndRelease(int times)
{
    AwaitTarget();
    DWORD process = 0;
    GetWindowThreadProcessId(target, &process);
    if (process == GetCurrentProcessId())
        return SendMouse(MOUSEEVENTF_LEFTDOWN | MOUSEEVENTF_LEFTUP, 0, UINT(times));
    for (int i = 0; i < times; ++i) {
        SendMouse(MOUSEEVENTF_LEFTDOWN);
        SendMouse(MOUSEEVENTF_LEFTUP);
    }
}

// Otherwise, Windows would join the next click with the previous one.
void AwaitEndOfDoubleClick()
{
    const CPoint way = hand - lastPress.place;
    const ULONGLONG end = lastPress.time + GetDoubleClickTime() + 50, now = GetTickCount64();
    if (now < end && target == lastPress.target && std::abs(way.x) <= GetSystemMetrics(SM_CXDOUBLECLK) &&
        std::abs(way.y) <= GetSystemMetrics(SM_CYDOUBLECLK))
        PumpMessages(int(end - now));
}

void SendKey(WORD key, DWORD flags)
{
    INPUT input{};
    input.type = INPUT_KEYBOARD;
    input.ki.wVk = key;
    input.ki.wScan = WORD(MapVirtualKeyW(key, MAPVK_VK_TO_VSC));
    input.ki.dwFlags = flags;
    SendInput(1, &input, sizeof input);
}

} // namespace

void PumpMessages(int milliseconds)
{
    const ULONGLONG end = GetTickCount64() + milliseconds;
    for (MSG message;; Sleep(2)) {
        NoteActivity();
        // Takes each message at once. After a mere look, it could go to another program's window, and
        // GetMessage would wait for the next one.
        while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
            if (message.message == WM_QUIT) return PostQuitMessage(int(message.wParam));
            CWinApp::DeliverMessage(message);
        }
        if (GetTickCount64() >= end) return;
    }
}

void MoveMouse(HWND window, CPoint point)
{
    target = HasInside(window, point) ? window : nullptr;
    ClientToScreen(window, &point);
    hand = point;
    PutMouse();
    HoldMouse();
}

void PressMouse()
{
    AwaitTarget();
    SendMouse(MOUSEEVENTF_LEFTDOWN);
}

void ReleaseMouse()
{
    SendMouse(MOUSEEVENTF_LEFTUP);
}

void Click(HWND window, CPoint point)
{
    MoveMouse(window, point);
    AwaitEndOfDoubleClick();
    PressAndRelease(1);
}

void Click(HWND window)
{
    CRect client;
    GetClientRect(window, &client);
    Click(window, client.Center());
}

void DoubleClick(HWND window, CPoint point)
{
    MoveMouse(window, point);
    AwaitEndOfDoubleClick();
    PressAndRelease(2);
}

void RightClick(HWND window, CPoint point)
{
    MoveMouse(window, point);
    AwaitTarget();
    SendMouse(MOUSEEVENTF_RIGHTDOWN | MOUSEEVENTF_RIGHTUP); // lists wait until the button is released
}

void Drag(HWND window, CPoint from, CPoint to)
{
    MoveMouse(window, from);
    PressMouse();
    MoveMouse(window, {int(from.x + to.x) / 2, int(from.y + to.y) / 2});
    MoveMouse(window, to);
    ReleaseMouse();
}

void TurnWheel(HWND window, CPoint point, int notches)
{
    MoveMouse(window, point);
    AwaitTarget();
    SendMouse(MOUSEEVENTF_WHEEL, notches * WHEEL_DELTA);
}

void MoveMouseAway()
{
    MoveMouse(GetDesktopWindow(), {GetSystemMetrics(SM_CXSCREEN) - 1, GetSystemMetrics(SM_CYSCREEN) - 1});
}

void QueueKey(WORD key)
{
    SendKey(key, 0);
    SendKey(key, KEYEVENTF_KEYUP);
}

void PressKey(WORD key, WORD held)
{
    if (held) SendKey(held, 0);
    QueueKey(key);
    PumpMessages(); // The program may ask whether the other key is held.
    if (!held) return;
    SendKey(held, KEYEVENTF_KEYUP);
    PumpMessages();
}

void HoldKey(WORD key, int repetitions)
{
    for (int i = 0; i <= repetitions; ++i) SendKey(key, 0);
    SendKey(key, KEYEVENTF_KEYUP);
    PumpMessages();
}

void TypeText(std::string_view text)
{
    for (const wchar_t character : Wide(text)) PostMessageW(GetFocus(), WM_CHAR, character, 1);
    PumpMessages();
}
