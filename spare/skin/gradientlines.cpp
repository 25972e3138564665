#include "spare/skin/gradientlines.h"

void FillGradientLines(const CDC& dc, const CRect& rect, COLORREF from, COLORREF to, GradientWay way)
{
    const bool across = way == GradientWay::LeftToRight;
    const int count = across ? rect.Width() : rect.Height();
    for (int i = 0; i < count; ++i) {
        const auto blend = [&](int first, int last) { return first + (last - first) * i / count; };
        const COLORREF color =
            RGB(blend(GetRValue(from), GetRValue(to)), blend(GetGValue(from), GetGValue(to)),
                blend(GetBValue(from), GetBValue(to)));
        const CPoint corner(rect.left + (across ? i : 0), rect.top + (across ? 0 : i));
        dc.FillSolidRect(CRect(corner, across ? CSize(1, rect.Height()) : CSize(rect.Width(), 1)), color);
    }
}
