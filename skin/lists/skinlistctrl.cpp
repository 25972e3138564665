#include "skin/lists/skinlistctrl.h"

#include <algorithm>

#include "common/drawing/bitmap.h"
#include "framework/direction.h"
#include "framework/wide.h"
#include "skin/controls/field.h"
#include "skin/painting/shades.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

SkinListCtrl::SkinListCtrl() : textColor(SkinHost::Get().Look().list.textColor)
{
    OnMessage(WM_PAINT, &SkinListCtrl::OnPaint);
    OnMessage(WM_ERASEBKGND, &SkinListCtrl::OnEraseBackground);
    OnMessage(WM_NCCALCSIZE, &SkinListCtrl::OnNcCalcSize);
    OnMessage(WM_LBUTTONDOWN, &SkinListCtrl::OnLButtonDown);
    OnMessage(WM_LBUTTONDBLCLK, &SkinListCtrl::OnLButtonDown);
    OnMessage(WM_KEYDOWN, &SkinListCtrl::OnKeyDown);
    OnMessage(WM_HSCROLL, &SkinListCtrl::OnHScroll);
    OnMessage(WM_VSCROLL, &SkinListCtrl::OnVScroll);
    OnMessage(WM_SETFOCUS, &SkinListCtrl::OnFocusChange);
    OnMessage(WM_KILLFOCUS, &SkinListCtrl::OnFocusChange);
    OnMessage(WM_WINDOWPOSCHANGED, &SkinListCtrl::OnWindowPosChanged);
    OnMessage(WM_SHOWWINDOW, &SkinListCtrl::OnShowWindow);
    OnMessage(WM_ENABLE, &SkinListCtrl::OnEnable);
    OnMessage(WM_PARENTNOTIFY, &SkinListCtrl::OnParentNotify);
    OnMessage(WM_CTLCOLOREDIT, &SkinListCtrl::ColorEdit);
    OnMessage(WM_DPICHANGED_AFTERPARENT, &SkinListCtrl::MeasureRows);
    OnReflected(WM_MEASUREITEM, &SkinListCtrl::MeasureItem);
    for (const UINT code : {HDN_BEGINTRACKW, HDN_BEGINTRACKA, HDN_DIVIDERDBLCLICKW, HDN_DIVIDERDBLCLICKA})
        OnNotify(0, code, &SkinListCtrl::OnColumnResize);
    vScroll.target = hScroll.target = this;
}

void SkinListCtrl::PreSubclassWindow()
{
    // With this style, the control asks for the height of its rows. The flat design has no sunken border.
    ChangeStyle(WS_BORDER, LVS_OWNERDRAWFIXED);
    SetWindowLongPtrW(*this, GWL_EXSTYLE, GetWindowLongPtrW(*this, GWL_EXSTYLE) & ~WS_EX_CLIENTEDGE);
    Send(LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_FULLROWSELECT, LVS_EX_FULLROWSELECT);
    Send(LVM_SETBKCOLOR, 0, SkinHost::Get().Look().list.backColor);
    header.Subclass(Header());
    SetWindowPos(*this, nullptr, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    MeasureRows();
}

void SkinGridList::PreSubclassWindow()
{
    SkinListCtrl::PreSubclassWindow();
    SetRowHeight(SkinHost::Get().Look().list.rowHeight);
}

LRESULT SkinListCtrl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    const LRESULT result = CListCtrl::WindowProc(message, wParam, lParam);
    // Windows doesn't repaint when rows outside the view change, but the scroll bars must.
    if (message == LVM_INSERTITEMW || message == LVM_DELETEITEM || message == LVM_DELETEALLITEMS ||
        message == LVM_SETITEMCOUNT)
        SyncScrollBars();
    return result;
}

// Columns and rows.

void SkinListCtrl::SetHeaderHeightFactor(float factor)
{
    header.SetHeightFactor(factor);
    MeasureRows();
}

void SkinListCtrl::SetRowHeight(int height)
{
    rowHeight = height;
    MeasureRows();
}

// The control only measures its rows and header when its size changes.
void SkinListCtrl::MeasureRows()
{
    const CRect rect = WindowRect();
    WINDOWPOS place{*this,
                    nullptr,
                    0,
                    0,
                    rect.Width(),
                    rect.Height(),
                    SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOOWNERZORDER};
    Send(WM_WINDOWPOSCHANGED, 0, LPARAM(&place));
    Invalidate();
}

LRESULT SkinListCtrl::MeasureItem(WPARAM, LPARAM lParam)
{
    const CClientDC dc(*this);
    const SelectGuard font(dc, GetFont());
    const int needed = dc.TextSize("Ay").cy + Scale(4);
    reinterpret_cast<MEASUREITEMSTRUCT*>(lParam)->itemHeight = std::max(Scale(rowHeight), needed);
    return TRUE;
}

