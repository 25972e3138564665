// A tree with columns: each item is a row, painted by the control itself below a header. It lives in a
// TreeListFrame, which owns its scroll bars. Sizes are pixels of the screen.
#pragma once

#include <unordered_map>

#include "framework/controls.h"
#include "skin/lists/skinheaderctrl.h"
#include "skin/lists/treelistitem.h"

class TreeListCtrl : public CTreeCtrl
{
public:
    TreeListCtrl();
    // The notifications that the window sends at its end still find the records.
    ~TreeListCtrl() override { Destroy(); }

    // Alignment: 0 left, 1 right, 2 centred. A width of -1 leaves the header's own.
    int InsertColumn(int index, std::string_view heading, int alignment = 0, int width = -1);
    int GetColumnCount() const { return header.Count(); }
    int GetColumnWidth(int column) const { return header.ColumnWidth(column); }
    int GetTotalWidth() const;
    void SetColors(int red, int green, int blue, int step) { header.SetGradient(red, green, blue, step); }

    // A parent of null is the root.
    HTREEITEM InsertItem(std::string_view text, int image, HTREEITEM parent = TVI_ROOT,
                         HTREEITEM after = TVI_LAST);
    // False when the tree has no such item. Its children go with it.
    bool DeleteItem(HTREEITEM item)
    {
        return item && item != TVI_ROOT && Send(TVM_DELETEITEM, 0, LPARAM(item));
    }
    bool DeleteAllItems();

    // Setters say false, and getters give what is usual, for an item that the tree does not have.
    bool SetItemText(HTREEITEM item, int column, std::string_view text);
    // An item below one with details is itself one.
    bool GetItemDetail(HTREEITEM item) const;

    // Positions count from 0 among the items of one parent; -1 and null are none.
    HTREEITEM GetChildAt(HTREEITEM parent, int position) const;
    HTREEITEM GetRootChildAt(int position) const { return GetChildAt(TVI_ROOT, position); }
    int GetChildIndex(HTREEITEM parent, HTREEITEM item) const;
    int GetIndexInParent(HTREEITEM item) const { return GetChildIndex(Next(item, TVGN_PARENT), item); }
    int GetSelectedIndex() const { return GetIndexInParent(Selected()); }

    // Sorts the children of one item. Those with children and those of a higher kind stand first either way.
    void SortChildren(int column, bool ascending, HTREEITEM parent = TVI_ROOT);
    bool Expand(HTREEITEM item, UINT code) { return Send(TVM_EXPAND, code, LPARAM(item)); }
    // Opens or closes a folder; an item with another picture stays as it is.
    void ToggleItem(HTREEITEM item);

    SkinHeaderCtrl header;                 // lies above the tree, in the frame
    std::function<void()> onExtentChanged; // rows or columns came or went, or another row is the top one
    std::vector<Gdiplus::Image*> images;   // beside the rows; they belong to the owner
    Gradient background;
    bool foldersFirst = true;
    HTREEITEM clickedItem = nullptr; // by the last press of the left button
    int clickedIndex = -1;

    // Uncalled members.

    int GetColumnAlign(int column) const;
    // The item has no picture of `images`, but the given ones of the tree control's own image list.
    HTREEITEM InsertImageItem(std::string_view text, int image, int selectedImage,
                              HTREEITEM parent = TVI_ROOT, HTREEITEM after = TVI_LAST)
    {
        return InsertItemFull(TVIF_IMAGE | TVIF_SELECTEDIMAGE, text, image, selectedImage, 0, 0, 0, parent,
                              after);
    }
    // The mask (TVIF_...) says which of the images and states count.
    HTREEITEM InsertItemFull(UINT mask, std::string_view text, int image, int selectedImage, UINT state,
                             UINT stateMask, LPARAM value, HTREEITEM parent = TVI_ROOT,
                             HTREEITEM after = TVI_LAST);
    bool DeleteRootChildAt(int position) { return DeleteItem(GetRootChildAt(position)); }
    // An item without children, with all that belongs to it, at another place; null when it has children.
    HTREEITEM CopyItem(HTREEITEM item, HTREEITEM newParent, HTREEITEM after = TVI_LAST);
    HTREEITEM MoveItem(HTREEITEM item, HTREEITEM newParent, HTREEITEM after = TVI_LAST);

