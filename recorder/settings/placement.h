// Where something lies on the recorded picture, in percent of it, and what the dialogs that set this share.
#pragma once

#include "framework/dc.h"
#include "framework/wnd.h"

struct Placement
{
    double x = 0, y = 0, width = 10, height = 10;

    CRect On(const CRect& picture) const;
};

// The settings count tenths of a percent.
Placement PlacementOfTenths(int x, int y, int width, int height);
int Tenths(double percent);

// The controls of a dialog that edit a placement.
struct PlacementControls
{
    int x, y, width, height, presets, preview;

    void FillPresets(const CWnd& dialog) const;
    void TakePreset(CWnd& dialog) const;
    // What stands in the boxes while the user types, kept between 0 and 100.
    Placement Typed(const CWnd& dialog) const;
    // Paints a small screen, and returns the place of the typed values on it.
    CRect PaintPreview(const CWnd& dialog, const CDC& dc) const;
};

// The place, grown until the text fits and moved until it lies in the picture.
CRect BoxForText(const CRect& place, CSize text, const CRect& picture);
