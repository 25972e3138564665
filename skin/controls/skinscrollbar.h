// The scroll bars of the kit. A bar scrolls its target, a window whose own bars are not shown, by the
// messages that those would send. Without a target it keeps a position of its own and tells its parent of
// every step. A dragged thumb says SB_THUMBPOSITION, with the new position in wParam >> 16: HIWORD cuts the
// large ones.
#pragma once

#include "common/drawing/cursor.h"
#include "framework/wnd.h"

namespace Gdiplus {
class Image;
}

// To the parent of a horizontal bar, after a step on its target.
constexpr UINT UWM_SCROLLBAR_STEP = WM_USER + 300;

class SkinScrollBar : public CWnd
{
public:
    bool Create(HWND parent);

    CWnd* target = nullptr;
    // Also sends each step to the parent, as WM_HSCROLL or WM_VSCROLL.
    bool notifyParent = false;
    // Positions run from 0 to limit - 1. With a target both are read from it. A vertical bar without one
    // counts lines: its last page is the end, with the position `limit`.
    int limit = 0, position = 0;
    int pageSize = 0;

    // Pixels of an unscaled screen.
    static constexpr int BarSize = 12;
    int thumbSize = 12;
    // The far end leaves a square free, where the two bars of a window meet.
    bool corner;

    COLORREF trackColor, thumbColor, arrowColor;
    void SetColors(COLORREF track, COLORREF thumb, COLORREF arrow);
    // They take the place of the painted parts and belong to the owner.
    Gdiplus::Image *startArrowImage = nullptr, *endArrowImage = nullptr, *trackImage = nullptr,
                   *thumbImage = nullptr;
    HCURSOR cursor = LoadHandCursor(); // null leaves it as it is

    // Reads where the target stands, and shows it.
    void SyncWithTarget();

protected:
    explicit SkinScrollBar(bool vertical);

    void Step(int code);

private:
    enum class Part
    {
        None,
        StartArrow,
        BeforeThumb,
        Thumb,
        AfterThumb,
        EndArrow
    };
    // What is painted: the bar is drawn again when it changes.
    struct Shown
    {
        int last = -1, position = -1;
        bool operator==(const Shown&) const = default;
    };

    bool IsDragging() const { return pressed == Part::Thumb; }
    int LastPosition() const; // at the track's end
    int NextPosition(int code) const;
    // There is somewhere to go.
    bool IsAlive() const { return LastPosition() > 0 && IsWindowEnabled(*this); }
    int Length() const;
    int Along(const POINT& point) const { return vertical ? point.y : point.x; }
    CRect Piece(int from, int to) const; // of the bar, along it
    int TrackStart() const { return Scale(BarSize); }
    int TrackEnd() const;
    int ThumbTravel() const;
    int ThumbPos() const;
    CRect PartRect(Part part) const;
    Part HitTest(const POINT& point) const;

    void ReadTarget();
    void Scroll(int next, int code);
    void DragTo(CPoint point);
    void StepPressedPart();
    void Release();

    void OnPaint();
    void DrawArrow(const CDC& dc, Part part) const;
    void DrawThumb(const CDC& dc) const;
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
    int dragOffset = 0; // from the thumb's leading edge to the pointer
    Shown shown;
};

class SkinHScrollBar : public SkinScrollBar
{
public:
    SkinHScrollBar() : SkinScrollBar(false) {}
    void LineLeft() { Step(SB_LINELEFT); }
    void LineRight() { Step(SB_LINERIGHT); }
    void PageLeft() { Step(SB_PAGELEFT); }
    void PageRight() { Step(SB_PAGERIGHT); }
};

class SkinVScrollBar : public SkinScrollBar
{
public:
    SkinVScrollBar() : SkinScrollBar(true) {}
    void LineUp() { Step(SB_LINEUP); }
    void LineDown() { Step(SB_LINEDOWN); }
    void PageUp() { Step(SB_PAGEUP); }
    void PageDown() { Step(SB_PAGEDOWN); }
};

// Answers WM_NCCALCSIZE of a control without a frame that scrolls by skinned bars: the room of its own bars
// goes to its rows, and their range stays.
LRESULT GiveBarsToClient(LPARAM lParam, const std::function<LRESULT()>& standard);
