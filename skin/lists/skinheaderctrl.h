// The column header of the skinned lists and tree-lists. It paints the captions of its items on a gradient,
// with their widths and alignment.
#pragma once

#include <optional>

#include "framework/controls.h"
#include "skin/skinlook.h"

class SkinHeaderCtrl : public CHeaderCtrl
{
public:
    SkinHeaderCtrl();

    // Sets the colour of the top pixel row, and how much darker each following row is.
    void SetGradient(int red, int green, int blue, int step);
    int UsualHeight() const;

    int Count() const { return int(Send(HDM_GETITEMCOUNT)); }
    // The alignment is HDF_LEFT, HDF_RIGHT or HDF_CENTER. A width of -1 uses the default width.
    int InsertColumn(int index, std::string_view caption, int alignment, int width);
    CString Caption(int column) const;
    int ColumnWidth(int column) const;
    // Returns the place of a column in the client area of another window.
    CRect ColumnRect(int column, HWND in) const;
    // Returns DT_LEFT, DT_CENTER or DT_RIGHT, which apply to the caption and the cells below it.
    UINT Alignment(int column) const;
    struct Column
    {
        int index;
        CRect rect;
        UINT alignment;
    };
    // Returns all columns at once, for painting many cells.
    std::vector<Column> Columns(HWND in) const;

    void DrawGradient(const CDC& dc, const CRect& rect) const;

    // Only tests and unused code call these.

    void SetTextColor(COLORREF color);
    // Sets the height as a multiple of the usual one.
    void SetHeightFactor(float factor);
    void SetColumnWidth(int column, int width);

protected:
    void PreSubclassWindow() override;
    // Draws additions beside the caption and returns the remaining space for the caption.
    virtual CRect DrawBesideCaption(const CDC&, int /*column*/, const CRect& room) const { return room; }

private:
    void OnPaint();
    LRESULT OnLayout(WPARAM, LPARAM lParam);
    LRESULT OnEraseBackground(WPARAM, LPARAM) { return TRUE; }
    void DrawColumn(const CDC& dc, int column) const;
    HDITEMW Item(int column, UINT mask) const;

    Gradient gradient;
    std::optional<int> step; // replaces the lower colour of the gradient by a fixed step for each pixel row
    COLORREF textColor;
    float heightFactor = 1;
};
