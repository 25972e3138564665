/*
 * Turns mouse drags and arrow keys into changes of the selected region, and paints the frames over
 * a cached picture. A change works on a copy in pixels: TakeSelection fills `before` and
 * `dragged`, input alters `dragged`, and painting shows it through Selection. FinishDrag converts
 * the copy back to percent and writes it through the owner's pointer, while CancelDrag drops it.
 * The member `drag` tells the handlers which kind of change is open, and both endings set it to
 * None before they do anything else.
 */
#include "skin/windows/canvasdialog.h"

#include <cmath>
#include <numbers>

#include "skin/painting/picture.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

namespace {

constexpr int HandleSize = 8, RotateHandleSize = 20;
constexpr COLORREF RegionColor = RGB(255, 96, 96);

// Turns around the origin. Since y grows downwards, positive degrees go clockwise: (1, 0) turned
// by 90 gives (0, 1), the point below.
Gdiplus::PointF Turn(Gdiplus::PointF point, double degrees)
{
    const double radians = degrees * std::numbers::pi / 180, cosine = std::cos(radians),
                 sine = std::sin(radians);
    return {float(point.X * cosine - point.Y * sine), float(point.X * sine + point.Y * cosine)};
}

Gdiplus::PointF Middle(const Gdiplus::RectF& rect)
{
    return {rect.X + rect.Width / 2, rect.Y + rect.Height / 2};
}

// Returns the angle, measured clockwise from the right.
double Direction(Gdiplus::PointF from, CPoint to)
{
    // The result lies between -180 and 180, so callers that need a positive angle must add 360
    // themselves.
    return std::atan2(to.y - from.Y, to.x - from.X) * 180 / std::numbers::pi;
}

// Swaps opposite edges if one was dragged past the other.
Gdiplus::RectF Upright(Gdiplus::RectF rect)
{
    // The position must be corrected while the sign is still there: X 100 with width -30 becomes X
    // 70 with width 30.
    if (rect.Width < 0) rect.X += rect.Width;
    if (rect.Height < 0) rect.Y += rect.Height;
    rect.Width = std::max(1.0f, std::abs(rect.Width));
    rect.Height = std::max(1.0f, std::abs(rect.Height));
    return rect;
}

} // namespace

// The same numbers serve PointAt as the handle's place and SizeBy as the direction of growth.
const CanvasDialog::Handle CanvasDialog::Handles[8]{{-1, -1}, {0, -1}, {1, -1}, {-1, 0},
                                                    {1, 0},   {-1, 1}, {0, 1},  {1, 1}};

CanvasDialog::CanvasDialog(int templateId, HWND parent) : CDialog(templateId, parent)
{
    OnMessage(WM_PAINT, &CanvasDialog::OnPaint);
    OnMessage(WM_ERASEBKGND, &CanvasDialog::OnErase);
    OnMessage(WM_SIZE, &CanvasDialog::Redraw);
    OnMessage(WM_MOUSEMOVE, &CanvasDialog::OnCanvasMouseMove);
    OnMessage(WM_LBUTTONDOWN, &CanvasDialog::OnCanvasLButtonDown);
    // In a window class with double clicks, the second of two quick presses arrives as this
    // message, and it must be able to begin a drag too.
    OnMessage(WM_LBUTTONDBLCLK, &CanvasDialog::OnCanvasLButtonDown);
    OnMessage(WM_LBUTTONUP, &CanvasDialog::OnCanvasLButtonUp);
    OnMessage(WM_CAPTURECHANGED, &CanvasDialog::CancelDrag);
    OnMessage(WM_SETCURSOR, &CanvasDialog::OnSetCursor);
    OnMessage(WM_GETDLGCODE, &CanvasDialog::OnGetDlgCode);
    OnMessage(WM_KEYDOWN, &CanvasDialog::OnKeyDown);
    OnMessage(WM_KEYUP, &CanvasDialog::FinishKeys);
    OnMessage(WM_SETFOCUS, &CanvasDialog::OnFocusChange);
    OnMessage(WM_KILLFOCUS, &CanvasDialog::OnFocusChange);
}

