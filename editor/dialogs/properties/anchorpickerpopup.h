// A popup with nine cells. A click, or the arrow keys and Space, select a place in the frame.
#pragma once

#include "framework/dialog.h"

inline constexpr const char* AnchorNames[] = {"Top Left",    "Top Center",    "Top Right",
                                              "Center Left", "Center",        "Center Right",
                                              "Bottom Left", "Bottom Center", "Bottom Right"};

class AnchorPickerPopup : public CDialog
{
public:
    // The corner is in screen coordinates.
    AnchorPickerPopup(HWND parent, CPoint corner, int selection);

    int selection; // after IDOK; unchanged if the click was outside the cells

private:
    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG& message) override;
    CRect Cell(int anchor) const;
    void OnPaint();
    void OnLButtonDown(UINT, CPoint point);
    void Close() { EndDialog(IDOK); }

    const CPoint corner;
};
