/*
 * Shows a grid of named colours, with optional boxes for the automatic colour above and a custom
 * one below. Cells are numbers: 0 and up index the colour table, and negative ones stand for the
 * boxes or for no cell. The list in order decides what is drawn, hit by the mouse and reached by
 * keys. Mouse and keys both go through ChangeSelection, which reports each passed colour, and
 * finish in EndSelection, which reports the result once.
 */
#include "skin/controls/colorpopup.h"

#include <numeric>

#include "framework/commondialogs.h"
#include "skin/painting/gradient.h"
#include "skin/skinhost.h"

namespace {

constexpr int Columns = 10, CellSize = 20, Margin = 5;

struct NamedColor
{
    COLORREF color;
    const char* name;
};
// The index is the cell number, and every ten entries form a row, so the order here is the layout
// on the screen.
constexpr NamedColor Colors[]{
    {RGB(0, 0, 0), "Black"},
    {RGB(165, 42, 0), "Brown"},
    {RGB(0, 64, 64), "Dark olive green"},
    {RGB(0, 85, 0), "Dark green"},
    {RGB(0, 0, 94), "Dark teal"},
    {RGB(0, 0, 139), "Dark blue"},
    {RGB(75, 0, 130), "Indigo"},
    {RGB(40, 40, 40), "Dark gray"},
    {RGB(139, 0, 0), "Dark red"},
    {RGB(255, 104, 32), "Orange"},
    {RGB(139, 139, 0), "Dark yellow"},
    {RGB(0, 147, 0), "Green"},
    {RGB(56, 142, 142), "Teal"},
    {RGB(0, 0, 255), "Blue"},
    {RGB(123, 123, 192), "Blue-gray"},
    {RGB(102, 102, 102), "Gray 40%"},
    {RGB(255, 0, 0), "Red"},
    {RGB(255, 173, 91), "Light orange"},
    {RGB(50, 205, 50), "Lime"},
    {RGB(60, 179, 113), "Sea green"},
    {RGB(127, 255, 212), "Aqua"},
    {RGB(125, 158, 192), "Light blue"},
    {RGB(128, 0, 128), "Violet"},
    {RGB(127, 127, 127), "Gray 50%"},
    {RGB(255, 192, 203), "Pink"},
    {RGB(255, 215, 0), "Gold"},
    {RGB(255, 255, 0), "Yellow"},
    {RGB(0, 255, 0), "Bright green"},
    {RGB(64, 224, 208), "Turquoise"},
    {RGB(192, 255, 255), "Sky blue"},
    {RGB(72, 0, 72), "Plum"},
    {RGB(192, 192, 192), "Light gray"},
    {RGB(255, 228, 225), "Rose"},
    {RGB(210, 180, 140), "Tan"},
    {RGB(255, 255, 224), "Light yellow"},
    {RGB(152, 251, 152), "Pale green"},
    {RGB(175, 238, 238), "Pale turquoise"},
    {RGB(104, 131, 139), "Pale blue"},
    {RGB(230, 230, 250), "Lavender"},
    {RGB(255, 255, 255), "White"},
};
// Rounds up: 40 colours need 4 rows, and 41 would need 5.
constexpr int ColorCount = std::size(Colors), Rows = (ColorCount + Columns - 1) / Columns;

} // namespace

ColorPopup::ColorPopup(COLORREF color, const CString& defaultText, const CString& customText)
    : initialColor(color), defaultText(defaultText), customText(customText), order(ColorCount)
{
    std::iota(order.begin(), order.end(), 0);
    if (!defaultText.empty()) order.insert(order.begin(), DefaultBox);
    if (!customText.empty()) order.push_back(CustomBox);
    // The first match wins. The custom box comes last, so it is chosen only if no other cell has
    // the colour. Without that box, an unknown colour leaves no cell chosen.
    for (const int cell : order)
        if (chosenCell == NoCell && (cell == CustomBox || ColorOf(cell) == color)) chosenCell = cell;

    OnMessage(WM_PAINT, &ColorPopup::OnPaint);
    OnMessage(WM_ERASEBKGND, &ColorPopup::OnErase);
    OnMessage(WM_MOUSEACTIVATE, &ColorPopup::OnMouseActivate);
    OnMessage(WM_MOUSEMOVE, &ColorPopup::OnMouseMove);
    OnMessage(WM_LBUTTONUP, &ColorPopup::OnLButtonUp);
    OnMessage(WM_CAPTURECHANGED, &ColorPopup::OnCaptureChanged);
}

