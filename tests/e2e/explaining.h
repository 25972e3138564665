// Steps of a test that make a tutorial of a film, each at the play head.
#pragma once

#include "tests/e2e/editing.h"

void Type(HWND edit, const CString& text);

// From red to green, at 10 to 20 percent of the frame.
void AddCallout(const RunningEditor& editor, const CString& text);
void AddCaption(const RunningEditor& editor, const CString& text);
// With an opaque yellow square.
void HighlightCursor(const RunningEditor& editor);
// To the right, in the last four seconds of the first clip.
void AddWipe(const RunningEditor& editor);

// The nearest plain colour at a place in percent, as the FFmpeg tool reads it.
uint32_t ColorIn(const CString& film, int64_t ms, int x, int y);
