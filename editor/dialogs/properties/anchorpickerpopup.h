// Nine cells under a button: a click, or the arrows and Space, choose a place in the frame.
#pragma once

#include "framework/dialog.h"

inline constexpr const char* AnchorNames[] = {"Left Top",    "Center Top",    "Right Top",
                                              "Left Center", "Center",        "Right Center",
                                              "Left Bottom", "Center Bottom", "Right Bottom"};

class AnchorPickerPopup : public CDialog
{
public:
    // The corner is a point of the screen.
    AnchorPickerPopup(HWND parent, CPoint corner, int selection);

    int selection; // after IDOK; unchanged when the click hit no cell

private:
    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG& message) override;
    CRect Cell(int anchor) const;
    void OnPaint();
    void OnLButtonDown(UINT, CPoint point);
    void Close() { EndDialog(IDOK); }

    const CPoint corner;
};
