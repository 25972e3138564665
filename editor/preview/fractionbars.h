// The two bars of the player. Each is filled up to a fraction, which the user sets by clicking or dragging.
#pragma once

#include <optional>

#include "skin/windows/tooltippopup.h"

class FractionBar : public CWnd
{
public:
    FractionBar();

    double Fraction() const { return fraction; }
    void SetFraction(double fraction); // from 0 to 1

    CString tip;
    std::function<void(double fraction)> onChoose; // The owner must call SetFraction with the result.

protected:
    // Returns the area that represents 0 to 1. The rest of the window is a margin.
    CRect TrackRect() const;
    int FilledTo() const;
    bool IsHot() const { return hovered || GetCapture() == *this; }
    COLORREF FillColor() const;
    static COLORREF EmptyColor();

private:
    virtual void Paint(const CDC& dc) const = 0;
    void OnPaint();
    void OnPress(UINT keys, CPoint point);
    void OnMove(UINT keys, CPoint point);
    void OnRelease();
    void OnLeave();

    double fraction = 0;
    bool hovered = false;
    std::optional<TooltipPopup> popup;
};

// A line with a thumb.
class PositionBar : public FractionBar
{
    void Paint(const CDC& dc) const override;
};

// A row of bars with increasing height.
class VolumeBar : public FractionBar
{
    void Paint(const CDC& dc) const override;
};
