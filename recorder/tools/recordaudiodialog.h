// Records speech into a file and plays it. Each recording gets a file. After IDOK, the last one is at the
// destination. A name without a folder or an extension gets those of the working file.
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
    bool ChooseFile() override;
    void RemovePathRow();
    void Browse();
    bool SaveToDestination();

    bool isStopping = false; // after Ok
    CString agreedPath;      // an existing file that the user has agreed to replace
};
