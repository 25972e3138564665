// The source of a recording's pictures.
#pragma once

#include "recfile/overlays/dibcanvas.h"

class PictureSource
{
public:
    virtual ~PictureSource() = default;

    enum Result
    {
        Grabbed,
        Unavailable, // may be available again later
        Gone
    };
    virtual Result Grab(const DibCanvas& picture) = 0;
    // Returns the size of all pictures, and the screen position of the last one.
    virtual CRect Area() const = 0;
    // Returns false if the positions of the mouse and the keys don't belong to the pictures.
    virtual bool ShowsScreen() const { return true; }
};

// Captures a part of the screen, or a part of a window that it follows. The area outside the screen or the
// window is black.
class ScreenSource : public PictureSource
{
public:
    ScreenSource(const CRect& area, HWND window) : area(area), window(window) {}

    Result Grab(const DibCanvas& picture) override;
    CRect Area() const override { return area; }

private:
    CRect area;
    const HWND window;
};
