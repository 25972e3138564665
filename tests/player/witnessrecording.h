// The witness film as a recording.
#pragma once

#include "common/files/settings.h"

// 320 x 240 at 10 frames a second with MP3 sound. The values are the recorder's settings for the player.
bool WriteWitnessRecording(const CString& path, int seconds, const std::vector<ProfileValue>& player = {});

// The number that the screen shows in this part of a window.
int NumberOnScreen(HWND window, const RECT& place);
