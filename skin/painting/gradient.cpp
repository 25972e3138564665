/*
 * Lets GDI fill the rectangle between two opposite corners, each with its own colour.
 */
#include "skin/painting/gradient.h"

void FillGradient(const CDC& dc, const CRect& rect, const Gradient& gradient)
{
    const auto vertex = [](int x, int y, COLORREF color) {
        // Vertices hold 16 bits per component, so each byte moves to the upper half: 0x80 becomes
        // 0x8000.
        return TRIVERTEX{x,
                         y,
                         COLOR16(GetRValue(color) << 8),
                         COLOR16(GetGValue(color) << 8),
                         COLOR16(GetBValue(color) << 8),
                         0};
    };
    TRIVERTEX corners[]{vertex(rect.left, rect.top, gradient.top),
                        vertex(rect.right, rect.bottom, gradient.bottom)};
    GRADIENT_RECT whole{0, 1};
    GradientFill(dc, corners, 2, &whole, 1, GRADIENT_FILL_RECT_V);
}
