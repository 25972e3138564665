// Steps of end-to-end tests that add overlays at the play position.
#pragma once

#include "tests/e2e/editing.h"

void Type(HWND edit, const CString& text);

// Adds a callout from 10 to 20 percent of the frame, and changes its colour from red to green.
void AddCallout(const RunningEditor& editor, const CString& text);
void AddCaption(const RunningEditor& editor, const CString& text);
// Adds a cursor effect with an opaque yellow square.
void HighlightCursor(const RunningEditor& editor);
// Adds a wipe to the right to the last four seconds of the first clip.
void AddWipe(const RunningEditor& editor);

struct ExpectedColor
{
    const char* what;
    int ms, x, y; // the place is in percent
    uint32_t color;
};
// Decodes the frames with FFmpeg's tool, and compares the nearest plain colours.
void ExpectColors(const CString& film, const std::vector<ExpectedColor>& places);