void SkinListCtrl::SetRowTextColor(COLORREF color)
{
    textColor = color;
    Invalidate();
}

void SkinListCtrl::Add(Colors& colors, int column, int row, COLORREF color)
{
    colors.try_emplace({column, row}, color);
    Invalidate();
}

SkinListCtrl::Color SkinListCtrl::Find(const Colors& colors, int column, int row)
{
    auto found = colors.find({column, row});
    if (found == colors.end()) found = colors.find({column, AllRows});
    return found == colors.end() ? std::nullopt : Color(found->second);
}

bool SkinListCtrl::GetCheck(int row) const
{
    return Send(LVM_GETITEMSTATE, row, LVIS_STATEIMAGEMASK) == INDEXTOSTATEIMAGEMASK(2);
}

void SkinListCtrl::SetCheck(int row, bool checked)
{
    LVITEMW item{};
    item.stateMask = LVIS_STATEIMAGEMASK;
    item.state = INDEXTOSTATEIMAGEMASK(checked ? 2 : 1);
    Send(LVM_SETITEMSTATE, row, LPARAM(&item));
}

// The scroll bars.

LRESULT SkinListCtrl::OnNcCalcSize(WPARAM, LPARAM lParam)
{
    return GiveBarsToClient(lParam, [this] { return Default(); });
}

void SkinListCtrl::CreateScrollBars()
{
    vScroll.Create(GetParent(*this));
    hScroll.Create(GetParent(*this));
    vScroll.Enable(IsWindowEnabled(*this));
    hScroll.Enable(IsWindowEnabled(*this));
    LayoutScrollBars();
}

int SkinListCtrl::HeaderHeight() const
{
    // The dialog may still be hidden.
    return header.Exists() && header.Style() & WS_VISIBLE ? header.WindowRect().Height() : 0;
}

void SkinListCtrl::LayoutScrollBars()
{
    if (!vScroll.Exists()) return;
    const CRect list = RectInParent();
    const int size = Scale(SkinScrollBar::BarSize);
    const bool shown = Style() & WS_VISIBLE;
    vScroll.corner = horizontalBar;
    vScroll.Move(CRect(list.right, list.top + HeaderHeight(), list.right + size,
                       list.bottom + (horizontalBar ? size : 0)));
    hScroll.Move(CRect(list.left, list.bottom, list.right, list.bottom + size));
    vScroll.Show(shown && verticalBar);
    hScroll.Show(shown && horizontalBar);
    SyncScrollBars();
    if (const CRect strip = HeaderStrip(); !(strip == headerStrip)) {
        for (const CRect& place : {headerStrip, strip}) InvalidateRect(GetParent(*this), &place, FALSE);
        headerStrip = strip;
    }
}

void SkinListCtrl::SyncScrollBars()
{
    if (vScroll.Exists()) vScroll.SyncWithTarget();
    if (hScroll.Exists()) hScroll.SyncWithTarget();
}

void SkinListCtrl::ShowWith(bool vertical, bool horizontal)
{
    verticalBar = vertical;
    horizontalBar = horizontal;
    Show();
    Enable();
    LayoutScrollBars();
}

CRect SkinListCtrl::HeaderStrip() const
{
    if (!(Style() & WS_VISIBLE)) return {};
    const CRect list = RectInParent();
    return CRect(list.right, list.top, list.right + Scale(SkinScrollBar::BarSize), list.top + HeaderHeight());
}

void SkinListCtrl::PaintHeaderStrip(const CDC& dc) const
{
    header.DrawGradient(dc, HeaderStrip());
}

// Some versions of the control scroll by pixels, and all read the position from their own scroll bar.
LRESULT SkinListCtrl::OnHScroll(WPARAM wParam, LPARAM)
{
    int by = 0;
    switch (LOWORD(wParam)) {
    case SB_LINELEFT:
        by = -Scale(10);
        break;
    case SB_LINERIGHT:
        by = Scale(10);
        break;
    case SB_THUMBPOSITION:
        by = int(wParam >> 16) - GetScrollPos(*this, SB_HORZ);
        break;
    default:
        return Default();
    }
    Send(LVM_SCROLL, WPARAM(INT_PTR(by)));
    return 0;
}

LRESULT SkinListCtrl::OnVScroll(WPARAM wParam, LPARAM)
{
    if (LOWORD(wParam) != SB_THUMBPOSITION) return Default();
    const int top = int(Send(LVM_GETTOPINDEX));
    Send(LVM_SCROLL, 0, (int(wParam >> 16) - top) * RowRect(top).Height());
    return 0;
}

