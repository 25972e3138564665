/*
 * Keeps a native tree control and a map of item records in step, and paints the rows itself as
 * columns below a separate header. The map is keyed by item handle, and inserted items carry the
 * address of their record. Insertion fills the map and the handler of the deletion message empties
 * it, while painting, mouse handling and sorting read from it. The header window supplies the
 * column positions: when it has moved sideways, painting follows it and mouse positions are
 * corrected by the same offset.
 */
#include "skin/lists/treelistctrl.h"

#include <unordered_set>

#include "framework/font.h"
#include "skin/controls/skinscrollbar.h"
#include "skin/painting/gradient.h"
#include "skin/painting/picture.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

TreeListCtrl::TreeListCtrl() : background(SkinHost::Get().Look().list.treeBackground)
{
    OnMessage(WM_PAINT, &TreeListCtrl::OnPaint);
    OnMessage(WM_ERASEBKGND, &TreeListCtrl::OnEraseBackground);
    OnMessage(WM_NCCALCSIZE, &TreeListCtrl::OnNcCalcSize);
    OnMessage(WM_VSCROLL, &TreeListCtrl::OnVScroll);
    OnMessage(WM_SETFOCUS, &TreeListCtrl::OnFocusChange);
    OnMessage(WM_KILLFOCUS, &TreeListCtrl::OnFocusChange);
    OnMessage(WM_LBUTTONDOWN, &TreeListCtrl::OnLButtonDown);
    OnMessage(WM_LBUTTONUP, &TreeListCtrl::OnLButtonUp);
    OnMessage(WM_LBUTTONDBLCLK, &TreeListCtrl::OnLButtonDblClk);
    OnMessage(WM_RBUTTONDOWN, &TreeListCtrl::OnRButtonDown);
    OnMessage(WM_DPICHANGED_AFTERPARENT, &TreeListCtrl::MeasureRows);
    OnMessage(TVM_DELETEITEM, &TreeListCtrl::OnDeleteItem);
}

void TreeListCtrl::PreSubclassWindow()
{
    MeasureRows();
}

void TreeListCtrl::MeasureRows()
{
    Send(TVM_SETITEMHEIGHT, Scale(SkinHost::Get().Look().list.rowHeight));
    Send(TVM_SETINDENT, Scale(20)); // leaves space for a picture before each text
}

LRESULT TreeListCtrl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    const LRESULT result = CTreeCtrl::WindowProc(message, wParam, lParam);
    // Windows doesn't repaint when rows outside the view change.
    const bool changed = message == WM_PAINT || message == TVM_INSERTITEMW || message == TVM_DELETEITEM;
    if (changed && onExtentChanged) onExtentChanged();
    return result;
}

// Columns.

int TreeListCtrl::InsertColumn(int index, std::string_view heading, int alignment, int width)
{
    const int format = alignment == 1 ? HDF_RIGHT : alignment == 2 ? HDF_CENTER : HDF_LEFT;
    const int inserted = header.InsertColumn(index, heading, format, width);
    Invalidate();
    return inserted;
}

int TreeListCtrl::GetTotalWidth() const
{
    int width = 0;
    for (int i = 0; i < GetColumnCount(); ++i) width += GetColumnWidth(i);
    return width;
}

int TreeListCtrl::ColumnsLeft() const
{
    // Both windows lie in the same frame, so the difference converts to the tree's coordinates.
    // With the header at -30 and the tree at 0, the columns start at -30.
    return header.RectInParent().left - RectInParent().left;
}

// Items.

const TreeListItem& TreeListCtrl::Record(HTREEITEM item) const
{
    // Unknown handles share this empty record, so callers can read without a check: image -1 draws
    // nothing and the texts are empty.
    static const TreeListItem none;
    const auto found = records.find(item);
    return found == records.end() ? none : found->second;
}

