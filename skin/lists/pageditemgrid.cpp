/*
 * Shows one page of cells, filled through the owner's callbacks, and lets mouse, wheel and
 * keyboard select items and turn pages. The state is itemCount, page and selected; cell c of a
 * page shows item page * PageSize() + c. Every page change here goes through ShowPage, which
 * limits the number and drops hover and tooltip. User input selects through SelectByUser, which
 * tells the parent, whereas Select stays silent. Painting takes scaled pictures from a cache of
 * the current page. Columns and rows must be above 0, because positions are divided by them.
 */
#include "skin/lists/pageditemgrid.h"

#include "skin/painting/gradient.h"
#include "skin/painting/picture.h"
#include "skin/painting/smooth.h"

namespace {

constexpr int Margin = 5, PagerSize = 14, PagerStep = 24, CaptionHeight = 18, CaptionMargin = 3;
constexpr int TipMilliseconds = 2000;

// Returns the largest size with the picture's proportions that fits into the cell.
CSize Fit(Gdiplus::Image& picture, const CRect& cell)
{
    // At least 1, because the sizes are divisors below.
    const int width = std::max(1u, picture.GetWidth()), height = std::max(1u, picture.GetHeight());
    // Compares the proportions without fractions. A picture of 400 x 200 in a cell of 100 x 100
    // gives 40000 > 20000, so the width is the limit and the result is 100 x 50.
    const bool wide = width * cell.Height() > height * cell.Width();
    return {wide ? int(cell.Width()) : MulDiv(width, cell.Height(), height),
            wide ? MulDiv(height, cell.Width(), width) : int(cell.Height())};
}

} // namespace

PagedItemGrid::PagedItemGrid()
{
    OnMessage(WM_PAINT, &PagedItemGrid::OnPaint);
    OnMessage(WM_ERASEBKGND, &PagedItemGrid::OnErase);
    OnMessage(WM_GETDLGCODE, &PagedItemGrid::OnGetDlgCode);
    OnMessage(WM_KEYDOWN, &PagedItemGrid::OnKeyDown);
    OnMessage(WM_LBUTTONDOWN, &PagedItemGrid::OnLButtonDown);
    OnMessage(WM_LBUTTONUP, &PagedItemGrid::OnLButtonUp);
    OnMessage(WM_LBUTTONDBLCLK, &PagedItemGrid::OnDoubleClick);
    OnMessage(WM_CONTEXTMENU, &PagedItemGrid::OnContextMenu);
    OnMessage(WM_MOUSEMOVE, &PagedItemGrid::OnMouseMove);
    OnMessage(WM_MOUSELEAVE, &PagedItemGrid::OnMouseLeave);
    OnMessage(WM_MOUSEWHEEL, &PagedItemGrid::OnMouseWheel);
    OnMessage(WM_SETFOCUS, &PagedItemGrid::OnFocusChange);
    OnMessage(WM_KILLFOCUS, &PagedItemGrid::OnFocusChange);
    // A new size changes the cells, so the cached pictures no longer fit.
    OnMessage(WM_SIZE, &PagedItemGrid::InvalidateGrid);
}

void PagedItemGrid::SetItemCount(int count)
{
    itemCount = count;
    if (selected >= count) selected = -1;
    InvalidateGrid();
    // The page may no longer exist. With 16 items per page, going from 33 to 32 items while page 2
    // is visible leads to page 1.
    ShowPage(page);
}

void PagedItemGrid::ShowPage(int wanted)
{
    // An empty grid has 0 pages. The inner limit keeps the upper bound from becoming -1, below the
    // lower one.
    const int before = std::exchange(page, std::clamp(wanted, 0, std::max(0, PageCount() - 1)));
    Invalidate();
    hoveredItem = -1;
    popup.reset();
    // This comes last, so the callback already sees the new page. Asking for the same page again
    // doesn't call it.
    if (page != before && onPageTurned) onPageTurned();
}

void PagedItemGrid::InvalidateGrid()
{
    fitted.clear();
    Invalidate();
}

void PagedItemGrid::InvalidateItem(int item)
{
    fitted.erase(item);
    if (item / PageSize() == page) Invalidate();
}

void PagedItemGrid::Select(int item)
{
    // An index beyond the end clears the selection, as does -1. The visible page then stays.
    selected = item < itemCount ? item : -1;
    ShowPage(selected >= 0 ? selected / PageSize() : page);
}

