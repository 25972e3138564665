// A tooltip that the editor shows at a place of the screen for a limited time. It never takes the focus.
#pragma once

#include "framework/dialog.h"

class TooltipPopup : public CDialog
{
public:
    explicit TooltipPopup(HWND parent = nullptr);

    void SetTipText(std::string_view tip);
    // Moves the tooltip to the point, or as close as the screen allows. If it is already visible, its
    // remaining time doesn't change.
    void ShowAt(CPoint point, int milliseconds);
    // Shows it below a tool, whose place is in screen coordinates. If there is no room, it is shown above the
    // tool.
    void ShowFor(const CRect& tool, int milliseconds);
    void HideTip();

    // Only tests and unused code call these.

    void SetTipColors(COLORREF back, COLORREF text);

private:
    bool OnInitDialog() override { return false; }
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnMouseActivate(WPARAM, LPARAM) { return MA_NOACTIVATE; }
    // At the edge of the screen, the tooltip may cover the button that it describes.
    LRESULT OnHitTest(WPARAM, LPARAM) { return HTTRANSPARENT; }

    COLORREF backColor, textColor;
};
