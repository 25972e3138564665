// Steps of a journey through the real editor: on its timeline, and from there to a film.
#pragma once

#include "tests/road/runningeditor.h"

// Clicks on a timeline that has its first zoom and is shorter than two minutes. A pixel is some 100 ms there.
void MovePlayHead(const RunningEditor& editor, int64_t ms);
void SelectClip(const RunningEditor& editor, int track, int64_t ms);

// "Produce and share..." with the defaults of "MP4", up to the editor's return. The path of the film.
CString ProduceMp4(const RunningEditor& editor, const CString& name);
