// A button that shows a colour and lets the user choose another one from a popup below it.
#pragma once

#include "skin/controls/colorpopup.h"
#include "skin/controls/skinbutton.h"

// To the parent: wParam a colour, lParam the button's control id.
constexpr UINT UWM_COLOR_CHANGED = WM_USER + 1001; // the mouse or the keys passed over it
constexpr UINT UWM_COLOR_OPENED = WM_USER + 1002;
constexpr UINT UWM_COLOR_CLOSED = WM_USER + 1003; // followed by one of these:
constexpr UINT UWM_COLOR_ACCEPTED = WM_USER + 1004;
constexpr UINT UWM_COLOR_CANCELLED = WM_USER + 1005;

class ColorPickerButton : public SkinButton
{
public:
    ColorPickerButton();

    COLORREF GetColor() const { return color; }
    void SetColor(COLORREF newColor);

    // The entries above and below the colours; an empty text takes one away.
    void SetDefaultText(std::string_view text) { defaultText = text; }
    void SetCustomText(std::string_view text) { customText = text; }
    bool trackSelection = false; // shows each colour that the user passes over

    bool PreTranslateMessage(MSG& message) override;

private:
    LRESULT OnNotified(WPARAM wParam, LPARAM);
    LRESULT OnKillFocus(WPARAM, LPARAM);
    void OpenPopup();
    bool IsOpen() const { return popup && popup->Exists(); }
    void Tell(UINT message, COLORREF told) const;

    COLORREF color = 0;
    CString defaultText = "Automatic", customText = "Custmize...";
    std::unique_ptr<ColorPopup> popup;
};
