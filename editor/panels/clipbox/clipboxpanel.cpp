/*
 * Shows the clip box of the project as pages of pictures and fills it by recording and importing.
 * New files go through Add and AddToList to the project, and ShowList then copies the project's
 * list to clips, whose indexes are the item numbers of the grid. Pictures are requested for the
 * visible page and reported one by one to OnThumbnail. Three timers poll the recorder, delay the
 * progress window and retry missing files. The commands for one clip start from SelectedPath.
 */
#include "editor/panels/clipbox/clipboxpanel.h"

#include <tuple>

#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/files/settings.h"
#include "common/text/strings.h"
#include "editor/panels/mediafiles.h"
#include "editor/panels/pagetable.h"
#include "editor/panels/recording/audiorecorddialog.h"
#include "editor/panels/recording/webcamrecorddialog.h"
#include "editor/panels/resource.h"
#include "editor/project/content/recordid.h"
#include "editor/project/mediaimport.h"
#include "editor/project/resource.h"
#include "editor/tips.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/userwork.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr UINT_PTR RecorderTimer = 1, ProgressTimer = 2, MissingFilesTimer = 3;
constexpr UINT RecorderPeriod = 50, MissingFilesPeriod = 3000;
constexpr UINT ProgressDelay = 400; // so that the window doesn't flash during short imports

} // namespace

ClipboxPanel::ClipboxPanel(PageHost& host)
    : TaskPage(IDD_CLIPBOX, host, "Clipbox"),
      thumbnails(*this, [this](const CString& path) { OnThumbnail(path); })
{
    // The tips are matched to the buttons by position, so both must keep the same order.
    const Tips tips("clptips");
    MenuButton(IDR_CLIP_MENU, IDS_TIP_CLIPBOX_MENU);
    Tool(ID_RECORD_SCREEN, IDB_RECORD_SCREEN, "Record screen", tips[0]);
    Tool(ID_IMPORT_MEDIA, IDB_IMPORT, "Import", tips[1]);
    Tool(ID_ADD_TO_TIMELINE, IDB_ADD_TO_TIMELINE, "Add to timeline", tips[2]);
    Tool(ID_PREVIEW, IDB_PREVIEW, "Preview", tips[3]);
    Tool(ID_REMOVE_FROM_CLIPBOX, IDB_REMOVE, "Remove", tips[4]);

    OnCommand(ID_RECORD_SCREEN, &ClipboxPanel::RecordScreen);
    OnCommand(ID_RECORD_AUDIO, &ClipboxPanel::RecordVoice);
    OnCommand(ID_RECORD_WEBCAM, &ClipboxPanel::WebCapture);
    OnCommand(ID_IMPORT_MEDIA, &ClipboxPanel::ImportRecordings);
    OnCommand(ID_ADD_TO_TIMELINE, &ClipboxPanel::AddToTimeline);
    OnCommand(ID_PREVIEW, &ClipboxPanel::PreviewSelected);
    OnCommand(ID_REMOVE_FROM_CLIPBOX, &ClipboxPanel::RemoveSelected);
    OnCommand(ID_ADD_TO_LIBRARY, &ClipboxPanel::AddToMediaLibrary);
    OnCommand(ID_PROPERTIES, &ClipboxPanel::ShowProperties);
    OnMessage(WM_TIMER, &ClipboxPanel::OnTimer);
    OnMessage(UWM_HISTORY_AMENDED, &ClipboxPanel::OnHistoryAmended);
}

bool ClipboxPanel::OnInitDialog()
{
    TaskPage::OnInitDialog();
    grid.columns = grid.rows = 3;
    grid.gap = 6;
    // The grid asks with an item number, which is an index into clips. ShowList therefore has to
    // update clips and the item count together.
    grid.pictureOf = [this](int item) { return thumbnails.Of(clips[item].path); };
    grid.captionOf = [this](int item) { return GetFileNameOfPath(clips[item].path); };
    grid.onDoubleClick = [this] { AddToTimeline(); };
    grid.onRightClick = [this] { ShowClipMenu(); };
    grid.onPageTurned = [this] { MakePictures(); };
    grid.Create(*this, IDC_CLIP_GRID);
    return false;
}

