/*
 * Gives standard Windows controls the program's look by subclassing them. SkinStockControl finds
 * the entry of Kinds for the window class and installs Procedure with a pointer to it. Procedure
 * answers the paint messages through Paint, which prepares a bitmap in memory, lets the function
 * of that entry draw into it and copies the result to the screen. The controls keep their own data
 * and behaviour, and the paint functions ask them for their state on every painting.
 */
#include "skin/controls/stockcontrols.h"

#include <commctrl.h>
#include <uxtheme.h>

#include <algorithm>
#include <vector>

#include "framework/wide.h"
#include "skin/painting/background.h"
#include "skin/painting/framepainter.h"
#include "skin/painting/gradient.h"
#include "skin/skinhost.h"

namespace {

// The parameters of a paint function. The device context already has the font and the background.
struct Painting
{
    LRESULT Ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const
    {
        return SendMessageW(control, message, wParam, lParam);
    }
    COLORREF TextColor() const
    {
        return IsWindowEnabled(control) ? look.staticTextColor : look.disabledTextColor;
    }

    // `control` must stay before `style`, whose initialiser reads it. Members are initialised in
    // the order of their declaration.
    HWND control;
    const CDC& dc;
    CRect client;
    const SkinLook& look = SkinHost::Get().Look();
    DWORD style = DWORD(GetWindowLongPtrW(control, GWL_STYLE));
};

void PaintTabs(const Painting& on)
{
    // Without a selection, the index is -1 and no tab is highlighted. The accent line is 2 pixels
    // high at 96 DPI and 3 at 144.
    const int chosen = int(on.Ask(TCM_GETCURSEL)), line = MulDiv(2, GetDpiForWindow(on.control), 96);
    CRect page = on.client;
    for (int tab = 0, count = int(on.Ask(TCM_GETITEMCOUNT)); tab < count; ++tab) {
        wchar_t text[128] = {};
        TCITEMW item{.mask = TCIF_TEXT, .pszText = text, .cchTextMax = int(std::size(text))};
        CRect rect;
        on.Ask(TCM_GETITEMW, tab, LPARAM(&item));
        on.Ask(TCM_GETITEMRECT, tab, LPARAM(&rect));
        // The frame of the page starts below the lowest tab, even if the tabs take several rows.
        page.top = std::max(page.top, rect.bottom);
        // Leaves a gap of one pixel between neighbouring tabs.
        --rect.right;
        on.dc.FillSolidRect(rect, tab == chosen ? on.look.button.bottom : on.look.bottomBandColor);
        if (tab == chosen)
            on.dc.FillSolidRect(CRect(rect.left, rect.bottom - line, rect.right, rect.bottom),
                                on.look.accentColor);
        on.dc.DrawText(Narrow(text), rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
        if (tab == chosen && GetFocus() == on.control) on.dc.FrameRect(rect, on.look.accentColor);
    }
    on.dc.FrameRect(page, on.look.borderColor);
}

void PaintProgress(const Painting& on)
{
    PBRANGE range{};
    on.Ask(PBM_GETRANGE, 0, LPARAM(&range));
    on.dc.FillSolidRect(on.client, on.look.fieldColor);
    CRect done = on.client.Shrunk(1);
    // An empty range would mean a division by zero, so only the field and its border are drawn.
    // Otherwise a position of 50 in a range of 0 to 200 fills 25 of 100 pixels.
    if (range.iHigh > range.iLow) {
        done.right =
            done.left + MulDiv(done.Width(), int(on.Ask(PBM_GETPOS)) - range.iLow, range.iHigh - range.iLow);
        if (!done.IsEmpty()) FillGradient(on.dc, done, on.look.progress);
    }
    on.dc.FrameRect(on.client, on.look.borderColor);
}

void PaintArrows(const Painting& on)
{
    const bool sideways = on.style & UDS_HORZ;
    CRect first = on.client, second = on.client;
    if (sideways)
        first.right = second.left = on.client.Center().x;
    else
        first.bottom = second.top = on.client.Center().y;
    const auto paint = [&](const CRect& half, int way) {
        FillGradient(on.dc, half, on.look.button);
        on.dc.FrameRect(half, on.look.buttonEdgeColor);
        // A third of the shorter side: a half of 17 x 12 pixels gets an arrow of 4 rows.
        const int rows = std::max(2, std::min(half.Width(), half.Height()) / 3);
        for (int row = 0; row < rows; ++row) {
            // Row 0 is the tip, and each further row is two pixels wider. With 4 rows, `along`
            // runs from 1 to -2 for way 1, and from -2 to 1 for way -1. The extra -1 for the
            // positive way makes both arrows cover the same pixels around the centre.
            const int along = (rows / 2 - row) * way - (way > 0);
            const CRect run =
                sideways ? CRect({along, -row}, {1, 2 * row + 1}) : CRect({-row, along}, {2 * row + 1, 1});
            on.dc.FillSolidRect(run.Moved(half.Center().x, half.Center().y), on.TextColor());
        }
    };
    paint(first, -1);
    paint(second, 1);
}

// Only the control knows its text and selection, so it draws them itself. Then its colours are inverted
// without changing their hue.
void PaintReversed(const Painting& on)
{
    const int width = on.client.Width(), height = on.client.Height();
    CMemoryDC own(on.dc, on.client.Size());
    own.FillSolidRect(on.client, RGB(255, 255, 255));
    // The message goes past Procedure directly to the control. Sent to the window, it would come
    // back to Paint and recurse without end.
    DefSubclassProc(on.control, WM_PRINTCLIENT, WPARAM(HDC(own)), PRF_CLIENT);
    // GetDIBits needs a bitmap that isn't selected into a device context.
    const CBitmap picture = own.TakeBitmap();
    // The negative height puts the top row first. Pixels of 32 bits need no padding at the end of
    // a row, so the vector can be exactly width * height.
    BITMAPINFO info{{sizeof info.bmiHeader, width, -height, 1, 32, BI_RGB}};
    std::vector<RGBQUAD> pixels(size_t(width) * height);
    GetDIBits(on.dc, picture, 0, height, pixels.data(), &info, DIB_RGB_COLORS);
    // The green parts stand for the brightness of the two colours that black and white are mapped
    // to.
    const int light = GetGValue(on.TextColor()), dark = GetGValue(on.look.fieldColor);
    for (RGBQUAD& pixel : pixels) {
        const auto [low, high] = std::minmax({pixel.rgbRed, pixel.rgbGreen, pixel.rgbBlue});
        // The same step is added to all three parts, which keeps the differences between them.
        // With light 220 and dark 40, white gets the step -215 and becomes 40, and black becomes
        // 220. A pixel of (200, 100, 0) has the brightness 100 and the step 50, which gives (250,
        // 150, 50).
        const int was = (low + high) / 2, step = light + (dark - light) * was / 255 - was;
        for (BYTE* part : {&pixel.rgbRed, &pixel.rgbGreen, &pixel.rgbBlue})
            *part = BYTE(std::clamp(*part + step, 0, 255));
    }
    SetDIBitsToDevice(on.dc, 0, 0, width, height, 0, 0, 0, height, pixels.data(), &info, DIB_RGB_COLORS);
    on.dc.FrameRect(on.client, GetFocus() == on.control ? on.look.accentColor : on.look.borderColor);
}

// The alignment styles of labels and edit boxes are the same as the flags of DrawText.
constexpr DWORD Alignment = DT_CENTER | DT_RIGHT;

void PaintDisabledLabel(const Painting& on)
{
    // With SS_CENTERIMAGE, a label has one line in the middle of its height. Other labels wrap
    // their text.
    const UINT lines = on.style & SS_CENTERIMAGE ? DT_SINGLELINE | DT_VCENTER : DT_WORDBREAK;
    const bool plain = on.style & SS_NOPREFIX;
    // DT_HIDEPREFIX removes the & of an access key without underlining the letter. With
    // SS_NOPREFIX, the & is ordinary text and stays visible.
    on.dc.DrawText(WindowText(on.control), on.client,
                   (on.style & Alignment) | lines | (plain ? DT_NOPREFIX : DT_HIDEPREFIX));
}

void PaintDisabledEdit(const Painting& on)
{
    on.dc.FillSolidRect(on.client, on.look.dialogColor);
    CRect place;
    // The control's own text rectangle includes its margins, so the text doesn't shift when the
    // box is disabled.
    on.Ask(EM_GETRECT, 0, LPARAM(&place));
    const UINT lines = on.style & ES_MULTILINE ? DT_WORDBREAK | DT_EDITCONTROL : DT_SINGLELINE;
    // For a password, only the length is read, and that many asterisks are drawn.
    const CString text =
        on.style & ES_PASSWORD ? CString(GetWindowTextLengthW(on.control), '*') : WindowText(on.control);
    on.dc.DrawText(text, place, (on.style & Alignment) | lines | DT_NOPREFIX);
}

struct Kind
{
    const wchar_t* className;
    void (*paint)(const Painting&);
    // Windows paints such a control itself as long as it is enabled.
    bool onlyDisabled = false;
};
// Each subclassed window keeps a pointer to its entry, so the table must live as long as the
// program.
constexpr Kind Kinds[] = {
    {WC_TABCONTROLW, PaintTabs},         {PROGRESS_CLASSW, PaintProgress},
    {UPDOWN_CLASSW, PaintArrows},        {DATETIMEPICK_CLASSW, PaintReversed},
    {HOTKEY_CLASSW, PaintReversed},      {WC_STATICW, PaintDisabledLabel, true},
    {WC_EDITW, PaintDisabledEdit, true},
};

void Paint(HWND control, const Kind& kind, HDC target)
{
    CRect client;
    GetClientRect(control, &client);
    if (client.IsEmpty()) return;
    // Everything is drawn in memory and copied in one go, which avoids flicker. Where the paint
    // function draws nothing, the background of the parent shows.
    const CMemoryDC dc(target, client.Size());
    const SelectGuard font(dc, HFONT(SendMessageW(control, WM_GETFONT, 0, 0)));
    const Painting painting{control, dc, client};
    DrawParentBackground(control, dc);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, painting.TextColor());
    kind.paint(painting);
    BitBlt(target, 0, 0, client.Width(), client.Height(), dc, 0, 0, SRCCOPY);
}

LRESULT CALLBACK Procedure(HWND control, UINT message, WPARAM wParam, LPARAM lParam, UINT_PTR, DWORD_PTR data)
{
    const Kind& kind = *reinterpret_cast<const Kind*>(data);
    // This is checked for every message, so a control changes between the two ways of painting as
    // soon as it is enabled or disabled. WM_ENABLE arrives after the state has changed, so the
    // message that disables a control already reaches the switch below.
    if (kind.onlyDisabled && IsWindowEnabled(control))
        return DefSubclassProc(control, message, wParam, lParam);
    switch (message) {
    case WM_ERASEBKGND:
        return TRUE;
    case WM_PRINTCLIENT: // used for pages of tab controls
        Paint(control, kind, HDC(wParam));
        return 0;
    case WM_PAINT: {
        PAINTSTRUCT paint;
        Paint(control, kind, BeginPaint(control, &paint));
        EndPaint(control, &paint);
        return 0;
    }
    // After these messages, Windows may have drawn the control itself.
    case WM_ENABLE:
    case WM_SETTEXT:
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
    case WM_UPDATEUISTATE:
    case WM_KEYDOWN:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP: {
        // The control goes first, so that the repaint covers whatever it has drawn outside
        // WM_PAINT.
        const LRESULT result = DefSubclassProc(control, message, wParam, lParam);
        InvalidateRect(control, nullptr, FALSE);
        return result;
    }
    }
    return DefSubclassProc(control, message, wParam, lParam);
}

} // namespace

