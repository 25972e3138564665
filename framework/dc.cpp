#include "framework/dc.h"

#include "framework/direction.h"
#include "framework/wide.h"
#include "framework/wnd.h"

void CDC::FillSolidRect(const RECT& rect, COLORREF color) const
{
    SetDCBrushColor(dc, color);
    ::FillRect(dc, &rect, HBRUSH(GetStockObject(DC_BRUSH)));
}

void CDC::FrameRect(const RECT& rect, COLORREF color) const
{
    SetDCBrushColor(dc, color);
    ::FrameRect(dc, &rect, HBRUSH(GetStockObject(DC_BRUSH)));
}

int CDC::DrawText(std::string_view text, const RECT& rect, UINT format) const
{
    std::wstring wide = Wide(text);
    RECT box = rect;
    if (IsRightToLeft(wide)) format |= DT_RTLREADING;
    return ::DrawTextW(dc, wide.c_str(), int(wide.size()), &box, format & ~DT_MODIFYSTRING);
}

CSize CDC::TextSize(std::string_view text) const
{
    const std::wstring wide = Wide(text);
    CSize size;
    GetTextExtentPoint32W(dc, wide.c_str(), int(wide.size()), &size);
    return size;
}

int CDC::WrappedHeight(std::string_view text, int width) const
{
    CRect box(0, 0, width, 0);
    const std::wstring wide = Wide(text);
    ::DrawTextW(dc, wide.c_str(), int(wide.size()), &box, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX);
    return box.Height();
}

CMemoryDC::CMemoryDC(HDC like, CSize size)
    : CDC(CreateCompatibleDC(like)), size(size),
      bitmap(CreateCompatibleBitmap(like, std::max(1L, size.cx), std::max(1L, size.cy))),
      old(SelectObject(dc, bitmap))
{
}

CMemoryDC::~CMemoryDC()
{
    SelectObject(dc, old);
    DeleteDC(dc);
}

CBitmap CMemoryDC::TakeBitmap()
{
    SelectObject(dc, old);
    return std::move(bitmap);
}

CPaintDC::CPaintDC(CWnd& window)
    : CDC(nullptr), window(window), screen(BeginPaint(window, &paint)), area(paint.rcPaint),
      memory(screen, area.Size())
{
    SetLayout(memory, GetLayout(screen)); // otherwise, windows with right-to-left layout would be mirrored
    dc = memory;
    SetViewportOrgEx(dc, -area.left, -area.top, nullptr);
    if (HFONT font = window.GetFont()) oldFont = SelectObject(dc, font);
}

CPaintDC::~CPaintDC()
{
    if (oldFont) SelectObject(dc, oldFont);
    SetViewportOrgEx(dc, 0, 0, nullptr);
    BitBlt(screen, area.left, area.top, area.Width(), area.Height(), dc, 0, 0, SRCCOPY);
    EndPaint(window, &paint);
}
