// Asks, before a recording, what the user would otherwise only learn at its end.
#pragma once

#include <functional>

#include "recorder/app/recorderpanel.h"
#include "recorder/settings/settingssheet.h"

using OpenSettings = std::function<void(SettingsSheet::Tab tab)>;

// Tells the user what will be missing in the recording. `windowInFront` belongs to the program that is to be
// recorded. Returns false if the user wants to change something first. If there is no microphone, sets
// withSound to false.
bool PrepareRecording(RecorderSettings& settings, RecorderPanel& panel, HWND windowInFront,
                      const OpenSettings& openSettings, bool& withSound);
