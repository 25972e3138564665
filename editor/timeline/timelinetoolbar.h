// The strip over the timeline: the "Tracks" corner, the buttons and the zoom slider. They are children of the
// timeline window, which gets their commands.
#pragma once

#include <array>

#include "editor/timeline/resource.h"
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

    ToolButton& Button(int command) { return buttons[command - IDC_TOOL_TRACKS]; }
    void ShowZoom(int level);

private:
    std::array<ToolButton, IDC_TOOL_ZOOM_IN - IDC_TOOL_TRACKS + 1> buttons;
    SkinSlider zoomSlider;
};
