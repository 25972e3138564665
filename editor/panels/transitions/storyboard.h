// Shows the clips of a track side by side. Each has a marker for the transition to the next clip. Below them
// are buttons to scroll by pages.
#pragma once

#include "editor/effects/libraryentry.h"
#include "editor/project/itempictures.h"
#include "framework/controls.h"

class Storyboard : public CWnd
{
public:
    static constexpr int Height = 136; // pixels at 100% scaling

    explicit Storyboard(const std::vector<LibraryEntry>& types);
    bool Create(HWND parent, int id);

    void SetClips(std::vector<TimelineItem> newClips);
    // Returns the clip whose marker is selected, or -1 if there are no clips.
    int Selected() const { return clips.empty() ? -1 : selected; }
    void Select(int clip); // scrolls there, but doesn't notify the owner

    // Returns the visible place. The last clip is followed by an empty slot.
    CRect SlotRect(int clip) const;
    CRect MarkerRect(int clip) const;
    CRect PageButtonRect(int button) const; // first, previous, next, last

    std::function<void()> onSelected, onDoubleClick;
    std::function<void(CPoint onScreen)> onMenu;

private:
    int Pitch() const;
    int LastScroll() const;
    int ScrollTarget(int button) const;
    void ScrollTo(int x);
    int ClipAt(CPoint point) const;
    int PageButtonAt(CPoint point) const;
    void SelectByUser(int clip);
    CString TitleOf(const TimelineItem& clip) const;

    void OnSize() { ScrollTo(scrollX); }
    void OnLButtonDown(UINT, CPoint point);
    void OnDoubleClick(UINT keys, CPoint point);
    LRESULT OnContextMenu(WPARAM, LPARAM lParam);
    void OnMouseMove(UINT, CPoint point);
    void OnMouseLeave() { Hover(-1); }
    void Hover(int button);
    LRESULT OnMouseWheel(WPARAM wParam, LPARAM);
    LRESULT OnGetDlgCode(WPARAM key, LPARAM);
    LRESULT OnKeyDown(WPARAM key, LPARAM);

    void OnPaint();
    void OnThumbnail();
    void DrawSlot(const CDC& dc, int clip);
    void DrawMarker(const CDC& dc, int clip) const;
    void DrawLabel(const CDC& dc, const CString& text, const CRect& above) const;
    void DrawPageButton(const CDC& dc, int button) const;
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    void Repaint() { Invalidate(); }

    const std::vector<LibraryEntry>& types;
    std::vector<TimelineItem> clips;
    int selected = 0, scrollX = 0, hovered = -1;
    CToolTipCtrl tooltip;
    ItemThumbnails thumbnails;
};
