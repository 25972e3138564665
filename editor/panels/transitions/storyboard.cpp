/*
 * Draws a scrolling strip of clips with transition markers and page buttons, and turns mouse and
 * keyboard input into a selection and calls to the owner. All positions come from a clip's number
 * and `scrollX` through SlotRect, so painting and hit testing agree. ScrollTo keeps the offset in
 * range and repaints. Choices of the user go through SelectByUser, which calls `onSelected`, while
 * the owner uses Select, which doesn't. The callbacks are called without a check, so the owner
 * must set them before input arrives.
 */
#include "editor/panels/transitions/storyboard.h"

#include "common/files/paths.h"
#include "skin/painting/shades.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

namespace {

// At 100% scaling.
constexpr int Margin = 12, SlotWidth = 128, SlotHeight = 72, MarkerWidth = 50, MarkerHeight = 40,
              MarkerRoom = 104;
// ButtonCount is also the offset of the markers in `hovered`: 0 to 3 are page buttons, 4 is the
// marker of clip 0.
constexpr int LabelHeight = 22, ButtonSize = 24, ButtonCount = 4;

} // namespace

// Keeps a reference to the list of types, which must outlive this control. A finished thumbnail
// only posts a call of OnThumbnail.
Storyboard::Storyboard(const std::vector<LibraryEntry>& types)
    : types(types), thumbnails([this] { Post([this] { OnThumbnail(); }); })
{
    OnMessage(WM_SIZE, &Storyboard::OnSize);
    OnMessage(WM_LBUTTONDOWN, &Storyboard::OnLButtonDown);
    OnMessage(WM_LBUTTONDBLCLK, &Storyboard::OnDoubleClick);
    OnMessage(WM_CONTEXTMENU, &Storyboard::OnContextMenu);
    OnMessage(WM_MOUSEMOVE, &Storyboard::OnMouseMove);
    OnMessage(WM_MOUSELEAVE, &Storyboard::OnMouseLeave);
    OnMessage(WM_MOUSEWHEEL, &Storyboard::OnMouseWheel);
    OnMessage(WM_GETDLGCODE, &Storyboard::OnGetDlgCode);
    OnMessage(WM_KEYDOWN, &Storyboard::OnKeyDown);
    OnMessage(WM_PAINT, &Storyboard::OnPaint);
    OnMessage(WM_ERASEBKGND, &Storyboard::OnErase);
    // The frame of the selected marker has another color while the control has the focus.
    OnMessage(WM_SETFOCUS, &Storyboard::Repaint);
    OnMessage(WM_KILLFOCUS, &Storyboard::Repaint);
}

bool Storyboard::Create(HWND parent, int id)
{
    if (!CWnd::Create({.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP, .parent = parent, .id = id}) ||
        !tooltip.CreateFor(*this))
        return false;
    tooltip.SetTip(*this, ""); // from now on, it follows the mouse
    return true;
}

void Storyboard::SetClips(std::vector<TimelineItem> newClips)
{
    // If clips before the selected one were added or removed, it has another number now.
    const int moved = selected + int(newClips.size()) - int(clips.size());
    // The casts turn a negative number into a huge one, so a single comparison checks both ends of
    // the range.
    if (size_t(selected) < clips.size() && size_t(moved) < newClips.size()) {
        const TimelineItem& clip = clips[selected];
        const bool hasStayed = size_t(selected) < newClips.size() && newClips[selected] == clip;
        // With 5 clips and clip 3 selected, inserting one before it gives 6 clips and `moved` = 4.
        // The inserted clip may have shifted the start time, so that is left out of the
        // comparison. If the same clip is still at its old number, the selection stays there.
        TimelineItem other = newClips[moved];
        other.startMs = clip.startMs;
        if (!hasStayed && other == clip) selected = moved;
    }
    clips = std::move(newClips);
    // An empty list resets the selection to 0, and Selected() then returns -1.
    selected = std::clamp(selected, 0, std::max(int(clips.size()) - 1, 0));
    // The strip may be shorter now, so the old offset has to be limited again.
    ScrollTo(scrollX);
}

