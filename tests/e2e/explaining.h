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

// Decodes a frame with FFmpeg's tool. Returns the plain colour that is nearest to the one at this place,
// which is in percent.
uint32_t ColorIn(const CString& film, int64_t ms, int x, int y);