bool ColorPopup::Create(const CWnd& owner)
{
    button = owner;
    font = owner.GetFont();
    // The rectangle is provisional, as the content can only be measured once the window exists.
    if (!CWnd::Create({.style = WS_POPUP,
                       .exStyle = WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE,
                       .rect = owner.WindowRect(),
                       .parent = GetAncestor(button, GA_ROOT)}))
        return false;
    const CRect above = owner.WindowRect();
    CRect place(CPoint(above.left, above.bottom), ContentSize());
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromWindow(button, MONITOR_DEFAULTTONEAREST), &monitor);
    const CRect screen = monitor.rcWork;
    // If there is no room below, the popup goes above the button. With a button from 1000 to 1024,
    // a popup 120 high and a screen that ends at 1040, it moves up by 144 and covers 880 to 1000.
    if (place.bottom > screen.bottom) place = place.Moved(0, -place.Height() - above.Height());
    place = place.Moved(std::min(0L, screen.right - place.right), 0);
    // The left and top edges are corrected last, so they stay visible even if the popup is larger
    // than the screen.
    place = place.Moved(std::max(0L, screen.left - place.left), std::max(0L, screen.top - place.top));
    Move(place);
    tooltip.CreateFor(*this);
    tooltip.SetTip(*this, ""); // from now on, it follows the mouse
    // OnMouseMove compares with this position, so a resting mouse doesn't select the cell under
    // it.
    GetCursorPos(&lastMouse);
    ShowWindow(*this, SW_SHOWNOACTIVATE);
    // With the capture, clicks outside the popup also arrive here, and OnLButtonUp can cancel.
    SetCapture(*this);
    return true;
}

CSize ColorPopup::ContentSize() const
{
    const CClientDC dc(*this);
    const SelectGuard selected(dc, font);
    const int text = std::max(dc.TextSize(defaultText).cx, dc.TextSize(customText).cx) + Scale(24);
    // Unscaled, the grid needs 10 * 20 + 2 * 5 = 210 pixels in width; a longer text makes the
    // popup wider.
    return {std::max(Columns * Scale(CellSize), text) + 2 * Scale(Margin),
            BoxHeight(defaultText) + Rows * Scale(CellSize) + BoxHeight(customText) + 2 * Scale(Margin)};
}

CRect ColorPopup::GetCellRect(int cell) const
{
    const CRect inside = ClientRect().Shrunk(Scale(Margin));
    const int size = Scale(CellSize), top = inside.top + BoxHeight(defaultText);
    if (cell == DefaultBox) return {int(inside.left), int(inside.top), int(inside.right), top};
    if (cell == CustomBox)
        return {int(inside.left), top + Rows * size, int(inside.right), int(inside.bottom)};
    // Centres the grid if a text has widened the popup: with 230 pixels inside, it starts 15 from
    // the left.
    const int left = inside.left + (inside.Width() - Columns * size) / 2;
    // Cell 23 is in column 3 and row 2, so it starts 60 to the right and 40 down at a size of 20.
    return {CPoint(left + cell % Columns * size, top + cell / Columns * size), CSize(size, size)};
}

int ColorPopup::CellAt(CPoint point) const
{
    for (const int cell : order)
        if (GetCellRect(cell).Contains(point)) return cell;
    return NoCell;
}

COLORREF ColorPopup::ColorOf(int cell) const
{
    if (cell == DefaultBox) return AutomaticColor;
    // The custom box has no colour of its own until the dialog has returned one, so it stands for
    // the initial colour.
    return cell < 0 ? initialColor : Colors[cell].color;
}

// Returns the next or previous cell, and continues at the other end.
int ColorPopup::NeighbourOf(int cell, int step) const
{
    const int count = int(order.size()), place = int(std::ranges::find(order, cell) - order.begin());
    // Adding the count keeps the remainder from being negative: with 42 entries, a step of -1 from
    // place 0 gives 41.
    return order[(place + step + count) % count];
}

int ColorPopup::CellBelow(int cell, int rows) const
{
    if (cell < 0) return NeighbourOf(cell, rows);
    const int below = cell + rows * Columns;
    if (below >= 0 && below < ColorCount) return below;
    // Leaves the grid at its end, whatever the column. Down from cell 35 would be 45, so it goes
    // to what follows cell 39: the custom box, or the front of the list if there is none. Up from
    // cell 3 goes to what precedes cell 0.
    return NeighbourOf(rows > 0 ? ColorCount - 1 : 0, rows);
}

