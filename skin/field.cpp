/*
 * Gives edit boxes, list boxes and combo boxes the colours of the current look by subclassing
 * them. SkinField chooses a procedure by window class. Edit and list boxes still paint themselves,
 * and BoxProcedure draws the border over theirs; a combo box is painted completely by PaintCombo.
 * The colours are fetched from SkinHost at each drawing, and the focus is asked anew as well, so
 * nothing is stored per control.
 */
#include "skin/field.h"

#include <commctrl.h>
#include <uxtheme.h>

#include "framework/controls.h"
#include "framework/wide.h"
#include "skin/framepainter.h"
#include "skin/skinhost.h"

namespace {

bool IsClass(HWND control, const wchar_t* name)
{
    // A longer class name is cut to 15 characters. It still can't match by mistake, because the
    // names asked for here are shorter.
    wchar_t own[16] = {};
    GetClassNameW(control, own, 16);
    return lstrcmpiW(own, name) == 0;
}

bool HasFocus(HWND field)
{
    const HWND focus = GetFocus();
    // In a combo box with an edit box, the focus is in that child and not in the combo box itself.
    return focus && (focus == field || IsChild(field, focus));
}

COLORREF BorderColor(HWND field)
{
    const SkinLook& look = SkinHost::Get().Look();
    return HasFocus(field) ? look.accentColor : look.borderColor;
}

// What Windows leaves around the contents: a line, and inside it the colour of the field.
void DrawBorder(HWND field)
{
    // The border lies outside the client area, so this needs the whole window, whose top left
    // corner is 0, 0.
    const CClientDC dc(field, CClientDC::WholeWindow);
    CRect window, client;
    GetWindowRect(field, &window);
    GetClientRect(field, &client);
    MapWindowPoints(field, nullptr, reinterpret_cast<POINT*>(&client), 2);
    // Both rectangles are in screen coordinates now. If the client area starts at 102 and the
    // window at 100, there are two lines: the border and one in the field's colour. Without a
    // border, nothing is drawn.
    const int width = client.left - window.left;
    CRect frame({0, 0}, window.Size());
    for (int line = 0; line < width; ++line) {
        dc.FrameRect(frame, line == 0 ? BorderColor(field) : SkinHost::Get().Look().fieldColor);
        frame = frame.Shrunk(1);
    }
}

LRESULT CALLBACK BoxProcedure(HWND box, UINT message, WPARAM wParam, LPARAM lParam, UINT_PTR, DWORD_PTR)
{
    // Windows goes first, as it would otherwise draw its own border over this one. Focus changes
    // are included because they change the colour without a WM_NCPAINT.
    const LRESULT result = DefSubclassProc(box, message, wParam, lParam);
    if (message == WM_NCPAINT || message == WM_SETFOCUS || message == WM_KILLFOCUS) DrawBorder(box);
    return result;
}

CString ChosenText(HWND combo)
{
    const LRESULT chosen = SendMessageW(combo, CB_GETCURSEL, 0, 0);
    const LRESULT length = SendMessageW(combo, CB_GETLBTEXTLEN, chosen, 0);
    // Without a choice the index is CB_ERR, and the text is empty.
    if (chosen == CB_ERR || length == CB_ERR) return {};
    // CB_GETLBTEXT also writes a terminating null, which needs the extra character. Resizing to
    // the returned length removes it again.
    std::wstring text(size_t(length) + 1, L'\0');
    text.resize(size_t(SendMessageW(combo, CB_GETLBTEXT, chosen, LPARAM(text.data()))));
    return Narrow(text);
}

void PaintCombo(HWND combo)
{
    const SkinLook& look = SkinHost::Get().Look();
    COMBOBOXINFO info{sizeof info};
    GetComboBoxInfo(combo, &info);
    CRect client;
    GetClientRect(combo, &client);
    const bool enabled = IsWindowEnabled(combo);
    const COLORREF color = enabled ? look.staticTextColor : look.disabledTextColor;

    PAINTSTRUCT paint;
    const CDC screen(BeginPaint(combo, &paint));
    // Everything is drawn in memory and copied at the end, so that no half-painted state flickers.
    const CMemoryDC dc(screen, client.Size());
    dc.FillSolidRect(client, enabled ? look.fieldColor : look.dialogColor);
    dc.FrameRect(client, BorderColor(combo));
    const CRect button = info.rcButton;
    // A fifth is left free on each side: a button 20 wide leaves 12 for the mark.
    FramePainter(color).DrawDropMark(dc, button.Shrunk(button.Width() / 5, 0));
    // A drop-down list has no edit box that would show the chosen text, so it is drawn here.
    if (info.hwndItem == combo || !info.hwndItem) {
        const SelectGuard font(dc, HFONT(SendMessageW(combo, WM_GETFONT, 0, 0)));
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, color);
        dc.DrawText(ChosenText(combo), CRect(info.rcItem).Shrunk(3, 0),
                    DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    }
    BitBlt(screen, 0, 0, client.Width(), client.Height(), dc, 0, 0, SRCCOPY);
    EndPaint(combo, &paint);
}

LRESULT CALLBACK ComboProcedure(HWND combo, UINT message, WPARAM wParam, LPARAM lParam, UINT_PTR, DWORD_PTR)
{
    if (message == WM_PAINT) return PaintCombo(combo), 0;
    // PaintCombo fills the whole client area, so erasing it before would just flicker.
    if (message == WM_ERASEBKGND) return TRUE;
    const LRESULT result = DefSubclassProc(combo, message, wParam, lParam);
    switch (message) {
    // After these Windows may have drawn on its own.
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
    case WM_ENABLE:
    // The edit box and the list inside report their changes to the combo box with this message.
    case WM_COMMAND:
    case WM_KEYDOWN:
    case WM_CHAR:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_MOUSEWHEEL:
    case CB_SETCURSEL:
    case CB_SELECTSTRING:
    case CB_RESETCONTENT:
    case CB_SHOWDROPDOWN:
        InvalidateRect(combo, nullptr, FALSE);
    }
    return result;
}

} // namespace

void SkinField(HWND control)
{
    const DWORD style = DWORD(GetWindowLongPtrW(control, GWL_STYLE));
    // The window that gets the dark scroll bars. For a combo box this becomes its list, which is a
    // separate window.
    HWND scrolled = control;
    if (IsClass(control, L"Edit") || IsClass(control, L"ListBox")) {
        SetWindowSubclass(control, BoxProcedure, 0, 0);
    } else if (IsClass(control, L"ComboBox") && (style & 3) != CBS_SIMPLE &&
               !(style & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE))) {
        // The lowest two style bits hold the type. Combo boxes with a permanently open list and
        // owner-drawn ones keep their own painting, as PaintCombo handles neither. Subclassing
        // again with the same procedure and number doesn't add a second layer.
        SetWindowSubclass(control, ComboProcedure, 0, 0);
        COMBOBOXINFO info{sizeof info};
        GetComboBoxInfo(control, &info);
        scrolled = info.hwndList;
    } else {
        return;
    }
    SetWindowTheme(scrolled, L"DarkMode_Explorer", nullptr); // Windows' dark scroll bars, where it has them
}
