// Functions for dialogs whose template contains the VOICE_CONTROLS.
#pragma once

#include "audio/audioblock.h"
#include "framework/wnd.h"

// Returns the selected channels, sample size and sample rate.
PcmFormat SelectedVoiceFormat(const CWnd& dialog);
// Shows how many milliseconds were recorded. With a length above 0, also shows it and the progress.
void ShowVoiceTime(CWnd& dialog, int64_t recorded, int64_t length);
