// The webcam's share of the settings.
#pragma once

#include "audio/captureparams.h"
#include "recorder/settings/recordersettings.h"

// For a webcam recording beside `recordingPath`.
CaptureParams WebcamParamsOf(const RecorderSettings& settings);
// Lets the user choose the camera. False after Cancel; the caller saves the settings.
bool ChooseWebcam(RecorderSettings& settings, HWND parent);