void ClipboxPanel::Arrange(const CRect& content)
{
    grid.Move(content.Shrunk(-Scale(4))); // the grid has its own margin
}

void ClipboxPanel::Refill(unsigned parts, bool replaced)
{
    // Changes to other parts of the project don't concern this page, unless the whole project was
    // replaced.
    if (!replaced && !(parts & PartClipBox)) return;
    // Must be copied before ShowList overwrites clips, as the comparison below needs both lists.
    const std::vector<ClipboxRecord> before = clips;
    ShowList();
    if (replaced) {
        grid.Select(-1);
        grid.GoToPage(PagedItemGrid::FirstPage);
    } else if (clips.size() != before.size()) {
        // Selects the clip that Undo has returned or, as in the other lists, the one after a removed clip.
        const int changed = int(std::ranges::mismatch(clips, before).in1 - clips.begin());
        // If B is removed from A, B, C, the lists differ at 1, and C is selected. If C is removed,
        // they differ at 2, which is limited to 1, so B is selected. An empty list gives -1, which
        // means no selection.
        grid.Select(std::min(changed, int(clips.size()) - 1));
    }
}

bool ClipboxPanel::IsLive(int command) const
{
    // Without a page for the media library nothing could receive the clip.
    return HasCommand(command) && (command != ID_ADD_TO_LIBRARY || FindPage(PageNumber::MediaLibrary));
}

void ClipboxPanel::OnPaint(const CDC& dc)
{
    TaskPage::OnPaint(dc);
    if (!clips.empty()) return;
    DrawHint(dc, hintPicture.get(),
             "Your recordings, films, sounds and pictures lie here.\n\n"
             "Click \"Record screen\" to make the first one,\n"
             "or \"Import\" to choose files.");
}

LRESULT ClipboxPanel::OnTimer(WPARAM timer, LPARAM)
{
    if (timer == RecorderTimer) LookForRecording();
    if (timer == ProgressTimer) ShowProgress();
    // While the page is hidden the timer goes on, so the retry happens soon after it is shown. If
    // files are still missing then, OnThumbnail starts the timer again.
    if (timer == MissingFilesTimer && IsWindowVisible(*this)) {
        KillTimer(*this, MissingFilesTimer);
        MakePictures();
    }
    return 0;
}

// A film may have been replaced.
LRESULT ClipboxPanel::OnHistoryAmended(WPARAM, LPARAM)
{
    MakePictures();
    return 0;
}

// Recording and importing.

void ClipboxPanel::RecordScreen()
{
    // The recorder may need the microphone and the webcam. It may also be used for a long time.
    host.FinishWork();
    std::ignore = project.FinishSaving();
    // One recorder at a time: while a result is awaited, a second start is ignored.
    if (recorder.IsWaiting()) return;
    if (!recorder.Start(*this)) {
        AfxMessageBox("The recorder could not be started:\n" + RecorderLink::ProgramPath());
        return;
    }
    // LookForRecording sets this back to 0 when the recorder has ended.
    WriteProfileInt(Places().LogConfigPath(), "Recorder", "IsOpen", 1);
    progress.reset();
    // Comes after the successful start, because LookForRecording is what shows the window again.
    // After a failed start the editor would stay hidden.
    ShowWindow(GetAncestor(*this, GA_ROOT), SW_HIDE);
    SetTimer(*this, RecorderTimer, RecorderPeriod, nullptr);
}

void ClipboxPanel::LookForRecording()
{
    const std::optional<RecorderLink::Result> result = recorder.Poll();
    if (!result) return;
    // Must come before the message boxes here and in Add. They process messages, so a running
    // timer would call this method again while one is open.
    KillTimer(*this, RecorderTimer);
    WriteProfileInt(Places().LogConfigPath(), "Recorder", "IsOpen", 0);
    const HWND editor = GetAncestor(*this, GA_ROOT);
    ShowWindow(editor, SW_SHOW);
    SetForegroundWindow(editor);
    AddRecordings(result->files);
    if (result->crashed)
        AfxMessageBox("The recorder ended unexpectedly. What it had recorded is recovered when you press "
                      "\"Record screen\" again.");
}

