// Records a narration to a new MP3 file in the folder for clips. As a separate window, it closes after the
// recording, and `workingPath` contains the file after IDOK. As part of a page, it adds each recording to the
// clip box.
#pragma once

#include "audio/voice/voicedialog.h"
#include "editor/panels/pagehost.h"

class AudioRecordDialog : public VoiceDialog
{
public:
    static constexpr char Name[] = "Record Audio";

    // With a parent, it is a separate window.
    explicit AudioRecordDialog(PageHost& host, HWND parent = nullptr);

    // Centres the dialog on a page without changing its size.
    void PlaceOn(const CRect& page);

private:
    bool OnInitDialog() override;
    void RemovePlayButton();
    void OnPaint(const CDC& dc) override;
    void OnOK() override {}
    void OnCancel() override;
    bool ChooseFile() override;
    void OnRecorded() override;

    PageHost& host;
    CSize ownSize;
    int ownDpi = 96; // of that size
};
