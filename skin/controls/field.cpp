#include "skin/controls/field.h"

#include <commctrl.h>
#include <uxtheme.h>

#include <memory>

#include "framework/controls.h"
#include "framework/wide.h"
#include "skin/controls/fieldbar.h"
#include "skin/painting/framepainter.h"
#include "skin/skinhost.h"

namespace {

constexpr int EditBoxUnits = 14; // height in dialog units

bool HasFocus(HWND field)
{
    const HWND focus = GetFocus();
    return focus && (focus == field || IsChild(field, focus));
}

COLORREF BorderColor(HWND field)
{
    const SkinLook& look = SkinHost::Get().Look();
    return HasFocus(field) ? look.accentColor : look.borderColor;
}

bool IsSingleLine(HWND field)
{
    return IsClass(field, L"Edit") && !(GetWindowLongPtrW(field, GWL_STYLE) & ES_MULTILINE);
}

// Windows writes a single line at the top of its box, so this makes the box just high enough and centres it.
void CenterLine(HWND edit, RECT& client)
{
    const CClientDC dc(edit);
    const SelectGuard font(dc, HFONT(SendMessageW(edit, WM_GETFONT, 0, 0)));
    const CRect room = client;
    const int spare = std::max(0, room.Height() - int(dc.TextSize("Ay").cy));
    client = CRect(room.left, room.top + spare / 2, room.right, room.bottom - (spare + 1) / 2);
}

// Replaces the border that Windows draws, which is a line with a gap of the field's colour.
void DrawBorder(HWND field)
{
    const CClientDC dc(field, CClientDC::WholeWindow);
    CRect window, inside;
    GetWindowRect(field, &window);
    GetClientRect(field, &inside);
    MapWindowPoints(field, nullptr, reinterpret_cast<POINT*>(&inside), 2);
    const CRect whole({0, 0}, window.Size());
    inside = inside.Moved(-window.left, -window.top);
    // The border has the same width on all sides. Any further difference comes from scroll bars.
    if (!IsSingleLine(field)) inside = whole.Shrunk(inside.left);
    ExcludeClipRect(dc, inside.left, inside.top, inside.right, inside.bottom);
    dc.FillSolidRect(whole, FieldColor(field));
    dc.FrameRect(whole, BorderColor(field));
}

void MeasureFrame(HWND box)
{
    SetWindowPos(box, nullptr, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

// A field that can scroll is in a box with a scroll bar. The bar is updated when the field changes.
LRESULT CALLBACK BoxProcedure(HWND box, UINT message, WPARAM wParam, LPARAM lParam, UINT_PTR, DWORD_PTR data)
{
    FieldBar* const bar = reinterpret_cast<FieldBar*>(data);
    if (message == WM_DESTROY) {
        const std::unique_ptr<FieldBar> last(bar);
        SetWindowSubclass(box, BoxProcedure, 0, 0);
        return DefSubclassProc(box, message, wParam, lParam);
    }
    LRESULT result = DefSubclassProc(box, message, wParam, lParam);
    if (bar) bar->Follow();
    switch (message) {
    case WM_NCCALCSIZE:
        if (IsSingleLine(box)) CenterLine(box, *reinterpret_cast<RECT*>(lParam));
        break;
    case WM_NCHITTEST: // clicks above the line also belong to the field
        if (result == HTNOWHERE && IsSingleLine(box)) result = HTCLIENT;
        break;
    case WM_SETFONT:
        MeasureFrame(box);
        break;
    case WM_NCPAINT:
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
    case WM_ENABLE:
        if (!IsClass(GetParent(box), L"ComboBox")) DrawBorder(box); // a combo box has its own border
    }
    return result;
}

CString ChosenText(HWND combo)
{
    const LRESULT chosen = SendMessageW(combo, CB_GETCURSEL, 0, 0);
    const LRESULT length = SendMessageW(combo, CB_GETLBTEXTLEN, chosen, 0);
    if (chosen == CB_ERR || length == CB_ERR) return {};
    std::wstring text(size_t(length) + 1, L'\0');
    text.resize(size_t(SendMessageW(combo, CB_GETLBTEXT, chosen, LPARAM(text.data()))));
    return Narrow(text);
}

// Windows leaves the same space in its edit boxes.
CRect TextPlace(HWND control, const CRect& item)
{
    return item.Shrunk(MulDiv(3, int(GetDpiForWindow(control)), 96), 0);
}

void PaintCombo(HWND combo, HDC screen)
{
    const SkinLook& look = SkinHost::Get().Look();
    COMBOBOXINFO info{sizeof info};
    GetComboBoxInfo(combo, &info);
    CRect client;
    GetClientRect(combo, &client);
    const bool enabled = IsWindowEnabled(combo);
    const COLORREF color = enabled ? look.staticTextColor : look.disabledTextColor;

    const CMemoryDC dc(screen, client.Size());
    dc.FillSolidRect(client, enabled ? look.fieldColor : look.dialogColor);
    dc.FrameRect(client, BorderColor(combo));
    const CRect button = info.rcButton;
    FramePainter(color).DrawDropMark(dc, button.Shrunk(button.Width() / 5, 0));
    if (info.hwndItem == combo || !info.hwndItem) {
        const SelectGuard font(dc, HFONT(SendMessageW(combo, WM_GETFONT, 0, 0)));
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, color);
        dc.DrawText(ChosenText(combo), TextPlace(combo, info.rcItem),
                    DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    }
    BitBlt(screen, 0, 0, client.Width(), client.Height(), dc, 0, 0, SRCCOPY);
}

// Windows would draw the selected row in blue.
void PaintList(HWND list, HDC screen)
{
    const SkinLook& look = SkinHost::Get().Look();
    const bool enabled = IsWindowEnabled(list);
    const auto ask = [=](UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return SendMessageW(list, message, wParam, lParam);
    };
    CRect client;
    GetClientRect(list, &client);
    const CMemoryDC dc(screen, client.Size());
    dc.FillSolidRect(client, enabled ? look.fieldColor : look.dialogColor);
    const SelectGuard font(dc, HFONT(ask(WM_GETFONT)));
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, enabled ? look.staticTextColor : look.disabledTextColor);
    for (LRESULT row = ask(LB_GETTOPINDEX), count = ask(LB_GETCOUNT); row < count; ++row) {
        CRect rect;
        ask(LB_GETITEMRECT, row, LPARAM(&rect));
        if (rect.top >= client.bottom) break;
        if (ask(LB_GETSEL, row) > 0)
            dc.FillSolidRect(rect, enabled ? look.list.selectionColor : look.list.idleSelectionColor);
        std::wstring text(size_t(std::max<LRESULT>(0, ask(LB_GETTEXTLEN, row))) + 1, L'\0');
        text.resize(size_t(std::max<LRESULT>(0, ask(LB_GETTEXT, row, LPARAM(text.data())))));
        dc.DrawText(Narrow(text), TextPlace(list, rect),
                    DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    }
    BitBlt(screen, 0, 0, client.Width(), client.Height(), dc, 0, 0, SRCCOPY);
}

void AnswerPaint(HWND field, void (*paint)(HWND field, HDC screen))
{
    PAINTSTRUCT state;
    paint(field, BeginPaint(field, &state));
    EndPaint(field, &state);
}

// After these messages, Windows would draw the list itself. This prevents it, and paints the list if the
// message has changed it.
LRESULT CALLBACK ListProcedure(HWND list, UINT message, WPARAM wParam, LPARAM lParam, UINT_PTR, DWORD_PTR)
{
    const auto forward = [=] { return DefSubclassProc(list, message, wParam, lParam); };
    switch (message) {
    case WM_ERASEBKGND:
        return TRUE;
    case WM_PRINTCLIENT:
        PaintList(list, HDC(wParam));
        return 0;
    case WM_PAINT:
        AnswerPaint(list, PaintList);
        return 0;
    case WM_ENABLE:
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
    case WM_KEYDOWN:
    case WM_CHAR:
    case WM_MOUSEMOVE:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case LB_SETCURSEL:
    case LB_SETSEL: {
        const auto shown = [=] {
            return std::pair(DefSubclassProc(list, LB_GETCURSEL, 0, 0),
                             DefSubclassProc(list, LB_GETTOPINDEX, 0, 0));
        };
        const auto before = shown();
        DefSubclassProc(list, WM_SETREDRAW, FALSE, 0);
        const LRESULT result = forward();
        if (!IsWindow(list)) return result;
        DefSubclassProc(list, WM_SETREDRAW, TRUE, 0);
        if (message != WM_MOUSEMOVE || shown() != before) InvalidateRect(list, nullptr, FALSE);
        return result;
    }
    }
    return forward();
}

// Windows makes a combo box as high as its text. On a scaled screen, it would be smaller than an edit box.
void MatchEditBoxes(HWND combo)
{
    CRect window, wanted(0, 0, 0, EditBoxUnits);
    if (!MapDialogRect(GetParent(combo), &wanted)) return;
    GetWindowRect(combo, &window);
    const int line = int(SendMessageW(combo, CB_GETITEMHEIGHT, WPARAM(-1), 0));
    if (wanted.bottom > window.Height())
        SendMessageW(combo, CB_SETITEMHEIGHT, WPARAM(-1), line + wanted.bottom - window.Height());
}

// Keeps Windows from drawing a closed box itself, in the colours of a selection. Returns false if it can't. A
// box with an edit box inside needs nothing, because the edit box draws itself.
bool StopDrawing(HWND combo)
{
    const auto style = [combo] { return GetWindowLongPtrW(combo, GWL_STYLE); };
    if (!(style() & WS_VISIBLE) || (style() & CBS_DROPDOWNLIST) != CBS_DROPDOWNLIST) return false;
    DefSubclassProc(combo, WM_SETREDRAW, FALSE, 0);
    if (style() & WS_VISIBLE) return true;
    // Some windows hide instead. This one must stay, because its owner may open a dialog meanwhile.
    DefSubclassProc(combo, WM_SETREDRAW, TRUE, 0);
    return false;
}

LRESULT CALLBACK ComboProcedure(HWND combo, UINT message, WPARAM wParam, LPARAM lParam, UINT_PTR, DWORD_PTR)
{
    switch (message) {
    case WM_ERASEBKGND:
        return TRUE;
    case WM_PRINTCLIENT:
        PaintCombo(combo, HDC(wParam));
        return 0;
    case WM_PAINT:
        AnswerPaint(combo, PaintCombo);
        return 0;
    case WM_DPICHANGED_AFTERPARENT: // with the new font, the height is that of the text again
        MatchEditBoxes(combo);
        break;
    case WM_MOUSEWHEEL: // Windows sends it to the window below the mouse, also while the user works elsewhere
        if (const HWND focus = GetFocus(); focus != combo && !IsChild(combo, focus))
            return SendMessageW(GetParent(combo), message, wParam, lParam);
        [[fallthrough]];
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
    case WM_ENABLE:
    case WM_COMMAND:
    case WM_KEYDOWN:
    case WM_CHAR:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case CB_SETCURSEL:
    case CB_SELECTSTRING:
    case CB_RESETCONTENT:
    case CB_SHOWDROPDOWN: {
        static thread_local HWND stopped = nullptr; // because this message may cause others
        const HWND outer = stopped;
        const bool isStopped = outer != combo && StopDrawing(combo);
        if (isStopped) stopped = combo;
        const LRESULT result = DefSubclassProc(combo, message, wParam, lParam);
        stopped = outer;
        if (!IsWindow(combo)) return result;
        if (isStopped) DefSubclassProc(combo, WM_SETREDRAW, TRUE, 0);
        InvalidateRect(combo, nullptr, FALSE);
        return result;
    }
    }
    return DefSubclassProc(combo, message, wParam, lParam);
}

void SkinList(HWND list)
{
    constexpr DWORD ownDrawn = LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE;
    if (list && !(GetWindowLongPtrW(list, GWL_STYLE) & ownDrawn))
        SetWindowSubclass(list, ListProcedure, 0, 0);
}

} // namespace

COLORREF FieldColor(HWND field)
{
    const SkinLook& look = SkinHost::Get().Look();
    const bool onlyShows = IsSingleLine(field) && GetWindowLongPtrW(field, GWL_STYLE) & ES_READONLY;
    return IsWindowEnabled(field) && !onlyShows ? look.fieldColor : look.dialogColor;
}

void SkinField(HWND control)
{
    const DWORD style = DWORD(GetWindowLongPtrW(control, GWL_STYLE));
    HWND scrolled = control;
    if (IsClass(control, L"Edit") || IsClass(control, L"ListBox")) {
        if (IsClass(control, L"ListBox")) SkinList(control);
        SetWindowSubclass(control, BoxProcedure, 0, 0);
        MeasureFrame(control);
        if (CWnd* const object = CWnd::FromHandle(control); object && style & WS_VSCROLL)
            SetWindowSubclass(control, BoxProcedure, 0,
                              DWORD_PTR(std::make_unique<FieldBar>(*object).release()));
    } else if (IsClass(control, L"ComboBox") && (style & 3) != CBS_SIMPLE &&
               !(style & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE))) {
        SetWindowSubclass(control, ComboProcedure, 0, 0);
        COMBOBOXINFO info{sizeof info};
        GetComboBoxInfo(control, &info);
        scrolled = info.hwndList;
        SkinList(scrolled);
        MatchEditBoxes(control);
        if (info.hwndItem && info.hwndItem != control) {
            SetWindowSubclass(info.hwndItem, BoxProcedure, 0, 0);
            MeasureFrame(info.hwndItem);
        }
    } else {
        return;
    }
    SetWindowTheme(scrolled, L"DarkMode_Explorer", nullptr); // the dark scroll bars of Windows, if it has any
}
