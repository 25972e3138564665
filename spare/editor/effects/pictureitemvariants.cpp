#include "spare/editor/effects/pictureitemvariants.h"

#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/scaling.h"

static PixelImage Tinted(const PixelImage& picture, Pixel color, int level)
{
    PixelImage tinted = picture.Copy(true);
    if (level < 1) return tinted;
    const auto strength = [&](int channel) { return channel + (255 - channel) * level / 100; };
    MapPixels(tinted, [&](Pixel pixel) {
        return Argb(Alpha(pixel) * std::max(0, 100 - level) / 100, Red(pixel) * strength(Red(color)) / 255,
                    Green(pixel) * strength(Green(color)) / 255, Blue(pixel) * strength(Blue(color)) / 255);
    });
    return tinted;
}

void DrawPictureItemTinted(PixelImage& target, const MovedOverlay& place, const PixelImage& picture,
                           const PictureStyle& style, float scale)
{
    PictureStyle plain = style;
    plain.keyLevel = 0;
    plain.mask = {};
    DrawPictureItem(target, place, Tinted(picture, FromColorRef(style.keyColor), style.keyLevel), plain, {},
                    scale);
}

void ApplyPictureStyle(PixelImage& picture, const PictureStyle& style)
{
    PictureStyle upright = style;
    upright.quarterTurns = upright.flipHorizontal = upright.flipVertical = 0;
    const PixelRect reach = ReachOfPictureItem(picture.Bounds(), upright, 1);
    PixelImage styled = PixelImage::Filled(reach.Width(), reach.Height(), clearWhite);
    if (!styled.IsValid()) return;
    DrawPictureItemTinted(styled, {picture.Bounds().Moved(-reach.left, -reach.top)}, picture, upright);
    const int turns = style.quarterTurns > 0 && style.quarterTurns < 4 ? style.quarterTurns : 0;
    for (int i = 0; i < turns; ++i) styled = styled.TurnedClockwise();
    styled.Flip(style.flipHorizontal, style.flipVertical);
    picture = std::move(styled);
}

PixelImage ComposeMaskOverBlack(const PixelImage& picture, const PixelImage& mask, Pixel limits)
{
    PixelImage composed(std::min(picture.Width(), mask.Width()), std::min(picture.Height(), mask.Height()));
    FillPixels(composed, [&](int x, int y) {
        const Pixel light = mask.At(x, y);
        const bool isDark =
            Red(light) < Red(limits) && Green(light) < Green(limits) && Blue(light) < Blue(limits);
        return isDark ? opaqueBlack : picture.At(x, y) | opaqueBlack;
    });
    return composed;
}

void DrawMask(PixelImage& target, const PixelRect& rect, const PixelImage& frame,
              const MaskSelection& selection, const MaskLibrary& masks)
{
    const SharedImage mask = masks.Picture(selection.name);
    if (!mask || !frame.IsValid()) return;
    PixelImage see = mask->Copy(true);
    MapPixels(see, [](Pixel pixel) { return pixel == opaqueWhite ? clearWhite : pixel; });
    DrawScaled(target, rect, frame);
    DrawScaled(target, frame.Bounds().Part(selection.rect), see);
}
