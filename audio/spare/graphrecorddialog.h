// Records a microphone through a DirectShow graph, and shows the graph's filters and pins.
#pragma once

#include "audio/mediafilegraph.h"
#include "audio/spare/audiocapturegraph.h"
#include "audio/voice/soundinputdialog.h"

class GraphRecordDialog : public SoundInputDialog
{
public:
    explicit GraphRecordDialog(HWND parent = nullptr);
    ~GraphRecordDialog() override { Destroy(); }

    CString outputPath; // of the WAV file; what the dialog's field says goes before it

protected:
    bool OnInitDialog() override;
    void OnCancel() override;
    void OnCloseButton() override { OnCancel(); }

private:
    void Record();
    void Pause();
    void Stop();
    void Play();
    void Follow();
    void ListPins();
    LRESULT OnGraphEvent(WPARAM, LPARAM);
    HRESULT StartRecording();
    PcmFormat ChosenFormat() const;
    CString FilePath() const;
    bool IsChecked(int id) const { return IsDlgButtonChecked(*this, id) == BST_CHECKED; }
    void ShowStatus(const char* text, bool isBusy);

    CListBox filters, inputPins, outputPins;
    std::unique_ptr<AudioCaptureGraph> recording;
    MediaFileGraph player;
    bool isPlaying = false;
};
