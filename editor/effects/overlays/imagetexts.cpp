#include "editor/effects/overlays/imagetexts.h"

void WriteText(PixelImage& image, FloatPoint corner, const TextLayout& layout, Pixel color)
{
    Coverage::Filled(Transformed(TextOutline(layout), Transform::Move(corner)), image.Bounds(),
                     Coverage::Winding)
        .Paint(image, color);
}
