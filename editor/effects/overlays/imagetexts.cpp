#include "editor/effects/overlays/imagetexts.h"

void WriteText(PixelImage& image, FloatPoint corner, const TextLayout& layout, Pixel color)
{
    Coverage::Filled(Transformed(TextOutline(layout), Transform::Move(corner)), image.Bounds(),
                     Coverage::Winding)
        .Paint(image, color);
}

void DrawTextsOnImage(PixelImage& image, std::span<const FloatRect> rects, std::span<const CString> texts)
{
    for (size_t i = 0; i < rects.size() && i < texts.size(); ++i) {
        const FloatRect box = FloatRect::Of(image.Bounds()).Part(rects[i]);
        WriteText(
            image, {box.x > image.Width() ? 0 : box.x, box.y},
            {texts[i], {{}, "Arial"}, 32 * pixelsOfPoint, Truncated(box.width), Truncated(box.height), 1},
            Argb(255, 255, 0, 0));
    }
}
