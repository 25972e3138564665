// The column header of the skinned lists and tree-lists. Captions, widths and alignment are those of its
// items; it paints them on a gradient.
#pragma once

#include <optional>

#include "framework/controls.h"
#include "skin/skinlook.h"

class SkinHeaderCtrl : public CHeaderCtrl
{
public:
    SkinHeaderCtrl();

    // The colour of the top pixel row, and how much darker each row below it is.
    void SetGradient(int red, int green, int blue, int step);
    void SetTextColor(COLORREF color);
    // The height, as a multiple of the usual one.
    void SetHeightFactor(float factor);
    int UsualHeight() const;

    int Count() const { return int(Send(HDM_GETITEMCOUNT)); }
    // The alignment is HDF_LEFT, HDF_RIGHT or HDF_CENTER. A width of -1 leaves the usual one.
    int InsertColumn(int index, std::string_view caption, int alignment, int width);
    CString Caption(int column) const;
    int ColumnWidth(int column) const;
    void SetColumnWidth(int column, int width);
    // Where a column lies in the client area of another window.
    CRect ColumnRect(int column, HWND in) const;
    // DT_LEFT, DT_CENTER or DT_RIGHT, for the caption and for the cells below it.
    UINT Alignment(int column) const;
    struct Column
    {
        int index;
        CRect rect;
        UINT alignment;
    };
    // All of them, for those who paint many cells.
    std::vector<Column> Columns(HWND in) const;

    void DrawGradient(const CDC& dc, const CRect& rect) const;

protected:
    void PreSubclassWindow() override;
    // Draws what stands beside the caption and returns the room that is left for it.
    virtual CRect DrawBesideCaption(const CDC&, int /*column*/, const CRect& room) const { return room; }

private:
    void OnPaint();
    LRESULT OnLayout(WPARAM, LPARAM lParam);
    LRESULT OnEraseBackground(WPARAM, LPARAM) { return TRUE; }
    void DrawColumn(const CDC& dc, int column) const;
    HDITEMW Item(int column, UINT mask) const;

    Gradient gradient;
    std::optional<int> step; // a fixed step for each pixel row in place of the gradient's lower colour
    COLORREF textColor;
    float heightFactor = 1;
};
