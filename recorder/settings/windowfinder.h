// An icon that the user drags onto the window to record. A frame marks the window below it.
#pragma once

#include <functional>

#include "framework/controls.h"
#include "recorder/settings/areaframe.h"

class WindowFinder : public CStatic
{
public:
    WindowFinder();

    std::function<void(HWND)> onChosen;

private:
    LRESULT OnHitTest(WPARAM, LPARAM) { return HTCLIENT; }
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnCaptureChanged();

    HWND WindowAt(CPoint point) const;
    void ShowIcon(int id);

    AreaFrame highlight;
};
