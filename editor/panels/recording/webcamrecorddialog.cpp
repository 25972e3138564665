/*
 * Takes a webcam recording from the start button to the finished clip. StartOrStop settles the
 * length and the path, hands them to a background recorder and starts a timer; at its ticks,
 * Follow updates the display or, once the recorder has ended by itself, calls Stop. Stop waits for
 * the file while messages are still handled, so Cancel, StopWaiting or another Stop can come in
 * between. Whichever clears isRecording first has ended the recording, and isSaving marks the
 * wait.
 */
#include "editor/panels/recording/webcamrecorddialog.h"

#include "audio/camera/cameraselectdialog.h"
#include "common/files/settings.h"
#include "common/system/waiting.h"
#include "common/text/time.h"
#include "editor/panels/recording/newclips.h"
#include "editor/panels/recording/resource.h"
#include "editor/places.h"
#include "editor/project/timelineproject.h"
#include "framework/app.h"
#include "skin/skinhost.h"

namespace {

constexpr char Section[] = "Webcam"; // of the settings

} // namespace

WebcamRecordDialog::WebcamRecordDialog(PageHost& host, HWND parent)
    : SkinDialog(parent ? IDD_WEBCAM_RECORD_WINDOW : IDD_WEBCAM_RECORD, parent), host(host)
{
    title = Name;
    noCaption = !parent;
    params.webcamAudio = ReadProfileBool(Places().LogConfigPath(), Section, "Sound");
    Control(IDC_WEBCAM_VIEW, view);
    Choice(IDC_UNTIL_STOPPED, duration);
    // The box is tied to the recorder's parameters themselves, so UpdateData(true) is enough to
    // pass a change on to the next recording.
    Field(IDC_WEBCAM_SOUND, &params.webcamAudio);
    OnCommand(IDC_WEBCAM_SETTINGS, &WebcamRecordDialog::ChooseCamera);
    OnCommand(IDC_WEBCAM_RECORD, &WebcamRecordDialog::StartOrStop);
    OnMessage(WM_TIMER, &WebcamRecordDialog::Follow);
    OnMessage(WM_SIZE, &WebcamRecordDialog::StretchView);
}

bool WebcamRecordDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    ShowState();
    return !noCaption;
}

void WebcamRecordDialog::StretchView()
{
    // Only the page version changes its size. The picture keeps its top left corner and grows to
    // the right and bottom edges.
    if (!noCaption) return;
    const CRect place = view.RectInParent(), room = ClientRect();
    view.Move(CRect(place.left, place.top, room.right, room.bottom));
    view.Invalidate();
}

void WebcamRecordDialog::OnPaint(const CDC& dc)
{
    noCaption ? SkinHost::Get().FillSkinBackground(*this, dc) : PaintFrame(dc);
}

void WebcamRecordDialog::OnCancel()
{
    // The page version must stay open, so it ignores Esc. In the window, a recording that is still
    // at 0 ms is dropped without a question, and No is the default button.
    if (noCaption) return;
    // The recording goes on during the question.
    if (isRecording && recorder->Milliseconds() > 0 &&
        AfxMessageBox("Delete this recording?", MB_YESNO | MB_DEFBUTTON2) != IDYES)
        return;
    if (isRecording) recorder->Discard();
    recorder = MakeBackground<WebcamRecorder>(); // a disk or a device may not respond
    // Also ends the wait of a Stop further up the call stack, which then returns without handing
    // on a clip.
    isRecording = false;
    EndDialog(IDCANCEL);
}

// The page and the separate window share the choice, so it is read before each use.
void WebcamRecordDialog::LoadCamera()
{
    // After a failed write, the settings still contain the old camera, and reading them would undo
    // the user's choice in this dialog.
    if (hasUnsavedCamera) return;
    const CString settings = Places().LogConfigPath();
    params.webcamDevice = ReadProfileInt(settings, Section, "Device");
    params.webcamName = ReadProfileString(settings, Section, "Name");
    params.webcamWidth = ReadProfileInt(settings, Section, "Width");
    params.webcamHeight = ReadProfileInt(settings, Section, "Height");
    params.webcamQuality = ReadProfileInt(settings, Section, "Quality");
}

void WebcamRecordDialog::ChooseCamera()
{
    UpdateData(true);
    LoadCamera();
    if (CameraSelectDialog(params, "Select Webcam", *this).DoModal() != IDOK) return;
    hasUnsavedCamera = !WriteProfileStrings(Places().LogConfigPath(), Section,
                                            {{"Device", Format("%d", params.webcamDevice)},
                                             {"Name", params.webcamName},
                                             {"Width", Format("%d", params.webcamWidth)},
                                             {"Height", Format("%d", params.webcamHeight)},
                                             {"Quality", Format("%d", params.webcamQuality)}});
}

