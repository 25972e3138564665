// A white surface in memory to draw on, and what can be seen of it afterwards.
#pragma once

#include "framework/dc.h"

struct Canvas : CMemoryDC
{
    Canvas(int width, int height) : CMemoryDC(CClientDC(nullptr), CSize(width, height))
    {
        FillSolidRect(CRect(0, 0, width, height), white);
    }

    COLORREF At(int x, int y) const { return GetPixel(*this, x, y); }
    // The smallest rectangle around all pixels of the colour, or of any colour but white.
    CRect Bounds(COLORREF color = white) const
    {
        CRect bounds;
        for (int y = 0; y < Size().cy; ++y)
            for (int x = 0; x < Size().cx; ++x)
                if (color == white ? At(x, y) != white : At(x, y) == color) {
                    const CRect pixel(x, y, x + 1, y + 1);
                    UnionRect(&bounds, &bounds, &pixel);
                }
        return bounds;
    }

    static constexpr COLORREF white = RGB(255, 255, 255);
};

inline std::ostream& operator<<(std::ostream& out, const CRect& rect)
{
    return out << rect.left << ',' << rect.top << ',' << rect.right << ',' << rect.bottom;
}
