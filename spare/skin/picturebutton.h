// A button whose surface is a picture. It can also have a raised edge and a tooltip.
#pragma once

#include "skin/controls/skinbutton.h"

// Returns the part of the picture whose colour differs from the transparent one.
CRgn RegionFromBitmap(Gdiplus::Bitmap& bitmap, Gdiplus::Color transparent);

class PictureButton : public SkinButton
{
public:
    // The surface in each state. `image` replaces those that are missing.
    std::shared_ptr<Gdiplus::Image> image, pressedImage, hoverImage, disabledImage;
    // Loads them from files. An empty path means none.
    void SetImages(std::string_view path, std::string_view pressedPath, std::string_view hoverPath);
    // Loads them from bitmap resources; 0 means none. The mask cuts the button to the part that isn't white,
    // and sets its size if bitmapMode is NaturalSize.
    void SetBitmaps(int normalId, int disabledId, int maskId);
    enum BitmapMode
    {
        NaturalSize,
        Stretched,
        Tiled
    };
    BitmapMode bitmapMode = Stretched;

    bool drawEdge = false; // a raised edge, which is sunken while the button is pressed
    int focusMargin = 0;   // from the edge of the button to the focus rectangle and the text
    void SetTooltipText(std::string_view text);

private:
    void Paint(const CDC& dc, const CRect& rect, UINT state) const override;
    Gdiplus::Image* PictureFor(UINT state) const;
    void PaintPicture(const CDC& dc, Gdiplus::Image& picture, const CRect& rect) const;

    CToolTipCtrl tooltip;
};