LRESULT SkinListCtrl::OnWindowPosChanged(WPARAM, LPARAM)
{
    const LRESULT result = Default();
    LayoutScrollBars();
    return result;
}

LRESULT SkinListCtrl::OnShowWindow(WPARAM wParam, LPARAM)
{
    const LRESULT result = Default();
    if (vScroll.Exists()) {
        vScroll.Show(wParam && verticalBar);
        hScroll.Show(wParam && horizontalBar);
    }
    return result;
}

LRESULT SkinListCtrl::OnEnable(WPARAM wParam, LPARAM)
{
    const LRESULT result = Default();
    vScroll.Enable(wParam);
    hScroll.Enable(wParam);
    Invalidate();
    return result;
}

// Mouse and keyboard.

CRect SkinListCtrl::CheckRect(const CRect& cell) const
{
    const int size = Scale(13);
    return CRect(CPoint(cell.left + Scale(6), cell.Center().y - size / 2), CSize(size, size));
}

LRESULT SkinListCtrl::OnLButtonDown(WPARAM, LPARAM lParam)
{
    LVHITTESTINFO hit{CPoint::FromMessage(lParam)};
    const int row = int(Send(LVM_SUBITEMHITTEST, 0, LPARAM(&hit)));
    if (row < 0 || !HasExStyle(LVS_EX_CHECKBOXES)) return Default();
    const CRect cell = header.ColumnRect(0, *this);
    const bool onBox = hit.pt.x >= cell.left && hit.pt.x < CheckRect(cell).right + Scale(4);
    // The control's own check box is not where the visible one is.
    const bool checked = GetCheck(row) != onBox;
    const HWND self = *this;
    const LRESULT result = Default();
    if (FromHandle(self) == this && GetCheck(row) != checked) SetCheck(row, checked);
    return result;
}

LRESULT SkinListCtrl::OnKeyDown(WPARAM key, LPARAM)
{
    const HWND self = *this;
    if (key == VK_F2 && Style() & LVS_EDITLABELS)
        Send(LVM_EDITLABELW, Send(LVM_GETNEXTITEM, WPARAM(-1), LVNI_FOCUSED));
    const LRESULT result = Default();
    if (FromHandle(self) != this) return result;
    const int row = Selected();
    if (row < 0) return result;
    if (selectionBuddy) SetWindowTextW(selectionBuddy, Wide(CellText(row, 0)).c_str());
    SendMessageW(GetParent(*this), UWM_LIST_KEY_SELECT, row, LPARAM(self));
    return result;
}

LRESULT SkinListCtrl::OnFocusChange(WPARAM, LPARAM)
{
    const LRESULT result = Default();
    Invalidate();
    return result;
}

LRESULT SkinListCtrl::OnColumnResize(const NMHEADERW& notification)
{
    return lockColumn >= 0 && notification.iItem >= lockColumn ? TRUE : Default();
}

// Editing a text.

LRESULT SkinListCtrl::OnParentNotify(WPARAM event, LPARAM child)
{
    if (LOWORD(event) == WM_CREATE) SkinField(HWND(child));
    return Default();
}

LRESULT SkinListCtrl::ColorEdit(WPARAM dc, LPARAM edit)
{
    return LRESULT(SkinHost::Get().CtlColorTransparent(HDC(dc), HWND(edit)));
}

// Painting.

void SkinListCtrl::OnPaint()
{
    SyncScrollBars(); // needed because any scrolling leads to this message
    const CPaintDC dc(*this);
    const CRect client = ClientRect();
    dc.FillSolidRect(client, COLORREF(Send(LVM_GETBKCOLOR)));
    SetBkMode(dc, TRANSPARENT);

    const std::vector<Column> columns = header.Columns(*this);
    const int top = int(Send(LVM_GETTOPINDEX)), count = Count();
    const CRect first = top < count ? RowRect(top) : CRect();
    const RECT& due = dc.Paint().rcPaint;
    for (int row = top; row < count; ++row) {
        const CRect rect = first.Moved(0, (row - top) * first.Height());
        if (rect.top >= due.bottom || rect.Height() <= 0) break;
        if (rect.bottom > due.top) DrawRow(dc, row, rect, columns);
    }
    if (!HasExStyle(LVS_EX_GRIDLINES)) return;
    for (const Column& column : columns)
        dc.FillSolidRect(CRect(column.rect.right - 1, client.top, column.rect.right, client.bottom),
                         SkinHost::Get().Look().list.gridColor);
}

