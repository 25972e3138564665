/*
 * Shows a frame and a label with which the user chooses a screen area by mouse or keyboard. The
 * window rectangle itself holds the current area, and the settings change only in Confirm. Mouse
 * moves and arrow keys both go through Drag, which limits the edges and calls Place to move the
 * frame and the label together. Open has to come first, since it creates the windows and stores
 * the callback that Confirm calls and Close drops.
 */
#include "recorder/settings/rangeselector.h"

#include "common/drawing/capture.h"
#include "recorder/settings/areaframe.h"
#include "recorder/settings/resource.h"
#include "recorder/settings/screenarea.h"
#include "skin/skinhost.h"

namespace {

// The handles are at most a quarter of a side long, so they don't overlap and their order doesn't
// matter.
const CPoint Grips[] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}, {0, -1}, {0, 1}, {-1, 0}, {1, 0}};
constexpr COLORREF FrameColor = RGB(28, 133, 227), GripColor = RGB(255, 190, 60);
constexpr int GripLength = 36, LabelGap = 4;
constexpr int HeldKeyStep = 10;

CRect StartingArea(const CRect& range)
{
    const CRect screen = PrimaryScreenRect(), all = VirtualScreenRect(), seen = PartOnMonitors(range);
    const bool isTiny = std::min(seen.Width(), seen.Height()) < RangeSelector::SmallestSide;
    const bool fillsScreen = seen == screen || seen == all; // the frame would not be visible
    // The replacement is cut to the primary screen: one of 800 x 600 pixels leaves 760 x 560.
    return isTiny || fillsScreen ? CRect(CPoint(40, 40), CSize(800, 600)).Common(screen) : seen;
}

// Moves the edge that belongs to the grip, or both edges, along one axis and within the limits.
void DragEdges(LONG& low, LONG& high, int grip, bool whole, LONG by, LONG lowest, LONG highest)
{
    // Limits the distance instead of the edges, so the size stays the same. With edges 100 and 900
    // and a lowest value of 0, a move by -150 becomes -100 and gives 0 and 800.
    if (whole) {
        by = std::max(lowest - low, std::min(by, highest - high));
        low += by;
        high += by;
    } else if (grip < 0) {
        // The moved edge stops before the other one: with `high` at 900, `low` gets no further
        // than 868.
        low = std::max(lowest, std::min(low + by, high - RangeSelector::SmallestSide));
    } else if (grip > 0) {
        high = std::min(highest, std::max(high + by, low + RangeSelector::SmallestSide));
    }
}

} // namespace

RangeSelector::RangeSelector(RecorderSettings& settings) : CDialog(IDD_RANGE_SELECTOR), settings(settings)
{
    OnMessage(WM_PAINT, &RangeSelector::OnPaint);
    OnMessage(WM_ERASEBKGND, &RangeSelector::OnErase);
    OnMessage(WM_DPICHANGED, &RangeSelector::OnDpiChanged);
    OnMessage(WM_SETCURSOR, &RangeSelector::OnSetCursor);
    OnMessage(WM_LBUTTONDOWN, &RangeSelector::OnLButtonDown);
    OnMessage(WM_LBUTTONDBLCLK, &RangeSelector::TakeWholeDisplay);
    OnMessage(WM_MOUSEMOVE, &RangeSelector::OnMouseMove);
    OnMessage(WM_LBUTTONUP, &RangeSelector::OnLButtonUp);
}

void RangeSelector::Open(std::function<void()> confirmed)
{
    // Later calls use the hidden windows again.
    if (!Exists() && !(Create() && label.Create(*this))) return;
    onConfirmed = std::move(confirmed);
    Enable();
    label.Enable();
    Place(StartingArea(settings.range));
    // The label gets the keyboard input and passes it to PreTranslateMessage of the frame.
    SetForegroundWindow(label);
}

void RangeSelector::Close()
{
    // A cancelled selection must not call it later.
    onConfirmed = nullptr;
    if (!Exists()) return;
    label.Show(false);
    Show(false);
}

// The frame can reach beyond a monitor that is smaller than its neighbour.
CRect RangeSelector::RecordedPart() const
{
    const CRect seen = PartOnMonitors(Area());
    return seen.IsEmpty() ? Area() : seen;
}

void RangeSelector::Confirm()
{
    if (!IsOpen()) return;
    settings.range = RecordedPart();
    settings.captureMode = CaptureRange;
    // This runs before saving, so the file also gets what the callback changes in the same
    // section.
    if (onConfirmed) onConfirmed();
    std::ignore = settings.SaveRecordDest();
    Close();
}

