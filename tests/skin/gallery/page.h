// A section whose controls are made at run time.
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
        Move(CRect({0, 0}, size));
    }
};
