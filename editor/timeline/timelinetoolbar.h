// The strip over the timeline: the "Tracks" corner, the buttons and the zoom slider. They are children of the
// timeline window, which gets their commands.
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
    // The lines between its groups.
    void Paint(const CDC& dc, const TimelineLayout& layout) const;

    void EnableButtons(const std::function<bool(int command)>& isPossible);
    // The point of the screen where the menu of the "Tracks" corner opens.
    CPoint TrackMenuPoint() const { return corner.DropPoint(); }
    void ShowZoom(int level);

private:
    ToolButton corner;
    std::map<int, ToolButton> buttons; // by their commands
    SkinSlider zoomSlider;
};
