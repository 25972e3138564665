#include "recorder/app/recordingcontroller.h"

#include "common/files/drives.h"
#include "common/files/paths.h"
#include "common/system/progress.h"
#include "common/system/waiting.h"
#include "common/text/numbers.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "recorder/app/afterrecording.h"
#include "recorder/tools/longwork.h"
#include "recorder/resource.h"
#include "recorder/settings/screenarea.h"

namespace {

constexpr int SmallestSide = 16;
constexpr float MegabytesToBegin = 500;
constexpr COLORREF FrameColor = RGB(232, 62, 52);
constexpr DWORD GlanceAtArea = 700, TimeToRepaint = 150, TimeAtLogOff = 3000;

void PauseWithMessages(DWORD milliseconds)
{
    WaitWithMessages([] { return false; }, milliseconds);
}

} // namespace

CRect RecordingArea(const RecorderSettings& settings)
{
    CRect area = PrimaryScreenRect();
    if (settings.captureMode == CaptureRange) area = settings.range.Normalized();
    if (settings.captureMode == CaptureWindow)
        area = IsWindow(settings.targetWindow) ? VisibleWindowRect(settings.targetWindow) : CRect();
    return area.Common(VirtualScreenRect());
}

RecorderState RecordingController::State() const
{
    constexpr RecorderState States[] = {RecorderState::Preparing, RecorderState::Recording,
                                        RecorderState::Paused, RecorderState::Saving};
    if (!previewed.empty()) return RecorderState::Previewing;
    return session ? States[session->GetState()] : RecorderState::Idle;
}

void RecordingController::Start(bool withSound, bool hasStopKey)
{
    const HWND window = settings.captureMode == CaptureWindow ? settings.targetWindow : nullptr;
    // What lies over it would be recorded with it.
    if (const HWND top = GetAncestor(window, GA_ROOT)) {
        if (IsIconic(top)) ShowWindow(top, SW_RESTORE);
        SetWindowPos(top, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
    const CRect area = RecordingArea(settings);
    if (!IsRecordable(area)) return;

    settings.recordingPath = NewRecordingPath(settings.outputFolder, settings.outputFormat);
    RecorderSettings used = settings;
    used.recordSound = withSound;
    session = std::make_unique<RecordingSession>(
        used, SessionSources{std::make_unique<ScreenSource>(area, window, settings.recordLayeredWindows)});
    session->onChange = changed;
    // The bar does not begin at nothing: most of the saving was done while recording.
    ProgressPercent = RandomInRange(40, 90);
    ProgressCancelled = 0;
    session->onProgress = [from = int(ProgressPercent)](double part) {
        ProgressPercent = from + int((99 - from) * part);
    };
    changed();
    ShowArea(area);
    ClearTheView(area, hasStopKey);
    session->Start();
}

bool RecordingController::IsRecordable(const CRect& area) const
{
    const int obstacle = std::min(area.Width(), area.Height()) < SmallestSide      ? IDS_AREA_TOO_SMALL
                         : !IsFolder(settings.outputFolder)                        ? IDS_RECORDING_NOT_STARTED
                         : GetDiskFreeMB(settings.outputFolder) < MegabytesToBegin ? IDS_DISK_TOO_FULL
                                                                                   : 0;
    if (obstacle) AfxMessageBox(obstacle);
    return !obstacle;
}

// A window can move under its frame, so only a range keeps one.
void RecordingController::ShowArea(const CRect& area)
{
    const bool stays = settings.showAreaWhile && settings.captureMode == CaptureRange;
    if (stays || settings.showAreaBefore) frame.ShowAround(area, FrameColor);
    if (settings.showAreaBefore) PauseWithMessages(GlanceAtArea);
    if (!stays) frame.Destroy();
}

void RecordingController::ClearTheView(const CRect& area, bool hasStopKey)
{
    const bool standsInArea = !IsIconic(panel) && !panel.WindowRect().Common(area).IsEmpty();
    const bool isSeen = !ExcludeFromCapture(panel) && standsInArea;
    if (!hasStopKey || !(isSeen || settings.hideWhileRecording)) return;
    panel.Show(false);
    if (isSeen) PauseWithMessages(TimeToRepaint);
}

void RecordingController::BringPanelBack()
{
    frame.Destroy();
    ExcludeFromCapture(panel, false);
    ShowWindow(panel, SW_SHOWNORMAL);
    SetForegroundWindow(panel);
}

std::optional<CString> RecordingController::Finish(bool preview, const CString& tempFolder)
{
    BringPanelBack();
    WaitWithProgress(panel, session->Finished(), LoadText(IDS_SAVING_RECORDING));
    const CString recording = CompleteRecording(panel, session->Result(), settings.outputFormat);
    if (recording.empty()) {
        session.reset();
        return {};
    }
    if (!preview || settings.noFinalProcessing) return recording;
    previewed = recording;
    changed();
    SetWindowPos(panel, HWND_NOTOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    return ObeyPreviewer(panel, recording, AskPreviewer(recording, tempFolder));
}

// What takes longer is recovered at the next start.
CString RecordingController::FinishAtOnce()
{
    if (!session || !previewed.empty()) return previewed;
    session->Stop();
    if (WaitForSingleObject(session->Finished(), TimeAtLogOff) != WAIT_OBJECT_0) return {};
    const CStringArray& files = session->Result().files;
    return files.empty() ? "" : FileExists(files.front()) ? files.front() : settings.recordingPath;
}
