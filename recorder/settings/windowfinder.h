// An icon that the user drags onto the window to record. A frame marks the window below it. With the
// keyboard, the space bar shows a list of the windows.
#pragma once

#include <functional>
#include <vector>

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

    LRESULT OnGetDlgCode(WPARAM, LPARAM) { return DLGC_WANTCHARS; }
    LRESULT OnChar(WPARAM key, LPARAM);
    void OnFocusChanged() { Invalidate(); }
    void OnPaint();

    HWND WindowAt(CPoint point) const;
    void ShowIcon(int id);
    void ListWindows();
    void TakeListed(int number) { onChosen(listed[number - 1]); }

    AreaFrame highlight;
    std::vector<HWND> listed; // from number 1 on
};
