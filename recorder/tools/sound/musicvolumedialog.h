// Changes the volume of a recording or selects its background music. The user can listen to the result.
#pragma once

#include <functional>

#include "audio/mediafilegraph.h"
#include "skin/controls/skinslider.h"
#include "skin/skindialog.h"

class MusicVolumeDialog : public SkinDialog
{
public:
    enum Mode
    {
        Music,
        Volume
    };

    // The sound is a WAV file, which `saveSound` writes before it is first played. The function reports its
    // failures itself, and is null for a silent recording. In the mode Volume, the file exists and is
    // replaced by the changed sound after IDOK.
    MusicVolumeDialog(HWND parent, Mode mode, const CString& soundPath,
                      std::function<bool(HWND owner)> saveSound, int lengthMs, bool hadMusic);
    ~MusicVolumeDialog() override;

    float Factor() const { return step <= Unchanged ? step / 10.f : step - (Unchanged - 1); }

    // The choice in the mode Music. An empty path after IDOK means that the recording's music is removed.
    CString musicPath;

private:
    static constexpr int Unchanged = 10, Loudest = 19;

    bool OnInitDialog() override;
    void OnOK() override;
    void TakeStep();
    void ChooseMusic();
    void ChooseNoMusic();
    void EnableButtons();
    bool WriteChangedSound();

    void PlayMusic() { Play({}, musicPath); }
    void PlayOld() { PlayRecording(); }
    void PlayChanged();
    void PlayMerged() { PlayRecording(musicPath); }
    void PlayRecording(const CString& music = {});
    void Play(const CString& sound, const CString& music = {});
    void PauseOrContinue();
    void Follow();
    void Stop();

    const Mode mode;
    const CString soundPath, changedPath;
    const std::function<bool(HWND owner)> saveSound;
    const int lengthMs;
    const bool hadMusic;
    bool removesMusic = false;
    int step = Unchanged, writtenStep = 0; // of the slider, and of the changed file
    SkinSlider slider;
    MediaFileGraph soundPlayer, musicPlayer;
    std::vector<MediaFileGraph*> playing;
    int playedMs = 0;
    bool isPaused = false;
};