void Storyboard::Select(int clip)
{
    if (size_t(clip) >= clips.size()) return;
    selected = clip;
    // The slot after the clip should be visible too, because the marker lies between both. In a
    // client area 500 wide at 100% scaling, selecting clip 2 from offset 0 gives 836 + 12 - 500 =
    // 348. The limit `clip * Pitch()` keeps the clip itself from leaving on the left, and scrolls
    // back if it was already beyond that edge.
    const int beyond = SlotRect(clip + 1).right + Scale(Margin) - ClientRect().right;
    ScrollTo(std::min(scrollX + std::max(beyond, 0), clip * Pitch()));
}

void Storyboard::SelectByUser(int clip)
{
    // Also ignores the -1 of ClipAt and arrow keys beyond either end, without notifying the owner.
    if (size_t(clip) >= clips.size()) return;
    selected = clip;
    Invalidate();
    onSelected();
}

// Layout.

int Storyboard::Pitch() const
{
    return Scale(SlotWidth + MarkerRoom);
}

CRect Storyboard::SlotRect(int clip) const
{
    return {CPoint(Scale(Margin) + clip * Pitch() - scrollX, Scale(Margin)),
            CSize(Scale(SlotWidth), Scale(SlotHeight))};
}

CRect Storyboard::MarkerRect(int clip) const
{
    // At 100% scaling, slot 0 ends at 140 and the marker begins (104 - 50) / 2 = 27 further right,
    // at 167.
    const CRect slot = SlotRect(clip);
    return {
        CPoint(slot.right + Scale(MarkerRoom - MarkerWidth) / 2, slot.Center().y - Scale(MarkerHeight) / 2),
        CSize(Scale(MarkerWidth), Scale(MarkerHeight))};
}

CRect Storyboard::PageButtonRect(int button) const
{
    const int size = Scale(ButtonSize);
    const CRect client = ClientRect();
    return {CPoint(client.Center().x + (button - ButtonCount / 2) * size, client.bottom - size - Scale(3)),
            CSize(size, size)};
}

// The space of the transition's marker belongs to its clip.
int Storyboard::ClipAt(CPoint point) const
{
    const CRect first = SlotRect(0);
    // The division below rounds towards zero, so without this check a point just left of the first
    // slot would count as clip 0.
    if (point.x < first.left || point.y < first.top || point.y >= first.bottom + Scale(LabelHeight))
        return -1;
    const int clip = (point.x - first.left) / Pitch();
    return clip < int(clips.size()) ? clip : -1;
}

int Storyboard::PageButtonAt(CPoint point) const
{
    for (int button = 0; button < ButtonCount; ++button)
        if (PageButtonRect(button).Contains(point)) return button;
    return -1;
}

int Storyboard::LastScroll() const
{
    // Leaves room for the empty slot after the last clip and both margins. Three clips in a width
    // of 500 give 3 * 232 + 152 - 500 = 348. If everything fits, the result is 0.
    return std::max(0, int(clips.size()) * Pitch() + Scale(SlotWidth + 2 * Margin) - ClientRect().Width());
}

int Storyboard::ScrollTarget(int button) const
{
    // A page is a whole number of clips, and at least one, so that the buttons still work in a
    // very narrow window. A width of 500 gives 2 * 232 = 464.
    const int page = std::max(ClientRect().Width() / Pitch(), 1) * Pitch();
    // The order must match the numbers of PageButtonRect.
    const int wanted[ButtonCount]{0, scrollX - page, scrollX + page, LastScroll()};
    return std::clamp(wanted[button], 0, LastScroll());
}

void Storyboard::ScrollTo(int x)
{
    scrollX = std::clamp(x, 0, LastScroll());
    Invalidate();
}

// Mouse and keyboard.

void Storyboard::OnLButtonDown(UINT, CPoint point)
{
    SetFocus(*this);
    if (const int button = PageButtonAt(point); button >= 0) return ScrollTo(ScrollTarget(button));
    SelectByUser(ClipAt(point));
}

