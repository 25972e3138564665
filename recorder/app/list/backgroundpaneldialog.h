// A part of the main window that shows a picture.
#pragma once

#include "common/drawing/images.h"
#include "skin/skindialog.h"

class BackgroundPanelDialog : public SkinDialog
{
public:
    BackgroundPanelDialog();

    void SetPicture(std::shared_ptr<Gdiplus::Bitmap> newPicture); // null removes it
    // Returns the place of the picture. Larger pictures should be scaled before they are set.
    CRect PictureRect() const { return ClientRect().Shrunk(Scale(4)); }

private:
    void OnPaint(const CDC& dc) override;

    std::shared_ptr<Gdiplus::Bitmap> picture;
};
