// The source of a recording's pictures.
#pragma once

#include <optional>

#include "common/drawing/capture.h"
#include "recfile/overlays/dibcanvas.h"
#include "recorder/settings/screenarea.h"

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
    // Returns the size of the last picture in relation to what it shows of the screen.
    virtual double Scale() const { return 1; }
    // Returns false if the positions of the mouse and the keys don't belong to the pictures.
    virtual bool ShowsScreen() const { return true; }
};

// Captures a part of the screen, or a part of a window that it follows. If the window grows, it is reduced to
// the size of the first picture. The area outside the screen or the window is black.
class ScreenSource : public PictureSource
{
public:
    explicit ScreenSource(const CRect& area) : area(area) {}
    explicit ScreenSource(const WindowPart& window)
        : area(window.Area().Common(VirtualScreenRect())), window(window)
    {
    }

    Result Grab(const DibCanvas& picture) override;
    CRect Area() const override { return area; }
    double Scale() const override { return scale; }

private:
    CRect area;
    double scale = 1;
    const std::optional<WindowPart> window;
};
