// A small button that consists of a picture with a frame for each state: normal, hovered, and pressed or
// checked. It is also used as the thumb of a slider, which then gets its mouse messages.
#pragma once

#include "framework/controls.h"
#include "skin/painting/skinframestrip.h"

class HoverImageButton : public CWnd
{
public:
    HoverImageButton();
    bool Create(HWND parent, int id);

    // Both give the button the size of a frame. The first strip still belongs to the caller, and the second
    // one belongs to the button.
    void SetStrip(const SkinFrameStrip& strip);
    void LoadStrip(int pictureId, int frameWidth, int frameHeight);
    // Call it after the scale of the screen has changed if the parent needs the new size at once.
    void FitToFrame();

    bool toggles = false;        // Each press checks or unchecks it.
    bool commandOnPress = false; // sends its command when it is pressed, not when it is released
    // Also sends mouse messages to the parent, which must release the mouse capture itself.
    bool forwardsMouse = false;
    void Release();
    bool IsChecked() const { return checked; }

    HCURSOR cursor = LoadCursorW(nullptr, IDC_HAND);

private:
    int Frame() const;
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnSetCursor(WPARAM, LPARAM);
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void SendCommand() const;
    void Forward(UINT message, UINT keys, CPoint point) const;

    const SkinFrameStrip* strip = nullptr;
    std::unique_ptr<SkinFrameStrip> ownStrip;
    bool hovered = false, pressed = false, checked = false;
};
