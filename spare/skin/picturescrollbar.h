// Scroll bars with pictures instead of painted parts, a frame or a shaded track:
// PictureScrollBar<SkinVScrollBar>.
#pragma once

#include <optional>
#include <type_traits>

#include "common/drawing/images.h"
#include "skin/controls/skinscrollbar.h"
#include "skin/painting/picture.h"
#include "spare/common/painting.h"

template<class Bar>
class PictureScrollBar : public Bar
{
public:
    // They belong to the owner. Parts without a picture are painted as usual.
    Gdiplus::Image *startArrowImage = nullptr, *endArrowImage = nullptr, *trackImage = nullptr,
                   *thumbImage = nullptr;
    std::optional<COLORREF> glyphColor; // of the signs on painted arrows; by default, it fits their colour
    std::optional<COLORREF> frameColor; // of a line around the track and the arrows
    bool gradientTrack = false;         // The track gets darker from its middle to its long edges.

private:
    using Part = typename Bar::Part;

    void DrawTrack(const CDC& dc) const override
    {
        Bar::DrawTrack(dc);
        const CRect first = this->PartRect(Part::BeforeThumb), last = this->PartRect(Part::AfterThumb);
        const CRect track(first.left, first.top, last.right, last.bottom);
        if (gradientTrack)
            FillGradientRectShort(dc, track, std::is_same_v<Bar, SkinVScrollBar> ? 4 : 6,
                                  GetRValue(this->trackColor), GetBValue(this->trackColor),
                                  GetGValue(this->trackColor), 3);
        if (trackImage) DrawPicture(dc, *trackImage, track);
        DrawFrame(dc, track);
    }
    void DrawArrow(const CDC& dc, Part part) const override
    {
        Gdiplus::Image* const image = part == Part::StartArrow ? startArrowImage : endArrowImage;
        image ? DrawPicture(dc, *image, this->PartRect(part)) : Bar::DrawArrow(dc, part);
        DrawFrame(dc, this->PartRect(part));
    }
    void DrawThumb(const CDC& dc) const override
    {
        thumbImage ? DrawPicture(dc, *thumbImage, this->PartRect(Part::Thumb)) : Bar::DrawThumb(dc);
    }
    COLORREF GlyphColor() const override { return glyphColor.value_or(Bar::GlyphColor()); }
    void DrawFrame(const CDC& dc, const CRect& rect) const
    {
        if (frameColor) dc.FrameRect(rect, *frameColor);
    }
};
