// A picture on which the user moves, resizes and rotates rectangles with the mouse or the arrow keys. The
// rectangles are in percent of the picture's frame. They belong to the owner, and a completed change is
// written through the pointers.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <memory>

#include "framework/dialog.h"

// Sent to the parent after each change. wParam is the region's index, and lParam a pointer to its rectangle.
constexpr UINT UWM_CANVAS_RECT_CHANGED = WM_USER + 6001;

class CanvasDialog : public CDialog
{
public:
    explicit CanvasDialog(int templateId, HWND parent = nullptr);

    std::vector<Gdiplus::RectF*> regions; // A region without a width or height covers the whole frame.
    std::vector<int*> angles;             // of the regions, in degrees clockwise; used in rotation mode
    int selIndex = 0;                     // -1: none is selected
    CRect frameRect;                      // The percentages refer to it.
    bool rotationMode = false;
    Gdiplus::Image* rotateImage = nullptr; // for the rotation handle, which is hidden without it
    bool enabled = true;                   // whether the user can change anything

    // Returns whether the last change was made by pressing an arrow key once, without holding it.
    bool WasTapped() const { return wasTapped; }

    // Call it when the picture has changed. If only the frames have changed, Invalidate is enough.
    void Redraw();

    // Only tests and unused code call these.

    // Resets everything except the regions and their angles.
    void ResetCanvas();

protected:
    // Draws what lies behind the frames. The result is cached, so this may be slow.
    virtual void PaintPicture(const CDC& dc) = 0;

    // A derived canvas that handles the mouse must first call these functions.
    virtual void OnCanvasMouseMove(UINT keys, CPoint point);
    virtual void OnCanvasLButtonDown(UINT keys, CPoint point);
    virtual void OnCanvasLButtonUp(UINT keys, CPoint point);
    // Override these to show a change while it is made. They get the new place of the selected region, and
    // the end of each drag or held key.
    virtual void OnDrag(const Gdiplus::RectF&) {}
    virtual void OnDragEnd(bool /*finished*/) {}
    // Returns the smallest change in percent that the owner can store for the selected region. The arrow keys
    // change it by that much, and by at least a pixel.
    virtual Gdiplus::SizeF SmallestStep() const { return {}; }
    bool IsDragging() const { return drag != Drag::None; }
    void CancelDrag();

    bool PreTranslateMessage(MSG& message) override;
    bool OnInitDialog() override;
    // Enter and Esc must not close a part of a window.
    void OnOK() override {}
    void OnCancel() override {}

private:
    enum class Drag
    {
        None,
        Move,
        Size,
        Turn,
        Keys // an arrow key is held
    };
    // The edges that a handle moves: -1 for the left or top one, 1 for the right or bottom one, and 0 for
    // neither.
    struct Handle
    {
        int x, y;
    };
    static const Handle Handles[8];
    // The shape of a region on the screen, rotated around its centre.
    struct Shape
    {
        Gdiplus::RectF rect;
        int angle = 0;
        Gdiplus::PointF PointAt(float x, float y) const; // -1 to 1 from edge to edge
        Gdiplus::PointF ToOwn(CPoint point) const;       // relative to the unrotated region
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
    void FinishKeys();

    void OnPaint();
    void DrawRegions(const CDC& dc) const;
    void DrawSelection(const CDC& dc) const;
    void DrawFrame(const CDC& dc, const Shape& shape, COLORREF color) const;
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnSetCursor(WPARAM, LPARAM lParam);
    // Esc cancels a drag and doesn't close the surrounding dialog.
    LRESULT OnGetDlgCode(WPARAM, LPARAM) { return drag == Drag::None ? DLGC_WANTARROWS : DLGC_WANTALLKEYS; }
    LRESULT OnKeyDown(WPARAM wParam, LPARAM);
    void OnFocusChange();

    std::unique_ptr<CMemoryDC> picture;
    Drag drag = Drag::None;
    bool hasMoved = false; // Otherwise, a drag is still a click.
    bool wasTapped = false;
    Shape before, dragged;
    const Gdiplus::RectF* draggedRegion = nullptr;
    Handle dragHandle{};
    CPoint dragStart;
};
