// The icon of the program in the notification area. Its window gets `message`, with the mouse message in
// lParam.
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

    // Call it again if the task bar has been created anew.
    void Show(HWND window, UINT message);
    void Hide();
    bool IsShown() const { return isShown; }

    void SetTip(const CString& text);
    // Shows a notification that disappears after about ten seconds. An empty text removes it.
    void Tell(const CString& text);
    // Returns false if no notification can be visible.
    bool MayBeTelling() const { return mayBeTelling; }

private:
    NOTIFYICONDATAW icon{sizeof icon};
    bool isShown = false, mayBeTelling = false;
};