HTREEITEM TreeListCtrl::Insert(const TreeListItem& record, HTREEITEM parent, HTREEITEM after)
{
    // The control also gets the first text, so that typing letters finds the row.
    const HTREEITEM item = Add(record.GetColumnText(0), parent ? parent : TVI_ROOT, 0, after);
    // The item data holds the address of the record in the map, and Compare reads the record
    // through it. An unordered_map doesn't move its elements when it grows, so the address stays
    // valid until the record is erased.
    if (item) SetItemData(item, LPARAM(&(records[item] = record)));
    return item;
}

HTREEITEM TreeListCtrl::InsertItem(std::string_view text, int image, HTREEITEM parent, HTREEITEM after)
{
    return Insert({.texts = {CString(text)}, .image = image}, parent, after);
}

HTREEITEM TreeListCtrl::InsertItemFull(UINT mask, std::string_view text, int image, int selectedImage,
                                       UINT state, UINT stateMask, LPARAM value, HTREEITEM parent,
                                       HTREEITEM after)
{
    // The image goes to the control and not into the record, whose image stays -1. So IsFolder is
    // false for this item and DrawImage draws nothing.
    const HTREEITEM item = Insert({.texts = {CString(text)}, .value = value}, parent, after);
    // Other bits of the mask are dropped, since TVIF_TEXT, for example, would make the control
    // read a text that isn't set here.
    const TVITEMW fields{.mask = mask & (TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_STATE),
                         .hItem = item,
                         .state = state,
                         .stateMask = stateMask,
                         .iImage = image,
                         .iSelectedImage = selectedImage};
    if (item) Send(TVM_SETITEMW, 0, LPARAM(&fields));
    return item;
}

void TreeListCtrl::CollectBelow(HTREEITEM item, std::vector<HTREEITEM>& found) const
{
    for (HTREEITEM child = Next(item, TVGN_CHILD); child; child = Next(child, TVGN_NEXT)) {
        found.push_back(child);
        CollectBelow(child, found);
    }
}

// The records must still exist while the control sends notifications about the deletion.
LRESULT TreeListCtrl::OnDeleteItem(WPARAM, LPARAM lParam)
{
    const HTREEITEM item = HTREEITEM(lParam);
    if (!item || item == TVI_ROOT) {
        const LRESULT result = Default();
        records.clear();
        clickedItem = nullptr;
        return result;
    }
    // A handle that was already deleted has no record and is stopped before it reaches the
    // control.
    if (!records.contains(item)) return FALSE;
    // The handles below the item are collected first, because the tree can't be walked there after
    // the deletion.
    std::vector<HTREEITEM> gone{item};
    CollectBelow(item, gone);
    const LRESULT result = Default();
    // After a failed deletion the items still exist, so they keep their records.
    if (result)
        for (const HTREEITEM one : gone) records.erase(one);
    if (!records.contains(clickedItem)) clickedItem = nullptr;
    return result;
}

bool TreeListCtrl::DeleteAllItems()
{
    const RedrawPause pause(*this);
    return Send(TVM_DELETEITEM, 0, LPARAM(TVI_ROOT));
}

HTREEITEM TreeListCtrl::CopyItem(HTREEITEM item, HTREEITEM newParent, HTREEITEM after)
{
    if (!records.contains(item) || HasChildren(item)) return nullptr;
    const HTREEITEM copy = Insert(TreeListItem(Record(item)), newParent, after);
    // Leaves out the states that belong only to the original, such as the selection.
    TVITEMW fields{.mask = TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_STATE,
                   .hItem = item,
                   .stateMask = TVIS_BOLD | TVIS_CUT | TVIS_OVERLAYMASK | TVIS_STATEIMAGEMASK};
    Send(TVM_GETITEMW, 0, LPARAM(&fields));
    fields.hItem = copy;
    if (copy) Send(TVM_SETITEMW, 0, LPARAM(&fields));
    return copy;
}

