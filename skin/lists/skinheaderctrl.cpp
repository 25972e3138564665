#include "skin/lists/skinheaderctrl.h"

#include "framework/wide.h"
#include "skin/painting/gradient.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

SkinHeaderCtrl::SkinHeaderCtrl()
    : gradient(SkinHost::Get().Look().list.header), textColor(SkinHost::Get().Look().list.textColor)
{
    OnMessage(WM_PAINT, &SkinHeaderCtrl::OnPaint);
    OnMessage(WM_ERASEBKGND, &SkinHeaderCtrl::OnEraseBackground);
    OnMessage(HDM_LAYOUT, &SkinHeaderCtrl::OnLayout);
}

void SkinHeaderCtrl::PreSubclassWindow()
{
    ChangeStyle(0, HDS_FULLDRAG); // resizes columns immediately instead of drawing a line
}

void SkinHeaderCtrl::SetGradient(int red, int green, int blue, int newStep)
{
    gradient.top = RGB(red, green, blue);
    step = newStep;
    Invalidate();
}

void SkinHeaderCtrl::SetTextColor(COLORREF color)
{
    textColor = color;
    Invalidate();
}

void SkinHeaderCtrl::SetHeightFactor(float factor)
{
    heightFactor = factor;
}

int SkinHeaderCtrl::UsualHeight() const
{
    const CClientDC dc(*this);
    const SelectGuard font(dc, GetFont());
    return dc.TextSize("Ay").cy + Scale(8);
}

LRESULT SkinHeaderCtrl::OnLayout(WPARAM, LPARAM lParam)
{
    const LRESULT result = Default();
    const HDLAYOUT& layout = *reinterpret_cast<const HDLAYOUT*>(lParam);
    if (Style() & HDS_HIDDEN) return result;
    const int height = int(std::max(layout.pwpos->cy, UsualHeight()) * heightFactor);
    // The rows begin below the header.
    layout.prc->top += height - layout.pwpos->cy;
    layout.pwpos->cy = height;
    return result;
}

int SkinHeaderCtrl::InsertColumn(int index, std::string_view caption, int alignment, int width)
{
    std::wstring wide = Wide(caption);
    HDITEMW item{};
    item.mask = HDI_TEXT | HDI_FORMAT | (width == -1 ? 0 : HDI_WIDTH);
    item.pszText = wide.data();
    item.fmt = HDF_STRING | alignment;
    item.cxy = width;
    return int(Send(HDM_INSERTITEMW, index, LPARAM(&item)));
}

HDITEMW SkinHeaderCtrl::Item(int column, UINT mask) const
{
    HDITEMW item{};
    item.mask = mask;
    Send(HDM_GETITEMW, column, LPARAM(&item));
    return item;
}

CString SkinHeaderCtrl::Caption(int column) const
{
    wchar_t text[260] = {};
    HDITEMW item{};
    item.mask = HDI_TEXT;
    item.pszText = text;
    item.cchTextMax = 260;
    return Send(HDM_GETITEMW, column, LPARAM(&item)) ? Narrow(item.pszText) : CString();
}

int SkinHeaderCtrl::ColumnWidth(int column) const
{
    return Item(column, HDI_WIDTH).cxy;
}

void SkinHeaderCtrl::SetColumnWidth(int column, int width)
{
    HDITEMW item{};
    item.mask = HDI_WIDTH;
    item.cxy = width;
    Send(HDM_SETITEMW, column, LPARAM(&item));
}

CRect SkinHeaderCtrl::ColumnRect(int column, HWND in) const
{
    CRect rect;
    Send(HDM_GETITEMRECT, column, LPARAM(&rect));
    MapWindowPoints(*this, in, reinterpret_cast<POINT*>(&rect), 2);
    return rect;
}

UINT SkinHeaderCtrl::Alignment(int column) const
{
    const int justify = Item(column, HDI_FORMAT).fmt & HDF_JUSTIFYMASK;
    return justify == HDF_RIGHT ? DT_RIGHT : justify == HDF_CENTER ? DT_CENTER : DT_LEFT;
}

std::vector<SkinHeaderCtrl::Column> SkinHeaderCtrl::Columns(HWND in) const
{
    std::vector<Column> columns;
    for (int i = 0; i < Count(); ++i) columns.push_back({i, ColumnRect(i, in), Alignment(i)});
    return columns;
}

void SkinHeaderCtrl::DrawGradient(const CDC& dc, const CRect& rect) const
{
    const int lower = step ? -*step * rect.Height() : 0;
    FillGradient(dc, rect, {gradient.top, step ? Shade(gradient.top, lower) : gradient.bottom});
}

void SkinHeaderCtrl::OnPaint()
{
    const CPaintDC dc(*this);
    const CRect client = ClientRect();
    DrawGradient(dc, client);
    SetBkMode(dc, TRANSPARENT);
    ::SetTextColor(dc, Readable(textColor, gradient.top));
    for (int i = 0; i < Count(); ++i) DrawColumn(dc, i);
}

void SkinHeaderCtrl::DrawColumn(const CDC& dc, int column) const
{
    const CRect rect = ColumnRect(column, *this);
    const CRect divider(rect.right - 1, rect.top + Scale(4), rect.right, rect.bottom - Scale(4));
    dc.FillSolidRect(divider, Shade(gradient.top, 40));

    const CRect room = DrawBesideCaption(dc, column, rect.Shrunk(Scale(6), 0));
    if (room.Width() <= 0) return;
    dc.DrawText(Caption(column), room,
                Alignment(column) | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}
