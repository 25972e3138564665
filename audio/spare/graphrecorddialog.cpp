/*
 * Runs a dialog that records through an AudioCaptureGraph or plays the file back, one at a time.
 * `recording` and `isPlaying` hold the state. A pause leaves them set, which is how Record and
 * Play tell a continuation from a new start. Stop clears both, and ShowStatus sets the buttons to
 * match. A timer notices the end of playback, and messages from the graph announce that a device
 * was removed or has returned.
 */
#include "audio/spare/graphrecorddialog.h"

#include "audio/directshow/filterlists.h"
#include "audio/spare/resource.h"
#include "audio/voice/resource.h"
#include "framework/app.h"

namespace {

constexpr char recordingText[] = "Auditioning/recording audio...";

} // namespace

GraphRecordDialog::GraphRecordDialog(HWND parent) : SoundInputDialog(IDD_GRAPH_RECORD, parent)
{
    title = "Record Audio";
    showBottomBand = false;
    Control(IDC_GRAPH_FILTERS, filters);
    Control(IDC_GRAPH_INPUT_PINS, inputPins);
    Control(IDC_GRAPH_OUTPUT_PINS, outputPins);
    OnControl(IDC_GRAPH_FILTERS, LBN_SELCHANGE, &GraphRecordDialog::ListPins);
    OnCommand(IDC_VOICE_RECORD, &GraphRecordDialog::Record);
    OnCommand(IDC_VOICE_PAUSE, &GraphRecordDialog::Pause);
    OnCommand(IDC_VOICE_STOP, &GraphRecordDialog::Stop);
    OnCommand(IDC_VOICE_PLAY, &GraphRecordDialog::Play);
    OnMessage(WM_TIMER, &GraphRecordDialog::Follow);
    OnMessage(AudioCaptureGraph::GraphEvent, &GraphRecordDialog::OnGraphEvent);
}

bool GraphRecordDialog::OnInitDialog()
{
    SoundInputDialog::OnInitDialog();
    for (const int id : {IDC_VOICE_STEREO, IDC_VOICE_16_BIT, IDC_VOICE_44_KHZ, IDC_GRAPH_WRITE})
        CheckDlgButton(*this, id, TRUE);
    SetItemText(IDC_GRAPH_FILE, outputPath);
    player.Init();
    // Nothing is running yet, but this brings the buttons into their idle state and starts the
    // timer through ShowStatus.
    Stop();
    return false;
}

void GraphRecordDialog::OnCancel()
{
    // Completes a file that is still being recorded before the dialog ends.
    Stop();
    EndDialog(IDCANCEL);
}

void GraphRecordDialog::Record()
{
    if (recording) {
        recording->Run();
        return ShowStatus(recordingText, true);
    }
    Stop();
    if (SUCCEEDED(StartRecording())) return ShowStatus(recordingText, true);
    // Drops the partly built graph. This also shows "Ready", so the error message has to come
    // afterwards.
    Stop();
    ShowStatus("The audio input device could not be opened.", false);
}

// Follows the order that AudioCaptureGraph asks for. After a failure, the remaining steps are
// skipped and the graph doesn't run.
HRESULT GraphRecordDialog::StartRecording()
{
    recording = std::make_unique<AudioCaptureGraph>();
    HRESULT result = recording->BuildCaptureGraph(CaptureFilter(), *this);
    if (SUCCEEDED(result)) recording->SetCaptureFormat(ChosenFormat()); // else the device's own
    if (SUCCEEDED(result) && IsChecked(IDC_GRAPH_AUDITION)) result = recording->AddAuditionFilters();
    if (SUCCEEDED(result) && IsChecked(IDC_GRAPH_WRITE)) result = recording->AddWavDestFilters(FilePath());
    ListGraphFilters(recording->Graph(), filters);
    filters.Select(0);
    // A selection made by the program sends no LBN_SELCHANGE, so the pins must be listed here.
    ListPins();
    return FAILED(result) ? result : recording->Run();
}

void GraphRecordDialog::Pause()
{
    if (isPlaying)
        player.Pause();
    else if (recording)
        recording->Pause();
    ShowStatus(isPlaying ? "Paused audio playback" : "Paused audio recording", true);
    // ShowStatus has just disabled both Record and Play. The one that can continue is enabled
    // again, so this must come after it.
    EnableWindow(Item(IDC_VOICE_RECORD), !isPlaying);
    EnableWindow(Item(IDC_VOICE_PLAY), isPlaying);
    EnableWindow(Item(IDC_VOICE_PAUSE), FALSE);
}

void GraphRecordDialog::Stop()
{
    // Must come before the reset, because it completes the file and tells whether that could be
    // written. Without a recording there is nothing that could fail.
    const bool isWritten = !recording || recording->Stop();
    recording.reset();
    player.Stop();
    isPlaying = false;
    for (CListBox* list : {&filters, &inputPins, &outputPins}) list->Clear();
    ShowStatus(isWritten ? "Ready" : "Failed to write file.", false);
}

void GraphRecordDialog::Play()
{
    if (isPlaying)
        player.Run();
    else if (FAILED(player.Open(FilePath())))
        return ShowStatus("The recording could not be played.", false);
    isPlaying = true;
    ShowStatus("Playing ...", true);
}

void GraphRecordDialog::Follow()
{
    // Without this, the buttons would stay in their busy state after the sound has ended.
    if (isPlaying && player.IsComplete()) Stop();
}

void GraphRecordDialog::ListPins()
{
    if (recording) ListPinsOfSelectedFilter(recording->Graph(), filters, inputPins, outputPins);
}

LRESULT GraphRecordDialog::OnGraphEvent(WPARAM, LPARAM)
{
    const auto change = recording ? recording->GetDeviceChange() : AudioCaptureGraph::Unchanged;
    if (change == AudioCaptureGraph::Unchanged) return 0;
    const bool isRemoved = change == AudioCaptureGraph::Removed;
    // Destroys the graph, so the change had to be read before.
    Stop();
    ListAudioDevices();
    MessageBeep(MB_OK);
    AfxMessageBox(isRemoved ? "The selected input device was removed!"
                            : "The audio input device has been reattached!",
                  isRemoved ? MB_ICONWARNING : MB_ICONINFORMATION);
    return 0;
}

PcmFormat GraphRecordDialog::ChosenFormat() const
{
    // 44100 Hz also applies when none of the rates is checked.
    const int rate = IsChecked(IDC_VOICE_11_KHZ) ? 11025 : IsChecked(IDC_VOICE_22_KHZ) ? 22050 : 44100;
    return {IsChecked(IDC_VOICE_MONO) ? 1 : 2, IsChecked(IDC_VOICE_8_BIT) ? 8 : 16, rate};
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
    // A timer with the same window and number is replaced, so repeated calls leave only one.
    SetTimer(*this, 1, period, nullptr);
}
