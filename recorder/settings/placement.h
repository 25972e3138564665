// The place of an item in the recorded picture, in percent, and helpers for the dialogs that set it.
#pragma once

#include "framework/dc.h"
#include "framework/wnd.h"

struct Placement
{
    double x = 0, y = 0, width = 10, height = 10;

    CRect On(const CRect& picture) const;
};

// Converts tenths of a percent, which the settings use.
Placement PlacementOfTenths(int x, int y, int width, int height);
int Tenths(double percent);

// The controls of a dialog that edit a placement.
struct PlacementControls
{
    int x, y, width, height, presets, preview;

    void FillPresets(const CWnd& dialog) const;
    void TakePreset(CWnd& dialog) const;
    // Returns the current text of the controls, limited to 0 to 100.
    Placement Typed(const CWnd& dialog) const;
    // Paints a small screen, and returns the rectangle of the typed values on it.
    CRect PaintPreview(const CWnd& dialog, const CDC& dc) const;
};
