// A part of the main window that shows a picture.
#pragma once

#include "common/drawing/images.h"
#include "skin/skindialog.h"

class BackgroundPanelDialog : public SkinDialog
{
public:
    BackgroundPanelDialog();

    void SetPicture(std::shared_ptr<Gdiplus::Bitmap> newPicture); // null for none
    // Where pictures are shown: larger ones are better scaled before they come.
    CRect PictureRect() const { return ClientRect().Shrunk(Scale(4)); }

private:
    void OnPaint(const CDC& dc) override;

    std::shared_ptr<Gdiplus::Bitmap> picture;
};
