// The webcam's part of the settings.
#pragma once

#include "audio/captureparams.h"
#include "recorder/settings/recordersettings.h"

// For a webcam recording that accompanies `recordingPath`.
CaptureParams WebcamParamsOf(const RecorderSettings& settings);
// Lets the user select the camera, and saves the choice. Returns false after Cancel. A recording of
// the webcam alone has the sound of all recordings, so the dialog doesn't ask about it then.
bool ChooseWebcam(RecorderSettings& settings, HWND parent, bool isAlone);
