#include "skin/skindialog.h"

#include <dwmapi.h>
#include <shellapi.h>

#include "common/drawing/capture.h"
#include "framework/wide.h"
#include "skin/controls/field.h"
#include "skin/controls/groupbox.h"
#include "skin/controls/stockcontrols.h"
#include "skin/skinhost.h"

namespace {

// The commands of the caption buttons.
constexpr int MinimizeCommand = 61001, CloseCommand = 61002, HelpCommand = 61003;
constexpr int CaptionButtonSize = 22;

// Returns null for controls that need no replacement.
std::unique_ptr<CWnd> ObjectFor(HWND control)
{
    wchar_t className[16] = {};
    GetClassNameW(control, className, 16);
    const DWORD style = DWORD(GetWindowLongPtrW(control, GWL_STYLE)), type = style & BS_TYPEMASK;
    if (lstrcmpiW(className, L"Button") == 0) {
        if (type == BS_GROUPBOX) return std::make_unique<GroupBox>();
        if (type != BS_OWNERDRAW && !(style & (BS_ICON | BS_BITMAP))) return std::make_unique<FlatButton>();
    }
    const bool scrolls = lstrcmpiW(className, L"Edit") == 0 || lstrcmpiW(className, L"ListBox") == 0;
    return scrolls && style & WS_VSCROLL ? std::make_unique<CWnd>() : nullptr;
}

MONITORINFO MonitorOf(HWND window)
{
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST), &monitor);
    return monitor;
}

// An automatically hidden taskbar appears when the mouse touches the edge of the screen, but not if a window
// covers the whole screen.
CRect RoomForMaximized(const MONITORINFO& monitor)
{
    CRect room = monitor.rcWork;
    const auto hides = [&](UINT edge) {
        APPBARDATA bar{.cbSize = sizeof bar, .uEdge = edge, .rc = monitor.rcMonitor};
        return SHAppBarMessage(ABM_GETAUTOHIDEBAREX, &bar) != 0;
    };
    if (hides(ABE_LEFT)) ++room.left;
    if (hides(ABE_TOP)) ++room.top;
    if (hides(ABE_RIGHT)) --room.right;
    if (hides(ABE_BOTTOM)) --room.bottom;
    return room;
}

// Without a frame from Windows, a maximised window would cover the taskbar.
void SpareTaskBar(HWND window, MINMAXINFO& limits)
{
    const MONITORINFO monitor = MonitorOf(window);
    const CRect work = RoomForMaximized(monitor);
    limits.ptMaxPosition = {work.left - monitor.rcMonitor.left, work.top - monitor.rcMonitor.top};
    limits.ptMaxSize = {work.Width(), work.Height()};
}

// If the screen is larger than the primary one, Windows adds the difference to the given size.
void KeepMaximizedOnScreen(HWND window, WINDOWPOS& place)
{
    if (!IsZoomed(window) || place.flags & SWP_NOSIZE) return;
    const HMONITOR screen = place.flags & SWP_NOMOVE
                                ? MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST)
                                : MonitorFromPoint({place.x, place.y}, MONITOR_DEFAULTTONEAREST);
    MONITORINFO monitor{sizeof monitor};
    if (!GetMonitorInfoW(screen, &monitor)) return;
    const CRect work = RoomForMaximized(monitor);
    place.cx = std::min(place.cx, work.Width());
    place.cy = std::min(place.cy, work.Height());
}

// A window that fades out, such as a message before a recording, would be visible in the first frames. Only
// uses the library if the program has loaded it: a self-playing file would load any dwmapi.dll beside it.
void DisableFading(HWND window)
{
    const HMODULE library = GetModuleHandleW(L"dwmapi.dll");
    const auto set = library ? reinterpret_cast<decltype(&DwmSetWindowAttribute)>(
                                   GetProcAddress(library, "DwmSetWindowAttribute"))
                             : nullptr;
    const BOOL atOnce = TRUE;
    if (set) set(window, DWMWA_TRANSITIONS_FORCEDISABLED, &atOnce, sizeof atOnce);
}

} // namespace

SkinDialog::SkinDialog(int templateId, HWND parent)
    : CDialog(templateId, parent), title(SkinHost::Get().Look().productName)
{
    OnMessage(WM_PAINT, &SkinDialog::PaintWindow);
    OnMessage(WM_PRINTCLIENT, &SkinDialog::PaintOn);
    OnMessage(WM_ERASEBKGND, &SkinDialog::EraseNothing);
    for (const UINT message : {WM_CTLCOLORSTATIC, WM_CTLCOLOREDIT, WM_CTLCOLORLISTBOX})
        OnMessage(message, &SkinDialog::ColorControl);
    OnMessage(WM_NCHITTEST, &SkinDialog::HitTest);
    OnMessage(WM_SETFOCUS, &SkinDialog::OnSetFocus);
    OnCommand(MinimizeCommand, &SkinDialog::OnMinimizeButton);
    OnCommand(HelpCommand, &SkinDialog::OnHelpButton);
    OnCommand(CloseCommand, &SkinDialog::OnCloseButton);
}