void ColorPopup::PressKey(WORD key)
{
    // Keys continue from the highlighted cell, otherwise from the colour the popup opened with.
    // The last cell is the fallback, so that Right begins at the front.
    const int cell = hotCell != NoCell ? hotCell : chosenCell != NoCell ? chosenCell : order.back();
    switch (key) {
    case VK_LEFT:
        return ChangeSelection(NeighbourOf(cell, -1));
    case VK_RIGHT:
        return ChangeSelection(NeighbourOf(cell, 1));
    case VK_UP:
        return ChangeSelection(CellBelow(cell, -1));
    case VK_DOWN:
        return ChangeSelection(CellBelow(cell, 1));
    case VK_HOME:
        return ChangeSelection(order.front());
    case VK_END:
        return ChangeSelection(order.back());
    case VK_RETURN:
    case VK_SPACE:
        return EndSelection(true);
    case VK_ESCAPE:
    case VK_TAB:
        return EndSelection(false);
    }
}

void ColorPopup::ChangeSelection(int cell)
{
    hotCell = cell;
    Invalidate();
    tooltip.Send(TTM_POP);
    // The boxes show their own text and need no tip.
    tooltip.SetTip(*this, cell < 0 ? "" : Colors[cell].name);
    onPassed(ColorOf(cell));
}

// A window that opens under the mouse gets this message although the mouse rests.
void ColorPopup::OnMouseMove(UINT, CPoint point)
{
    CPoint now = point;
    ClientToScreen(*this, &now);
    if (now == std::exchange(lastMouse, now)) return;
    const int cell = CellAt(point);
    // Between the cells, the last one stays highlighted, and releasing the button there accepts
    // it.
    if (cell != NoCell && cell != hotCell) ChangeSelection(cell);
}

void ColorPopup::OnLButtonUp(UINT, CPoint point)
{
    EndSelection(ClientRect().Contains(point));
}

void ColorPopup::EndSelection(bool accept)
{
    // Ending causes further calls: the colour dialog takes the focus from the button, whose
    // OnKillFocus cancels the popup. Only the first call counts.
    if (std::exchange(ended, true)) return;
    ReleaseCapture();
    Show(false);
    // Accepting with no highlighted cell returns the initial colour.
    COLORREF color = accept ? ColorOf(hotCell) : initialColor;
    if (accept && hotCell == CustomBox) {
        // The mask removes the bits above the RGB value, which the automatic colour may have and
        // the dialog can't show.
        const std::optional<COLORREF> mixed =
            ChooseColorFrom(GetAncestor(button, GA_ROOT), initialColor & 0xFFFFFF);
        // Cancelling the dialog cancels the whole selection.
        accept = mixed.has_value();
        color = mixed.value_or(initialColor);
    }
    // The window is gone before the callback runs, so the button no longer counts as open when the
    // parent gets its messages.
    Destroy();
    onEnd(accept, color);
}

void ColorPopup::OnPaint()
{
    const CPaintDC dc(*this);
    const SelectGuard selected(dc, font);
    const SkinLook& look = SkinHost::Get().Look();
    dc.FillSolidRect(ClientRect(), look.panelColor);
    dc.FrameRect(ClientRect(), look.borderColor);
    // Lets the highlight show behind the texts of the boxes.
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.staticTextColor);
    for (const int cell : order) DrawCell(dc, cell);
}

void ColorPopup::DrawCell(const CDC& dc, int cell) const
{
    const SkinLook& look = SkinHost::Get().Look();
    const CRect rect = GetCellRect(cell).Shrunk(Scale(1));
    // The highlight takes precedence if the cell is also the chosen one.
    if (cell == hotCell)
        FillGradient(dc, rect, look.checkedButton);
    else if (cell == chosenCell)
        dc.FillSolidRect(rect, look.borderColor);
    if (cell < 0) {
        dc.DrawText(cell == DefaultBox ? defaultText : customText, rect,
                    DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
        return;
    }
    // Leaves a ring of the highlight visible around the colour: a cell of 20 pixels has a
    // background of 18 and a swatch of 14.
    const CRect swatch = rect.Shrunk(Scale(2));
    dc.FillSolidRect(swatch, Colors[cell].color);
    dc.FrameRect(swatch, look.buttonEdgeColor);
}