bool CanvasDialog::OnInitDialog()
{
    // The dialog is a single tab stop, so Tab must skip the controls inside.
    SetWindowLongPtrW(*this, GWL_EXSTYLE, GetWindowLongPtrW(*this, GWL_EXSTYLE) & ~WS_EX_CONTROLPARENT);
    ChangeStyle(0, WS_TABSTOP);
    return CDialog::OnInitDialog();
}

void CanvasDialog::ResetCanvas()
{
    // Comes first, so that OnDragEnd still sees the old selection and frame.
    CancelDrag();
    selIndex = 0;
    frameRect = {};
    rotationMode = false;
    rotateImage = nullptr;
    enabled = true;
    Redraw();
}

void CanvasDialog::Redraw()
{
    // The next OnPaint makes a new picture in the client size of that time, which is why WM_SIZE
    // leads here as well.
    picture.reset();
    if (Exists()) Invalidate();
}

Gdiplus::PointF CanvasDialog::Shape::PointAt(float x, float y) const
{
    // Scales the offset from the middle, then turns it. For a rectangle at 0, 0 that is 100 wide,
    // 40 high and turned by 90 degrees, (1, 0) gives the offset (0, 50) and the point (50, 70).
    return Middle(rect) + Turn({x * rect.Width / 2, y * rect.Height / 2}, angle);
}

Gdiplus::PointF CanvasDialog::Shape::ToOwn(CPoint point) const
{
    const Gdiplus::PointF middle = Middle(rect);
    // Turning the point back by the shape's angle lets Contains use a plain test against the
    // unrotated rectangle.
    return middle + Turn({point.x - middle.X, point.y - middle.Y}, -angle);
}

bool CanvasDialog::Shape::Contains(CPoint point) const
{
    return rect.Contains(ToOwn(point));
}

CanvasDialog::Shape CanvasDialog::ShapeOf(int index) const
{
    constexpr float Nothing = 1.1920929e-7f;
    const Gdiplus::RectF& region = *regions[index];
    // One missing dimension is enough to set both to 100 percent; X and Y still count.
    const bool whole = region.Width <= Nothing || region.Height <= Nothing;
    const float width = frameRect.Width() / 100.0f, height = frameRect.Height() / 100.0f;
    // With a frame 400 pixels wide that begins at 10, X 25 and width 50 give a left edge of 110
    // and a width of 200. A region without an entry in `angles` is not turned.
    return {{frameRect.left + region.X * width, frameRect.top + region.Y * height,
             (whole ? 100 : region.Width) * width, (whole ? 100 : region.Height) * height},
            rotationMode && index < int(angles.size()) ? *angles[index] : 0};
}

CRect CanvasDialog::HandleRect(const Shape& shape, const Handle& handle) const
{
    const Gdiplus::PointF point = shape.PointAt(handle.x, handle.y);
    const int size = Scale(HandleSize);
    return {CPoint(int(point.X) - size / 2, int(point.Y) - size / 2), CSize(size, size)};
}

// Returns a place near the top right corner that is always visible.
CRect CanvasDialog::RotateHandleRect() const
{
    // An empty rectangle means that there is no handle; DrawSelection relies on this before it
    // uses rotateImage.
    if (!rotationMode || !rotateImage || !HasSelection()) return {};
    const Shape shape = Selection();
    const Gdiplus::PointF corner = shape.PointAt(1, -1), out = Turn({float(Scale(16)), 0}, shape.angle);
    const int size = Scale(RotateHandleSize);
    const CRect client = ClientRect();
    // In a window smaller than the handle, the upper limit would be negative, and std::clamp
    // requires that it isn't below the lower one. Hence the inner std::max.
    return {CPoint(std::clamp(int(corner.X + out.X) - size / 2, 0, std::max(0, client.Width() - size)),
                   std::clamp(int(corner.Y + out.Y) - size / 2, 0, std::max(0, client.Height() - size))),
            CSize(size, size)};
}

const CanvasDialog::Handle* CanvasDialog::HandleAt(CPoint point) const
{
    if (!HasSelection()) return nullptr;
    // In a tiny region the handles overlap, and the first in the table wins, beginning with the
    // top left one.
    for (const Handle& handle : Handles)
        if (HandleRect(Selection(), handle).Contains(point)) return &handle;
    return nullptr;
}

