// The report list of the skinned dialogs: it paints its rows and its header itself and scrolls by skinned
// bars, which lie in the parent, right of the list and below it. Sizes are pixels of the screen.
#pragma once

#include <map>
#include <optional>

#include "framework/controls.h"
#include "skin/controls/skinscrollbar.h"
#include "skin/lists/skinheaderctrl.h"

// To the parent, after a key that leaves a row selected: the row and the list's window.
constexpr UINT UWM_LIST_KEY_SELECT = WM_USER + 400;

class SkinListCtrl : public CListCtrl
{
public:
    SkinListCtrl();

    void SetHeaderColor(int red, int green, int blue, int step)
    {
        header.SetGradient(red, green, blue, step);
    }
    void SetHeaderTextColor(COLORREF color) { header.SetTextColor(color); }
    void SetHeaderHeightFactor(float factor);
    void RedrawHeader() { header.Invalidate(); }
    // In unscaled pixels. The rows are never lower than their text; 0 is the height that the text needs.
    void SetRowHeight(int height);

    // Colours of all rows, of a column and of a cell, which without one of its own has that of its column.
    // The first one that was given stays.
    void SetRowTextColor(COLORREF color);
    void AddColumnBackColor(int column, COLORREF color) { Add(backColors, column, AllRows, color); }
    void AddColumnTextColor(int column, COLORREF color) { Add(textColors, column, AllRows, color); }
    void AddCellBackColor(int column, int row, COLORREF color) { Add(backColors, column, row, color); }
    void AddCellTextColor(int column, int row, COLORREF color) { Add(textColors, column, row, color); }
    using Color = std::optional<COLORREF>;
    Color GetColumnBackColor(int column) const { return Find(backColors, column, AllRows); }
    Color GetColumnTextColor(int column) const { return Find(textColors, column, AllRows); }
    Color GetCellBackColor(int column, int row) const { return Find(backColors, column, row); }
    Color GetCellTextColor(int column, int row) const { return Find(textColors, column, row); }

    // The bars follow the list when it moves, hides or is disabled.
    void CreateScrollBars();
    void LayoutScrollBars();
    void ShowWithVerticalBar() { ShowWith(true, false); }
    void ShowWithHorizontalBar() { ShowWith(false, true); }
    void ShowAll() { ShowWith(true, true); }
    void HideAll() { Show(false); }
    void EnableAll(bool enable) { Enable(enable); }
    // For the parent's WM_PAINT: the piece of header over the vertical bar.
    void PaintHeaderStrip(const CDC& dc) const;

    bool GetCheck(int row) const;
    void SetCheck(int row, bool checked);

    // Sorts the rows from first to last (-1: the list's last one) by the column's text, byte by byte. Rows
    // with the same text keep their order. False when there is nothing to sort.
    bool SortByColumn(int column, bool ascending, int first = 0, int last = -1);

    SkinHeaderCtrl header;
    SkinVScrollBar vScroll;
    SkinHScrollBar hScroll;
    HWND selectionBuddy = nullptr; // shows the selected row's first text after a key
    int lockColumn = -1;           // from this column on the user cannot change widths
    int tag = 0;                   // for the owner

protected:
    void PreSubclassWindow() override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    static constexpr int AllRows = -1;
    using Colors = std::map<std::pair<int, int>, COLORREF>; // by column and row
    using Column = SkinHeaderCtrl::Column;

    void Add(Colors& colors, int column, int row, COLORREF color);
    static Color Find(const Colors& colors, int column, int row);
    void ShowWith(bool vertical, bool horizontal);
    void SyncScrollBars();
    void MeasureRows();
    int HeaderHeight() const;
    CRect HeaderStrip() const;
    bool HasExStyle(DWORD style) const { return Send(LVM_GETEXTENDEDLISTVIEWSTYLE) & style; }
    CRect CheckRect(const CRect& cell) const;

    void OnPaint();
    void DrawRow(const CDC& dc, int row, const CRect& rect, const std::vector<Column>& columns) const;
    void DrawCell(const CDC& dc, int row, const Column& column, const CRect& cell, COLORREF text,
                  COLORREF back) const;
    void DrawCheck(const CDC& dc, const CRect& place, bool checked, COLORREF back) const;

    LRESULT OnEraseBackground(WPARAM, LPARAM) { return TRUE; }
    LRESULT MeasureItem(WPARAM, LPARAM lParam);
    LRESULT OnNcCalcSize(WPARAM, LPARAM lParam);
    LRESULT OnLButtonDown(WPARAM, LPARAM lParam);
    LRESULT OnKeyDown(WPARAM key, LPARAM);
    LRESULT OnHScroll(WPARAM wParam, LPARAM);
    LRESULT OnVScroll(WPARAM wParam, LPARAM);
    LRESULT OnFocusChange(WPARAM, LPARAM);
    LRESULT OnParentNotify(WPARAM event, LPARAM child);
    LRESULT ColorEdit(WPARAM dc, LPARAM edit);
    LRESULT OnWindowPosChanged(WPARAM, LPARAM);
    LRESULT OnShowWindow(WPARAM wParam, LPARAM);
    LRESULT OnEnable(WPARAM wParam, LPARAM);
    LRESULT OnColumnResize(const NMHEADERW& notification);

    int rowHeight = 0;
    COLORREF textColor;
    Colors backColors, textColors;
    mutable std::map<std::tuple<int, bool, bool, COLORREF>, CBitmap> boxes; // size, checked, enabled, ground
    bool verticalBar = true, horizontalBar = true;
    CRect headerStrip; // where the parent paints it now
};

// The list of the dialogs and pages, with rows as high as the program's look has them.
class SkinGridList : public SkinListCtrl
{
protected:
    void PreSubclassWindow() override;
};

void SetItemSelected(HWND list, int row, bool selected);
bool IsItemSelected(HWND list, int row);
