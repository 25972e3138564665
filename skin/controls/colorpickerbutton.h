// A button that shows a colour and opens a popup in which the user can choose another one.
#pragma once

#include <optional>

#include "skin/controls/colorpopup.h"
#include "skin/controls/skinbutton.h"

// Sent to the parent. wParam is a colour, and lParam is the control id of the button.
constexpr UINT UWM_COLOR_CHANGED = WM_USER + 1001; // The mouse or the arrow keys are on this colour.
constexpr UINT UWM_COLOR_OPENED = WM_USER + 1002;
constexpr UINT UWM_COLOR_CLOSED = WM_USER + 1003; // The popup was closed. One of the next messages follows:
constexpr UINT UWM_COLOR_ACCEPTED = WM_USER + 1004;
constexpr UINT UWM_COLOR_CANCELLED = WM_USER + 1005;

class ColorPickerButton : public SkinButton
{
public:
    ColorPickerButton();

    // The colour that the user chooses. The button's surface has this colour.
    COLORREF GetColor() const { return choosesTextColor ? GetTextColor() : backColor; }
    void SetColor(COLORREF color) { choosesTextColor ? SetTextColor(color) : SetBackColor(color); }

    // Set the texts of the entries above and below the colours. An empty text removes the entry.
    void SetDefaultText(std::string_view text) { defaultText = text; }
    void SetCustomText(std::string_view text) { customText = text; }
    bool trackSelection = false; // also sends UWM_COLOR_CHANGED for each colour that the user passes

    bool PreTranslateMessage(MSG& message) override;

    // Only tests and unused code call these.

    bool choosesTextColor = false; // The user chooses the colour of the button's text, not of its surface.
    COLORREF GetBackColor() const { return backColor; }
    void SetBackColor(COLORREF color);
    // Until it is set, the text has a colour that is readable on the surface.
    COLORREF GetTextColor() const;
    void SetTextColor(COLORREF color);

private:
    void ShowColors();
    LRESULT OnGetColor(WPARAM, LPARAM) { return GetColor(); }
    LRESULT OnSetColor(WPARAM color, LPARAM);
    LRESULT OnNotified(WPARAM wParam, LPARAM);
    LRESULT OnKillFocus(WPARAM, LPARAM);
    void OpenPopup();
    bool IsOpen() const { return popup && popup->Exists(); }
    void Tell(UINT message, COLORREF told) const;

    COLORREF backColor = 0;
    std::optional<COLORREF> textColor;
    CString defaultText = "Automatic", customText = "Customize...";
    std::unique_ptr<ColorPopup> popup;
};
