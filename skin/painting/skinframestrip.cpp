/*
 * Cuts single frames out of a strip and draws them at any size. The constructor fixes the layout
 * once, and DrawFrame relies on GetFrameRect and CutFrame, so a missing picture or a wrong index
 * draws nothing and returns false. Copied frames go into a second picture, which DrawImage
 * prefers; DrawFrame still reads the first.
 */
#include "skin/painting/skinframestrip.h"

#include "skin/painting/picture.h"

namespace {
constexpr int StoredZoom = 2;
}

SkinFrameStrip::SkinFrameStrip(ImagePtr given, int frameWidth, int frameHeight) : picture(std::move(given))
{
    if (!picture) return;
    pictureSize = {int(picture->GetWidth()) / StoredZoom, int(picture->GetHeight()) / StoredZoom};
    frameSize = {frameWidth ? frameWidth : int(pictureSize.cx),
                 frameHeight ? frameHeight : int(pictureSize.cy)};
    // Keeps the division below from a zero; the frame count stays 0.
    if (frameSize.cx <= 0 || frameSize.cy <= 0) return;
    vertical = pictureSize.cx < pictureSize.cy;
    // A stored picture of 80 x 240 counts as 40 x 120, a column; a frame height of 30 gives 4
    // frames. A square picture is a row.
    frameCount = vertical ? pictureSize.cy / frameSize.cy : pictureSize.cx / frameSize.cx;
}

CRect SkinFrameStrip::GetFrameRect(int index) const
{
    if (index < 0 || index >= frameCount) return {};
    const CPoint corner(vertical ? 0 : index * frameSize.cx, vertical ? index * frameSize.cy : 0);
    return {corner, frameSize};
}

// Copies the frame to its own picture. Otherwise, scaling would mix its edges with the neighbouring frames.
ImagePtr SkinFrameStrip::CutFrame(int index) const
{
    const CRect place = GetFrameRect(index);
    if (place.IsEmpty()) return nullptr;
    return ImagePtr(picture->Clone(place.left * StoredZoom, place.top * StoredZoom,
                                   place.Width() * StoredZoom, place.Height() * StoredZoom,
                                   PixelFormat32bppPARGB));
}

bool SkinFrameStrip::DrawFrame(const CDC& dc, int index, const CRect& rect) const
{
    const ImagePtr frame = CutFrame(index);
    if (frame) DrawPicture(dc, *frame, rect);
    return frame != nullptr;
}

bool SkinFrameStrip::DrawImage(const CDC& dc, const CRect& rect) const
{
    if (picture) DrawPicture(dc, copy ? *copy : *picture, rect);
    return picture != nullptr;
}

bool SkinFrameStrip::CopyFrameFrom(const SkinFrameStrip& other, int index)
{
    const ImagePtr frame = other.CutFrame(index);
    if (!picture || !frame) return false;
    // The copy is made once and collects the frames of later calls too, until it is reset.
    if (!copy)
        copy.reset(picture->Clone(0, 0, picture->GetWidth(), picture->GetHeight(), PixelFormat32bppPARGB));
    const CSize size(frame->GetWidth(), frame->GetHeight());
    Gdiplus::Graphics graphics(copy.get());
    // Replaces the old pixels together with their transparency instead of blending over them.
    graphics.SetCompositingMode(Gdiplus::CompositingModeSourceCopy);
    DrawImageOnGraphics(graphics, frame.get(), vertical ? 0 : index * size.cx, vertical ? index * size.cy : 0,
                        size.cx, size.cy);
    return true;
}
