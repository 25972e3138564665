// A white bitmap in memory to draw on, and functions that examine it.
#pragma once

#include <ostream>

#include "framework/dc.h"

struct Canvas : CMemoryDC
{
    static constexpr COLORREF white = RGB(255, 255, 255);

    Canvas(int width, int height) : CMemoryDC(CClientDC(nullptr), CSize(width, height))
    {
        FillSolidRect(CRect(0, 0, width, height), white);
    }

    COLORREF At(int x, int y) const { return GetPixel(*this, x, y); }
    // Returns the smallest rectangle that contains everything that was drawn, or all pixels of one colour.
    CRect Bounds() const
    {
        return BoundsOf([](COLORREF color) { return color != white; });
    }
    CRect Bounds(COLORREF wanted) const
    {
        return BoundsOf([=](COLORREF color) { return color == wanted; });
    }

private:
    template<class Counts>
    CRect BoundsOf(Counts counts) const
    {
        CRect bounds;
        for (int y = 0; y < Size().cy; ++y)
            for (int x = 0; x < Size().cx; ++x)
                if (const CRect pixel(x, y, x + 1, y + 1); counts(At(x, y)))
                    UnionRect(&bounds, &bounds, &pixel);
        return bounds;
    }
};

inline std::ostream& operator<<(std::ostream& out, const CRect& rect)
{
    return out << rect.left << ',' << rect.top << ',' << rect.right << ',' << rect.bottom;
}