// Places the label below the frame, or inside it at the edge of the screen. On the left, it is far from the
// recorder's panel.
void RangeSelector::Place(const CRect& area)
{
    PlaceFrameWindow(*this, area, FrameWidth);
    label.SetItemText(IDC_RANGE_SIZE, SizeText(RecordedPart()));
    MONITORINFO monitor{sizeof monitor};
    // `bottom` is the first row below the area. Without the -1, an area that ends at the lower
    // edge of a monitor could find the one beneath it.
    GetMonitorInfoW(MonitorFromPoint({area.left, area.bottom - 1}, MONITOR_DEFAULTTONEAREST), &monitor);
    const CSize size = label.WindowRect().Size();
    int top = area.bottom + FrameWidth + LabelGap;
    // With a work area down to 1040, an area down to 1030 and a label 60 high, 1042 + 60 is too
    // low, so the top becomes 1030 - 60 - 4 = 966.
    if (top + size.cy > monitor.rcWork.bottom)
        top = std::min(area.bottom, monitor.rcWork.bottom) - size.cy - LabelGap;
    const int left = std::min(area.left + LabelGap, VirtualScreenRect().right - size.cx);
    SetWindowPos(label, HWND_TOPMOST, left, top, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

CRect RangeSelector::GripRect(Grip grip) const
{
    const CSize size = ClientRect().Size();
    const int length = std::min<int>(Scale(GripLength), std::min(size.cx, size.cy) / 4);
    // Sides -1, 0 and 1 give the start, the middle and the end: 0, 182 and 364 for a length of 36
    // in 400.
    const auto start = [&](int side, int whole) { return (whole - length) * (side + 1) / 2; };
    return {CPoint(start(grip.x, size.cx), start(grip.y, size.cy)), CSize(length, length)};
}

RangeSelector::Grip RangeSelector::GripAt(CPoint point) const
{
    for (const Grip& grip : Grips)
        if (GripRect(grip).Contains(point)) return grip;
    // The rest of the line counts as the grip 0, 0, which moves the whole frame.
    return {};
}

void RangeSelector::OnPaint()
{
    const SkinLook& look = SkinHost::Get().Look();
    const CPaintDC dc(*this);
    dc.FillSolidRect(ClientRect(), FrameColor);
    for (const Grip& grip : Grips) dc.FillSolidRect(GripRect(grip), GripColor);
    dc.FrameRect(ClientRect(), look.buttonEdgeColor);
    // Draws the innermost of the frame's pixels, next to the recorded area.
    dc.FrameRect(ClientRect().Shrunk(FrameWidth - 1), look.buttonEdgeColor);
}

LRESULT RangeSelector::OnSetCursor(WPARAM, LPARAM)
{
    CPoint point;
    GetCursorPos(&point);
    const Grip grip = GripAt(point - WindowRect().TopLeft());
    // Equal signs mean the upper left or lower right corner, which share a diagonal.
    const auto shape = grip == Grip()     ? IDC_SIZEALL
                       : grip.x == 0      ? IDC_SIZENS
                       : grip.y == 0      ? IDC_SIZEWE
                       : grip.x == grip.y ? IDC_SIZENWSE
                                          : IDC_SIZENESW;
    SetCursor(LoadCursorW(nullptr, shape));
    // TRUE keeps Windows from setting the cursor of the window class again.
    return TRUE;
}

void RangeSelector::OnLButtonDown(UINT, CPoint point)
{
    // Each move is calculated from this starting state, so an edge that was stopped at a limit
    // follows the mouse again when it comes back.
    drag = {GripAt(point), point + WindowRect().TopLeft(), Area()};
    // The capture also marks a running drag for OnMouseMove and PreTranslateMessage.
    SetCapture(*this);
}

void RangeSelector::TakeWholeDisplay()
{
    CPoint mouse;
    GetCursorPos(&mouse);
    MONITORINFO monitor{sizeof monitor};
    // No capture is set here, so the release after the double click doesn't drag the frame.
    if (GetMonitorInfoW(MonitorFromPoint(mouse, MONITOR_DEFAULTTONEAREST), &monitor))
        Place(monitor.rcMonitor);
}

// The frame moves with the mouse, so use screen coordinates instead of those of the window.
void RangeSelector::OnMouseMove(UINT, CPoint)
{
    if (GetCapture() == *this) Drag(drag.grip, drag.area, CPoint::FromMessage(GetMessagePos()) - drag.from);
}

void RangeSelector::Drag(Grip grip, CRect area, CPoint by)
{
    const CRect screen = VirtualScreenRect();
    const bool whole = grip == Grip();
    DragEdges(area.left, area.right, grip.x, whole, by.x, screen.left, screen.right);
    DragEdges(area.top, area.bottom, grip.y, whole, by.y, screen.top, screen.bottom);
    if (!(area == Area())) Place(area);
}

// Uses the position of the release, because Windows may not have reported the last move.
void RangeSelector::OnLButtonUp(UINT keys, CPoint point)
{
    // This must precede ReleaseCapture, because OnMouseMove ignores moves without the capture.
    OnMouseMove(keys, point);
    ReleaseCapture();
}

// A key moves the frame by one pixel, and faster while it is held. With Shift, it moves the right or the
// lower edge.
bool RangeSelector::PreTranslateMessage(MSG& message)
{
    // During a drag, the next mouse move would undo the step of a key.
    if (message.message != WM_KEYDOWN || GetCapture() == *this) return false;
    const int step = HIWORD(message.lParam) & KF_REPEAT ? HeldKeyStep : 1;
    const WPARAM key = message.wParam;
    const CPoint by = key == VK_LEFT    ? CPoint(-step, 0)
                      : key == VK_RIGHT ? CPoint(step, 0)
                      : key == VK_UP    ? CPoint(0, -step)
                      : key == VK_DOWN  ? CPoint(0, step)
                                        : CPoint();
    // Other keys, such as Enter and Esc, keep their usual effect in the dialog.
    if (by == CPoint()) return false;
    Drag(GetKeyState(VK_SHIFT) < 0 ? Grip(1, 1) : Grip(), Area(), by);
    return true;
}

RangeSelector::Label::Label(RangeSelector& selector) : SkinDialog(IDD_RANGE_LABEL), selector(selector)
{
    noCaption = true;
}

void RangeSelector::Label::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    // Drawn after PaintFrame, which could otherwise cover the border.
    dc.FrameRect(ClientRect(), SkinHost::Get().Look().borderColor);
}