    CString GetItemText(HTREEITEM item, int column) const { return Record(item).GetColumnText(column); }
    CString GetRootItemText(int position, int column) const
    {
        return GetItemText(GetRootChildAt(position), column);
    }
    bool SetItemValue(HTREEITEM item, LPARAM value) { return Set(item, &TreeListItem::value, value); }
    LPARAM GetItemValue(HTREEITEM item) const { return Record(item).value; }
    bool SetItemTextColor(HTREEITEM item, COLORREF color)
    {
        return Set(item, &TreeListItem::textColor, std::optional(color));
    }
    bool SetItemBold(HTREEITEM item, bool bold) { return Set(item, &TreeListItem::bold, bold); }
    bool GetItemBold(HTREEITEM item) const { return Record(item).bold; }
    bool SetItemKind(HTREEITEM item, int kind) { return Set(item, &TreeListItem::kind, kind); }
    int GetItemKind(HTREEITEM item) const { return records.contains(item) ? Record(item).kind : -1; }
    bool SetItemDetail(HTREEITEM item, bool detail);
    // The first one of an item and those that follow it under the same parent with that text and, unless it
    // is 0, that value.
    HTREEITEM FindItem(std::string_view text, int column, HTREEITEM start = nullptr, LPARAM value = 0) const;
    // Paints over the rows until the next repaint.
    void FillBackground() const;

protected:
    void PreSubclassWindow() override;
    void MeasureRows();
    void PostNcDestroy() override { records.clear(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    static constexpr int ClosedFolder = 0, OpenFolder = 1; // pictures
    const TreeListItem& Record(HTREEITEM item) const;
    template<class Value>
    bool Set(HTREEITEM item, Value TreeListItem::*member, std::type_identity_t<Value> value)
    {
        const auto record = records.find(item);
        if (record == records.end()) return false;
        record->second.*member = value;
        Invalidate();
        return true;
    }
    HTREEITEM Insert(const TreeListItem& record, HTREEITEM parent, HTREEITEM after);
    void CollectBelow(HTREEITEM item, std::vector<HTREEITEM>& found) const;
    bool HasChildren(HTREEITEM item) const { return Next(item, TVGN_CHILD); }
    bool IsExpanded(HTREEITEM item) const;
    // It can be opened with the mouse, and its picture shows whether it is open.
    bool IsFolder(HTREEITEM item) const;
    void Select(HTREEITEM item) { Send(TVM_SELECTITEM, TVGN_CARET, LPARAM(item)); }

    // The tree stands still while its columns move under the header: this is where they begin.
    int ColumnsLeft() const;
    bool IsInFirstColumn(CPoint point) const;
    HTREEITEM HitTest(CPoint point, UINT& flags) const;
    int Indent(HTREEITEM item) const;
    void TellOwner();

    void OnPaint();
    void DrawItem(const CDC& dc, HTREEITEM item, const CRect& row,
                  const std::vector<SkinHeaderCtrl::Column>& columns) const;
    void DrawImage(const CDC& dc, HTREEITEM item, const CRect& row) const;
    LRESULT OnEraseBackground(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnNcCalcSize(WPARAM, LPARAM lParam);
    LRESULT OnVScroll(WPARAM wParam, LPARAM);
    LRESULT OnDeleteItem(WPARAM, LPARAM lParam);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnLButtonDblClk(UINT keys, CPoint point);
    void OnRButtonDown(UINT keys, CPoint point);
    LRESULT OnFocusChange(WPARAM, LPARAM);

    std::unordered_map<HTREEITEM, TreeListItem> records;
    HTREEITEM firstPainted = nullptr;
};

// The same with a flat, light header.
class FlatTreeListCtrl : public TreeListCtrl
{
public:
    FlatTreeListCtrl() { SetColors(222, 222, 222, 0); }
};