// Returns the innermost region at the point. If two regions only overlap, returns the upper one.
int CanvasDialog::RegionAt(CPoint point) const
{
    int best = -1;
    for (int i = 0; i < int(regions.size()); ++i) {
        if (!ShapeOf(i).Contains(point)) continue;
        const Gdiplus::RectF rect = ShapeOf(i).rect;
        // A later region is drawn above an earlier one, so it wins unless it encloses the best one
        // so far. Of two equal rectangles the later one wins. Enclosure is judged by the unrotated
        // rectangles.
        if (best < 0 || ShapeOf(best).rect.Contains(rect) || !rect.Contains(ShapeOf(best).rect)) best = i;
    }
    return best;
}

void CanvasDialog::OnCanvasLButtonDown(UINT, CPoint point)
{
    SetFocus(*this);
    // A change by keys must be written before the press can select another region, because
    // FinishDrag uses selIndex.
    FinishKeys();
    if (!enabled) return;
    // The handles are tested before the regions, since they can lie over a neighbouring region. A
    // press on nothing keeps the selection.
    if (RotateHandleRect().Contains(point)) return BeginDrag(Drag::Turn, point);
    if (const Handle* const handle = HandleAt(point)) {
        dragHandle = *handle;
        return BeginDrag(Drag::Size, point);
    }
    const int index = RegionAt(point);
    if (index < 0) return;
    selIndex = index;
    BeginDrag(Drag::Move, point);
}

void CanvasDialog::TakeSelection()
{
    // Uses ShapeOf, not Selection: OnKeyDown has already set `drag` by now, and Selection would
    // return the outdated `dragged`.
    before = dragged = ShapeOf(selIndex);
    draggedRegion = regions[selIndex];
}

void CanvasDialog::BeginDrag(Drag kind, CPoint point)
{
    TakeSelection();
    dragStart = point;
    drag = kind;
    hasMoved = wasTapped = false;
    SetCapture(*this);
    Invalidate();
}

void CanvasDialog::OnCanvasMouseMove(UINT, CPoint point)
{
    if (drag == Drag::None || drag == Drag::Keys) return;
    const CPoint moved = point - dragStart;
    // Once the mouse has gone far enough, this stays true, so the user can drag a region back to
    // its start.
    hasMoved |= IsDrag(moved);
    if (!hasMoved) return;
    const Gdiplus::PointF delta(moved.x, moved.y);
    // Each move starts again from `before` with the whole distance, so rounding errors don't add
    // up.
    const Shape last = std::exchange(dragged, before);
    if (drag == Drag::Move)
        dragged.rect.Offset(delta);
    else if (drag == Drag::Size)
        SizeBy(delta);
    else {
        const Gdiplus::PointF middle = Middle(before.rect);
        const double turned = Direction(middle, point) - Direction(middle, dragStart);
        // Keeps the angle from 0 to 359: 370 becomes 10, and -30 becomes 330. This also absorbs
        // the jump of 360 degrees when the mouse crosses the left side.
        dragged.angle = (int(std::lround(before.angle + turned)) % 360 + 360) % 360;
    }
    Invalidate();
    // Turning leaves the rectangle as it was, so OnDrag isn't called for it.
    if (!dragged.rect.Equals(last.rect)) OnDrag(DraggedRegion());
}

// Moves the dragged edges. The opposite edges stay in the same place on the screen.
void CanvasDialog::SizeBy(Gdiplus::PointF delta)
{
    // The movement is converted to the region's own axes, where the handle's signs tell growth
    // from shrinking. Inflate grows both sides by half, and the shift by the other half holds the
    // opposite edge. Unrotated, the right handle moved by 10 inflates by 5 on each side and shifts
    // by 5: the left edge stays and the right one moves by 10.
    const Gdiplus::PointF own = Turn(delta, -before.angle);
    const Gdiplus::PointF growth(dragHandle.x * own.X, dragHandle.y * own.Y);
    const Gdiplus::PointF shift =
        Turn({dragHandle.x * growth.X / 2, dragHandle.y * growth.Y / 2}, before.angle);
    dragged.rect.Inflate(growth.X / 2, growth.Y / 2);
    dragged.rect.Offset(shift);
}

