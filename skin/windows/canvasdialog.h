// A picture on which the user moves, sizes and turns rectangles, with the mouse or the arrow keys. They are
// kept in percent of the picture's frame, and belong to the owner: a finished change is written through the
// pointers.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <memory>

#include "framework/dialog.h"

// To the parent after each change: wParam the region's index, lParam the pointer to its rectangle.
constexpr UINT UWM_CANVAS_RECT_CHANGED = WM_USER + 6001;

class CanvasDialog : public CDialog
{
public:
    explicit CanvasDialog(int templateId, HWND parent = nullptr);

    std::vector<Gdiplus::RectF*> regions; // one without a width or height covers the whole frame
    std::vector<int*> angles;             // of the regions, in degrees clockwise; read in rotation mode
    int selIndex = 0;                     // -1 selects none
    CRect frameRect;                      // what the percentages refer to
    bool rotationMode = false;
    Gdiplus::Image* rotateImage = nullptr; // of the handle that turns a region; without it there is none
    bool enabled = true;                   // the user may change something

    // Forgets everything but the regions and their angles.
    void ResetCanvas();
    // The picture has changed. New frames alone only need Invalidate.
    void Redraw();

protected:
    // What lies under the frames. It is kept, so it may take its time.
    virtual void PaintPicture(const CDC& dc) = 0;

    // A derived canvas that wants to know of the mouse calls these first in its own.
    virtual void OnCanvasMouseMove(UINT keys, CPoint point);
    virtual void OnCanvasLButtonDown(UINT keys, CPoint point);
    virtual void OnCanvasLButtonUp(UINT keys, CPoint point);
    // For one that shows a change while it is made: where the selected region would lie now, and the end of
    // each drag and each step of an arrow key.
    virtual void OnDrag(const Gdiplus::RectF&) {}
    virtual void OnDragEnd(bool /*finished*/) {}
    bool IsDragging() const { return drag != Drag::None; }
    void CancelDrag();

    bool OnInitDialog() override;
    // Enter and Esc do not close a part of a window.
    void OnOK() override {}
    void OnCancel() override {}

private:
    enum class Drag
    {
        None,
        Move,
        Size,
        Turn
    };
    // Which edges a handle moves: -1 the left or top one, 1 the right or bottom one, 0 neither.
    struct Handle
    {
        int x, y;
    };
    static const Handle Handles[8];
    // A region as it is drawn: turned about its middle.
    struct Shape
    {
        Gdiplus::RectF rect;
        int angle = 0;
        Gdiplus::PointF PointAt(float x, float y) const; // -1 to 1 from edge to edge
        Gdiplus::PointF ToOwn(CPoint point) const;       // where the point lies as if nothing were turned
        bool Contains(CPoint point) const;
    };

    bool HasSelection() const { return selIndex >= 0 && selIndex < int(regions.size()); }
    Shape ShapeOf(int index) const;
    Shape Selection() const { return drag == Drag::None ? ShapeOf(selIndex) : dragged; }
    const Handle* HandleAt(CPoint point) const;
    int RegionAt(CPoint point) const;
    CRect HandleRect(const Shape& shape, const Handle& handle) const;
    CRect RotateHandleRect() const;

    void TakeSelection();
    void BeginDrag(Drag kind, CPoint point);
    void SizeBy(Gdiplus::PointF delta);
    Gdiplus::RectF DraggedRegion() const;
    void FinishDrag();

    void OnPaint();
    void DrawRegions(const CDC& dc) const;
    void DrawSelection(const CDC& dc) const;
    void DrawFrame(const CDC& dc, const Shape& shape, COLORREF color) const;
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnSetCursor(WPARAM, LPARAM lParam);
    // Esc ends a drag, not the dialog around the canvas.
    LRESULT OnGetDlgCode(WPARAM, LPARAM) { return drag == Drag::None ? DLGC_WANTARROWS : DLGC_WANTALLKEYS; }
    LRESULT OnKeyDown(WPARAM wParam, LPARAM);
    void OnFocusChange() { Invalidate(); }

    std::unique_ptr<CMemoryDC> picture;
    Drag drag = Drag::None;
    Shape before, dragged;
    const Gdiplus::RectF* draggedRegion = nullptr;
    Handle dragHandle{};
    CPoint dragStart;
};