void PagedItemGrid::SelectByUser(int item)
{
    Select(item);
    // The selection is already set here, so the parent can read it while it handles the message.
    OnSelected();
}

void PagedItemGrid::OnSelected()
{
    SendMessageW(GetParent(*this), UWM_GRID_ITEM_SELECTED, 0, 0);
}

void PagedItemGrid::GoToPage(PageStep step)
{
    // In the order of PageStep. Values outside the pages are fine, because ShowPage limits them.
    const int wanted[]{0, page - 1, page + 1, PageCount() - 1};
    ShowPage(wanted[step]);
}

CRect PagedItemGrid::CellRect(int cell) const
{
    CRect area = ClientRect().Shrunk(Scale(Margin));
    if (HasPager()) area.right -= Scale(pagerWidth + Margin);
    const int space = Scale(gap);
    // At 100%, a client width of 405 leaves 395 inside the margins and 370 beside the page
    // buttons. Four columns with three gaps of 10 are then (370 - 30) / 4 = 85 wide. Pixels left
    // over by the division stay free at the right and bottom.
    const CSize size((area.Width() - (columns - 1) * space) / columns,
                     (area.Height() - (rows - 1) * space) / rows);
    return {area.TopLeft() + CPoint(cell % columns * (size.cx + space), cell / columns * (size.cy + space)),
            size};
}

int PagedItemGrid::CellAt(CPoint point) const
{
    for (int cell = 0; cell < PageSize(); ++cell)
        if (CellRect(cell).Contains(point)) return cell;
    return -1;
}

int PagedItemGrid::ItemAt(CPoint point) const
{
    const int cell = CellAt(point), item = page * PageSize() + cell;
    // The cell must be checked too: outside the cells it is -1, and the sum would name the last
    // item of the page before.
    return cell >= 0 && item < itemCount ? item : -1;
}

CRect PagedItemGrid::PagerRect(int step) const
{
    const CRect client = ClientRect();
    const int size = Scale(PagerSize), distance = Scale(PagerStep);
    // Centres the four buttons as a column. At 100% it is 3 * 24 + 14 = 86 high, so it begins 43
    // above the middle.
    const int top = client.Center().y - (3 * distance + size) / 2;
    return {{int(client.right) - Scale(Margin + pagerWidth / 2) - size / 2, top + step * distance},
            {size, size}};
}

int PagedItemGrid::PagerAt(CPoint point) const
{
    // The sensitive area is 3 larger on each side than the drawing. At 100% that makes 20 of the
    // 24 between two buttons, so they don't overlap.
    for (int step = FirstPage; HasPager() && step <= LastPage; ++step)
        if (PagerRect(step).Shrunk(-Scale(3)).Contains(point)) return step;
    return -1;
}

void PagedItemGrid::OnLButtonDown(UINT, CPoint point)
{
    SetFocus(*this);
    // A click into a gap changes nothing, but one into an empty cell clears the selection, since
    // ItemAt returns -1 there.
    if (PagerAt(point) < 0 && CellAt(point) >= 0) SelectByUser(ItemAt(point));
}

void PagedItemGrid::OnLButtonUp(UINT, CPoint point)
{
    // Pages turn on release. For an item, the press before has normally selected it, so releasing
    // elsewhere is no click.
    if (const int step = PagerAt(point); step >= 0)
        GoToPage(PageStep(step));
    else if (IsOnSelected(point))
        Call(onClick, point);
}

void PagedItemGrid::OnDoubleClick(UINT keys, CPoint point)
{
    // Windows sends this instead of the second press. Anywhere but on the selected item it counts
    // as an ordinary press, so fast clicks on a page button still turn a page each time.
    if (IsOnSelected(point))
        Call(onDoubleClick, point);
    else
        OnLButtonDown(keys, point);
}

LRESULT PagedItemGrid::OnContextMenu(WPARAM, LPARAM lParam)
{
    // The menu key sends -1 instead of a position, so the middle of the selected cell stands in
    // for it.
    CPoint point = CellRect(std::max(0, selected) % PageSize()).Center();
    if (lParam != -1) {
        point = CPoint::FromMessage(lParam);
        ScreenToClient(*this, &point);
    }
    // If the selected item is on another page, the point belongs to a different item and no menu
    // opens.
    if (IsOnSelected(point)) Call(onRightClick, point);
    return 0;
}

