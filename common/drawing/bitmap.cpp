#include "common/drawing/bitmap.h"

#include "framework/dc.h"
#include "framework/wnd.h"

namespace {

CRect CompleteRect(const CRect& rect, CSize size)
{
    const bool ownSize = rect.right < 0 || rect.bottom < 0;
    return CRect(rect.TopLeft(), {ownSize || !rect.Width() ? int(size.cx) : rect.Width(),
                                  ownSize || !rect.Height() ? int(size.cy) : rect.Height()});
}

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
