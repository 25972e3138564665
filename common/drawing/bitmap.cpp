#include "common/drawing/bitmap.h"

#include <algorithm>
#include <cstdint>
#include <vector>

#include "framework/dc.h"
#include "framework/wnd.h"

namespace {

CRect CompleteRect(const CRect& rect, CSize size)
{
    const bool ownSize = rect.right < 0 || rect.bottom < 0;
    return CRect(rect.TopLeft(), {ownSize || !rect.Width() ? int(size.cx) : rect.Width(),
                                  ownSize || !rect.Height() ? int(size.cy) : rect.Height()});
}

// Reads the rows of a bitmap as 32-bit colours. Their upper byte is undefined.
class RowReader
{
public:
    // The compiler makes a loop over whole blocks faster.
    static constexpr size_t Block = 256;

    RowReader(HBITMAP bitmap, CSize size, int rowsAtOnce)
        : bitmap(bitmap), pixels((size_t(size.cx) * rowsAtOnce + Block - 1) / Block * Block)
    {
        info.bmiHeader = {sizeof info.bmiHeader, size.cx, -size.cy, 1, 32, BI_RGB};
    }

    bool Read(HDC screen, int row, int rows)
    {
        return GetDIBits(screen, bitmap, row, rows, pixels.data(), &info, DIB_RGB_COLORS) == rows;
    }
    bool Differs(const RowReader& other) const
    {
        uint32_t difference = 0;
        for (size_t start = 0; start < pixels.size(); start += Block) {
            const uint32_t *const own = &pixels[start], *const others = &other.pixels[start];
            for (size_t i = 0; i < Block; ++i) difference |= own[i] ^ others[i];
        }
        return difference & 0xFFFFFF;
    }

private:
    HBITMAP bitmap;
    std::vector<uint32_t> pixels;
    BITMAPINFO info{};
};

} // namespace

CSize BitmapSize(HBITMAP bitmap)
{
    BITMAP record{};
    GetObjectW(bitmap, sizeof record, &record);
    return {int(record.bmWidth), int(record.bmHeight)};
}

CRect DrawBitmapAt(HBITMAP bitmap, HDC dc, const RECT& rect)
{
    if (!bitmap) return rect;
    const CRect target = CompleteRect(rect, BitmapSize(bitmap));
    BitBlt(dc, target.left, target.top, target.Width(), target.Height(), CBitmapDC(dc, bitmap), 0, 0,
           SRCCOPY);
    return target;
}

CRect DrawBitmapStretched(HBITMAP bitmap, HDC dc, const RECT& rect)
{
    if (!bitmap) return rect;
    const CSize size = BitmapSize(bitmap);
    const CRect target = CompleteRect(rect, size);
    const int mode = SetStretchBltMode(dc, HALFTONE);
    StretchBlt(dc, target.left, target.top, target.Width(), target.Height(), CBitmapDC(dc, bitmap), 0, 0,
               size.cx, size.cy, SRCCOPY);
    SetStretchBltMode(dc, mode);
    return target;
}

CBitmap CopyDCRectToBitmap(HDC dc, const RECT& rect, bool dibSection)
{
    const CRect area(rect);
    if (area.IsEmpty()) return {};
    CBitmap copy;
    if (dibSection) {
        BITMAPINFO info{};
        info.bmiHeader = {sizeof info.bmiHeader, area.Width(), area.Height(), 1, 24, BI_RGB};
        copy.Reset(CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, nullptr, nullptr, 0));
    } else {
        copy.Reset(CreateCompatibleBitmap(dc, area.Width(), area.Height()));
    }
    if (!copy ||
        !BitBlt(CBitmapDC(dc, copy), 0, 0, area.Width(), area.Height(), dc, area.left, area.top, SRCCOPY))
        return {};
    return copy;
}

CBitmap CropBitmap(HBITMAP bitmap, const RECT& rect)
{
    const CRect area(std::max(0l, rect.left), std::max(0l, rect.top), rect.right, rect.bottom);
    if (!bitmap || area.IsEmpty()) return {};
    const CClientDC screen(nullptr);
    CMemoryDC part(screen, area.Size());
    part.FillSolidRect(CRect({}, area.Size()), RGB(0, 0, 0));
    const CSize inside = area.Common(CRect({}, BitmapSize(bitmap))).Size();
    BitBlt(part, 0, 0, inside.cx, inside.cy, CBitmapDC(screen, bitmap), area.left, area.top, SRCCOPY);
    return part.TakeBitmap();
}

bool BitmapsDiffer(HBITMAP first, HBITMAP second)
{
    const CSize size = BitmapSize(first);
    if (!(size == BitmapSize(second))) return true;
    if (size.cx == 0) return false;
    // Uses as many rows as fit into the processor's cache, so that the pictures are read only once.
    const int rowsAtOnce = std::clamp(16384 / int(size.cx), 1, int(size.cy));
    RowReader firstRows(first, size, rowsAtOnce), secondRows(second, size, rowsAtOnce);
    const CClientDC screen(nullptr);
    for (int row = 0; row < size.cy; row += rowsAtOnce) {
        const int rows = std::min(rowsAtOnce, int(size.cy) - row);
        const bool read = firstRows.Read(screen, row, rows) && secondRows.Read(screen, row, rows);
        if (!read || firstRows.Differs(secondRows)) return true;
    }
    return false;
}

// Other programs, such as the clipboard's history or a remote desktop, hold it for moments.
static bool OpenClipboardOf(HWND owner)
{
    for (int tries = 20; tries; --tries, Sleep(20))
        if (OpenClipboard(owner)) return true;
    return false;
}

bool CopyBitmapToClipboard(CBitmap bitmap)
{
    // Only a window can own the contents of the clipboard.
    CWnd owner;
    if (!bitmap || !owner.Create({.style = 0, .parent = HWND_MESSAGE}) || !OpenClipboardOf(owner))
        return false;
    EmptyClipboard();
    const bool taken = SetClipboardData(CF_BITMAP, bitmap) != nullptr;
    if (taken) (void)bitmap.Detach();
    CloseClipboard();
    return taken;
}