HTREEITEM TreeListCtrl::MoveItem(HTREEITEM item, HTREEITEM newParent, HTREEITEM after)
{
    // The copy would become a child of the original and be deleted with it. Deeper descendants
    // need no check, since CopyItem refuses an item with children.
    if (newParent == item) return nullptr;
    const HTREEITEM moved = CopyItem(item, newParent, after);
    // The original goes only after the copy exists, so a failed copy leaves the tree as it was.
    // The moved item has a new handle, and stored handles must be replaced.
    if (moved) DeleteItem(item);
    return moved;
}

bool TreeListCtrl::SetItemText(HTREEITEM item, int column, std::string_view text)
{
    const auto record = records.find(item);
    if (record == records.end()) return false;
    record->second.SetColumnText(column, text);
    if (column == 0) CTreeCtrl::SetItemText(item, text);
    Invalidate();
    return true;
}

bool TreeListCtrl::SetItemDetail(HTREEITEM item, bool detail)
{
    if (!Set(item, &TreeListItem::detail, detail)) return false;
    Expand(item, TVE_EXPAND);
    return true;
}

bool TreeListCtrl::GetItemDetail(HTREEITEM item) const
{
    for (; item; item = Next(item, TVGN_PARENT))
        if (Record(item).detail) return true;
    return false;
}

HTREEITEM TreeListCtrl::GetChildAt(HTREEITEM parent, int position) const
{
    HTREEITEM item = position < 0 ? nullptr : Next(parent ? parent : TVI_ROOT, TVGN_CHILD);
    while (item && position-- > 0) item = Next(item, TVGN_NEXT);
    return item;
}

int TreeListCtrl::GetChildIndex(HTREEITEM parent, HTREEITEM item) const
{
    int position = 0;
    for (HTREEITEM child = GetChildAt(parent, 0); child; child = Next(child, TVGN_NEXT), ++position)
        if (child == item) return position;
    return -1;
}

bool TreeListCtrl::IsExpanded(HTREEITEM item) const
{
    return Send(TVM_GETITEMSTATE, WPARAM(item), TVIS_EXPANDED) & TVIS_EXPANDED;
}

bool TreeListCtrl::IsFolder(HTREEITEM item) const
{
    const int image = Record(item).image;
    return (image == ClosedFolder || image == OpenFolder) && HasChildren(item);
}

void TreeListCtrl::ToggleItem(HTREEITEM item)
{
    if (IsFolder(item)) Expand(item, TVE_TOGGLE);
}

// Sorting.

namespace {

// Carries the sort settings through the single LPARAM that the control hands to Compare. The
// folders are addresses of records, as Compare receives item data and no handles.
struct Order
{
    int column;
    bool ascending;
    std::unordered_set<LPARAM> folders; // they come first
};

int CALLBACK Compare(LPARAM one, LPARAM other, LPARAM lParam)
{
    const Order& order = *reinterpret_cast<const Order*>(lParam);
    // Folders and kinds are decided before the direction is applied, so both groupings stay the
    // same in ascending and descending order.
    if (const bool folder = order.folders.contains(one); folder != order.folders.contains(other))
        return folder ? -1 : 1;
    const TreeListItem &first = *reinterpret_cast<const TreeListItem*>(one),
                       &second = *reinterpret_cast<const TreeListItem*>(other);
    if (first.kind != second.kind) return first.kind > second.kind ? -1 : 1;
    const int result =
        CompareWithNumbers(first.GetColumnText(order.column), second.GetColumnText(order.column));
    return order.ascending ? result : -result;
}

} // namespace

void TreeListCtrl::SortChildren(int column, bool ascending, HTREEITEM parent)
{
    Order order{column, ascending, {}};
    // The children are looked up before the sort, because Compare can't ask about handles. Without
    // foldersFirst the set stays empty and the folder rule has no effect.
    for (HTREEITEM item = GetChildAt(parent, 0); foldersFirst && item; item = Next(item, TVGN_NEXT))
        if (HasChildren(item)) order.folders.insert(ItemData(item));
    TVSORTCB sort{parent ? parent : TVI_ROOT, Compare, LPARAM(&order)};
    Send(TVM_SORTCHILDRENCB, 0, LPARAM(&sort));
    Invalidate();
}

