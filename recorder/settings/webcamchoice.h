// The webcam's part of the settings.
#pragma once

#include "audio/captureparams.h"
#include "recorder/settings/recordersettings.h"

// For a webcam recording that accompanies `recordingPath`.
CaptureParams WebcamParamsOf(const RecorderSettings& settings);
// Lets the user select the camera. Returns false after Cancel. The caller saves the settings.
bool ChooseWebcam(RecorderSettings& settings, HWND parent);
