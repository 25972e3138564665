// Lets the user pick a colour from a picture.
#pragma once

#include <optional>

#include "common/drawing/images.h"
#include "skin/skindialog.h"

class PickColorDialog : public SkinDialog
{
public:
    PickColorDialog(HWND parent, COLORREF color, ImagePtr picture);

    CRect PictureRect() const;
    COLORREF color;

private:
    void OnOK() override {}
    void OnPaint(const CDC& dc) override;
    CRect SwatchRect() const;
    void Select();
    bool TakeColorAt(CPoint point);
    void OnMouseMove(UINT, CPoint point) { TakeColorAt(point); }
    void OnLButtonDown(UINT, CPoint point);

    Owner<HCURSOR, DestroyCursor> pointer;
    ImagePtr picture;
    ImagePtr shown; // scaled to its place
};

// Picks from the picture or, if it is null, in Windows' colour dialog. Returns nothing after Cancel.
std::optional<COLORREF> PickColor(HWND parent, COLORREF color, ImagePtr picture);
