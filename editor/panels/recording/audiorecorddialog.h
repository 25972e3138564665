// Records a narration into a new MP3 file of the temporary folder. As a window it ends with the recording:
// after IDOK `workingPath` names it. As part of a page it hands each one to the clip box.
#pragma once

#include "audio/voice/voicedialog.h"
#include "editor/panels/pagehost.h"

class AudioRecordDialog : public VoiceDialog
{
public:
    static constexpr char Name[] = "Record Audio";

    // With a parent it is a window over that one.
    explicit AudioRecordDialog(PageHost& host, HWND parent = nullptr);

    // On its page it keeps its size, in the middle.
    void PlaceOn(const CRect& page);

private:
    bool OnInitDialog() override;
    void RemovePlayButton();
    void OnPaint(const CDC& dc) override;
    void OnOK() override {}
    void OnCancel() override;
    void OnRecorded() override;

    PageHost& host;
    CSize ownSize;
};
