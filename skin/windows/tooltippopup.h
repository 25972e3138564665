// The hint that the editor shows at a place of the screen for some time. It never takes the keyboard.
#pragma once

#include "framework/dialog.h"

class TooltipPopup : public CDialog
{
public:
    explicit TooltipPopup(HWND parent = nullptr);

    void SetTipText(std::string_view tip);
    void SetTipColors(COLORREF back, COLORREF text);
    // Moves the hint to the point, or as close as the screen allows. One that can be seen already keeps the
    // time that it has.
    void ShowAt(CPoint point, int milliseconds);
    // Below a tool, whose place is in screen coordinates. Where there is no room it stands above, never on
    // it.
    void ShowFor(const CRect& tool, int milliseconds);
    void HideTip();

private:
    bool OnInitDialog() override { return false; }
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnMouseActivate(WPARAM, LPARAM) { return MA_NOACTIVATE; }

    CString text;
    COLORREF backColor, textColor;
};
