// A slider in the program's look: a bar that is filled up to the thumb, which is a strip of pictures.
#pragma once

#include "skin/controls/hoverimagebutton.h"

// To the parent at each change by the user: wParam the notify id, lParam the position.
constexpr UINT UWM_SLIDER_POSITION = WM_USER + 6296;

class SkinSlider : public CSliderCtrl
{
public:
    SkinSlider();

    // The thumb's frames: at rest, under the mouse, pressed. A strip that is given stays its owner's.
    void CreateThumb(int pictureId, int frameWidth, int frameHeight);
    void CreateThumbFromStrip(const SkinFrameStrip& strip);

    void SetNotifyId(int id) { notifyId = id; }
    void SetControlCursor(HCURSOR newCursor) { cursor = thumb.cursor = newCursor; }
    // A control that shows the position as a number.
    void SetValueLabel(HWND label);

    // Moves the thumb and tells the parent.
    void SetPosNotify(int position);

    // In place of the colours. They belong to the owner.
    Gdiplus::Image *trackImage = nullptr, *fillImage = nullptr;

private:
    bool CreateThumbWindow();
    void FitThumb();
    CRect GetThumbRect() const;
    void Notify();
    void UpdateValueText() const;

    void OnPaint();
    LRESULT OnPrintClient(WPARAM wParam, LPARAM);
    void Paint(const CDC& dc) const;
    void PaintBar(const CDC& dc, const CRect& rect, Gdiplus::Image* image, COLORREF color) const;
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnEnable(WPARAM, LPARAM);
    LRESULT OnScrolled(WPARAM wParam, LPARAM);
    LRESULT OnMouseWheel(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnSetCursor(WPARAM, LPARAM);

    HoverImageButton thumb;
    HWND valueLabel = nullptr;
    int notifyId = 0;
    HCURSOR cursor = thumb.cursor;
};