void SkinListCtrl::DrawRow(const CDC& dc, int row, const CRect& rect,
                           const std::vector<Column>& columns) const
{
    const auto& look = SkinHost::Get().Look().list;
    const bool focused = GetFocus() == *this, enabled = IsWindowEnabled(*this);
    const UINT state = UINT(Send(LVM_GETITEMSTATE, row, LVIS_SELECTED | LVIS_FOCUSED));
    CRect whole;
    for (const Column& column : columns) {
        const CRect cell(column.rect.left, rect.top, column.rect.right, rect.bottom);
        whole = whole.IsEmpty() ? cell
                                : CRect(std::min(whole.left, cell.left), cell.top,
                                        std::max(whole.right, cell.right), cell.bottom);
        COLORREF back = GetCellBackColor(column.index, row).value_or(COLORREF(Send(LVM_GETBKCOLOR)));
        if (state & LVIS_SELECTED) back = focused ? look.selectionColor : look.idleSelectionColor;
        dc.FillSolidRect(cell, back);
        const COLORREF text = Readable(GetCellTextColor(column.index, row).value_or(textColor), back);
        DrawCell(dc, row, column, cell, enabled ? text : Mix(text, back, 0.5), back);
    }
    if (HasExStyle(LVS_EX_GRIDLINES))
        dc.FillSolidRect(CRect(whole.left, whole.bottom - 1, whole.right, whole.bottom), look.gridColor);
    if (focused && state == LVIS_FOCUSED) dc.FrameRect(whole, look.selectionColor);
}

void SkinListCtrl::DrawCell(const CDC& dc, int row, const Column& column, const CRect& cell, COLORREF text,
                            COLORREF back) const
{
    wchar_t buffer[1024] = {};
    LVITEMW item{};
    item.mask = LVIF_TEXT | LVIF_IMAGE;
    item.iItem = row;
    item.iSubItem = column.index;
    item.pszText = buffer;
    item.cchTextMax = 1024;
    if (!Send(LVM_GETITEMW, 0, LPARAM(&item))) return;

    CRect room = cell.Shrunk(Scale(6), 0);
    if (column.index == 0 && HasExStyle(LVS_EX_CHECKBOXES)) {
        const CRect box = CheckRect(cell);
        if (box.right < cell.right) DrawCheck(dc, box, GetCheck(row), back);
        room.left = box.right + Scale(6);
    }
    if (column.index == 0 && item.iImage >= 0) {
        if (const HIMAGELIST images = HIMAGELIST(Send(LVM_GETIMAGELIST, LVSIL_SMALL))) {
            int width = 0, height = 0;
            ImageList_GetIconSize(images, &width, &height);
            if (room.left + width <= cell.right)
                ImageList_Draw(images, item.iImage, dc, room.left, cell.Center().y - height / 2,
                               ILD_TRANSPARENT);
            room.left += width + Scale(4);
        }
    }
    if (room.Width() <= 0) return;
    SetTextColor(dc, text);
    const UINT direction = IsRightToLeft(item.pszText) ? DT_RTLREADING : 0;
    ::DrawTextW(dc, item.pszText, -1, &room,
                column.alignment | direction | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

// Drawing smooth edges is slow, and most rows have the same check box, so its picture is reused.
void SkinListCtrl::DrawCheck(const CDC& dc, const CRect& place, bool checked, COLORREF back) const
{
    const bool enabled = IsWindowEnabled(*this);
    CBitmap& kept = boxes[{place.Width(), checked, enabled, back}];
    if (!kept) {
        const SkinLook& look = SkinHost::Get().Look();
        const CRect box({0, 0}, place.Size());
        CMemoryDC memory(dc, box.Size());
        memory.FillSolidRect(box, back);
        {
            SmoothGraphics graphics(memory, box);
            const Gradient empty{look.bottomBandColor, look.bottomBandColor};
            graphics.FillRoundRect(box, Scale(3), checked && enabled ? look.checkedButton : empty);
            graphics.DrawRoundRect(box, Scale(3), look.disabledTextColor, Scale(1));
            const auto at = [&](float x, float y) {
                return Gdiplus::PointF(box.Width() * x, box.Height() * y);
            };
            if (checked)
                graphics.DrawLine(enabled ? look.buttonTextColor : look.disabledTextColor, box.Width() / 7.0f,
                                  {at(0.24f, 0.52f), at(0.43f, 0.71f), at(0.77f, 0.3f)});
        }
        kept = memory.TakeBitmap();
    }
    DrawBitmapAt(kept, dc, place);
}

bool IsItemSelected(HWND list, int row)
{
    return SendMessageW(list, LVM_GETITEMSTATE, row, LVIS_SELECTED) & LVIS_SELECTED;
}