void PagedItemGrid::Call(const std::function<void()>& callback, CPoint point)
{
    // Set before the call, because the callbacks read it.
    clickPoint = point;
    if (callback) callback();
}

LRESULT PagedItemGrid::OnGetDlgCode(WPARAM, LPARAM lParam)
{
    const MSG* const message = reinterpret_cast<const MSG*>(lParam);
    // A dialog passes the key message along with its question. Enter is claimed only when it can
    // open an item; otherwise it still presses the dialog's default button.
    const bool enter = message && message->message == WM_KEYDOWN && message->wParam == VK_RETURN;
    return DLGC_WANTARROWS | (enter && onDoubleClick && selected >= 0 ? DLGC_WANTMESSAGE : 0);
}

LRESULT PagedItemGrid::OnKeyDown(WPARAM wParam, LPARAM)
{
    const auto go = [this](int item) { SelectByUser(std::clamp(item, 0, itemCount - 1)); };
    // Without items the upper limit in "go" would be -1, below the lower one.
    if (itemCount == 0) return Default();
    switch (wParam) {
    case VK_LEFT:
        // Without a selection this is -2, which becomes the first item.
        go(selected - 1);
        return 0;
    case VK_RIGHT:
        go(selected + 1);
        return 0;
    case VK_UP:
        // In the top row nothing happens. Limiting the index instead would jump to item 0.
        if (selected >= columns) go(selected - columns);
        return 0;
    case VK_DOWN:
        // Adding a row to -1 would lead to item 3 with four columns, not to the first one.
        if (selected < 0) {
            go(0);
            return 0;
        }
        // Moves unless the selection is in the last row. With 4 columns and 10 items, item 7 leads
        // to 11, which is limited to 9, while 8 and 9 stay.
        if (selected / columns != (itemCount - 1) / columns) go(selected + columns);
        return 0;
    case VK_PRIOR:
        go(selected - PageSize());
        return 0;
    case VK_NEXT:
        go(selected + PageSize());
        return 0;
    case VK_HOME:
        go(0);
        return 0;
    case VK_END:
        go(itemCount - 1);
        return 0;
    case VK_RETURN:
        if (selected >= 0) Call(onDoubleClick, CellRect(selected % PageSize()).Center());
        return 0;
    }
    return Default();
}

LRESULT PagedItemGrid::OnMouseWheel(WPARAM wParam, LPARAM)
{
    // Touchpads send many small steps, which are added up.
    wheelTurned += short(HIWORD(wParam));
    // A full notch is 120. Three steps of 50 turn one page and leave 30 for the next time; the
    // remainder keeps its sign when turning the other way.
    const int notches = wheelTurned / WHEEL_DELTA;
    wheelTurned %= WHEEL_DELTA;
    if (notches) GoToPage(notches > 0 ? PreviousPage : NextPage);
    return 0;
}

void PagedItemGrid::OnMouseMove(UINT, CPoint point)
{
    // Windows reports the leaving once per request, so each move asks again.
    TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, *this, 0};
    TrackMouseEvent(&track);
    Hover(point);
}

void PagedItemGrid::Hover(CPoint point)
{
    const int step = PagerAt(point), item = ItemAt(point);
    if (step == hoveredPager && item == hoveredItem) return;
    // Only page buttons look different under the mouse. For items, just the tooltip changes.
    if (step != hoveredPager) Invalidate();
    hoveredPager = step;
    hoveredItem = item;
    ShowTip();
}

// Returns what a page button does, or a caption that doesn't fit into its cell.
CString PagedItemGrid::TipText() const
{
    if (hoveredPager >= 0)
        return hoveredPager < int(look->pageTips.size()) ? look->pageTips[hoveredPager] : "";
    if (hoveredItem < 0 || !captionOf) return {};
    const CString caption = captionOf(hoveredItem);
    const CClientDC dc(*this);
    const SelectGuard font(dc, GetFont());
    // The same margins as in DrawContent, so the tip appears exactly for captions that are cut off
    // there.
    return dc.TextSize(caption).cx > CellRect(0).Width() - 2 * Scale(CaptionMargin) ? caption : "";
}

