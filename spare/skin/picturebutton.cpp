#include "spare/skin/picturebutton.h"

#include "skin/painting/picture.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

CRgn RegionFromBitmap(Gdiplus::Bitmap& bitmap, Gdiplus::Color transparent)
{
    CRgn region(CreateRectRgn(0, 0, 0, 0));
    const int width = int(bitmap.GetWidth()), height = int(bitmap.GetHeight());
    const auto isTransparent = [&](int x, int y) {
        Gdiplus::Color color;
        bitmap.GetPixel(x, y, &color);
        return color.GetValue() == transparent.GetValue();
    };
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int begin = x;
            while (x < width && !isTransparent(x, y)) ++x;
            if (x == begin) continue;
            const CRgn run(CreateRectRgn(begin, y, x, y + 1));
            CombineRgn(region, region, run, RGN_OR);
        }
    return region;
}

void PictureButton::SetImages(std::string_view path, std::string_view pressedPath, std::string_view hoverPath)
{
    image = LoadImageFromFile(path);
    pressedImage = LoadImageFromFile(pressedPath);
    hoverImage = LoadImageFromFile(hoverPath);
    Invalidate();
}

void PictureButton::SetBitmaps(int normalId, int disabledId, int maskId)
{
    image = LoadImageFromResource(normalId, RT_BITMAP);
    disabledImage = LoadImageFromResource(disabledId, RT_BITMAP);
    if (const ImagePtr mask = LoadImageFromResource(maskId, RT_BITMAP)) {
        CRgn shape = RegionFromBitmap(*mask, Gdiplus::Color::White);
        SetWindowRgn(*this, shape.Detach(), TRUE); // now Windows owns the region
        if (bitmapMode == NaturalSize)
            SetWindowPos(*this, nullptr, 0, 0, int(mask->GetWidth()), int(mask->GetHeight()),
                         SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    Invalidate();
}

void PictureButton::SetTooltipText(std::string_view text)
{
    if (!tooltip.Exists()) tooltip.CreateFor(GetParent(*this));
    tooltip.SetTip(*this, text);
}

void PictureButton::Paint(const CDC& dc, const CRect& rect, UINT state) const
{
    if (!HasFace()) return SkinButton::Paint(dc, rect, state);
    if (Gdiplus::Image* const picture = PictureFor(state))
        PaintPicture(dc, *picture, rect);
    else
        PaintFace(dc, rect, state & ~ODS_FOCUS);
    CRect edge = rect;
    if (drawEdge) DrawEdge(dc, &edge, state & ODS_SELECTED ? EDGE_SUNKEN : EDGE_RAISED, BF_RECT);
    const int margin = Scale(focusMargin);
    if (state & ODS_FOCUS)
        SmoothGraphics(dc, rect).DrawRoundRect(rect.Shrunk(margin), Scale(3),
                                               SkinHost::Get().Look().accentColor, Scale(1));
    PaintText(dc, rect.Shrunk(margin, 0), state);
}

Gdiplus::Image* PictureButton::PictureFor(UINT state) const
{
    const auto& picture = state & ODS_DISABLED                  ? disabledImage
                          : state & ODS_SELECTED || IsChecked() ? pressedImage
                          : IsHovered()                         ? hoverImage
                                                                : image;
    return (picture ? picture : image).get();
}

void PictureButton::PaintPicture(const CDC& dc, Gdiplus::Image& picture, const CRect& rect) const
{
    if (bitmapMode == Stretched) return DrawPicture(dc, picture, rect);
    Gdiplus::Graphics graphics(dc);
    const Gdiplus::TextureBrush tiles(&picture,
                                      bitmapMode == Tiled ? Gdiplus::WrapModeTile : Gdiplus::WrapModeClamp);
    graphics.FillRectangle(&tiles, GdiplusRect(rect));
}