void Storyboard::OnDoubleClick(UINT keys, CPoint point)
{
    // Windows sends the second press of a double click as this message instead of WM_LBUTTONDOWN.
    // Passing it on lets quick clicks on a page button scroll each time.
    OnLButtonDown(keys, point);
    // Only the space right of the picture opens the transition. A double click on the picture just
    // selects the clip.
    if (ClipAt(point) >= 0 && point.x >= SlotRect(selected).right) onDoubleClick();
}

LRESULT Storyboard::OnContextMenu(WPARAM, LPARAM lParam)
{
    CPoint point = CPoint::FromMessage(lParam);
    ScreenToClient(*this, &point);
    // The keyboard sends -1 instead of a position. The menu then belongs to the selected clip.
    const int clip = lParam == -1 ? Selected() : ClipAt(point);
    if (clip < 0) return 0;
    SelectByUser(clip);
    const CRect marker = MarkerRect(clip);
    // The window is created without a border, so its corner is also the origin of the client
    // coordinates.
    onMenu(WindowRect().TopLeft() + CPoint(marker.Center().x, marker.bottom + Scale(2)));
    return 0;
}

void Storyboard::OnMouseMove(UINT, CPoint point)
{
    // Windows cancels this request once it has sent WM_MOUSELEAVE, so it is renewed with every
    // move.
    TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, *this, 0};
    TrackMouseEvent(&track);
    const int clip = ClipAt(point);
    Hover(clip >= 0 && MarkerRect(clip).Contains(point) ? ButtonCount + clip : PageButtonAt(point));
}

// The numbers of the markers follow those of the buttons.
void Storyboard::Hover(int button)
{
    // Without this, every small move would close the tooltip and repaint the control.
    if (button == std::exchange(hovered, button)) return;
    const CStringArray& tips = SkinHost::Get().Look().pageTips;
    tooltip.Send(TTM_POP);
    tooltip.SetTip(*this, button >= ButtonCount          ? TitleOf(clips[button - ButtonCount])
                          : size_t(button) < tips.size() ? tips[button]
                                                         : CString());
    Invalidate();
}

LRESULT Storyboard::OnMouseWheel(WPARAM wParam, LPARAM)
{
    // One notch of 120 scrolls by one clip. Multiplying first keeps finer steps: a delta of 30
    // scrolls 30 * 232 / 120 = 58 pixels. Turning the wheel forward scrolls to the left.
    ScrollTo(scrollX - short(HIWORD(wParam)) * Pitch() / WHEEL_DELTA);
    return 0;
}

LRESULT Storyboard::OnGetDlgCode(WPARAM key, LPARAM)
{
    // In a dialog, Enter would otherwise press the default button and the arrow keys would move
    // the focus.
    return DLGC_WANTARROWS | (key == VK_RETURN ? DLGC_WANTMESSAGE : 0);
}

LRESULT Storyboard::OnKeyDown(WPARAM key, LPARAM)
{
    if (key == VK_RETURN && !clips.empty()) {
        onDoubleClick();
        return 0;
    }
    if (key != VK_LEFT && key != VK_RIGHT) return Default();
    SelectByUser(selected + (key == VK_LEFT ? -1 : 1));
    // SelectByUser doesn't scroll, so this brings the selected clip into view.
    Select(selected);
    return 0;
}

// Painting.

CString Storyboard::TitleOf(const TimelineItem& clip) const
{
    if (!clip.itemTransition) return {};
    // An index outside the library, such as -1, falls back to the name stored in the clip.
    const size_t index = clip.itemTransition->typeIndex;
    return index < types.size() ? types[index].title : clip.itemTransition->typeName;
}

void Storyboard::OnPaint()
{
    const CPaintDC dc(*this);
    const CRect client = ClientRect();
    dc.FillSolidRect(client, SkinHost::Get().Look().fieldColor);
    SetBkMode(dc, TRANSPARENT);
    // Starts with the first clip that can be visible: offset 500 gives 500 / 232 = 2. The loop
    // includes the number after the last clip, for the empty slot.
    for (int clip = scrollX / Pitch(); clip <= int(clips.size()) && SlotRect(clip).left < client.right;
         ++clip) {
        DrawSlot(dc, clip);
        if (clip < int(clips.size())) DrawMarker(dc, clip);
    }
    for (int button = 0; button < ButtonCount; ++button) DrawPageButton(dc, button);
}

