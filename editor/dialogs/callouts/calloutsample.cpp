/*
 * Composes the checkerboard and the box in an image of the reserved size and then draws it to the
 * window in one step.
 */
#include "editor/dialogs/callouts/calloutsample.h"

#include "editor/dialogs/callouts/resource.h"
#include "editor/effects/overlays/shapepath.h"
#include "editor/effects/pixels/bitmaps.h"
#include "skin/itemrect.h"

void DrawCalloutSample(const CWnd& dialog, const CDC& dc, CalloutTextStyle style, float margin)
{
    const CRect place = ItemRect(dialog, IDC_CALLOUT_SAMPLE);
    PixelImage sample = PixelImage::Filled(place.Width(), place.Height(), opaqueWhite);
    const int square = dialog.Scale(10);
    // Odd rows start one square later. With squares of 10 pixels, the row at y = 0 has grey ones
    // at 0, 20 and so on, the row at y = 10 at 10, 30 and so on.
    for (int y = 0; y < sample.Height(); y += square)
        for (int x = y / square % 2 * square; x < sample.Width(); x += 2 * square)
            sample.Fill({x, y, x + square, y + square}, 0xFFC8C8C8);
    style.noBorder = 1;
    // A margin of 20 leaves a box of 60 percent in each direction.
    const FloatRect box =
        FloatRect::Of(sample.Bounds()).Part({margin, margin, 100 - 2 * margin, 100 - 2 * margin});
    DrawShapePath(sample, box, "M0 0; A100 100", style);
    ShowImage(dc, place.left, place.top, sample);
}
