// Records speech into a file and plays it. After IDOK, the destination contains the last recording. A name
// without a folder or an extension gets those of the working file.
#pragma once

#include "audio/voice/voicedialog.h"

class RecordAudioDialog : public VoiceDialog
{
public:
    explicit RecordAudioDialog(HWND parent = nullptr);

    // The caller sets these members, and `workingPath` and `lengthMs` of the base class.
    CString destinationPath; // empty or equal to the working path: the sound isn't moved
    bool showPath = true;

private:
    bool OnInitDialog() override;
    void OnOK() override;
    void RemovePathRow();
    void Browse();
    bool SaveToDestination();

    CString agreedPath; // an existing file that the user has agreed to replace
};
