// The timeline: the tool bar, the ruler and a row for each track. It is a view of the project and follows it
// by itself, through New, Open, Undo and Redo too.
#pragma once

#include "editor/project/timelineproject.h"
#include "framework/dialog.h"

class TimelineWindow : public CDialog
{
public:
    // Create(parent) makes the window.
    explicit TimelineWindow(TimelineProject& project);

    // The height that shows this many tracks, in pixels of the screen.
    int HeightFor(int tracks) const;

    // What the main menu offers too. Each is one step of the history.
    void RemoveFromTimeline();
    void SplitAtPlayHead();

private:
    TimelineProject& project;
};
