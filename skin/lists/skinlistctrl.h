// The report list of the skinned dialogs. It paints its rows and its header, and has skinned scroll bars,
// which belong to the parent and lie beside and below the list. Sizes are in pixels of the screen.
#pragma once

#include <map>
#include <optional>

#include "framework/controls.h"
#include "skin/controls/skinscrollbar.h"
#include "skin/lists/skinheaderctrl.h"

// Sent to the parent after a key press that leaves a row selected. Has the row and the list's window.
constexpr UINT UWM_LIST_KEY_SELECT = WM_USER + 400;

class SkinListCtrl : public CListCtrl
{
public:
    SkinListCtrl();

    // In pixels at 100% scaling. Rows are never lower than their text, and 0 uses the height of the text.
    void SetRowHeight(int height);

    using Color = std::optional<COLORREF>;
    Color GetCellBackColor(int column, int row) const { return Find(backColors, column, row); }
    Color GetCellTextColor(int column, int row) const { return Find(textColors, column, row); }

    // The scroll bars follow the list when it is moved, hidden or disabled.
    void CreateScrollBars();
    void LayoutScrollBars();
    void ShowWithVerticalBar() { ShowWith(true, false); }
    // Call it in the parent's WM_PAINT. It paints the part of the header that is above the vertical scroll
    // bar.
    void PaintHeaderStrip(const CDC& dc) const;

    bool GetCheck(int row) const;
    void SetCheck(int row, bool checked);

    SkinHeaderCtrl header;
    SkinVScrollBar vScroll;
    SkinHScrollBar hScroll;
    HWND selectionBuddy = nullptr; // shows the first text of the selected row after a key press
    int lockColumn = -1;           // The user can't resize columns from this one on.
    int tag = 0;                   // free for use by the owner

    // Only tests and unused code call these.

    void SetHeaderHeightFactor(float factor);
    // Set the colours of all rows, of a column and of a cell. A cell without its own colour uses that of its
    // column. The first colour that was set stays.
    void SetRowTextColor(COLORREF color);
    void AddColumnBackColor(int column, COLORREF color) { Add(backColors, column, AllRows, color); }
    void AddColumnTextColor(int column, COLORREF color) { Add(textColors, column, AllRows, color); }
    void AddCellBackColor(int column, int row, COLORREF color) { Add(backColors, column, row, color); }
    void AddCellTextColor(int column, int row, COLORREF color) { Add(textColors, column, row, color); }
    Color GetColumnBackColor(int column) const { return Find(backColors, column, AllRows); }
    Color GetColumnTextColor(int column) const { return Find(textColors, column, AllRows); }
    void ShowWithHorizontalBar() { ShowWith(false, true); }
    void ShowAll() { ShowWith(true, true); }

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
    CRect headerStrip; // where the parent paints it
};

// The list of the dialogs and pages. Its rows have the height that the program's look sets.
class SkinGridList : public SkinListCtrl
{
protected:
    void PreSubclassWindow() override;
};

bool IsItemSelected(HWND list, int row);
