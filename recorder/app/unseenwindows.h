// While an object of this class exists, Windows leaves out what the thread opens when the screen is captured:
// messages, menus and tooltips. Windows before version 2004 can't do that.
#pragma once

#include <windows.h>

class UnseenWindows
{
public:
    UnseenWindows();
    UnseenWindows(const UnseenWindows&) = delete;
    ~UnseenWindows() { UnhookWindowsHookEx(hook); }

private:
    const HHOOK hook;
};
