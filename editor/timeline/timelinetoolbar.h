// The tool bar of the timeline with the "Tracks" button, the other buttons and the zoom slider. They are
// children of the timeline window, which gets their commands.
#pragma once

#include <functional>
#include <map>

#include "editor/timeline/timelinelayout.h"
#include "skin/controls/skinslider.h"
#include "skin/controls/toolbutton.h"

class TimelineToolbar
{
public:
    void Create(CWnd& parent);
    void Place(const TimelineLayout& layout);
    // Paints the background, and the lines between groups of buttons.
    void Paint(const CDC& dc, const TimelineLayout& layout) const;

    void EnableButtons(const std::function<bool(int command)>& isPossible);
    // Returns the point of the screen where the menu of the "Tracks" button opens.
    CPoint TrackMenuPoint() const { return corner.DropPoint(); }
    void ShowZoom(int level);

private:
    ToolButton corner;
    std::map<int, ToolButton> buttons; // by command
    SkinSlider zoomSlider;
};
