// Records a microphone with a DirectShow graph, and shows the graph's filters and pins.
#pragma once

#include "audio/fileplayback.h"
#include "spare/audio/audiocapturegraph.h"
#include "audio/voice/soundinputdialog.h"

class GraphRecordDialog : public SoundInputDialog
{
public:
    explicit GraphRecordDialog(HWND parent = nullptr);
    ~GraphRecordDialog() override { Destroy(); }

    CString outputPath;    // of the WAV file; the text in the dialog has priority
    int64_t lengthMs = -1; // above 0: the recording ends after that time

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
    void ListFilters();
    void ListPins();
    IFilterGraph* Graph() const; // null if nothing is recorded or played
    LRESULT OnGraphEvent(WPARAM, LPARAM);
    HRESULT StartRecording();
    CString FilePath() const;
    bool IsChecked(int id) const { return IsDlgButtonChecked(*this, id) == BST_CHECKED; }
    void ShowStatus(const char* text, bool isBusy);
    void Run();
    int64_t RecordedMs() const { return earlierMs + (isRunning ? int64_t(GetTickCount64() - runsSince) : 0); }

    CListBox filters, inputPins, outputPins;
    // The last graph is kept, because it reports when its device is removed or returns.
    std::unique_ptr<AudioCaptureGraph> recording, stopped;
    std::unique_ptr<FilePlayback> playback;
    bool isRunning = false; // recording and not paused
    ULONGLONG runsSince = 0;
    int64_t earlierMs = 0; // recorded before the last pause
};
