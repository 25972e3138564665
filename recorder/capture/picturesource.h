// The source of a recording's pictures.
#pragma once

#include <optional>

#include "common/drawing/capture.h"
#include "recfile/overlays/dibcanvas.h"
#include "recorder/capture/picturescaler.h"
#include "recorder/settings/screenarea.h"

// What a picture shows of the screen.
struct ShownPart
{
    CRect place;
    double scale = 1;      // the size of the picture in relation to the place
    HWND window = nullptr; // the main window, if only a window is recorded
};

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
    // Tells without a picture whether Grab would return Gone.
    virtual bool IsGone() const { return false; }
    // Notices whether the source can be seen. Call it often between the pictures and during a pause.
    virtual void Watch() {}
    // Returns the size of all pictures, and the screen position of the last one.
    virtual CRect Area() const = 0;
    virtual ShownPart Shown() const { return {Area()}; } // in the last picture
    // Returns false if the positions of the mouse and the keys don't belong to the pictures.
    virtual bool ShowsScreen() const { return true; }
};

// Captures a part of the screen, or a part of a window or the primary screen, which it follows. If that
// grows, it is reduced to the size of the first picture. The area outside is black.
class ScreenSource : public PictureSource
{
public:
    ScreenSource() : area(PrimaryScreenRect()), followsScreen(true) {}
    explicit ScreenSource(const CRect& area) : area(area) {}
    explicit ScreenSource(const WindowPart& window)
        : area(window.Area().Common(VirtualScreenRect())), window(window)
    {
    }

    Result Grab(const DibCanvas& picture) override;
    bool IsGone() const override { return window && !window->Exists(); }
    void Watch() override;
    CRect Area() const override { return area; }
    ShownPart Shown() const override { return {shown, scale, window ? window->MainWindow() : nullptr}; }

private:
    void Follow(const CRect& whole, const CRect& seen);

    CRect area;
    CRect shown = area;
    double scale = 1;
    const std::optional<WindowPart> window;
    const bool followsScreen = false;
    ULONGLONG shownFrom = 0; // when the window has been on the screen for long enough
    CSize followedSize{}, largestSeen{};
    CPoint corner; // of the part of the window that the picture shows
    PictureScaler scaler;
};