void PagedItemGrid::ShowTip()
{
    // The old tip goes first, also when there is no text for a new one.
    popup.reset();
    const CString text = TipText();
    if (text.empty() || !popup.emplace(GetAncestor(*this, GA_ROOT)).Create()) return;
    popup->SetTipText(text);
    CPoint origin;
    ClientToScreen(*this, &origin);
    const CRect place = (hoveredPager < 0 ? CellRect(hoveredItem % PageSize()) : PagerRect(hoveredPager))
                            .Moved(origin.x, origin.y);
    if (hoveredPager < 0 || tipsBelow)
        popup->ShowFor(place, TipMilliseconds);
    else // beside the button, because the next one is below it
        popup->ShowAt({int(place.right) + 2, int(place.top)}, TipMilliseconds);
}

void PagedItemGrid::OnPaint()
{
    const CPaintDC dc(*this);
    const SelectGuard font(dc, GetFont());
    DrawBackground(dc);
    SetBkMode(dc, TRANSPARENT);
    for (int cell = 0; cell < PageSize(); ++cell) DrawItem(dc, CellRect(cell), page * PageSize() + cell);
    for (int step = FirstPage; HasPager() && step <= LastPage; ++step) DrawPager(dc, step);
    if (Style() & WS_POPUP) dc.FrameRect(ClientRect(), look->accentColor);
}

Gdiplus::Image* PagedItemGrid::FittedPicture(int item, const CRect& place)
{
    // The cache holds a single page, which limits its memory.
    if (page != std::exchange(fittedPage, page)) fitted.clear();
    // An item without a picture gets an empty entry, so the owner isn't asked again at each
    // painting. The cache owns the result, which is valid until the entry is removed.
    const auto [found, isNew] = fitted.try_emplace(item);
    if (Gdiplus::Image* const picture = isNew && pictureOf ? pictureOf(item) : nullptr) {
        const CSize size = Fit(*picture, place);
        found->second = ResizeImage(picture, size.cx, size.cy);
    }
    return found->second.get();
}

void PagedItemGrid::DrawItem(const CDC& dc, const CRect& cell, int item)
{
    // Empty cells of the last page get their ground as well.
    dc.FillSolidRect(cell, look->bottomBandColor);
    if (item >= itemCount) return;
    if (item == selected) {
        FillGradient(dc, cell, look->checkedButton);
        dc.FrameRect(cell, GetFocus() == *this ? look->accentColor : look->borderColor);
    } else if (selected < 0 && item == 0 && GetFocus() == *this) {
        dc.FrameRect(cell, look->accentColor); // the start for the arrow keys
    }
    SetTextColor(dc, look->staticTextColor);
    DrawContent(dc, cell, item);
}

void PagedItemGrid::DrawContent(const CDC& dc, const CRect& cell, int item)
{
    CRect caption = cell.Shrunk(Scale(CaptionMargin), 0), place = cell.Shrunk(Scale(3));
    if (captionOf) place.bottom = caption.bottom - Scale(CaptionHeight);
    if (Gdiplus::Image* const picture = FittedPicture(item, place)) {
        const CSize size(picture->GetWidth(), picture->GetHeight());
        DrawPicture(dc, *picture, {place.Center() - CPoint(size.cx / 2, size.cy / 2), size});
        // With a picture, the caption keeps just the strip below it.
        caption.top = place.bottom;
    }
    if (captionOf)
        dc.DrawText(captionOf(item), caption,
                    DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
}

// Draws a triangle in the given direction, with a bar at its tip for the first or last page.
void PagedItemGrid::DrawPager(const CDC& dc, int step) const
{
    const CRect rect = PagerRect(step);
    const bool up = step <= PreviousPage, toEnd = step == FirstPage || step == LastPage;
    const Gdiplus::SolidBrush brush(Opaque(!CanGo(step)           ? look->borderColor
                                           : step == hoveredPager ? look->accentColor
                                                                  : look->staticTextColor));
    // At 100%, the triangle is 14 wide and about 9 high. For the first and last page its tip
    // starts 3 inside the edge, which leaves room for a bar of 2 and a gap of 1.
    const float width = rect.Width(), bar = toEnd ? Scale(3) : 0, height = width * 2 / 3;
    const float tip = up ? rect.top + bar : rect.bottom - bar, base = up ? tip + height : tip - height;
    const Gdiplus::PointF triangle[]{
        {rect.left + width / 2, tip}, {float(rect.left), base}, {float(rect.right), base}};
    SmoothGraphics graphics(dc, rect);
    graphics->FillPolygon(&brush, triangle, 3);
    if (toEnd)
        graphics->FillRectangle(&brush, int(rect.left), int(up ? rect.top : rect.bottom - Scale(2)),
                                rect.Width(), Scale(2));
}
