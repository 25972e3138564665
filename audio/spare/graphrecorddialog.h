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

    CString outputPath;    // of the WAV file; what the dialog's field says goes before it
    int64_t lengthMs = -1; // above 0, a recording ends by itself after that time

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
    void Browse();
    void ListPins();
    LRESULT OnGraphEvent(WPARAM, LPARAM);
    HRESULT StartRecording();
    PcmFormat ChosenFormat() const;
    CString FilePath() const;
    bool IsChecked(int id) const { return IsDlgButtonChecked(*this, id) == BST_CHECKED; }
    void ShowStatus(const char* text, bool isBusy);
    void Run();
    int64_t RecordedMs() const { return earlierMs + (isRunning ? int64_t(GetTickCount64() - runsSince) : 0); }
    void ShowTime();

    CListBox filters, inputPins, outputPins;
    // The graph of the last recording stays: it tells when its device is removed or returns.
    std::unique_ptr<AudioCaptureGraph> recording, stopped;
    MediaFileGraph player;
    bool isPlaying = false, isRunning = false; // the latter while a recording is not paused
    ULONGLONG runsSince = 0;
    int64_t earlierMs = 0; // recorded before the last pause
};
