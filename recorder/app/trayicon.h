// The program's icon beside the clock. Its window gets the message with the mouse's own one in lParam.
#pragma once

#include <windows.h>
#include <shellapi.h>

#include "framework/text.h"

class TrayIcon
{
public:
    TrayIcon() = default;
    TrayIcon(const TrayIcon&) = delete;
    ~TrayIcon() { Hide(); }

    // Also to bring it back after the task bar was made anew.
    void Show(HWND window, UINT message);
    void Hide();
    bool IsShown() const { return isShown; }

    void SetTip(const CString& text);
    // A balloon that goes by itself, after ten seconds or so. No text takes it away.
    void Tell(const CString& text);

private:
    NOTIFYICONDATAW icon{sizeof icon};
    bool isShown = false;
};
