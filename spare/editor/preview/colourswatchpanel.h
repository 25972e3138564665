// A plain area in which an external player can show its film.
#pragma once

#include "spare/editor/preview/resource.h"
#include "framework/dialog.h"

class ColourSwatchPanel : public CDialog
{
public:
    explicit ColourSwatchPanel(HWND parent = nullptr) : CDialog(IDD_COLOUR_SWATCH, parent)
    {
        OnMessage(WM_PAINT, &ColourSwatchPanel::OnPaint);
    }

    COLORREF color = RGB(64, 64, 64);

private:
    void OnOK() override {}
    void OnCancel() override {}
    void OnPaint() { CPaintDC(*this).FillSolidRect(ClientRect(), color); }
};