void WebcamRecordDialog::StartOrStop()
{
    if (isRecording) return Stop();
    // Brings the chosen end and the sound box up to date before ChosenLength and the recorder use
    // them.
    UpdateData(true);
    const std::optional<int64_t> length = ChosenLength();
    if (!length) {
        AfxMessageBox(duration == EndOfClip ? "Please select a clip that ends after the play position."
                                            : "The play position is at the end of the video.");
        return;
    }
    // Comes after the check of the length because BeginClip already leaves a mark on the disk,
    // which a refused start shouldn't do.
    const std::optional<CString> path = BeginClip(".mp4");
    if (!path) return;
    params.outputPath = *path;
    LoadCamera();
    WriteProfileInt(Places().LogConfigPath(), Section, "Sound", params.webcamAudio);
    recorder->Record(params, *length);
    isRecording = true;
    SetTimer(*this, 1, CameraView::Period, nullptr);
    ShowState();
}

// Returns the length from the play position; 0 means unlimited. Returns nothing if the end is earlier.
std::optional<int64_t> WebcamRecordDialog::ChosenLength() const
{
    // For a clip that starts at 1000 and lasts 5000, the end is 6000; from the play position 4000,
    // that gives 2000 ms. Without a selected clip the end is 0, so the result is empty. An end
    // exactly at the play position is refused too, because a length of 0 would record without
    // limit.
    if (duration == Manual) return 0;
    const TimelineProject& project = host.Project();
    const TimelineItem* const clip = project.GetCurrentItem();
    const int64_t end = duration == EndOfVideo ? project.GetCurrentSequence().GetDuration()
                        : clip                 ? clip->startMs + clip->lengthMs
                                               : 0;
    return end > project.PlayPosition() ? std::optional(end - project.PlayPosition()) : std::nullopt;
}

void WebcamRecordDialog::Stop()
{
    if (!isRecording) return;
    recorder->RequestStop();
    isSaving = true;
    ShowState();
    // The editor is hidden while the screen is recorded, and a message would be in the recording.
    const HWND root = GetAncestor(*this, GA_ROOT);
    // Ends when the recorder has finished and the editor is visible, or as soon as a message
    // handled here has cleared isRecording.
    WaitWithMessages([&] { return !isRecording || (!recorder->IsRunning() && IsWindowVisible(root)); },
                     INFINITE);
    isSaving = false;
    // Reading and clearing the flag in one step lets just one of several nested calls go on to
    // report faults and hand on the clip.
    if (!std::exchange(isRecording, false)) return ShowState(); // another call has done the rest, or Cancel
    KillTimer(*this, 1);
    recorder->Stop();
    outputPath = recorder->File();
    ShowState();
    CString faults = recorder->Faults();
    if (const CString note = recorder->MuteNote(); !note.empty() && !outputPath.empty())
        faults += (faults.empty() ? "" : "\n") + note;
    if (!faults.empty()) AfxMessageBox(faults, MB_ICONWARNING);
    // Without a file, KeepClip isn't called, so the mark beside the planned path remains.
    if (outputPath.empty()) return;
    KeepClip(outputPath);
    noCaption ? host.AddToClipbox(outputPath) : EndDialog(IDOK);
}

void WebcamRecordDialog::StopWaiting()
{
    if (!isSaving) return;
    // The waiting Stop sees the cleared isRecording and returns early. It skips KeepClip, so the
    // mark stays and TakeUnfinishedClips can find the clip later.
    recorder = MakeBackground<WebcamRecorder>();
    isRecording = false;
    KillTimer(*this, 1);
}

void WebcamRecordDialog::Follow()
{
    // The timer keeps running during the wait in Stop, and a tick must not start a second Stop
    // inside it.
    if (isSaving) return;
    if (recorder->IsRunning()) return ShowState();
    // Waits while a dialog is open, such as a question about the recording, and while the editor is hidden to
    // record the screen, because a message would be in the recording. A minimised editor tells of a lost
    // device.
    const HWND root = GetAncestor(*this, GA_ROOT);
    // If the editor is disabled or hidden now, a later tick tries again, since the timer runs
    // until Stop or StopWaiting ends it.
    if (IsWindowEnabled(root) && IsWindowVisible(root)) Stop();
}

void WebcamRecordDialog::ShowState()
{
    const auto show = [this](int id, const CString& text) {
        // This runs at every timer tick, so a text is set only when it differs, which avoids
        // needless repainting.
        if (text != ItemText(id)) SetItemText(id, text);
    };
    const int64_t done = recorder->Milliseconds();
    const CString activity = !params.webcamAudio || recorder->IsSilent() ? "No sound  "
                             : recorder->IsMuted()                       ? "Muted?  "
                                                                         : "Recording  ";
    // The order matters: isRecording stays true while saving, so isSaving has to be tested before
    // the time. A time of 0 means that nothing has been recorded yet.
    show(IDC_WEBCAM_STATUS, !isRecording ? "Ready"
                            : isSaving   ? "Saving ..."
                            : done       ? activity + FormatClock(done)
                                         : "Starting ...");
    show(IDC_WEBCAM_RECORD, isRecording ? "Stop" : "Start Recording");
    for (const int id :
         {IDC_UNTIL_STOPPED, IDC_UNTIL_CLIP_END, IDC_UNTIL_VIDEO_END, IDC_WEBCAM_SOUND, IDC_WEBCAM_SETTINGS})
        EnableWindow(Item(id), !isRecording);
    view.ShowPicture(isRecording ? recorder->Newest() : nullptr,
                     isRecording ? "" : "The picture shows here while it is recorded.");
}
