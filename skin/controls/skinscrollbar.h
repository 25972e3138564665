// The skinned scroll bars. A bar with a target scrolls that window, whose own bars are hidden, by sending it
// the usual scroll messages. Without a target, it keeps its own position and notifies its parent of every
// step. When the thumb is dragged, the new position is in wParam >> 16 of SB_THUMBPOSITION, because HIWORD
// would cut large positions.
#pragma once

#include "common/drawing/cursor.h"
#include "framework/wnd.h"

// Sent to the parent of a horizontal bar after it has scrolled its target.
constexpr UINT UWM_SCROLLBAR_STEP = WM_USER + 300;

class SkinScrollBar : public CWnd
{
public:
    bool Create(HWND parent);

    CWnd* target = nullptr;
    // Also sends each step to the parent, as WM_HSCROLL or WM_VSCROLL.
    bool notifyParent = false;
    // Positions range from 0 to limit - 1. With a target, both values are read from it. A vertical bar
    // without a target counts lines, and reaches the position `limit` at the end.
    int limit = 0, position = 0;
    int pageSize = 0;

    // In pixels at 100% scaling.
    static constexpr int BarSize = 12;
    int thumbSize = 12;
    // Leaves a square free at the end, where the two bars of a window meet.
    bool corner;

    COLORREF trackColor, thumbColor, arrowColor;
    void SetColors(COLORREF track, COLORREF thumb, COLORREF arrow);
    HCURSOR cursor = LoadHandCursor(); // null doesn't change the cursor

    // Reads the position of the target and shows it.
    void SyncWithTarget();

protected:
    explicit SkinScrollBar(bool vertical);

    void Step(int code);

    enum class Part
    {
        None,
        StartArrow,
        BeforeThumb,
        Thumb,
        AfterThumb,
        EndArrow
    };
    CRect PartRect(Part part) const;
    virtual void DrawTrack(const CDC& dc) const;
    virtual void DrawArrow(const CDC& dc, Part part) const;
    virtual COLORREF GlyphColor() const; // of the signs on the arrows
    virtual void DrawThumb(const CDC& dc) const;

private:
    // Everything that affects the picture. The bar is repainted when it changes.
    struct Shown
    {
        int last = -1, position = -1;
        bool operator==(const Shown&) const = default;
    };

    bool IsDragging() const { return pressed == Part::Thumb; }
    int LastPosition() const; // when the thumb is at the end of the track
    int NextPosition(int code) const;
    // Returns whether there is anything to scroll.
    bool IsAlive() const { return LastPosition() > 0 && IsWindowEnabled(*this); }
    int Length() const;
    int Along(const POINT& point) const { return vertical ? point.y : point.x; }
    CRect Piece(int from, int to) const; // a part of the bar along its length
    int TrackStart() const { return Scale(BarSize); }
    int TrackEnd() const;
    int ThumbTravel() const;
    int ThumbPos() const;
    Part HitTest(const POINT& point) const;

    void ReadTarget();
    void Scroll(int next, int code);
    void DragTo(CPoint point);
    void StepPressedPart();
    void Release();

    void OnPaint();
    LRESULT OnEraseBackground(WPARAM, LPARAM) { return TRUE; }
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave() { Hover(Part::None); }
    void OnTimer();
    LRESULT OnMouseWheel(WPARAM wParam, LPARAM lParam);
    LRESULT OnSetCursor(WPARAM, LPARAM);
    void OnEnable() { Invalidate(); }
    void Hover(Part part);

    const bool vertical;
    Part pressed = Part::None, hovered = Part::None;
    CPoint mouse;
    int dragOffset = 0; // from the start of the thumb to the pointer
    Shown shown;
};

class SkinHScrollBar : public SkinScrollBar
{
public:
    SkinHScrollBar() : SkinScrollBar(false) {}

    // Only tests and unused code call these.

    void LineLeft() { Step(SB_LINELEFT); }
    void LineRight() { Step(SB_LINERIGHT); }
    void PageLeft() { Step(SB_PAGELEFT); }
    void PageRight() { Step(SB_PAGERIGHT); }
};

class SkinVScrollBar : public SkinScrollBar
{
public:
    SkinVScrollBar() : SkinScrollBar(true) {}

    // Only tests and unused code call these.

    void LineUp() { Step(SB_LINEUP); }
    void LineDown() { Step(SB_LINEDOWN); }
    void PageUp() { Step(SB_PAGEUP); }
    void PageDown() { Step(SB_PAGEDOWN); }
};

// Handles WM_NCCALCSIZE for a control that has skinned scroll bars. It hides Windows' own bars and uses their
// space for the content, but keeps their range.
LRESULT GiveBarsToClient(LPARAM lParam, const std::function<LRESULT()>& standard);
