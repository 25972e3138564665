// A small button that is a picture with a frame for each state: at rest, under the mouse, and pressed or
// checked. It is also the thumb of a slider, which then gets its mouse messages.
#pragma once

#include "framework/controls.h"
#include "skin/painting/skinframestrip.h"

class HoverImageButton : public CWnd
{
public:
    HoverImageButton();
    bool Create(HWND parent, int id);

    // Both give the button the size of a frame. The first strip stays its owner's, the second becomes the
    // button's.
    void SetStrip(const SkinFrameStrip& strip);
    void LoadStrip(int pictureId, int frameWidth, int frameHeight);

    bool toggles = false;        // each press checks it or takes that back
    bool commandOnPress = false; // its command comes with the press, not with the release
    // The parent gets moves, presses and releases too, and says when it lets go.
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
