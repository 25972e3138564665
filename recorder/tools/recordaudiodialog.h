// Records speech into a file and plays it back. After IDOK the destination holds what was recorded last.
#pragma once

#include "audio/voice/voicedialog.h"

class RecordAudioDialog : public VoiceDialog
{
public:
    explicit RecordAudioDialog(HWND parent = nullptr);

    // The caller sets these, and `workingPath` and `lengthMs` of the base.
    CString destinationPath; // empty, or the working path itself: the sound stays where it is
    bool showPath = true;

private:
    bool OnInitDialog() override;
    void OnOK() override;
    void RemovePathRow();
    void Browse();
    bool SaveToDestination();
};