void SkinStockControl(HWND control)
{
    const auto kind =
        std::ranges::find_if(Kinds, [=](const Kind& kind) { return IsClass(control, kind.className); });
    // A window of another class stays unchanged, so callers may pass any control.
    if (kind == std::end(Kinds)) return;
    const LONG_PTR style = GetWindowLongPtrW(control, GWL_STYLE);
    // Pictures, frames and labels that have their own class paint themselves.
    if (kind->paint == PaintDisabledLabel && ((style & SS_TYPEMASK) > SS_RIGHT || CWnd::FromHandle(control)))
        return;
    // The procedure and the id 0 identify the subclass. A second call for the same window only
    // replaces the data and doesn't paint twice.
    SetWindowSubclass(control, Procedure, 0, DWORD_PTR(&*kind));
    // These controls keep their theme and border, which Windows needs for painting them while they
    // are enabled.
    if (kind->onlyDisabled) return;
    // The paint functions also draw the border.
    SetWindowTheme(control, L"", L"");
    SetWindowLongPtrW(control, GWL_STYLE, style & ~WS_BORDER);
    SetWindowLongPtrW(control, GWL_EXSTYLE,
                      GetWindowLongPtrW(control, GWL_EXSTYLE) & ~(WS_EX_CLIENTEDGE | WS_EX_STATICEDGE));
    // Windows caches the frame of a window. SWP_FRAMECHANGED makes it calculate the client area
    // again without the removed borders.
    SetWindowPos(control, nullptr, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    // A date picker contains its own arrow buttons.
    for (HWND part = GetWindow(control, GW_CHILD); part; part = GetWindow(part, GW_HWNDNEXT))
        if (IsClass(part, UPDOWN_CLASSW)) SkinStockControl(part);
}