void ClipboxPanel::RecordVoice()
{
    AudioRecordDialog dialog(host, *this);
    if (dialog.DoModal() == IDOK) AddRecordings({dialog.workingPath});
}

void ClipboxPanel::WebCapture()
{
    WebcamRecordDialog dialog(host, *this);
    if (dialog.DoModal() == IDOK) AddRecordings({dialog.outputPath});
}

void ClipboxPanel::ImportRecordings()
{
    CStringArray paths = ChooseMediaFiles(GetAncestor(*this, GA_ROOT));
    // The check works on its own copy of the paths. No result means that the user has cancelled,
    // and then nothing is imported.
    const std::optional<CStringArray> encrypted = AskWithCancel("Loading ...", [=] {
        CStringArray found;
        std::ranges::copy_if(paths, std::back_inserter(found), IsEncryptedRecording);
        return found;
    });
    if (!encrypted) return;
    CString refused;
    for (const CString& path : *encrypted) {
        // Encrypted recordings are left out and named in one message, while the others are still
        // imported: of three files with one encrypted, two are added.
        std::erase(paths, path);
        refused += "\n" + path;
    }
    if (!refused.empty()) AfxMessageBox(LoadText(IDS_ENCRYPTED_RECORDING) + refused);
    if (paths.empty()) return;
    AddRecordings(paths);
    // ShowProgress decides after the delay whether a window is still needed.
    SetTimer(*this, ProgressTimer, ProgressDelay, nullptr);
}

void ClipboxPanel::AddRecordings(const CStringArray& paths)
{
    Add(paths, true);
}

// Leaves the selection alone if the user can see the page and may be working with it.
void ClipboxPanel::ReceiveRecordings(const CStringArray& paths)
{
    Add(paths, !IsWindowVisible(*this));
}

void ClipboxPanel::Add(const CStringArray& paths, bool select)
{
    // AddToList changes clips, so the old size has to be kept to see whether there is anything to
    // save.
    const size_t before = clips.size();
    AddToList(paths);
    int first = -1;
    CString refused;
    for (const CString& path : paths) {
        // The project decides what it accepts, so the result is looked up instead of assumed. The
        // path must be converted as in AddToList, or it wouldn't be found. A clip that was already
        // in the list counts as found and can be selected.
        const size_t index = IndexOf(StorablePath(path));
        if (index == clips.size())
            refused += "\n" + path;
        else if (first < 0)
            first = int(index);
    }
    if (select && first >= 0) grid.Select(first);
    if (clips.size() != before) project.SaveClipBox();
    if (!refused.empty())
        AfxMessageBox("The path is too long for a project. Move the file to a folder with a shorter one:" +
                      refused);
}

// The samples are only saved when the user changes the list, so that starting the program creates no project.
void ClipboxPanel::LoadSamples()
{
    const CString folder = Places().DataFile("samples");
    CStringArray paths = ListFilesInFolder(folder);
    std::ranges::sort(paths);
    for (CString& path : paths) path = folder + "\\" + path;
    // Add would also save, select and show messages.
    AddToList(paths);
}

void ClipboxPanel::AddToList(const CStringArray& paths)
{
    std::vector<ClipboxRecord> added;
    for (const CString& path : paths) added.push_back({NewRecordId(), StorablePath(path)});
    project.AddToClipBox(added);
    ShowList();
}

// Returns clips.size() if the path isn't in the list.
size_t ClipboxPanel::IndexOf(const CString& path) const
{
    return std::ranges::find(clips, path, &ClipboxRecord::path) - clips.begin();
}

void ClipboxPanel::ShowList()
{
    // The order matters: MakePictures needs the new clips, and the grid must know their number
    // before it is asked for its page.
    clips = project.ClipBox();
    grid.SetItemCount(int(clips.size()));
    grid.Show(!clips.empty());
    MakePictures();
    Invalidate();
}

