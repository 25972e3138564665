// The base of the dialogs that record speech: Record, Pause, Stop and Play, the sound's format, and a line
// that says what goes on. Its template has the VOICE_CONTROLS.
#pragma once

#include "audio/mediafilegraph.h"
#include "audio/voice/soundinputdialog.h"
#include "audio/voice/voicerecorder.h"

class VoiceDialog : public SoundInputDialog
{
public:
    // Ends what is recorded or played.
    void Stop();

    CString workingPath;            // WAV or MP3; each recording takes the place of the one before
    int64_t lengthMs = -1;          // above 0: a recording ends by itself
    std::function<void()> onRecord; // before a recording begins, not when it goes on after a pause
    // Whenever one begins or goes on, pauses or ends.
    std::function<void(bool runs)> onRecordingState = [](bool) {};

protected:
    VoiceDialog(int templateId, HWND parent);

    bool OnInitDialog() override;
    void OnCancel() override;
    void OnCloseButton() override { OnCancel(); }
    // A recording has ended, whatever ended it, and the working file holds it.
    virtual void OnRecorded() {}
    // Whether there was one.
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
