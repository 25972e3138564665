/*
 * Translates between the settings and the capture parameters that the camera dialog works on. The
 * parameters are filled from the settings, and copied back only after OK, so Cancel leaves the
 * settings as they were.
 */
#include "recorder/settings/webcamchoice.h"

#include "audio/camera/cameraselectdialog.h"
#include "framework/resources.h"
#include "recorder/resource.h"

CaptureParams WebcamParamsOf(const RecorderSettings& settings)
{
    return {.outputPath = WithoutExtension(settings.recordingPath),
            .sampleRate = settings.sampleRate,
            .channels = settings.Channels(),
            .webcamDevice = settings.webcamNumber,
            .webcamName = settings.webcamName,
            .webcamWidth = settings.webcamWidth,
            .webcamHeight = settings.webcamHeight,
            .webcamQuality = settings.webcamQuality,
            .webcamRotation = settings.rotation,
            .webcamAudio = settings.webcamSound,
            .audioDevice = settings.soundDevice,
            .volume = settings.volume};
}

bool ChooseWebcam(RecorderSettings& settings, HWND parent, bool isAlone)
{
    CaptureParams params = WebcamParamsOf(settings);
    CameraSelectDialog dialog(params, LoadText(IDS_TITLE_WEBCAM), parent);
    dialog.offersSound = !isAlone;
    if (dialog.DoModal() != IDOK) return false;
    // Only what belongs to the choice of the camera is copied back. The rotation, sample rate,
    // channels, sound device and volume in the settings stay as they are.
    settings.webcamNumber = params.webcamDevice;
    settings.webcamName = params.webcamName;
    settings.webcamWidth = params.webcamWidth;
    settings.webcamHeight = params.webcamHeight;
    settings.webcamQuality = params.webcamQuality;
    settings.webcamSound = params.webcamAudio;
    // If the file can't be written, the choice still holds in memory, so the result is true all
    // the same.
    std::ignore = settings.SaveRecordDest();
    return true;
}
