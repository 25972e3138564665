/*
 * Saves pictures of windows as PNG files and checks the layout of dialogs. TakePicture brings a
 * window to the top, redraws it and hands its part of the screen to SaveScreen, which copies the
 * pixels for SavePicture. LayoutFaults lists the visible direct children of a dialog, checks each
 * one and each pair, and returns a line of text per fault, so an empty result means that it found
 * none.
 */
#include "tests/support/picture.h"

#include <commctrl.h>
#include <gdiplus.h>

#include "framework/wide.h"
#include "skin/skindialog.h"
#include "tests/support/folder.h"

// Empties the message queue at least once, even for 0 milliseconds. The short sleep keeps the wait
// from occupying a processor.
void HandleMessages(int milliseconds)
{
    const ULONGLONG end = GetTickCount64() + milliseconds;
    MSG message;
    do {
        while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
            TranslateMessage(&message);
            DispatchMessageW(&message);
        }
        Sleep(5);
    } while (GetTickCount64() < end);
}

void TakePicture(HWND window, const char* name)
{
    // The picture is copied from the screen, so a window above this one would be in it.
    SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW | RDW_ALLCHILDREN);
    HandleMessages(150);
    CRect rect;
    GetWindowRect(window, &rect);
    const UINT dpi = GetDpiForWindow(window);
    // At 96 DPI, the name stays as it is; at 144 DPI, "box" becomes "box-144", so the pictures of
    // different scalings don't replace each other.
    SaveScreen(dpi == 96 ? name : Format("%s-%u", name, dpi).c_str(), rect);
}

void SaveScreen(const char* name, const CRect& part)
{
    const CClientDC screen(nullptr);
    // An empty rectangle stands for the whole primary screen.
    const CSize size =
        part.IsEmpty() ? CSize(GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)) : part.Size();
    CMemoryDC memory(screen, size);
    BitBlt(memory, 0, 0, size.cx, size.cy, screen, part.left, part.top, SRCCOPY);
    SavePicture(memory.TakeBitmap(), name);
}

void SavePicture(HBITMAP bitmap, const char* name)
{
    // GDI+ must be running, which main ensures for the duration of the tests.
    Gdiplus::Bitmap picture(bitmap, nullptr);
    static const CLSID png{0x557cf406, 0x1a04, 0x11d3, {0x9a, 0x73, 0x00, 0x00, 0xf8, 0x1e, 0xf3, 0x2e}};
    picture.Save(Wide(NamedFolder(L"PICTURES_FOLDER") + "\\" + name + ".png").c_str(), &png, nullptr);
}

namespace {

struct Control
{
    HWND window;
    CRect rect;
    CString className, text;
};

std::vector<Control> VisibleControls(HWND dialog)
{
    std::vector<Control> controls;
    for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        // This reads the control's own style. IsWindowVisible would also depend on the dialog and
        // skip all controls of a hidden one.
        if (!(GetWindowLongPtrW(child, GWL_STYLE) & WS_VISIBLE)) continue;
        wchar_t className[64] = {}, text[512] = {};
        GetClassNameW(child, className, 64);
        GetWindowTextW(child, text, 512);
        CRect rect;
        GetWindowRect(child, &rect);
        // The rectangle is passed as its two corner points, which are converted from the screen to
        // the client area of the dialog.
        MapWindowPoints(nullptr, dialog, reinterpret_cast<POINT*>(&rect), 2);
        controls.push_back({child, rect, Narrow(className), Narrow(text)});
    }
    return controls;
}

bool IsFrame(const Control& control)
{
    // The low four bits of the style hold the type of a button.
    return control.className == "Button" &&
           (GetWindowLongPtrW(control.window, GWL_STYLE) & 0xF) == BS_GROUPBOX;
}

// The arrows of a number field and scroll bars are supposed to be inside another control.
bool IsPartOfOther(const Control& control)
{
    return control.className == UPDOWN_CLASSA || GetDlgCtrlID(control.window) == 0xFFFF;
}

bool LiesOver(const Control& one, const Control& other)
{
    // A group box is meant to surround other controls, so its overlaps are no fault.
    if (IsFrame(one) || IsFrame(other) || IsPartOfOther(one) || IsPartOfOther(other)) return false;
    return !one.rect.Common(other.rect).IsEmpty();
}

