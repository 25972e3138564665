// Formats and reads times. Nothing here needs Windows.
#pragma once

#include "framework/text.h"

// Returns hours, minutes and seconds: "1:2:5.50" for 3725.5.
CString FormatDuration(double seconds);
// Returns whole seconds like a clock: "1:02:05" for 3725500.
CString FormatClock(int64_t milliseconds);
// Also reads minutes and seconds, or seconds alone. An empty part counts as 0.
double ParseDuration(std::string_view text);
