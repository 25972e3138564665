// A thin line around an area of the screen, above all windows. Mouse clicks pass through it.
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

// Places a topmost window around the area and cuts the area out of it.
void PlaceFrameWindow(HWND window, const CRect& area, int frameWidth);
