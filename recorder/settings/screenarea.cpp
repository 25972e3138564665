#include "recorder/settings/screenarea.h"

#include <dwmapi.h>

#include "common/drawing/capture.h"
#include "framework/wide.h"

static constexpr DWORD ExcludedFromCapture = 0x11; // Windows since version 2004

CRect PrimaryScreenRect()
{
    return {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
}

CString DescribePrimaryScreen()
{
    return SizeText(PrimaryScreenRect()) + (GetSystemMetrics(SM_CMONITORS) > 1 ? ", main display" : "");
}

bool IsOnOtherDisplay(HWND window)
{
    MONITORINFO monitor{sizeof monitor};
    return GetMonitorInfoW(MonitorFromWindow(window, MONITOR_DEFAULTTONULL), &monitor) &&
           !(monitor.dwFlags & MONITORINFOF_PRIMARY);
}

CStringArray ListMonitors(const CRect& part, bool showsIt)
{
    CStringArray names;
    DISPLAY_DEVICEW screen{sizeof screen}, monitor{sizeof monitor};
    DEVMODEW mode{.dmSize = sizeof mode};
    for (DWORD i = 0; EnumDisplayDevicesW(nullptr, i, &screen, 0); ++i) {
        if (!EnumDisplaySettingsW(screen.DeviceName, ENUM_CURRENT_SETTINGS, &mode)) continue;
        const CRect place(CPoint(mode.dmPosition.x, mode.dmPosition.y),
                          CSize(int(mode.dmPelsWidth), int(mode.dmPelsHeight)));
        if (place.Common(part).IsEmpty() == showsIt) continue;
        for (DWORD j = 0; EnumDisplayDevicesW(screen.DeviceName, j, &monitor, EDD_GET_DEVICE_INTERFACE_NAME);
             ++j)
            if (monitor.StateFlags & DISPLAY_DEVICE_ACTIVE) names.push_back(Narrow(monitor.DeviceID));
    }
    return names;
}

CRect VisibleWindowRect(HWND window)
{
    CRect rect;
    if (FAILED(DwmGetWindowAttribute(window, DWMWA_EXTENDED_FRAME_BOUNDS, &rect, sizeof(RECT))))
        GetWindowRect(window, &rect);
    return rect;
}

CString SizeText(const CRect& rect)
{
    return Format("%d × %d", rect.Width(), rect.Height());
}

bool IsShown(HWND window)
{
    DWORD cloaked = 0;
    DwmGetWindowAttribute(window, DWMWA_CLOAKED, &cloaked, sizeof cloaked);
    return IsWindowVisible(window) && !IsIconic(window) && !cloaked;
}

// Returns what captures of the screen show of the window: all, a black rectangle or what lies below it.
static DWORD AffinityOf(HWND window)
{
    DWORD affinity = WDA_NONE;
    return GetWindowDisplayAffinity(window, &affinity) ? affinity : WDA_NONE;
}

// The frames of all Store apps belong to the same process of Windows, so the window inside counts.
static DWORD ProcessOf(HWND window)
{
    const HWND app = FindWindowExW(window, nullptr, L"Windows.UI.Core.CoreWindow", nullptr);
    DWORD process = 0;
    GetWindowThreadProcessId(app ? app : window, &process);
    return process;
}

bool IsWorkWindow(HWND window)
{
    constexpr DWORD tool = WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE | WS_EX_TRANSPARENT; // for clicks
    return !(GetWindowLongPtrW(window, GWL_EXSTYLE) & tool) && IsShown(window);
}

CString TitleOf(HWND window)
{
    wchar_t title[128] = {};
    InternalGetWindowText(window, title, int(std::size(title)));
    return Narrow(title);
}

bool AreOfOneProgram(HWND one, HWND other)
{
    return ProcessOf(one) == ProcessOf(other) ||
           GetAncestor(one, GA_ROOTOWNER) == GetAncestor(other, GA_ROOTOWNER);
}

WindowPart::WindowPart(HWND chosen) : window(GetAncestor(chosen, GA_ROOT))
{
    if (window == chosen) return;
    const CRect whole = VisibleWindowRect(window), part = VisibleWindowRect(chosen).Common(whole);
    dpi = MonitorDpi(whole.Center());
    if (!part.IsEmpty())
        margins = {part.left - whole.left, part.top - whole.top, whole.right - part.right,
                   whole.bottom - part.bottom};
}

bool WindowPart::IsProtected() const
{
    return AffinityOf(window) != WDA_NONE;
}

bool WindowPart::IsOnScreen() const
{
    return IsShown(window) && !IsProtected();
}

// Some programs lay an invisible window over the screen. Clicks go through it to what the user sees. Our own
// windows, such as the drawing, are above all others and tell nothing.
static bool IsSeenIn(const CRect& place, HWND window)
{
    constexpr int steps = 5;
    bool seesOther = false;
    for (int i = 0; i < steps * steps; ++i) {
        const HWND found =
            WindowFromPoint(CPoint(int(place.left) + place.Width() * (2 * (i % steps) + 1) / (2 * steps),
                                   int(place.top) + place.Height() * (2 * (i / steps) + 1) / (2 * steps)));
        if (ProcessOf(found) == GetCurrentProcessId()) continue;
        if (AreOfOneProgram(GetAncestor(found, GA_ROOT), window)) return true;
        seesOther = true;
    }
    return !seesOther;
}

// The menus, dialogs and other main windows of the recorded program belong to the recording. The recorder
// hides its own ones.
bool WindowPart::IsCovered() const
{
    if (!IsOnScreen()) return false;
    constexpr int noticeable = 10; // a tenth of the area
    const auto pixelsOf = [](const CRect& rect) { return int64_t(rect.Width()) * rect.Height(); };
    const CRect area = Area();
    for (HWND other = window; (other = GetWindow(other, GW_HWNDPREV));)
        if (const CRect common = VisibleWindowRect(other).Common(area);
            pixelsOf(common) * noticeable > pixelsOf(area) && IsWorkWindow(other) &&
            !AreOfOneProgram(window, other) && ProcessOf(other) != GetCurrentProcessId() &&
            AffinityOf(other) != ExcludedFromCapture && IsSeenIn(common, other))
            return true;
    return false;
}

CRect WindowPart::Area() const
{
    if (!Exists()) return {};
    const CRect whole = VisibleWindowRect(window);
    // The bars of the program grow with the scaling.
    const auto scaled = [this, now = MonitorDpi(whole.Center())](LONG margin) {
        return MulDiv(int(margin), now, dpi);
    };
    const CRect part(whole.left + scaled(margins.left), whole.top + scaled(margins.top),
                     whole.right - scaled(margins.right), whole.bottom - scaled(margins.bottom));
    return part.IsEmpty() ? CRect() : part;
}

CString WindowPart::Describe() const
{
    if (!Exists()) return {};
    const CString title = TitleOf(window);
    const bool isWhole = Area() == VisibleWindowRect(window);
    return SizeText(Area()) + (title.empty() ? "" : (isWhole ? ", " : " in ") + title);
}

bool ExcludeFromCapture(HWND window, bool exclude)
{
    const DWORD wanted = exclude ? ExcludedFromCapture : WDA_NONE;
    DWORD given = WDA_NONE;
    if (SetWindowDisplayAffinity(window, wanted) && GetWindowDisplayAffinity(window, &given) &&
        given == wanted)
        return true;
    // Older versions of Windows accept the flag, but then record a black rectangle.
    SetWindowDisplayAffinity(window, WDA_NONE);
    return false;
}
