#include "editor/preview/fullscreenwindow.h"

FullScreenWindow::FullScreenWindow(CWnd& part, std::function<void()> leave)
    : part(part), home(GetParent(part)), leave(std::move(leave))
{
    OnMessage(WM_CLOSE, &FullScreenWindow::OnClose);
    OnMessage(WM_ACTIVATEAPP, &FullScreenWindow::OnActivateApp);
    OnMessage(WM_SETFOCUS, &FullScreenWindow::OnSetFocus);

    const HWND owner = GetAncestor(part, GA_ROOT);
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromWindow(owner, MONITOR_DEFAULTTOPRIMARY), &monitor);
    if (!Create({.text = WindowText(owner),
                 .style = WS_POPUP | WS_CLIPCHILDREN,
                 .exStyle = WS_EX_TOPMOST,
                 .rect = monitor.rcMonitor,
                 .parent = owner}))
        return;
    SetParent(part, *this);
    part.Move(ClientRect());
    Show();
    SetFocus(part);
}

FullScreenWindow::~FullScreenWindow()
{
    const bool hadKeyboard = GetActiveWindow() == *this;
    if (part.Exists()) SetParent(part, home);
    Destroy();
    // Last, for the dialog that becomes active gives it to a control of its own choice.
    if (hadKeyboard && part.Exists()) SetFocus(part);
}

// It does not lie over a program to which the user has switched.
LRESULT FullScreenWindow::OnActivateApp(WPARAM active, LPARAM)
{
    SetWindowPos(*this, active ? HWND_TOPMOST : HWND_NOTOPMOST, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_NOOWNERZORDER);
    return 0;
}
