#include "skin/controls/colorpickerbutton.h"

#include "skin/painting/shades.h"
#include "skin/skinhost.h"

ColorPickerButton::ColorPickerButton()
{
    dropArrow = true;
    SetColor(color);
    OnReflected(WM_COMMAND, &ColorPickerButton::OnNotified);
    OnMessage(WM_KILLFOCUS, &ColorPickerButton::OnKillFocus);
}

void ColorPickerButton::SetColor(COLORREF newColor)
{
    color = newColor;
    const COLORREF shown = color & 0xFFFFFF; // the automatic colour is shown as black
    SetColors(shown, shown, shown, SkinHost::Get().Look().dialogColor);
    SetTextColor(Readable(SkinHost::Get().Look().buttonTextColor, shown));
}

// The parent gets a notification when the colour changes, instead of the clicks.
LRESULT ColorPickerButton::OnNotified(WPARAM wParam, LPARAM)
{
    if (HIWORD(wParam) != BN_CLICKED) return FALSE;
    OpenPopup();
    return TRUE;
}

void ColorPickerButton::OpenPopup()
{
    if (IsOpen()) return;
    SetFocus(*this);
    popup = std::make_unique<ColorPopup>(color, defaultText, customText);
    popup->onPassed = [this](COLORREF passed) {
        if (trackSelection) SetColor(passed);
        Tell(UWM_COLOR_CHANGED, passed);
    };
    popup->onEnd = [this](bool accepted, COLORREF chosen) {
        SetColor(chosen);
        Tell(UWM_COLOR_CLOSED, chosen);
        Tell(accepted ? UWM_COLOR_ACCEPTED : UWM_COLOR_CANCELLED, chosen);
    };
    if (popup->Create(*this)) Tell(UWM_COLOR_OPENED, color);
}

void ColorPickerButton::Tell(UINT message, COLORREF told) const
{
    SendMessageW(GetParent(*this), message, told, GetDlgCtrlID(*this));
}

bool ColorPickerButton::PreTranslateMessage(MSG& message)
{
    if (message.message != WM_KEYDOWN || !IsOpen()) return false;
    popup->PressKey(WORD(message.wParam));
    return true;
}

LRESULT ColorPickerButton::OnKillFocus(WPARAM, LPARAM)
{
    if (IsOpen()) popup->EndSelection(false);
    return Default();
}