// Measures the text in the control's own font. Other classes than texts and buttons, empty texts
// and group boxes count as fitting, and a SkinButton answers for itself.
bool TextFits(const Control& control)
{
    const bool isStatic = control.className == "Static", isButton = control.className == "Button";
    if ((!isStatic && !isButton) || control.text.empty() || IsFrame(control)) return true;
    if (const auto button = dynamic_cast<const SkinButton*>(CWnd::FromHandle(control.window)))
        return button->ShowsWholeText();
    const LONG_PTR style = GetWindowLongPtrW(control.window, GWL_STYLE);
    const CClientDC dc(control.window);
    const SelectGuard font(dc, HFONT(SendMessageW(control.window, WM_GETFONT, 0, 0)));
    // An ampersand marks the access key and isn't drawn, so "&Open" is measured as "Open".
    CString plain;
    for (const char c : control.text)
        if (c != '&') plain += c;
    // Check boxes and radio buttons need 16 pixels for their mark, so a text of 90 pixels fits
    // only from a width of 106.
    const int buttonMark =
        isButton && (style & 0xF) >= BS_CHECKBOX && (style & 0xF) <= BS_AUTORADIOBUTTON ? 16 : 0;
    // Static texts aligned left, centred or right break into lines. If such a text is too wide for
    // one line, its wrapped height decides, with a tolerance of one pixel.
    if (isStatic && (style & SS_TYPEMASK) <= SS_RIGHT && dc.TextSize(plain).cx > control.rect.Width())
        return dc.WrappedHeight(plain, control.rect.Width()) <= control.rect.Height() + 1;
    return dc.TextSize(plain).cx + buttonMark <= control.rect.Width();
}

// Only buttons may be on the bands, and they must be completely inside.
bool LiesOnBand(const Control& control, HWND dialog)
{
    const auto skinned = dynamic_cast<const SkinDialog*>(CWnd::FromHandle(dialog));
    // Other dialogs have no bands.
    if (!skinned) return false;
    for (const CRect band : {skinned->CaptionRect(), skinned->BottomBandRect()}) {
        const CRect common = control.rect.Common(band);
        // The common part equals the button only if the button is completely inside. One that
        // sticks out of the band is reported, like any other control that touches it.
        if (!common.IsEmpty() && !(control.className == "Button" && common == control.rect)) return true;
    }
    return false;
}

bool ReachesOverScreen(HWND window)
{
    MONITORINFO monitor{sizeof monitor};
    CRect rect;
    GetMonitorInfoW(MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST), &monitor);
    GetWindowRect(window, &rect);
    // A window is completely on its monitor if cutting it to the monitor's area changes nothing.
    return !(rect.Common(monitor.rcMonitor) == rect);
}

} // namespace

CString LayoutFaults(HWND dialog)
{
    CString faults;
    // A child dialog is part of another window, so it isn't compared with the screen.
    if (!(GetWindowLongPtrW(dialog, GWL_STYLE) & WS_CHILD) && ReachesOverScreen(dialog))
        faults += "The dialog reaches over the edge of the screen\n";
    CRect client;
    GetClientRect(dialog, &client);
    const std::vector<Control> controls = VisibleControls(dialog);
    const auto name = [](const Control& control) {
        return Format("%s %d \"%s\"", control.className.c_str(), GetDlgCtrlID(control.window),
                      control.text.c_str());
    };
    for (size_t i = 0; i < controls.size(); ++i) {
        const Control& one = controls[i];
        // A control without an area shows nothing, so its position doesn't matter.
        if (!(one.rect.Common(client) == one.rect) && !one.rect.IsEmpty())
            faults += name(one) + " reaches over the edge\n";
        if (LiesOnBand(one, dialog)) faults += name(one) + " lies on a band of the frame\n";
        if (!TextFits(one)) faults += name(one) + " does not show its whole text\n";
        // Starting after i compares each pair once: for three controls, 0 with 1, 0 with 2 and 1
        // with 2.
        for (size_t j = i + 1; j < controls.size(); ++j) {
            const Control& other = controls[j];
            if (LiesOver(one, other)) faults += name(one) + " lies over " + name(other) + "\n";
        }
    }
    return faults;
}
