// Sets the format, device and volume of the sound. The user can test them before they are saved.
#pragma once

#include "audio/mp3/mp3player.h"
#include "audio/voice/voicerecorder.h"
#include "recorder/settings/settingspagebase.h"

class AudioSettingsPage : public SettingsPageBase
{
public:
    explicit AudioSettingsPage(RecorderSettings& settings);

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    void EnableControls() override;
    void ChooseSource();
    void ShowSource();
    void TryRecording();
    void StopTest();
    void PlayTest();
    void FollowTest();
    CString TestPath() const { return settings.TempFolder() + "\\tryrec.mp3"; }

    int bitsIndex = 0, rateIndex = 0;
    bool clickSound = false, playMicrophone = false;
    CString device, source;
    SkinSlider volume;
    BackgroundPtr<VoiceRecorder> recorder = MakeBackground<VoiceRecorder>();
    Mp3Player player;
    bool isTrying = false;
};
