// A thin line around a place of the screen, above all windows. Clicks go through it.
#pragma once

#include "framework/wnd.h"

class AreaFrame : public CWnd
{
public:
    AreaFrame();

    static constexpr int Width = 3;
    // The line lies outside the area.
    void ShowAround(const CRect& area, COLORREF newColor);

private:
    void OnPaint();
    LRESULT OnHitTest(WPARAM, LPARAM) { return HTTRANSPARENT; }

    COLORREF color = 0;
};

// Puts a window around the area, on top of all others, and cuts the area out of it.
void PlaceFrameWindow(HWND window, const CRect& area, int frameWidth);
