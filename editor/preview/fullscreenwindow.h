// Covers the screen with a part of another window, for as long as it lives.
#pragma once

#include "framework/wnd.h"

class FullScreenWindow : public CWnd
{
public:
    // The function is called when the user closes this window.
    FullScreenWindow(CWnd& part, std::function<void()> leave);
    ~FullScreenWindow() override; // gives the part back to its parent, which must place it

private:
    void OnClose() { part.Post(leave); }
    LRESULT OnActivateApp(WPARAM active, LPARAM);
    void OnSetFocus() { SetFocus(part); }

    CWnd& part;
    const HWND home;
    const std::function<void()> leave;
};