void Storyboard::OnThumbnail()
{
    thumbnails.ForgetRequests();
    // DrawSlot then asks for the pictures of the visible clips again.
    Invalidate();
}

void Storyboard::DrawSlot(const CDC& dc, int clip)
{
    const CRect slot = SlotRect(clip);
    dc.FillSolidRect(slot, RGB(0, 0, 0));
    if (clip < int(clips.size())) {
        if (const auto picture = thumbnails.Get(clips[clip], slot.Height()))
            DrawThumbnail(dc, slot.Shrunk(std::max(slot.Width() - picture->width, 0) / 2, 0), *picture);
        DrawLabel(dc, GetFileNameOfPath(clips[clip].sourcePath), slot);
    }
    dc.FrameRect(slot.Shrunk(-1), SkinHost::Get().Look().borderColor);
}

void Storyboard::DrawMarker(const CDC& dc, int clip) const
{
    const SkinLook& look = SkinHost::Get().Look();
    const CRect marker = MarkerRect(clip), slot = SlotRect(clip);
    const bool isSet = clips[clip].itemTransition.has_value();
    // DrawLabel writes below the given rectangle, so this one ends at the bottom of the marker and
    // spans the gap between the slots.
    DrawLabel(dc, TitleOf(clips[clip]), CRect(slot.right, slot.top, SlotRect(clip + 1).left, marker.bottom));

    SmoothGraphics graphics(dc, marker);
    graphics.FillRoundRect(marker, Scale(4),
                           isSet                           ? look.checkedButton
                           : hovered == ButtonCount + clip ? look.button
                                                           : look.pressedButton);
    if (clip == selected)
        graphics.DrawRoundRect(marker, Scale(4),
                               GetFocus() == *this ? look.accentColor : look.staticTextColor, Scale(2));
    const CRect arrow = marker.Shrunk(Scale(12), Scale(10));
    const int neck = arrow.right - Scale(11), middle = arrow.Center().y, half = Scale(4);
    const Gdiplus::Point corners[]{{arrow.left, middle - half}, {neck, middle - half}, {neck, arrow.top},
                                   {arrow.right, middle},       {neck, arrow.bottom},  {neck, middle + half},
                                   {arrow.left, middle + half}};
    const Gdiplus::SolidBrush brush(Opaque(isSet ? look.buttonTextColor : look.disabledTextColor));
    graphics->FillPolygon(&brush, corners, int(std::size(corners)));
}

void Storyboard::DrawLabel(const CDC& dc, const CString& text, const CRect& above) const
{
    SetTextColor(dc, SkinHost::Get().Look().staticTextColor);
    dc.DrawText(
        text,
        CRect(above.left, above.bottom, above.right, above.bottom + Scale(LabelHeight)).Shrunk(Scale(3), 0),
        DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
}

// A bar at the tip means the first or last page.
void Storyboard::DrawPageButton(const CDC& dc, int button) const
{
    const SkinLook& look = SkinHost::Get().Look();
    // A button that wouldn't change the offset looks disabled, even under the mouse.
    const COLORREF color = ScrollTarget(button) == scrollX ? look.borderColor
                           : button == hovered             ? look.accentColor
                                                           : look.staticTextColor;
    const bool back = button < ButtonCount / 2;
    const CPoint center = PageButtonRect(button).Center();
    const int half = Scale(5);
    DrawChevron(dc, center, back ? Pointing::Left : Pointing::Right, half, color);
    if (button == 0 || button == ButtonCount - 1)
        dc.FillSolidRect(
            CRect(center + CPoint(back ? -half - Scale(2) : half, -half), CSize(Scale(2), 2 * half + 1)),
            color);
}
