/*
 * Lets the user pick a window with the mouse or from a menu. Pressing the button captures the
 * mouse, so moves and the release arrive here even over other programs. Each move updates the
 * frame around the window found, and the release passes that window to onChosen. Losing the
 * capture ends the drag and restores the icon, whatever the cause. The space bar fills the list
 * and shows it as a menu, whose command numbers lead back to the list.
 */
#include "recorder/settings/windowfinder.h"

#include "common/drawing/capture.h"
#include "common/text/strings.h"
#include "framework/wide.h"
#include "recorder/resource.h"
#include "recorder/settings/screenarea.h"
#include "skin/controls/skinmenu.h"
#include "skin/skinhost.h"

namespace {
constexpr COLORREF HighlightColor = RGB(125, 0, 125);
constexpr int MostListed = 50;
} // namespace

WindowFinder::WindowFinder()
{
    // A static control without SS_NOTIFY answers HTTRANSPARENT, and the mouse messages would go to
    // the window below.
    OnMessage(WM_NCHITTEST, &WindowFinder::OnHitTest);
    OnMessage(WM_LBUTTONDOWN, &WindowFinder::OnLButtonDown);
    OnMessage(WM_MOUSEMOVE, &WindowFinder::OnMouseMove);
    OnMessage(WM_LBUTTONUP, &WindowFinder::OnLButtonUp);
    OnMessage(WM_CAPTURECHANGED, &WindowFinder::OnCaptureChanged);
    // Makes the dialog pass characters on to this control, or the space bar would not reach
    // OnChar.
    OnMessage(WM_GETDLGCODE, &WindowFinder::OnGetDlgCode);
    OnMessage(WM_CHAR, &WindowFinder::OnChar);
    OnMessage(WM_SETFOCUS, &WindowFinder::OnFocusChanged);
    OnMessage(WM_KILLFOCUS, &WindowFinder::OnFocusChanged);
    OnMessage(WM_PAINT, &WindowFinder::OnPaint);
    OnCommandRange(1, MostListed, &WindowFinder::TakeListed);
}

void WindowFinder::OnLButtonDown(UINT, CPoint)
{
    SetCapture(*this);
    SetCursor(LoadCursorW(GetModuleHandleW(nullptr), MAKEINTRESOURCEW(IDC_FINDER_CURSOR)));
    ShowIcon(IDI_FINDER_EMPTY);
}

void WindowFinder::OnMouseMove(UINT, CPoint point)
{
    if (GetCapture() != *this) return;
    const HWND found = WindowAt(point);
    if (!found) return highlight.Destroy();
    // Cut to the screen, so that the frame stays visible around a window that extends beyond it.
    const CRect rect = VisibleWindowRect(found).Common(VirtualScreenRect());
    if (!highlight.Exists() || !(highlight.WindowRect() == rect))
        highlight.ShowAround(rect.Shrunk(AreaFrame::Width), HighlightColor);
}

void WindowFinder::OnLButtonUp(UINT, CPoint point)
{
    if (GetCapture() != *this) return;
    // Sends WM_CAPTURECHANGED before it returns, so the frame is already gone when WindowAt looks
    // for the window.
    ReleaseCapture();
    if (const HWND found = WindowAt(point)) onChosen(found);
}

// Also called when something else takes the capture during a drag. Then no window is chosen.
void WindowFinder::OnCaptureChanged()
{
    highlight.Destroy();
    ShowIcon(IDI_FINDER);
}

// Ignores the recorder's own windows.
HWND WindowFinder::WindowAt(CPoint point) const
{
    ClientToScreen(*this, &point);
    const HWND found = WindowFromPoint(point);
    if (!found || GetAncestor(found, GA_ROOTOWNER) == GetAncestor(*this, GA_ROOTOWNER)) return nullptr;
    ScreenToClient(found, &point);
    // WindowFromPoint passes over disabled inner windows, but this call finds them. It returns the
    // window itself if no child lies at the point.
    const HWND child = ChildWindowFromPointEx(found, point, CWP_SKIPINVISIBLE | CWP_SKIPTRANSPARENT);
    return child ? child : found;
}

void WindowFinder::ShowIcon(int id)
{
    Send(STM_SETICON, WPARAM(LoadIconW(GetModuleHandleW(nullptr), MAKEINTRESOURCEW(id))));
}

void WindowFinder::OnPaint()
{
    // Draws the icon and validates the window. The focus frame must come later, or the icon would
    // be painted over it.
    Default();
    if (GetFocus() == *this && !(Send(WM_QUERYUISTATE) & UISF_HIDEFOCUS))
        CClientDC(*this).FrameRect(ClientRect(), SkinHost::Get().Look().accentColor);
}

LRESULT WindowFinder::OnChar(WPARAM key, LPARAM)
{
    if (key == ' ') ListWindows();
    return 0;
}

void WindowFinder::ListWindows()
{
    const CMenuHandle menu(CreatePopupMenu());
    listed.clear();
    // Goes through the main windows from top to bottom, so the ones used last tend to come first.
    for (HWND window = GetTopWindow(nullptr); window && int(listed.size()) < MostListed;
         window = GetWindow(window, GW_HWNDNEXT)) {
        if (!IsWorkWindow(window) || AreOfOneProgram(window, *this)) continue;
        const CString title = LabelText(TitleOf(window));
        if (title.empty()) continue;
        listed.push_back(window);
        // The window is already in the list, so its size is the number of the item: 1 for the
        // first, as TakeListed expects.
        AppendMenuW(menu, MF_STRING, listed.size(), Wide(title).c_str());
    }
    const CRect place = WindowRect();
    SkinMenu().TrackPopup(*this, {int(place.left), int(place.bottom)}, menu);
}
