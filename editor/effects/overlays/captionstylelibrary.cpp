#include "editor/effects/overlays/captionstylelibrary.h"

#include <cmath>

#include "common/text/table.h"
#include "editor/effects/overlays/numberlist.h"
#include "editor/effects/overlays/textoutline.h"
#include "editor/effects/pixels/scaling.h"

namespace {

// Format: "alpha,top,bottom;offset,0,alpha,colour;width,0,0,top,bottom".
void ParseLook(std::string_view text, CaptionStyleEntry& look)
{
    CStringArray groups = SplitString(text, ";");
    groups.resize(3);
    const std::vector<double> fill = NumberList(groups[0], ",", 3), shadow = NumberList(groups[1], ",", 4),
                              outline = NumberList(groups[2], ",", 5);
    const auto bits = [](double number) { return uint32_t(int64_t(number)); };
    look.fillTop = FromColorRef(bits(fill[1]), bits(fill[0]) & 255);
    look.fillBottom = FromColorRef(bits(fill[2]), bits(fill[0]) & 255);
    look.shadowOffset = Truncated(shadow[0]);
    look.shadowColor = FromColorRef(bits(shadow[3]), bits(shadow[2]) & 255);
    look.outlineWidth = Truncated(outline[0]);
    look.outlineTop = bits(outline[3]);
    look.outlineBottom = bits(outline[4]);
}

// Draws the text of a caption. Line widths and offsets are multiplied by the scale.
struct Lettering
{
    void Paint(PixelImage& target, const CaptionStyle& style, const CaptionStyleEntry* look) const
    {
        const PixelRect clip = box.Common(target.Bounds());
        if (style.backColor >= 0) target.Fill(box, FromColorRef(style.backColor, BoxAlpha(style)));
        if (look) {
            const float offset = look->shadowOffset * scale;
            Coverage::Filled(Transformed(letters, Transform::Move({offset, offset})), clip, Coverage::Winding)
                .Paint(target, look->shadowColor);
        }
        const Coverage inside = Coverage::Filled(letters, clip, Coverage::Winding);
        if (const PixelImage* texture = style.fillTexture.get(); texture && texture->IsValid())
            inside.PaintWith(target, [&](int x, int y) {
                return texture->At(x % texture->Width(), y % texture->Height());
            });
        else if (look)
            inside.PaintWith(target, Downwards(look->fillTop, look->fillBottom));
        else
            inside.Paint(target, FromColorRef(style.textColor));
        if (!look || !look->HidesOutlineOf(style))
            Outline(style.outlineWidth, clip).Paint(target, FromColorRef(style.outlineColor));
        if (look)
            Outline(look->outlineWidth, clip)
                .PaintWith(target, Downwards(look->outlineTop, look->outlineBottom));
    }

    static int BoxAlpha(const CaptionStyle& style)
    {
        return AlphaOfPercent(100 - std::max(0, style.transparency));
    }
    Coverage Outline(int width, const PixelRect& clip) const
    {
        return Coverage::Outlined(letters, std::clamp(width, 1, 100) * scale, clip);
    }
    LinearGradient Downwards(Pixel top, Pixel bottom) const
    {
        return {{0, float(box.top)}, top, {0, float(box.bottom)}, bottom};
    }

    Figures letters;
    PixelRect box;
    float scale;
};

} // namespace

bool CaptionStyleEntry::HidesOutlineOf(const CaptionStyle& style) const
{
    return Alpha(outlineTop & outlineBottom) == 255 && std::max(outlineWidth, 1) >= style.outlineWidth;
}

void CaptionStyleLibrary::Load(const CStringArray& lines, const CString& folder)
{
    for (const CStringArray& fields : ParseCommentedLines(lines, 3, Comments::Anywhere)) {
        entries.push_back({{fields[0], fields[1], folder + "\\" + fields[1] + ".dat"}});
        if (entries.size() > 1) ParseLook(fields[2], entries.back());
    }
}

void CaptionStyleLibrary::DrawStyledText(PixelImage& frame, const CaptionStyle& style,
                                         const MotionState& motion, float scale) const
{
    const FloatRect exact = FloatRect::Of(frame.Bounds()).Part(style.displayRect);
    const MovedOverlay moved = ApplyMotion(motion, exact.Pixels(), frame.Bounds());
    if (style.text.empty() || moved.rect.IsEmpty() || moved.opacity == 0 || !(scale > 0)) return;

    // Breaks lines for the sequence's size, so that they are the same in every preview and in the output.
    // Half a pixel is always rounded up, although the quotient isn't exact.
    const TextFont font = style.font.Usable();
    const int width = Truncated(exact.width / scale + 0.501);
    const int margin =
        Truncated(std::min(std::abs(float(font.height)) / 6, float(width) / 20)); // on each side
    const TextLayout layout{style.text,
                            font,
                            std::abs(float(font.height)),
                            width - 2 * margin,
                            Truncated(exact.height / scale + 0.5),
                            style.align};
    const auto paint = [&](PixelImage& target, const PixelRect& box) {
        const Transform place =
            Transform::Stretch({float(-margin), 0, float(width), float(layout.height)}, FloatRect::Of(box));
        Lettering{Transformed(TextOutline(layout), place), box, scale * moved.scale}.Paint(
            target, style, ChosenEntry(entries, style.styleName));
    };
    if (style.backImage && !style.backImageRect.IsEmpty()) {
        PixelImage box = frame.Part(moved.rect);
        const PixelRect shown = moved.rect.Common(frame.Bounds());
        DrawScaled(box, frame.Bounds().Part(style.backImageRect).Moved(-shown.left, -shown.top),
                   *style.backImage, moved.opacity);
    }
    if (moved.angle == 0 && moved.opacity == 255) return paint(frame, moved.rect);

    const PixelRect size = SizeFor(moved.rect);
    PixelImage layer = PixelImage::Filled(size.Width(), size.Height(), 0);
    paint(layer, layer.Bounds());
    DrawTransformed(frame, moved.rect, Transform::Turn(moved.angle, FloatRect::Of(moved.rect).Center()),
                    layer, moved.opacity);
}
