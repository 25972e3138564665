#include "editor/preview/fullscreenwindow.h"

static CRect ScreenOf(HWND window)
{
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromWindow(window, MONITOR_DEFAULTTOPRIMARY), &monitor);
    return monitor.rcMonitor;
}

FullScreenWindow::FullScreenWindow(CWnd& part, std::function<void()> leave)
    : part(part), home(GetParent(part)), leave(std::move(leave))
{
    OnMessage(WM_CLOSE, &FullScreenWindow::OnClose);
    OnMessage(WM_ACTIVATEAPP, &FullScreenWindow::OnActivateApp);
    OnMessage(WM_SETFOCUS, &FullScreenWindow::OnSetFocus);
    OnMessage(WM_DISPLAYCHANGE, &FullScreenWindow::OnDisplayChange);

    const HWND owner = GetAncestor(part, GA_ROOT);
    if (!Create({.text = WindowText(owner),
                 .style = WS_POPUP | WS_CLIPCHILDREN,
                 .exStyle = WS_EX_TOPMOST,
                 .rect = ScreenOf(owner),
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
    // Must come last, because the activated dialog sets the focus to one of its controls.
    if (hadKeyboard && part.Exists()) SetFocus(part);
}

// If the user switches to another program, the window must not cover it.
LRESULT FullScreenWindow::OnActivateApp(WPARAM active, LPARAM)
{
    SetWindowPos(*this, active ? HWND_TOPMOST : HWND_NOTOPMOST, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_NOOWNERZORDER);
    return 0;
}

// A projector may have another size.
void FullScreenWindow::OnDisplayChange()
{
    Move(ScreenOf(*this));
    part.Move(ClientRect());
}
