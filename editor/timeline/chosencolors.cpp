/*
 * Starts from the default timeline colours and replaces some of them if a gradient was chosen.
 */
#include "editor/timeline/chosencolors.h"

std::optional<Gradient> chosenTimelineColors;

TimelineColors CurrentTimelineColors()
{
    TimelineColors colors;
    if (!chosenTimelineColors) return colors;
    colors.toolbar = colors.header = colors.ground = chosenTimelineColors->top;
    // Reads the header colour, so it must follow the line above.
    colors.currentHeader = Mix(colors.header, colors.look.list.selectionColor, 0.45);
    colors.row = chosenTimelineColors->bottom;
    colors.currentRow = Shade(colors.row, 10);
    colors.line = Shade(colors.row, -14);
    return colors;
}
