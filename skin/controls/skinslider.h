// A slider in the look of the program. The bar is filled up to the thumb, which consists of pictures.
#pragma once

#include <optional>

#include "skin/controls/hoverimagebutton.h"

// Sent to the parent when the user moves the thumb. wParam is the notify id and lParam the position.
constexpr UINT UWM_SLIDER_POSITION = WM_USER + 6296;

class SkinSlider : public CSliderCtrl
{
public:
    SkinSlider();

    // The frames of the thumb are: normal, hovered and pressed. A strip that is passed still belongs to the
    // caller.
    void CreateThumb(int pictureId, int frameWidth, int frameHeight);

    void SetNotifyId(int id) { notifyId = id; }
    // Sets a control that shows the position as a number.
    void SetValueLabel(HWND label);

    // Moves the thumb and notifies the parent.
    void SetPosNotify(int position);

    // Moves the thumb to the place that is clicked, and not only a page towards it.
    bool jumpsToClick = false;

    // These pictures replace the colours. They belong to the owner.
    Gdiplus::Image *trackImage = nullptr, *fillImage = nullptr;

    // Only tests and unused code call these.

    void CreateThumbFromStrip(const SkinFrameStrip& strip);
    void SetControlCursor(HCURSOR newCursor) { cursor = thumb.cursor = newCursor; }
    // Sets the distance of the thumb from the upper edge, or from the left edge of a vertical slider. Without
    // it, the thumb is centred on the bar.
    void SetThumbOffset(int offset);

private:
    bool CreateThumbWindow();
    void FitThumb();
    void OnScaleChanged();
    CPoint NativeThumbCenter() const;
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
    void OnPress(UINT keys, CPoint point);
    LRESULT OnMouseWheel(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnSetCursor(WPARAM, LPARAM);

    HoverImageButton thumb;
    HWND valueLabel = nullptr;
    int notifyId = 0;
    std::optional<int> thumbOffset;
    HCURSOR cursor = thumb.cursor;
};
