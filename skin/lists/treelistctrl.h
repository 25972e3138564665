// A tree with columns. Each item is a row below a header, and the control paints them itself. It is part of a
// TreeListFrame, which owns its scroll bars. Sizes are in pixels of the screen.
#pragma once

#include <unordered_map>

#include "framework/controls.h"
#include "skin/lists/skinheaderctrl.h"
#include "skin/lists/treelistitem.h"

class TreeListCtrl : public CTreeCtrl
{
public:
    TreeListCtrl();
    // Destroys the window first, because its last notifications still use the items.
    ~TreeListCtrl() override { Destroy(); }

    // The alignment is 0 for left, 1 for right and 2 for centred. A width of -1 uses the default width.
    int InsertColumn(int index, std::string_view heading, int alignment = 0, int width = -1);
    int GetColumnCount() const { return header.Count(); }
    int GetColumnWidth(int column) const { return header.ColumnWidth(column); }
    int GetTotalWidth() const;
    void SetColors(int red, int green, int blue, int step) { header.SetGradient(red, green, blue, step); }

    // A null parent stands for the root.
    HTREEITEM InsertItem(std::string_view text, int image, HTREEITEM parent = TVI_ROOT,
                         HTREEITEM after = TVI_LAST);
    // Also deletes the children of the item. Returns false if the tree has no such item.
    bool DeleteItem(HTREEITEM item)
    {
        return item && item != TVI_ROOT && Send(TVM_DELETEITEM, 0, LPARAM(item));
    }
    bool DeleteAllItems();

    // If the tree has no such item, setters return false and getters return the default value.
    bool SetItemText(HTREEITEM item, int column, std::string_view text);
    // Returns true for a detail, and for all items below one.
    bool GetItemDetail(HTREEITEM item) const;

    // Positions count from 0 among the items of one parent. Invalid positions are -1, invalid items null.
    HTREEITEM GetChildAt(HTREEITEM parent, int position) const;
    HTREEITEM GetRootChildAt(int position) const { return GetChildAt(TVI_ROOT, position); }
    int GetChildIndex(HTREEITEM parent, HTREEITEM item) const;
    int GetIndexInParent(HTREEITEM item) const { return GetChildIndex(Next(item, TVGN_PARENT), item); }
    int GetSelectedIndex() const { return GetIndexInParent(Selected()); }

    // Sorts the children of one item. Items with children and items of a higher kind always come first.
    void SortChildren(int column, bool ascending, HTREEITEM parent = TVI_ROOT);
    bool Expand(HTREEITEM item, UINT code) { return Send(TVM_EXPAND, code, LPARAM(item)); }
    // Expands or collapses a folder. Items with another picture stay unchanged.
    void ToggleItem(HTREEITEM item);

    SkinHeaderCtrl header;                 // lies above the tree, in the frame
    std::function<void()> onExtentChanged; // called after changes and scrolling
    std::function<void()> onMouseButton;   // called after each press and release of the left mouse button
    std::vector<Gdiplus::Image*> images;   // drawn beside the rows; they belong to the owner
    Gradient background;
    bool foldersFirst = true;
    HTREEITEM clickedItem = nullptr; // set by the last press of the left mouse button
    int clickedIndex = -1;

    // Only tests and unused code call these.

    CString GetItemText(HTREEITEM item, int column) const { return Record(item).GetColumnText(column); }
    LPARAM GetItemValue(HTREEITEM item) const { return Record(item).value; }
    bool SetItemValue(HTREEITEM item, LPARAM value) { return Set(item, &TreeListItem::value, value); }
    bool SetItemTextColor(HTREEITEM item, COLORREF color)
    {
        return Set(item, &TreeListItem::textColor, std::optional(color));
    }
    bool SetItemBold(HTREEITEM item, bool bold) { return Set(item, &TreeListItem::bold, bold); }
    bool GetItemBold(HTREEITEM item) const { return Record(item).bold; }
    bool SetItemKind(HTREEITEM item, int kind) { return Set(item, &TreeListItem::kind, kind); }
    int GetItemKind(HTREEITEM item) const { return records.contains(item) ? Record(item).kind : -1; }
    bool SetItemDetail(HTREEITEM item, bool detail);
    // Copies an item and its properties to another place. Returns null if the item has children.
    HTREEITEM CopyItem(HTREEITEM item, HTREEITEM newParent, HTREEITEM after = TVI_LAST);
    HTREEITEM MoveItem(HTREEITEM item, HTREEITEM newParent, HTREEITEM after = TVI_LAST);
    // The item gets pictures from the tree control's own image list instead of `images`.
    HTREEITEM InsertImageItem(std::string_view text, int image, int selectedImage,
                              HTREEITEM parent = TVI_ROOT, HTREEITEM after = TVI_LAST)
    {
        return InsertItemFull(TVIF_IMAGE | TVIF_SELECTEDIMAGE, text, image, selectedImage, 0, 0, 0, parent,
                              after);
    }
    // The mask (TVIF_...) selects the images and states that are used.
    HTREEITEM InsertItemFull(UINT mask, std::string_view text, int image, int selectedImage, UINT state,
                             UINT stateMask, LPARAM value, HTREEITEM parent = TVI_ROOT,
                             HTREEITEM after = TVI_LAST);

protected:
    void PreSubclassWindow() override;
    void MeasureRows();
    void PostNcDestroy() override { records.clear(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    static constexpr int ClosedFolder = 0, OpenFolder = 1; // indexes of pictures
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
    // A folder can be expanded with the mouse, and its picture shows whether it is expanded.
    bool IsFolder(HTREEITEM item) const;
    void Select(HTREEITEM item) { Send(TVM_SELECTITEM, TVGN_CARET, LPARAM(item)); }

    // Returns where the columns start. When the user scrolls sideways, they move but the tree doesn't.
    int ColumnsLeft() const;
    bool IsInFirstColumn(CPoint point) const;
    HTREEITEM HitTest(CPoint point, UINT& flags) const;
    int Indent(HTREEITEM item) const;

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

// The same tree with a flat, light header.
class FlatTreeListCtrl : public TreeListCtrl
{
public:
    FlatTreeListCtrl() { SetColors(222, 222, 222, 0); }
};