// Only those of the visible page, because a list of hundreds of films would take minutes.
void ClipboxPanel::MakePictures()
{
    CStringArray paths;
    for (const ClipboxRecord& clip : clips) paths.push_back(clip.path);
    // Both ends are limited to the list. With 20 clips and pages of 9, the page that starts at 18
    // gives the range from 18 to 20.
    const auto first = paths.begin() + std::min<ptrdiff_t>(grid.FirstOnPage(), std::ssize(paths));
    const auto end = first + std::min<ptrdiff_t>(grid.PageSize(), paths.end() - first);
    thumbnails.Want({first, end}, paths);
    FollowProgress();
}

void ClipboxPanel::ShowProgress()
{
    // The progress window would cover an open dialog and block its clicks.
    if (!MayShowDialog(*this)) return;
    // Stopped only now, so that while a dialog is open the timer keeps trying every 400 ms.
    KillTimer(*this, ProgressTimer);
    // The window of an earlier import may still exist.
    const size_t waiting = thumbnails.Waiting();
    if (waiting == 0 || recorder.IsWaiting()) return;
    // Is at least 1 here, which FollowProgress relies on when it divides by it.
    progressTotal = waiting;
    progress.emplace(GetAncestor(*this, GA_ROOT)).message = "Loading ...";
    progress->Create();
    progress->ShowProgress(true, false);
}

void ClipboxPanel::OnThumbnail(const CString& path)
{
    grid.InvalidateItem(int(IndexOf(path)));
    FollowProgress();
    // Setting a timer that is already running just restarts its period, so several missing files
    // lead to one retry.
    if (thumbnails.LacksFiles()) SetTimer(*this, MissingFilesTimer, MissingFilesPeriod, nullptr);
}

void ClipboxPanel::FollowProgress()
{
    if (!progress) return;
    // Turning a page can request more pictures than were waiting at the start. Without the limit
    // the unsigned subtraction below would wrap around; with it, the display falls back to 0. With
    // a total of 8 and 6 waiting it shows 25 percent.
    const size_t waiting = std::min(thumbnails.Waiting(), progressTotal);
    progress->job->percent = int((progressTotal - waiting) * 100 / progressTotal);
    progress->Invalidate();
    // If a dialog is open over the progress window, closing the window now would also close the dialog.
    if (waiting == 0 && IsWindowEnabled(*progress)) progress.reset();
}

// The selected clip.

std::optional<CString> ClipboxPanel::SelectedPath() const
{
    // Has to come before the access, as the grid uses -1 for no selection.
    if (!RequireSelection(grid.Selected(), clips.size())) return {};
    return clips[grid.Selected()].path;
}

void ClipboxPanel::ShowClipMenu()
{
    CPoint point = grid.clickPoint;
    // The click point is relative to the grid, but a menu is placed in screen coordinates.
    ClientToScreen(grid, &point);
    ShowMenu(IDR_CLIP_MENU, point);
}

void ClipboxPanel::AddToTimeline()
{
    if (const auto path = SelectedPath()) project.DropMedia(*path);
}

void ClipboxPanel::PreviewSelected()
{
    if (const auto path = SelectedPath()) PreviewMediaFile(*path);
}

void ClipboxPanel::RemoveSelected()
{
    // The index also fits the project's list, because clips is a copy of it in the same order.
    if (SelectedPath()) project.RemoveFromClipBox(grid.Selected());
}

void ClipboxPanel::AddToMediaLibrary()
{
    if (const auto path = SelectedPath()) {
        // Lives only until the end of this block, so the views must use it during the call and not
        // keep the pointer.
        const MediaDropPayload payload{*path};
        project.NotifyViews(UWM_MEDIA_LIBRARY_CHANGED, 0, LPARAM(&payload));
    }
}

void ClipboxPanel::ShowProperties()
{
    if (const auto path = SelectedPath()) ShowMediaProperties(*this, *path);
}