void CanvasDialog::OnCanvasLButtonUp(UINT keys, CPoint point)
{
    if (drag == Drag::None || drag == Drag::Keys) return;
    // Takes in the final position. The qualified name keeps an override in a derived canvas from
    // running here.
    CanvasDialog::OnCanvasMouseMove(keys, point);
    hasMoved ? FinishDrag() : CancelDrag();
}

Gdiplus::RectF CanvasDialog::DraggedRegion() const
{
    // The inverse of ShapeOf. It divides by the frame's size, so FinishDrag checks for an empty
    // frame first.
    const Gdiplus::RectF rect = Upright(dragged.rect);
    const float width = frameRect.Width() / 100.0f, height = frameRect.Height() / 100.0f;
    return {(rect.X - frameRect.left) / width, (rect.Y - frameRect.top) / height, rect.Width / width,
            rect.Height / height};
}

void CanvasDialog::FinishDrag()
{
    // Must be reset before ReleaseCapture, which sends WM_CAPTURECHANGED. CancelDrag then finds
    // nothing open and doesn't report a cancelled change.
    const Drag kind = std::exchange(drag, Drag::None);
    if (kind == Drag::None) return;
    if (GetCapture() == *this) ReleaseCapture();
    // The owner may have replaced the regions during the drag.
    if (!HasSelection() || regions[selIndex] != draggedRegion || frameRect.IsEmpty()) {
        Invalidate();
        return OnDragEnd(false);
    }
    if (kind == Drag::Turn) {
        if (selIndex < int(angles.size())) *angles[selIndex] = dragged.angle;
    } else {
        *regions[selIndex] = DraggedRegion();
    }
    Redraw();
    // The parent has handled the message before OnDragEnd runs. It is also sent after a turn, when
    // only the angle has changed.
    SendMessageW(GetParent(*this), UWM_CANVAS_RECT_CHANGED, selIndex, LPARAM(regions[selIndex]));
    OnDragEnd(true);
}

void CanvasDialog::CancelDrag()
{
    const Drag kind = std::exchange(drag, Drag::None);
    if (kind == Drag::None) return;
    if (kind != Drag::Keys) ReleaseCapture();
    Invalidate();
    OnDragEnd(false);
}

void CanvasDialog::FinishKeys()
{
    if (drag == Drag::Keys) FinishDrag();
}

// What another key does must include the change that is being made.
bool CanvasDialog::PreTranslateMessage(MSG& message)
{
    const WPARAM key = message.wParam;
    // The codes of the four arrow keys are consecutive. Shift only switches between moving and
    // resizing within a change, and Esc must reach OnKeyDown while there is still something to
    // cancel.
    if (message.message == WM_KEYDOWN && (key < VK_LEFT || key > VK_DOWN) && key != VK_SHIFT &&
        key != VK_ESCAPE)
        FinishKeys();
    return false;
}

// The arrow keys move the region by a small step. With Shift, they resize it. The change is complete when the
// key is released. So a held key is a single change, which the owner can undo in one step.
LRESULT CanvasDialog::OnKeyDown(WPARAM wParam, LPARAM)
{
    if (wParam == VK_ESCAPE) {
        CancelDrag();
        return 0;
    }
    const int x = (wParam == VK_RIGHT) - (wParam == VK_LEFT), y = (wParam == VK_DOWN) - (wParam == VK_UP);
    if ((!x && !y) || !enabled || !HasSelection() || (drag != Drag::None && drag != Drag::Keys))
        return Default();
    // A held key repeats this message. The repeats find Keys already set, so they clear wasTapped
    // and build on `dragged` instead of taking the selection anew.
    wasTapped = std::exchange(drag, Drag::Keys) == Drag::None;
    if (wasTapped) TakeSelection();
    const Gdiplus::SizeF step = SmallestStep();
    // In a frame 400 pixels wide, a step of 1 percent moves by 4 pixels, and one of 0.1 percent by
    // 1 instead of 0.4.
    const Gdiplus::PointF delta(x * std::max(1.0f, step.Width * frameRect.Width() / 100),
                                y * std::max(1.0f, step.Height * frameRect.Height() / 100));
    if (GetKeyState(VK_SHIFT) < 0) {
        // The right or bottom edge moves for either direction, so Left makes the region narrower.
        // SizeBy turns the movement back by the angle, so turning it here first makes the keys
        // work along the region's own axes.
        dragHandle = {std::abs(x), std::abs(y)};
        SizeBy(Turn(delta, before.angle));
    } else {
        dragged.rect.Offset(delta);
    }
    Invalidate();
    OnDrag(DraggedRegion());
    return 0;
}

