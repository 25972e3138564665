// Gives a recording or film a new sound. The user speaks while it plays, or imports a sound file. The file is
// only changed after IDOK.
#pragma once

#include "audio/mediafilegraph.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/longwork.h"
#include "recorder/tools/sound/filmwindow.h"

class RecorderDubDialog : public SkinDialog
{
public:
    // The voice is recorded to this path. The file is deleted when the film contains it or the user agrees.
    RecorderDubDialog(HWND parent, const CString& videoPath, const CString& tempFolder,
                      const CString& recordedPath);
    ~RecorderDubDialog() override;

private:
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    void OnCloseButton() override { OnCancel(); }
    bool Records() const;
    CString SoundPath() const;
    void ShowSound();
    void ShowStatus(int textId);
    bool HasSound() const;
    bool HasTake() const;
    CString KeepUnusedTake() const;
    bool AgreesToLengths() const;

    void Record();
    void Import();
    void PlayAudio();
    void PlayDubbedVideo();
    void Stop();
    bool MergeDubAudio();

    const CString videoPath, recordedPath, importedPath;
    const FileFacts facts; // of the video
    const int64_t videoMs = facts.milliseconds;
    MediaFileGraph soundPlayer;
    FilmWindow video;
};
