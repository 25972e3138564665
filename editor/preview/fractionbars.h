// The player's two bars. Each is filled up to a fraction, which a click or a drag anywhere on it sets.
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
    std::function<void(double fraction)> onChoose; // the owner sets what it makes of it

protected:
    // From the fraction 0 to 1; the rest of the window is a margin.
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

// A track with a thumb.
class PositionBar : public FractionBar
{
    void Paint(const CDC& dc) const override;
};

// A staircase.
class VolumeBar : public FractionBar
{
    void Paint(const CDC& dc) const override;
};
