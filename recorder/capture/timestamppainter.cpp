#include "recorder/capture/timestamppainter.h"

#include "recorder/settings/placement.h"

void TimeStampPainter::Draw(const DibCanvas& picture) const
{
    const CDC dc(picture);
    const SelectGuard select(dc, font);
    const CString text = FormatLocalTime("%Y-%m-%d %H:%M:%S");
    const CRect frame({}, picture.Size());
    const CRect place = PlacementOfTenths(style.x, style.y, style.width, style.height).On(frame);
    const CRect box = BoxForText(place, dc.TextSize(text), frame);
    if (style.fillBackground) dc.FillSolidRect(box, style.backgroundColor);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, style.textColor);
    dc.DrawText(text, box, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}
