// The base of dialogs that record speech. It has the buttons Record, Pause, Stop and Play, the sound format,
// and a status line. The template must contain the VOICE_CONTROLS.
#pragma once

#include "audio/mediafilegraph.h"
#include "audio/voice/soundinputdialog.h"
#include "audio/voice/voicerecorder.h"

class VoiceDialog : public SoundInputDialog
{
public:
    // Stops recording or playing. Waits until the recording is saved, while the windows keep working, and
    // returns false if the user cancels meanwhile.
    bool Stop();
    // Makes a waiting Stop return at once. The recording is saved as soon as its device and its disk respond.
    void StopWaiting();
    bool IsRecording() const { return activity == Recording || activity == Saving; }

    CString workingPath;            // WAV or MP3; the file of the latest recording
    int64_t lengthMs = -1;          // above 0: the recording ends after that time
    bool keepsCancelled = true;     // Cancel tells where the recording is; otherwise, it asks and deletes it
    std::function<void()> onRecord; // called at the start of a recording, but not after a pause
    // Called when the first sound arrives, and again after each pause, with the position in the recording. It
    // may come much later than the start, because some devices need seconds to open.
    std::function<void(int64_t milliseconds)> onSound = [](int64_t) {};
    std::function<void()> onSoundEnds = [] {}; // called when the recording pauses or ends

protected:
    VoiceDialog(int templateId, HWND parent);

    bool OnInitDialog() override;
    void OnCancel() override;
    void OnCloseButton() override { OnCancel(); }
    // Called before each recording. Returns false if it shall not start.
    virtual bool ChooseFile() { return true; }
    // Called when a recording with sound was saved in the working file, but not after Cancel.
    virtual void OnRecorded() {}
    // Returns whether there is a recording.
    bool HasRecording() const { return !recordedPath.empty(); }

private:
    enum Activity
    {
        Idle,
        Recording,
        Saving,
        Playing
    };

    // Returns the file of the recording in progress or of the last one, or an empty text if there is none.
    CString LatestRecording() const;
    void Record();
    void OnStopButton() { Stop(); }
    void Pause();
    void Play();
    void Follow();
    void FollowDevices();
    void FollowSound();
    void Enter(Activity newActivity, bool paused = false);
    void ShowStatus();

    Activity activity = Idle;
    bool isPaused = false;
    CString recordedPath;
    size_t deviceCount = 0;
    std::optional<CString> lostDevice;  // removed during the last recording
    std::optional<int64_t> silentSince; // the position at which the recording waits for its sound
    BackgroundPtr<VoiceRecorder> recorder = MakeBackground<VoiceRecorder>();
    MediaFileGraph player;
};
