// A section whose controls are created at run time. Sizes and positions are in pixels at 100% scaling.
#pragma once

#include "skin/skindialog.h"
#include "tests/skin/resource.h"

class GalleryPage : public SkinDialog
{
public:
    GalleryPage(HWND gallery, CSize size) : SkinDialog(IDD_GALLERY_PAGE, gallery)
    {
        noCaption = true;
        Create();
        Move(At(0, 0, size.cx, size.cy));
    }

protected:
    CRect At(int x, int y, int width, int height) const
    {
        return {CPoint(Scale(x), Scale(y)), CSize(Scale(width), Scale(height))};
    }
};
