#include "spare/common/painting.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "framework/dc.h"

namespace {

struct StepColor
{
    int red, green, blue;

    COLORREF Value() const { return RGB(red, green, blue); }
    void Darken(int step, const StepColor& lowest)
    {
        red = std::max(red - step, lowest.red);
        green = std::max(green - step, lowest.green);
        blue = std::max(blue - step, lowest.blue);
    }
};

// Limits everything that is drawn during its lifetime to the rounded rectangle.
class RoundClip
{
public:
    RoundClip(HDC dc, const RECT& rect, int cornerSize) : dc(dc), state(SaveDC(dc))
    {
        BeginPath(dc);
        RoundRect(dc, rect.left, rect.top, rect.right, rect.bottom, cornerSize, cornerSize);
        EndPath(dc);
        SelectClipPath(dc, RGN_AND);
    }
    RoundClip(const RoundClip&) = delete;
    ~RoundClip() { RestoreDC(dc, state); }

private:
    HDC dc;
    int state;
};

} // namespace

void FillGradientRectShort(HDC dc, const RECT& rect, int direction, int red, int blue, int green, int step)
{
    FillGradientRectSquare(dc, rect, direction, red, blue, green, step, 0, 0, 0);
}

void FillGradientRectSquare(HDC dc, const RECT& rect, int direction, int red, int blue, int green, int step,
                            int lowestRed, int lowestBlue, int lowestGreen)
{
    const CDC target(dc);
    StepColor color{red, green, blue};
    const auto strip = [&](int left, int top, int right, int bottom) {
        target.FillSolidRect(CRect(left, top, right, bottom), color.Value());
        color.Darken(step, {lowestRed, lowestGreen, lowestBlue});
    };
    const auto part = [&](const CRect& half, int way) {
        FillGradientRectShort(dc, half, way, red, blue, green, step);
    };
    const auto [left, top, right, bottom] = rect;
    const int middleX = int(right - (right - left) / 2.0), middleY = int(bottom - (bottom - top) / 2.0);
    const CRect leftPart(left, top, middleX, bottom), rightPart(middleX, top, right, bottom);
    const CRect upperPart(left, top, right, middleY), lowerPart(left, middleY, right, bottom);

    switch (direction) {
    case 0:
        for (int x = left; x <= right; ++x) strip(x, top, x + 1, bottom);
        break;
    case 1:
        for (int x = right; x >= left; --x) strip(x - 1, top, x, bottom);
        break;
    case 2:
        for (int y = top; y <= bottom; ++y) strip(left, y, right, y + 1);
        break;
    case 3:
        for (int y = bottom; y >= top; --y) strip(left, y - 1, right, y);
        break;
    case 4:
        part(leftPart, 1);
        part(rightPart, 0);
        break;
    case 5:
        part(leftPart, 0);
        part(rightPart, 1);
        break;
    case 6:
        part(upperPart, 3);
        part(lowerPart, 2);
        break;
    case 7:
        part(upperPart, 2);
        part(lowerPart, 3);
        break;
    }
}

void FillGradientRect(HDC dc, const RECT& rect, int direction, int cornerSize, int red, int blue, int green,
                      int step, int lowestRed, int lowestBlue, int lowestGreen)
{
    std::optional<RoundClip> clip;
    if (cornerSize > 0) clip.emplace(dc, rect, cornerSize);
    FillGradientRectSquare(dc, rect, direction, red, blue, green, step, lowestRed, lowestBlue, lowestGreen);
}

void DrawRectOutline(HDC dc, const RECT& rect)
{
    MoveToEx(dc, rect.left, rect.top, nullptr);
    LineTo(dc, rect.right, rect.top);
    LineTo(dc, rect.right, rect.bottom);
    LineTo(dc, rect.left, rect.bottom);
    LineTo(dc, rect.left, rect.top);
}

void AddColorNoise(HDC dc, const RECT& rect, int amplitude)
{
    const auto noisy = [=](int component) {
        const int noise = int((std::rand() / double(RAND_MAX) - 0.5) * amplitude);
        return std::clamp(component + noise, 0, 255);
    };
    for (int y = rect.top; y < rect.bottom; ++y)
        for (int x = rect.left; x < rect.right; ++x) {
            const COLORREF color = GetPixel(dc, x, y);
            if (color == CLR_INVALID) continue; // outside the surface
            const int red = noisy(GetRValue(color)), green = noisy(GetGValue(color)),
                      blue = noisy(GetBValue(color));
            SetPixel(dc, x, y, RGB(red, green, blue));
        }
}

void DrawGridMarks(HDC dc, const RECT& rect, int markSize, int columns, int rows)
{
    const CDC target(dc);
    const CRect area(rect);
    if (columns < 1 || rows < 1 || area.IsEmpty()) return;
    const auto [left, top, right, bottom] = area;
    const int cellWidth = area.Width() / columns, cellHeight = area.Height() / rows;
    for (int row = 0; row < rows; ++row) {
        const int y = top + row * cellHeight;
        target.FillSolidRect(CRect(left, y, right, y + 1), RGB(0, 0, 0));
        target.FillSolidRect(CRect(left, y + 1, right, y + 2), RGB(255, 255, 255));
    }
    for (int column = 0; column < columns; ++column) {
        const int x = left + column * cellWidth;
        target.FillSolidRect(CRect(x, top, x + 1, bottom), RGB(0, 0, 0));
        target.FillSolidRect(CRect(x + 1, top, x + 2, bottom), RGB(255, 255, 255));
    }
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const CPoint corner(left + column * cellWidth - markSize / 2,
                                top + row * cellHeight - markSize / 2);
            target.FrameRect(CRect(corner, CSize(markSize, markSize)), RGB(0, 0, 0));
        }
}
