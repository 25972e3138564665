// The base of dialogs that record speech. It has the buttons Record, Pause, Stop and Play, the sound format,
// and a status line. The template must contain the VOICE_CONTROLS.
#pragma once

#include "audio/mediafilegraph.h"
#include "audio/voice/soundinputdialog.h"
#include "audio/voice/voicerecorder.h"

class VoiceDialog : public SoundInputDialog
{
public:
    // Stops recording or playing.
    void Stop();

    CString workingPath;            // WAV or MP3; each recording replaces the previous one
    int64_t lengthMs = -1;          // above 0: the recording ends after that time
    std::function<void()> onRecord; // called at the start of a recording, but not after a pause
    // Called when a recording starts, pauses, continues or ends.
    std::function<void(bool runs)> onRecordingState = [](bool) {};

protected:
    VoiceDialog(int templateId, HWND parent);

    bool OnInitDialog() override;
    void OnCancel() override;
    void OnCloseButton() override { OnCancel(); }
    // Called whenever a recording has ended. The working file contains it.
    virtual void OnRecorded() {}
    // Returns whether there is a recording.
    bool HasRecording() const { return !recordedPath.empty(); }

private:
    enum Activity
    {
        Idle,
        Recording,
        Playing
    };

    void Record();
    void Pause();
    void Play();
    void Follow();
    void FollowDevices();
    void Enter(Activity newActivity, bool paused = false);
    void ShowTime();
    PcmFormat ChosenFormat() const;

    Activity activity = Idle;
    CString recordedPath;
    size_t deviceCount = 0;
    VoiceRecorder recorder;
    MediaFileGraph player;
};
