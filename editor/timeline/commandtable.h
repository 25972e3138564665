// The commands of the timeline, each one line of a table: what it does, when it can run, and its button or
// key.
#pragma once

#include <span>

class TimelineWindow;

struct TimelineCommand
{
    int id;
    void (*run)(TimelineWindow& timeline);
    // Whether the command's button and menu item are enabled; null if they always are.
    bool (*isPossible)(const TimelineWindow& timeline) = nullptr;
    int key = 0;              // Delete, or a letter that is pressed with Ctrl; 0 for none
    int picture = 0;          // of the button in the tool bar; 0 for a command without one
    bool startsGroup = false; // A line separates the button from the one before it.
};

// The tool bar shows the buttons in the order of the table.
std::span<const TimelineCommand> TimelineCommandTable();
// Returns null for an id that is not in the table.
const TimelineCommand* FindTimelineCommand(int id);
// Returns the command of a key that is being pressed, or null if there is none.
const TimelineCommand* FindTimelineCommandOfKey(int key);
