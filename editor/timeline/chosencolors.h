// Applies the colours that the user has chosen in the settings to the timeline.
#pragma once

#include <optional>

#include "editor/timeline/timelinecolors.h"

// The first colour is for the areas around the tracks, and the second one for the tracks. The application
// object sets them at the start.
extern std::optional<Gradient> chosenTimelineColors;

TimelineColors CurrentTimelineColors();
