// Where the pictures of a recording come from.
#pragma once

#include "recfile/overlays/dibcanvas.h"

class PictureSource
{
public:
    virtual ~PictureSource() = default;

    enum Result
    {
        Grabbed,
        Unavailable, // for now
        Gone
    };
    virtual Result Grab(const DibCanvas& picture) = 0;
    // The size of all pictures, and where the corner of the last one lay on the screen.
    virtual CRect Area() const = 0;
    // Else mouse and keys have nothing to do with its pictures.
    virtual bool ShowsScreen() const { return true; }
};

// A place of the screen, which follows the window when there is one. What lies off the screen or beside the
// window is black.
class ScreenSource : public PictureSource
{
public:
    ScreenSource(const CRect& area, HWND window, bool layeredWindows)
        : area(area), window(window), layeredWindows(layeredWindows)
    {
    }

    Result Grab(const DibCanvas& picture) override;
    CRect Area() const override { return area; }

private:
    CRect area;
    const HWND window;
    const bool layeredWindows;
};
