// The commands of the timeline. Each has one line in a table: what it does, when it is enabled, and its
// button or key.
#pragma once

#include <span>

class TimelineWindow;

struct TimelineCommand
{
    int id;
    void (*run)(TimelineWindow& timeline);
    // Returns whether the command's button and menu item are enabled. Null means always.
    bool (*isPossible)(const TimelineWindow& timeline) = nullptr;
    int key = 0;              // Delete, or a letter that is pressed with Ctrl; 0: none
    int picture = 0;          // of the button in the tool bar; 0: no button
    bool startsGroup = false; // a line separates the button from the previous one
    bool steps = false;       // a double click on the button runs it twice
};

// The order of the table is that of the buttons in the tool bar.
std::span<const TimelineCommand> TimelineCommandTable();
// Returns null for an id that is not in the table.
const TimelineCommand* FindTimelineCommand(int id);
// Returns the command of the key that is being pressed, or null if there is none.
const TimelineCommand* FindTimelineCommandOfKey(int key);
