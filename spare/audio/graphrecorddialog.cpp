#include "spare/audio/graphrecorddialog.h"

#include "audio/directshow/filterlists.h"
#include "spare/audio/graphhelpers.h"
#include "spare/audio/resource.h"
#include "audio/voice/resource.h"
#include "audio/voice/voicecontrols.h"
#include "common/files/filedialogs.h"
#include "framework/app.h"
#include "framework/file.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr char recordingText[] = "Auditioning/recording audio...";

} // namespace

GraphRecordDialog::GraphRecordDialog(HWND parent) : SoundInputDialog(IDD_GRAPH_RECORD, parent)
{
    title = "Record Audio";
    showBottomBand = false;
    usesDirectShow = true;
    Control(IDC_GRAPH_FILTERS, filters);
    Control(IDC_GRAPH_INPUT_PINS, inputPins);
    Control(IDC_GRAPH_OUTPUT_PINS, outputPins);
    OnControl(IDC_GRAPH_FILTERS, LBN_SELCHANGE, &GraphRecordDialog::ListPins);
    OnCommand(IDC_VOICE_RECORD, &GraphRecordDialog::Record);
    OnCommand(IDC_VOICE_PAUSE, &GraphRecordDialog::Pause);
    OnCommand(IDC_VOICE_STOP, &GraphRecordDialog::Stop);
    OnCommand(IDC_VOICE_PLAY, &GraphRecordDialog::Play);
    OnCommand(IDC_GRAPH_BROWSE, &GraphRecordDialog::Browse);
    OnMessage(WM_TIMER, &GraphRecordDialog::Follow);
    OnMessage(AudioCaptureGraph::GraphEvent, &GraphRecordDialog::OnGraphEvent);
}

bool GraphRecordDialog::OnInitDialog()
{
    SoundInputDialog::OnInitDialog();
    for (const int id : {IDC_VOICE_STEREO, IDC_VOICE_16_BIT, IDC_VOICE_44_KHZ, IDC_GRAPH_WRITE})
        CheckDlgButton(*this, id, TRUE);
    SetItemText(IDC_GRAPH_FILE, outputPath);
    ShowWindow(Item(IDC_VOICE_PROGRESS), lengthMs > 0 ? SW_SHOW : SW_HIDE);
    Stop();
    return false;
}

void GraphRecordDialog::OnCancel()
{
    Stop();
    EndDialog(IDCANCEL);
}

void GraphRecordDialog::Record()
{
    if (recording) {
        recording->Run();
        return Run();
    }
    Stop();
    earlierMs = 0;
    if (SUCCEEDED(StartRecording())) return Run();
    Stop();
    ShowStatus("The audio input device could not be opened.", false);
}

void GraphRecordDialog::Run()
{
    isRunning = true;
    runsSince = GetTickCount64();
    ShowStatus(recordingText, true);
}

HRESULT GraphRecordDialog::StartRecording()
{
    stopped.reset(); // a device can only be in one graph
    recording = std::make_unique<AudioCaptureGraph>();
    HRESULT result = recording->BuildCaptureGraph(CaptureFilter(), *this);
    if (SUCCEEDED(result))
        recording->SetCaptureFormat(SelectedVoiceFormat(*this)); // otherwise uses the device's format
    if (SUCCEEDED(result) && IsChecked(IDC_GRAPH_AUDITION)) result = recording->AddAuditionFilters();
    if (SUCCEEDED(result) && IsChecked(IDC_GRAPH_WRITE)) result = recording->AddWavDestFilters(FilePath());
    ListFilters();
    return FAILED(result) ? result : recording->Run();
}

void GraphRecordDialog::Pause()
{
    if (playback)
        playback->Pause();
    else if (recording)
        recording->Pause();
    earlierMs = RecordedMs();
    isRunning = false;
    ShowStatus(playback ? "Paused audio playback" : "Paused audio recording", true);
    EnableWindow(Item(IDC_VOICE_RECORD), !playback);
    EnableWindow(Item(IDC_VOICE_PLAY), playback != nullptr);
    EnableWindow(Item(IDC_VOICE_PAUSE), FALSE);
}

void GraphRecordDialog::Stop()
{
    const bool isWritten = !recording || recording->Stop();
    if (recording) stopped = std::move(recording);
    playback.reset();
    earlierMs = RecordedMs();
    isRunning = false;
    for (CListBox* list : {&filters, &inputPins, &outputPins}) list->Clear();
    ShowStatus(isWritten ? "Ready" : "Failed to write file.", false);
}

void GraphRecordDialog::Play()
{
    if (!playback) {
        auto opened = AskWithCancel("Loading ...", [path = FilePath()] {
            return CanBeRead(path) ? OpenGraphPlayback(path) : nullptr;
        });
        if (opened) playback = std::move(*opened);
        if (!playback) return ShowStatus("The recording could not be played.", false);
        ListFilters();
    }
    playback->Run();
    ShowStatus("Playing ...", true);
}

void GraphRecordDialog::Follow()
{
    ShowVoiceTime(*this, RecordedMs(), lengthMs);
    if (playback ? playback->IsComplete() : isRunning && lengthMs > 0 && RecordedMs() >= lengthMs) Stop();
}

void GraphRecordDialog::Browse()
{
    const CString path = ChooseSaveFile(*this, {{"WAV (*.wav)", "*.wav"}});
    if (!path.empty()) SetItemText(IDC_GRAPH_FILE, path);
}

IFilterGraph* GraphRecordDialog::Graph() const
{
    return playback ? playback->Graph() : recording ? recording->Graph() : nullptr;
}

void GraphRecordDialog::ListFilters()
{
    ListGraphFilters(Graph(), filters);
    filters.Select(0);
    ListPins();
}

void GraphRecordDialog::ListPins()
{
    ListPinsOfSelectedFilter(Graph(), filters, inputPins, outputPins);
}

LRESULT GraphRecordDialog::OnGraphEvent(WPARAM, LPARAM)
{
    AudioCaptureGraph* const graph = recording ? recording.get() : stopped.get();
    const auto change = graph ? graph->GetDeviceChange() : AudioCaptureGraph::Unchanged;
    if (change == AudioCaptureGraph::Unchanged) return 0;
    const bool isRemoved = change == AudioCaptureGraph::Removed;
    Stop();
    ListAudioDevices();
    MessageBeep(MB_OK);
    AfxMessageBox(isRemoved ? "The selected input device was removed!"
                            : "The audio input device has been reattached!",
                  isRemoved ? MB_ICONWARNING : MB_ICONINFORMATION);
    return 0;
}

CString GraphRecordDialog::FilePath() const
{
    const CString path = ItemText(IDC_GRAPH_FILE);
    return path.empty() ? outputPath : path;
}

void GraphRecordDialog::ShowStatus(const char* text, bool isBusy)
{
    constexpr UINT period = 100;
    SetItemText(IDC_VOICE_STATUS, text);
    EnableChoice(!isBusy);
    for (const int id : {IDC_VOICE_RECORD, IDC_VOICE_PLAY}) EnableWindow(Item(id), !isBusy);
    for (const int id : {IDC_VOICE_PAUSE, IDC_VOICE_STOP}) EnableWindow(Item(id), isBusy);
    SetTimer(*this, 1, period, nullptr);
}