void CanvasDialog::OnFocusChange()
{
    // After the focus has gone, the release of the key would reach another window and the change
    // would stay open.
    FinishKeys();
    Invalidate();
}

LRESULT CanvasDialog::OnSetCursor(WPARAM, LPARAM lParam)
{
    if (LOWORD(lParam) != HTCLIENT || !enabled || !HasSelection()) return Default();
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(*this, &point);
    const wchar_t* cursor = IDC_ARROW;
    if (RotateHandleRect().Contains(point)) {
        cursor = IDC_HAND;
    } else if (const Handle* const handle = HandleAt(point)) {
        // The directions in which an edge can move, in steps of 45 degrees.
        const wchar_t* const ways[]{IDC_SIZEWE, IDC_SIZENWSE, IDC_SIZENS, IDC_SIZENESW};
        // Opposite directions share a cursor, hence the remainder of 4. The top right handle of an
        // unrotated region gives -45 + 360 = 315, so step 7 and entry 3. Adding 360 keeps the
        // index from being negative.
        const double way = Direction({}, {handle->x, handle->y}) + Selection().angle + 360;
        cursor = ways[std::lround(way / 45) % 4];
    } else if (Selection().Contains(point)) {
        cursor = IDC_SIZEALL;
    }
    SetCursor(LoadCursorW(nullptr, cursor));
    return TRUE;
}

void CanvasDialog::OnPaint()
{
    const CPaintDC dc(*this);
    const CRect client = ClientRect();
    if (!picture) {
        picture = std::make_unique<CMemoryDC>(dc, client.Size());
        const SelectGuard font(*picture, GetFont());
        PaintPicture(*picture);
    }
    // Copying the cached picture also wipes out the old frames, so a drag only needs Invalidate.
    BitBlt(dc, 0, 0, client.Width(), client.Height(), *picture, 0, 0, SRCCOPY);
    DrawRegions(dc);
    DrawSelection(dc);
}

void CanvasDialog::DrawRegions(const CDC& dc) const
{
    for (int i = 0; i < int(regions.size()); ++i)
        if (i != selIndex) DrawFrame(dc, ShapeOf(i), RegionColor);
}

void CanvasDialog::DrawSelection(const CDC& dc) const
{
    if (!HasSelection()) return;
    const SkinLook& look = SkinHost::Get().Look();
    const Shape shape = Selection();
    DrawFrame(dc, shape, look.accentColor);
    if (const CRect place = RotateHandleRect(); !place.IsEmpty()) DrawPicture(dc, *rotateImage, place);
    for (const Handle& handle : Handles) {
        const CRect rect = HandleRect(shape, handle);
        dc.FillSolidRect(rect, GetFocus() == *this ? look.accentColor : look.staticTextColor);
        dc.FrameRect(rect, RGB(0, 0, 0));
    }
}

// Draws dashes on a dark line, which are visible on every picture.
void CanvasDialog::DrawFrame(const CDC& dc, const Shape& shape, COLORREF color) const
{
    Gdiplus::Graphics graphics(dc);
    const Gdiplus::PointF corners[]{shape.PointAt(-1, -1), shape.PointAt(1, -1), shape.PointAt(1, 1),
                                    shape.PointAt(-1, 1)};
    const Gdiplus::Pen ground(Gdiplus::Color(0, 0, 0), Scale(1));
    graphics.DrawPolygon(&ground, corners, 4);
    Gdiplus::Pen dashes(Opaque(color), Scale(1));
    // GDI+ measures dashes in pen widths, so the pattern grows with the scaled line.
    constexpr float lengths[]{5, 3};
    dashes.SetDashPattern(lengths, 2);
    graphics.DrawPolygon(&dashes, corners, 4);
}