// The mouse.

HTREEITEM TreeListCtrl::HitTest(CPoint point, UINT& flags) const
{
    // The control knows nothing of sideways scrolling. With the columns at -30, a click at x = 10
    // is tested at x = 40, where the control has placed that part of the row.
    TVHITTESTINFO hit{{point.x - ColumnsLeft(), point.y}};
    const HTREEITEM item = HTREEITEM(Send(TVM_HITTEST, 0, LPARAM(&hit)));
    flags = hit.flags;
    return item;
}

bool TreeListCtrl::IsInFirstColumn(CPoint point) const
{
    return GetColumnCount() == 0 || point.x < ColumnsLeft() + GetColumnWidth(0);
}

void TreeListCtrl::OnLButtonDown(UINT, CPoint point)
{
    UINT flags = 0;
    clickedItem = HitTest(point, flags);
    clickedIndex = -1;
    // A deeply indented button can lie beyond the first column's edge, where another column is
    // painted. A click there selects the row.
    if (IsFolder(clickedItem) && flags & TVHT_ONITEMBUTTON && IsInFirstColumn(point)) {
        ToggleItem(clickedItem);
    } else if (clickedItem) {
        // Set before the selection changes, so that handlers of the resulting notification already
        // see the clicked item.
        clickedIndex = GetIndexInParent(clickedItem);
        Select(clickedItem);
    }
    SetFocus(*this);
    if (onMouseButton) onMouseButton();
}

void TreeListCtrl::OnLButtonUp(UINT, CPoint)
{
    if (onMouseButton) onMouseButton();
}

void TreeListCtrl::OnLButtonDblClk(UINT, CPoint point)
{
    UINT flags = 0;
    const HTREEITEM item = HitTest(point, flags);
    const bool expanded = IsExpanded(item);
    // The control doesn't know the columns and would treat a click in a later column as one on its
    // own text or button.
    if (IsInFirstColumn(point)) Default();
    SetFocus(*this);
    // If the default handling has already toggled the item, a second toggle would undo it. In a
    // later column that handling was skipped, so a folder is toggled here.
    if (IsExpanded(item) == expanded) ToggleItem(item);
    SendMessageW(GetParent(*this), WM_LBUTTONDBLCLK, 0, 0);
}

// Selects the row under the mouse, since the context menu applies to it.
void TreeListCtrl::OnRButtonDown(UINT, CPoint point)
{
    UINT flags = 0;
    if (const HTREEITEM item = HitTest(point, flags)) Select(item);
    SetFocus(*this);
}

LRESULT TreeListCtrl::OnFocusChange(WPARAM, LPARAM)
{
    const LRESULT result = Default();
    // The colour of selected rows depends on the focus.
    Invalidate();
    return result;
}

// By default, the control would read the position from its own scroll bar.
LRESULT TreeListCtrl::OnVScroll(WPARAM wParam, LPARAM)
{
    if (LOWORD(wParam) != SB_THUMBPOSITION) return Default();
    // The message carries the target position, counted in rows. With the target at 12 and the
    // current position at 10, the view moves two rows down.
    const int rows = int(wParam >> 16) - GetScrollPos(*this, SB_VERT);
    HTREEITEM top = Next(nullptr, TVGN_FIRSTVISIBLE);
    // If the walk runs past the first or last row, top becomes null and the view stays.
    for (int i = 0; top && i < std::abs(rows); ++i)
        top = Next(top, rows < 0 ? TVGN_PREVIOUSVISIBLE : TVGN_NEXTVISIBLE);
    if (top) Send(TVM_SELECTITEM, TVGN_FIRSTVISIBLE, LPARAM(top));
    return 0;
}

// Painting.

LRESULT TreeListCtrl::OnNcCalcSize(WPARAM, LPARAM lParam)
{
    return GiveBarsToClient(lParam, [this] { return Default(); });
}

