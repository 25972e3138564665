// Shows a part of another window on the full screen while this object exists.
#pragma once

#include "framework/wnd.h"

class FullScreenWindow : public CWnd
{
public:
    // The function is called when the user closes this window.
    FullScreenWindow(CWnd& part, std::function<void()> leave);
    ~FullScreenWindow() override; // returns the part to its parent, which must move it back

private:
    void OnClose() { part.Post(leave); }
    LRESULT OnActivateApp(WPARAM active, LPARAM);
    void OnSetFocus() { SetFocus(part); }
    void OnDisplayChange();

    CWnd& part;
    const HWND home;
    const std::function<void()> leave;
};
