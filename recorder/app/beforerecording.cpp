#include "recorder/app/beforerecording.h"

#include "audio/camera/webcamcapture.h"
#include "audio/waveinput.h"
#include "common/drawing/images.h"
#include "common/system/privacy.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "recorder/app/afterrecording.h"
#include "recorder/resource.h"
#include "recorder/settings/screenarea.h"
#include "recorder/settings/webcamchoice.h"
#include "skin/windows/askwithcancel.h"

namespace {

// "Full screen" is the main display. Whoever works on another one would record an empty desktop. Those who
// know it aren't asked again.
bool PrepareScreen(RecorderSettings& settings, HWND windowInFront)
{
    if (settings.captureMode != CaptureFullScreen || settings.knowsMainDisplay ||
        !IsOnOtherDisplay(windowInFront))
        return true;
    settings.knowsMainDisplay = true;
    std::ignore = settings.SaveRecordDest();
    return AfxMessageBox(LoadTextWith(IDS_WINDOW_ON_OTHER_DISPLAY, TitleOf(windowInFront)),
                         MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

// The question isn't repeated until a microphone was connected.
void AcceptNoMicrophone(RecorderSettings& settings, bool accepts)
{
    if (std::exchange(settings.acceptsNoMicrophone, accepts) != accepts)
        std::ignore = settings.SaveSoundSettings();
}

bool PrepareSound(RecorderSettings& settings, const OpenSettings& openSettings, bool& withSound)
{
    if (!withSound) return true;
    if (const CString obstacle = PrivacyObstacle(PrivateDevice::Microphone); !obstacle.empty()) {
        withSound = false;
        return AfxMessageBox(obstacle + "\n" + LoadText(IDS_RECORD_WITHOUT_SOUND),
                             MB_YESNO | MB_DEFBUTTON2) == IDYES;
    }
    // A driver may not respond. Meanwhile, the panel can't be changed.
    const auto found = AskWithCancel(LoadText(IDS_PREPARING), [device = settings.soundDevice] {
        const bool hasDevice = WaveInput::HasInputDevice(device);
        return std::pair(hasDevice, !hasDevice && WaveInput::ListInputDevices().empty());
    });
    if (!found) return false;
    const bool hasNone = found->second;
    withSound = found->first;
    const CString question =
        hasNone ? LoadText(IDS_SET_UP_SOUND) : LoadTextWith(IDS_MICROPHONE_MISSING, settings.soundDevice);
    if (withSound || (hasNone && settings.acceptsNoMicrophone) ||
        AfxMessageBox(question, MB_YESNO) != IDYES) {
        AcceptNoMicrophone(settings, hasNone);
        return true;
    }
    openSettings(SettingsSheet::AudioTab);
    return false;
}

// Lets the user choose one of several webcams before the first recording with one. Which of them Windows
// lists first isn't known: it may be behind a closed lid, or an infrared one.
bool PrepareWebcam(RecorderSettings& settings, RecorderPanel& panel)
{
    const bool isAlone = settings.captureMode == CaptureWebcam;
    if ((!isAlone && !settings.recordWebcam) || settings.webcamWidth > 0) return true;
    const auto webcams = AskWithCancel(LoadText(IDS_PREPARING), WebcamCapture::ListVideoDevices);
    if (!webcams || webcams->size() < 2) return webcams.has_value();
    panel.Open();
    if (!ChooseWebcam(settings, panel, isAlone)) return false;
    panel.ShowSettings();
    return true;
}

bool PrepareCaption(const RecorderSettings& settings, const OpenSettings& openSettings)
{
    const CString& file = settings.caption.imageFile;
    if (!settings.caption.showImage || settings.captureMode == CaptureWebcam) return true;
    const std::optional<bool> isReadable = AskWithCancel(
        LoadText(IDS_PREPARING), [=] { return !file.empty() && LoadImageFromFile(file) != nullptr; });
    if (!isReadable) return false;
    if (*isReadable) return true;
    const CString question =
        file.empty() ? LoadText(IDS_CAPTION_IMAGE_NEEDED) : LoadTextWith(IDS_CAPTION_IMAGE_UNREADABLE, file);
    if (AfxMessageBox(question, MB_YESNO) != IDYES) return true;
    openSettings(SettingsSheet::TextImageTab);
    return false;
}

} // namespace

bool PrepareRecording(RecorderSettings& settings, RecorderPanel& panel, HWND windowInFront,
                      const OpenSettings& openSettings, bool& withSound)
{
    return PrepareScreen(settings, windowInFront) && PrepareSound(settings, openSettings, withSound) &&
           PrepareWebcam(settings, panel) && PrepareCaption(settings, openSettings);
}
