/*
 * Writes the current local time on a frame, in a box computed once from the frame size, so the
 * pictures given to Draw must have that size.
 */
#include "recorder/capture/timestamppainter.h"

#include "recfile/overlays/captionparts.h"
#include "recorder/settings/configblocks.h"

TimeStampPainter::TimeStampPainter(const TimeStampStyle& style, CSize frame)
    : style(style), font(CreateFontIndirectW(&style.font)), box(PlaceOfTime(StoreTimeStamp(style), frame))
{
}

void TimeStampPainter::Draw(const DibCanvas& picture) const
{
    const CDC dc(picture);
    const SelectGuard select(dc, font);
    // A colour here may use only its three low bytes.
    if (style.fillBackground) dc.FillSolidRect(box, style.backgroundColor & 0xFFFFFF);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, style.textColor);
    dc.DrawText(FormatLocalTime("%Y-%m-%d %H:%M:%S"), box, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}
