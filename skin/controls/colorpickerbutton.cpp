/*
 * Connects a coloured button to its popup and reports to the parent. A click opens the popup;
 * while it exists, the button keeps the focus and hands it the keys. The popup answers through two
 * callbacks, which set the colour and send the messages.
 */
#include "skin/controls/colorpickerbutton.h"

#include "framework/dialog.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

ColorPickerButton::ColorPickerButton()
{
    dropArrow = true;
    ShowColors();
    OnReflected(WM_COMMAND, &ColorPickerButton::OnNotified);
    OnMessage(WM_KILLFOCUS, &ColorPickerButton::OnKillFocus);
    OnMessage(UWM_GET_COLOR, &ColorPickerButton::OnGetColor);
    OnMessage(UWM_SET_COLOR, &ColorPickerButton::OnSetColor);
}

LRESULT ColorPickerButton::OnSetColor(WPARAM color, LPARAM)
{
    SetColor(COLORREF(color));
    return 0;
}

void ColorPickerButton::SetBackColor(COLORREF color)
{
    backColor = color;
    ShowColors();
}

void ColorPickerButton::SetTextColor(COLORREF color)
{
    textColor = color;
    ShowColors();
}

COLORREF ColorPickerButton::GetTextColor() const
{
    return textColor.value_or(Readable(SkinHost::Get().Look().buttonTextColor, backColor & 0xFFFFFF));
}

void ColorPickerButton::ShowColors()
{
    const COLORREF shown = backColor & 0xFFFFFF; // the automatic colour is shown as black
    SetColors(shown, shown, shown, SkinHost::Get().Look().dialogColor);
    // The base class's method only changes what is drawn. This class's own one would call
    // ShowColors again without end.
    SkinButton::SetTextColor(GetTextColor() & 0xFFFFFF);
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
    // The popup isn't activated, so the button must have the focus to receive keys and to notice
    // when the user goes elsewhere.
    SetFocus(*this);
    popup = std::make_unique<ColorPopup>(GetColor(), defaultText, customText);
    popup->onPassed = [this](COLORREF passed) {
        if (trackSelection) SetColor(passed);
        Tell(UWM_COLOR_CHANGED, passed);
    };
    popup->onEnd = [this](bool accepted, COLORREF chosen) {
        // Set first, so that the parent can already read it when the messages arrive. After
        // cancelling, this is the initial colour, which undoes any tracking.
        SetColor(chosen);
        Tell(UWM_COLOR_CLOSED, chosen);
        Tell(accepted ? UWM_COLOR_ACCEPTED : UWM_COLOR_CANCELLED, chosen);
    };
    if (popup->Create(*this)) Tell(UWM_COLOR_OPENED, GetColor());
}

void ColorPickerButton::Tell(UINT message, COLORREF told) const
{
    SendMessageW(GetParent(*this), message, told, GetDlgCtrlID(*this));
}

bool ColorPickerButton::PreTranslateMessage(MSG& message)
{
    if (message.message != WM_KEYDOWN || !IsOpen()) return false;
    popup->PressKey(WORD(message.wParam));
    // Even keys that the popup ignores stop here, so Enter, Escape and Tab don't reach the dialog.
    return true;
}

LRESULT ColorPickerButton::OnKillFocus(WPARAM, LPARAM)
{
    if (IsOpen()) popup->EndSelection(false);
    return Default();
}