void TreeListCtrl::OnPaint()
{
    const HTREEITEM first = Next(nullptr, TVGN_FIRSTVISIBLE);
    // Scrolling has also moved the background, so it must be painted again.
    if (first != std::exchange(firstPainted, first)) Invalidate();
    // The paint DC takes over the update region when it is created, so the Invalidate above must
    // come first to have the whole area repainted now.
    const CPaintDC dc(*this);
    FillGradient(dc, ClientRect(), background);
    SetBkMode(dc, TRANSPARENT);
    LOGFONTW bold{};
    GetObjectW(GetFont(), sizeof bold, &bold);
    bold.lfWeight = FW_BOLD;
    const CFont boldFont(CreateFontIndirectW(&bold));
    const std::vector<SkinHeaderCtrl::Column> columns = header.Columns(*this);
    if (columns.empty()) return;
    // TVGN_NEXTVISIBLE walks expanded rows even below the window, hence the stop at the lower edge
    // of the update area.
    for (HTREEITEM item = first; item; item = Next(item, TVGN_NEXTVISIBLE)) {
        CRect row = ItemRect(item, false);
        if (row.top >= dc.Paint().rcPaint.bottom) break;
        if (row.bottom <= dc.Paint().rcPaint.top) continue;
        // The indent is capped at the column's right edge. With the column from -30 to 170, an
        // indent of 40 gives 10, and one of 250 gives 170, which leaves no room for the first
        // text.
        row.left = std::min(columns[0].rect.left + Indent(item), columns[0].rect.right);
        row.right = columns.back().rect.right;
        const SelectGuard font(dc, Record(item).bold ? HFONT(boldFont) : GetFont());
        DrawItem(dc, item, row, columns);
    }
}

// Returns the distance to the item's text. Details have the same indent as their parent.
int TreeListCtrl::Indent(HTREEITEM item) const
{
    const HTREEITEM parent = GetItemDetail(item) ? Next(item, TVGN_PARENT) : nullptr;
    return ItemRect(parent ? parent : item, true).left;
}

void TreeListCtrl::DrawItem(const CDC& dc, HTREEITEM item, const CRect& row,
                            const std::vector<SkinHeaderCtrl::Column>& columns) const
{
    const auto& look = SkinHost::Get().Look().list;
    const TreeListItem& record = Record(item);
    constexpr UINT marks = TVIS_SELECTED | TVIS_DROPHILITED;
    const bool selected = Send(TVM_GETITEMSTATE, WPARAM(item), marks) & marks;
    const bool detail = GetItemDetail(item);
    COLORREF back = background.top;
    if (selected || detail) {
        back = !selected             ? look.gridColor
               : GetFocus() == *this ? look.selectionColor
                                     : look.idleSelectionColor;
        dc.FillSolidRect(row, back);
    }
    SetTextColor(dc, Readable(selected ? look.textColor : record.textColor.value_or(look.textColor), back));
    for (const auto& [index, rect, alignment] : columns) {
        const CRect cell(index == 0 ? row.left : rect.left, row.top, rect.right, row.bottom);
        const CRect room = cell.Shrunk(Scale(index == 0 ? 4 : 6), 0);
        if (room.Width() > 0)
            dc.DrawText(record.GetColumnText(index), room,
                        (index == 0 && detail ? DT_RIGHT : alignment) | DT_SINGLELINE | DT_VCENTER |
                            DT_END_ELLIPSIS | DT_NOPREFIX);
    }
    DrawImage(dc, item, row);
}

void TreeListCtrl::DrawImage(const CDC& dc, HTREEITEM item, const CRect& row) const
{
    const int index = IsFolder(item) ? (IsExpanded(item) ? OpenFolder : ClosedFolder) : Record(item).image;
    if (index < 0 || index >= int(images.size()) || !images[index]) return;
    const int size = Scale(16); // the picture may have a higher resolution
    // The picture ends where the row's fill begins: with row.left at 40 and a size of 16, it spans
    // 24 to 40.
    DrawPicture(dc, *images[index], CRect({int(row.left) - size, row.Center().y - size / 2}, {size, size}));
}