bool SkinDialog::OnInitDialog()
{
    ChangeStyle(0, WS_CLIPCHILDREN);
    DisableFading(*this);
    SkinControls();
    AlignBandButtons();
    if (!noCaption) CreateCaptionButtons();
    return CDialog::OnInitDialog();
}

void SkinDialog::SkinControls()
{
    skinned.clear();
    for (HWND child = GetWindow(*this, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (!CWnd::FromHandle(child)) {
            const bool checked = SendMessageW(child, BM_GETCHECK, 0, 0) == BST_CHECKED;
            if (std::unique_ptr<CWnd> object = ObjectFor(child)) {
                object->Subclass(child);
                if (checked) object->Send(BM_SETCHECK, BST_CHECKED);
                skinned.push_back(std::move(object));
            }
        }
        SkinField(child);
        SkinStockControl(child);
    }
}

// The bands are measured in pixels but the template in font units, so this centres the buttons.
void SkinDialog::AlignBandButtons()
{
    const CRect band = BottomBandRect();
    for (HWND child = GetWindow(*this, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        const CWnd* const button = dynamic_cast<SkinButton*>(CWnd::FromHandle(child));
        if (!button) continue;
        const CRect rect = button->RectInParent();
        if (band.Contains(rect.Center()))
            SetWindowPos(child, nullptr, rect.left, band.Center().y - rect.Height() / 2, 0, 0,
                         SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
}

void SkinDialog::CreateCaptionButtons()
{
    const auto create = [this](FlatButton& button, const char* text, int command, DWORD style) {
        button.quiet = true;
        button.takesFocus = false;
        button.Create({.className = L"BUTTON",
                       .text = text,
                       .style = WS_CHILD | WS_VISIBLE | style,
                       .parent = *this,
                       .id = command});
    };
    // WS_GROUP keeps the arrow keys from selecting these buttons.
    create(minimizeButton, "-", MinimizeCommand, WS_GROUP);
    create(helpButton, "?", HelpCommand, 0);
    create(closeButton, "x", CloseCommand, 0);
    minimizeButton.glyph = FlatButton::Bar;
    closeButton.glyph = FlatButton::Cross;
    PlaceCaptionButtons();
}

void SkinDialog::PlaceCaptionButtons()
{
    const CRect caption = CaptionRect();
    const int size = Scale(CaptionButtonSize), top = caption.Center().y - size / 2;
    int right = caption.right - Scale(6);
    for (FlatButton* button : {&closeButton, &helpButton, &minimizeButton}) {
        if (button->Exists()) button->Move(CRect({right - size, top}, {size, size}));
        right -= size + Scale(2);
    }
}

CRect SkinDialog::CaptionRect() const
{
    CRect rect = ClientRect();
    rect.bottom = noCaption ? 0 : Scale(SkinHost::Get().Look().captionHeight);
    return rect;
}

CRect SkinDialog::BottomBandRect() const
{
    CRect rect = ClientRect();
    if (noCaption || !showBottomBand) return {};
    rect.top = rect.bottom - Scale(bottomBandHeight);
    return rect;
}

void SkinDialog::PaintFrame(const CDC& dc) const
{
    const SkinHost& host = SkinHost::Get();
    const SkinLook& look = host.Look();
    host.FillDialogBackground(*this, dc);
    if (noCaption) return;
    // Skips the caption if only a control's background is painted.
    if (const CRect caption = CaptionRect(); RectVisible(dc, &caption))
        host.DrawCaptionBand(*this, showTitle ? title : CString(), caption, dc);
    if (const CRect band = BottomBandRect(); !band.IsEmpty()) {
        dc.FillSolidRect(band, look.bottomBandColor);
        dc.FillSolidRect({int(band.left), int(band.top), int(band.right), int(band.top) + Scale(1)},
                         look.bandLineColor);
    }
    dc.FrameRect(ClientRect(), look.borderColor);
}

void SkinDialog::PaintWindow()
{
    const CPaintDC dc(*this);
    OnPaint(dc);
    // The background has covered the transparent controls, so they must be painted again.
    for (const std::unique_ptr<CWnd>& control : skinned)
        if (dynamic_cast<GroupBox*>(control.get())) control->Invalidate();
}

// Paints the background of transparent controls.
LRESULT SkinDialog::PaintOn(WPARAM wParam, LPARAM)
{
    const CDC dc((HDC(wParam)));
    const SelectGuard font(dc, GetFont());
    OnPaint(dc);
    return 0;
}

LRESULT SkinDialog::ColorControl(WPARAM wParam, LPARAM lParam)
{
    return LRESULT(OnCtlColor(HDC(wParam), HWND(lParam)));
}

HBRUSH SkinDialog::OnCtlColor(HDC dc, HWND control)
{
    return SkinHost::Get().CtlColorTransparent(dc, control);
}

LRESULT SkinDialog::HitTest(WPARAM, LPARAM lParam)
{
    return OnNcHitTest(CPoint::FromMessage(lParam));
}

LRESULT SkinDialog::OnNcHitTest(CPoint screenPoint)
{
    CPoint point = screenPoint;
    ScreenToClient(*this, &point);
    return CaptionRect().Contains(point) ? HTCAPTION : Default();
}

LRESULT SkinDialog::SizingEdgeAt(CPoint point) const
{
    constexpr LRESULT edges[3][3] = {{HTTOPLEFT, HTTOP, HTTOPRIGHT},
                                     {HTLEFT, HTNOWHERE, HTRIGHT},
                                     {HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT}};
    if (IsZoomed(*this)) return HTNOWHERE;
    const CRect inner = WindowRect().Shrunk(Scale(5));
    return edges[(point.y >= inner.top) + (point.y >= inner.bottom)]
                [(point.x >= inner.left) + (point.x >= inner.right)];
}

void SkinDialog::ShowCaption(bool show)
{
    noCaption = !show;
    for (FlatButton* button : {&closeButton, &helpButton, &minimizeButton}) button->Show(show);
    PlaceCaptionButtons();
    Invalidate();
}

// Handles these messages before derived classes, so that their handlers can't replace this.
LRESULT SkinDialog::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_SIZE) {
        PlaceCaptionButtons();
        Invalidate();
    } else if (message == WM_SHOWWINDOW && !noCaption) {
        SetText(title); // shown in the taskbar and read by screen readers
    } else if (message == WM_GETMINMAXINFO) {
        SpareTaskBar(*this, *reinterpret_cast<MINMAXINFO*>(lParam));
    } else if (message == WM_WINDOWPOSCHANGING) {
        KeepMaximizedOnScreen(*this, *reinterpret_cast<WINDOWPOS*>(lParam));
    } else if (message == WM_DISPLAYCHANGE) {
        StayOnScreen();
    } else if (message == WM_NCLBUTTONDOWN && wParam == HTCAPTION && IsZoomed(*this)) {
        DragMaximized(CPoint::FromMessage(lParam));
        return 0;
    } else if (message == WM_NCLBUTTONDOWN && wParam >= HTLEFT && wParam <= HTBOTTOMRIGHT) {
        // Otherwise Windows would ask the system menu, where "Size" is disabled without its frame.
        return Send(WM_SYSCOMMAND, SC_SIZE + WMSZ_LEFT + (wParam - HTLEFT), lParam);
    }
    return CDialog::WindowProc(message, wParam, lParam);
}

void SkinDialog::StayOnScreen()
{
    const CRect window = WindowRect();
    if (Style() & (WS_CHILD | WS_MINIMIZE)) return;
    const MONITORINFO monitor = MonitorOf(*this);
    if (IsZoomed(*this)) return Move(RoomForMaximized(monitor));
    if (PartOnMonitors(window) == window) return;
    const CRect room = monitor.rcWork;
    const int left = std::max(room.left, std::min(window.left, room.right - window.Width())),
              top = std::max(room.top, std::min(window.top, room.bottom - window.Height()));
    Move(CRect({left, top}, window.Size()));
}

// Without a frame from Windows, a maximised window couldn't be dragged to another monitor. It gets its normal
// size back, and its caption stays under the mouse.
void SkinDialog::DragMaximized(CPoint pressed)
{
    if (!DragDetect(*this, pressed)) return;
    SetCapture(*this); // The mouse may be released before the window has its new place.
    const CRect before = WindowRect();
    ShowWindow(*this, SW_RESTORE);
    const CSize size = WindowRect().Size();
    CPoint mouse;
    GetCursorPos(&mouse);
    Move(CRect(mouse -
                   CPoint(MulDiv(pressed.x - before.left, size.cx, before.Width()), pressed.y - before.top),
               size));
    Send(WM_SYSCOMMAND, SC_MOVE + HTCAPTION, MAKELPARAM(mouse.x, mouse.y));
}

// Passes the focus to the first control that takes it from the mouse. Keeps it if there is none.
void SkinDialog::OnSetFocus()
{
    const HWND first = GetNextDlgTabItem(*this, nullptr, FALSE);
    HWND next = first;
    do {
        if (!next || !(GetWindowLongPtrW(next, GWL_STYLE) & WS_TABSTOP)) return;
        const auto button = dynamic_cast<const SkinButton*>(CWnd::FromHandle(next));
        if (!button || button->takesFocus) {
            next == first ? Default() : Send(WM_NEXTDLGCTL, WPARAM(next), TRUE);
            return;
        }
        next = GetNextDlgTabItem(*this, next, FALSE);
    } while (next != first);
}

// Minimises the whole program, because a dialog alone would leave its disabled owner on the screen.
void SkinDialog::OnMinimizeButton()
{
    ShowWindow(GetAncestor(*this, GA_ROOTOWNER), SW_MINIMIZE);
}

void SkinDialog::OnHelpButton()
{
    SkinHost::Get().ShowHelp();
}

void SkinDialog::OnCloseButton()
{
    if (hideOnClose)
        Show(false);
    else
        EndDialog(IDCANCEL);
}
