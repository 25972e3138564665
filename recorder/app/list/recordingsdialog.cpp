/*
 * Fills the window with the files of a folder and completes them in the background. ReadFolder
 * replaces the rows; then durationReader fetches the missing durations one after another, and
 * pictureReader the picture and facts of the selected file. Both threads work on copies and hand
 * their result to a posted function, which changes the dialog unless the thread was stopped
 * meanwhile. Row numbers are indexes into files, so the list and files must change together, after
 * StopReading. Both threads also hold a copy of fileUse, which tells CloseFiles when they have
 * ended.
 */
#include "recorder/app/list/recordingsdialog.h"

#include <algorithm>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/system/waiting.h"
#include "framework/resources.h"
#include "recorder/app/tooltable.h"
#include "recorder/resource.h"
#include "recorder/tools/longwork.h"
#include "recorder/tools/stillpicture.h"
#include "skin/controls/skinmenu.h"
#include "skin/itemrect.h"
#include "skin/lists/listrows.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr DWORD TimeToRepaint = 200, TimeToLookForCancel = 100;

struct Column
{
    int title, width; // 0: the space that the others leave
    int alignment;
    CString (*text)(const ListedFile& file, int row);
};
constexpr Column Columns[] = {
    {IDS_COLUMN_NUMBER, 40, LVCFMT_LEFT, [](auto&, int row) { return Format("%d", row + 1); }},
    {IDS_COLUMN_FILE, 0, LVCFMT_LEFT, [](auto& file, int) { return GetFileNameOfPath(file.path); }},
    {IDS_COLUMN_DURATION, 68, LVCFMT_RIGHT, [](auto& file, int) { return file.duration.value_or(""); }},
    {IDS_COLUMN_SIZE, 76, LVCFMT_RIGHT, [](auto& file, int) { return BytesText(file.bytes); }},
    {IDS_COLUMN_DATE, 116, LVCFMT_LEFT, [](auto& file, int) { return DateText(file.written); }},
};

struct FoundFiles
{
    std::vector<ListedFile> files;
    int selected = 0;        // the row of the file to select
    bool isComplete = false; // whether the folder could be read
};

FoundFiles FindFiles(const CString& folder, const CStringArray& wanted, const std::vector<ListedFile>& known)
{
    FoundFiles found{.files = ListRecordingFiles(folder, known), .isComplete = CanReadFolder(folder)};
    for (const CString& path : wanted) {
        auto place = std::ranges::find(found.files, path, &ListedFile::path);
        if (place == found.files.end() && FileExists(path)) // the path may be written in another way
            place = std::ranges::find_if(found.files,
                                         [&, bytes = GetFileSizeByName(path)](const ListedFile& file) {
                                             // The sizes are compared first, so that IsSameFile is
                                             // only asked about files of equal size.
                                             return file.bytes == bytes && IsSameFile(file.path, path);
                                         });
        if (place == found.files.end()) continue;
        found.selected = int(place - found.files.begin());
        break;
    }
    return found;
}

} // namespace

RecordingsDialog::RecordingsDialog() : SkinDialog(IDD_RECORDER_MAIN)
{
    startHidden = hideOnClose = true;
    Control(IDC_RECORDINGS_LIST, list);
    Control(IDC_OUTPUT_FOLDER_LINK, folderLink);
    folderLink.link.isFolder = true;
    // The ids of the buttons must follow each other without gaps: OpenMenu subtracts
    // IDC_FIRST_MENU and takes the result as the index of both the button and its popup menu.
    for (int id = IDC_FIRST_MENU; FlatButton & button : menuButtons) {
        button.quiet = true;
        button.takesFocus = false;
        Control(id++, button);
    }
    OnCommandRange(IDC_FIRST_MENU, IDC_LAST_MENU, &RecordingsDialog::OpenMenu);
    OnCommand(IDC_PLAY_SELECTED, &RecordingsDialog::PlaySelected);
    OnNotify(IDC_RECORDINGS_LIST, NM_DBLCLK, &RecordingsDialog::PlaySelected);
    OnNotify(IDC_RECORDINGS_LIST, LVN_ITEMCHANGED, &RecordingsDialog::OnItemChanged);
    OnMessage(WM_CONTEXTMENU, &RecordingsDialog::OnContextMenu);
    OnMessage(WM_SHOWWINDOW, &RecordingsDialog::OnShowWindow);
}

bool RecordingsDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    int rest = list.ClientRect().Width();
    // The fixed columns take 40 + 68 + 76 + 116 = 300, so at a scale of 100 percent a list 500
    // wide leaves 200 for the file name. This needs a loop of its own, because the flexible column
    // is added before the last ones.
    for (const Column& column : Columns) rest -= Scale(column.width);
    for (const Column& column : Columns)
        list.AddColumn(LoadText(column.title), column.width ? Scale(column.width) : rest, column.alignment);
    list.CreateScrollBars();
    list.ShowWithVerticalBar();
    picturePanel.Create(*this);
    picturePanel.Move(ItemRect(*this, IDC_PICTURE_PLACE));
    return false;
}

// The user can close this window from the taskbar even while a dialog is open over it. Hiding the window
// would also hide the dialog, and nobody could end the dialog any more. So a window that a dialog has
// disabled stays.
void RecordingsDialog::OnCancel()
{
    // A minimised window is enabled even if a dialog is open over it. Restoring the window disables it again.
    if (IsIconic(*this)) ShowWindow(*this, SW_RESTORE);
    if (IsWindowEnabled(*this)) Show(false);
}

void RecordingsDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    list.PaintHeaderStrip(dc);
}

void RecordingsDialog::ShowRecordings(const CString& folder)
{
    // OnShowWindow stops the readers only when the window is hidden, so those started here go on
    // when it appears.
    ReadFolder(folder);
    ShowWindow(*this, SW_SHOWNORMAL);
    SetForegroundWindow(*this);
    SetFocus(list);
}

void RecordingsDialog::ReadFolder(const CString& folder, CStringArray wanted)
{
    StopReading();
    // The selection must be asked for before the rows and files are replaced below.
    if (wanted.empty()) wanted = {SelectedFile()};
    folderLink.SetText(folder);
    folderLink.link.text = folder;
    // The function has copies of all it needs and doesn't touch the dialog. Without a result, the
    // empty FoundFiles has isComplete false, so ShowSelected reports an unreadable folder and not
    // an empty one.
    std::optional<FoundFiles> found = AskWithCancel(
        LoadText(IDS_PREPARING), [=, known = files] { return FindFiles(folder, wanted, known); });
    if (!found) found.emplace();
    const RedrawPause pause(list);
    list.Clear();
    files = std::move(found->files);
    hasReadFolder = found->isComplete;
    for (size_t row = 0; row < files.size(); ++row) {
        list.AddRow({});
        ShowTexts(int(row));
    }
    // Selecting a row leads to ShowSelected through OnItemChanged. An empty list has no row to
    // select, so it is called directly.
    files.empty() ? ShowSelected() : SelectListRow(found->selected, list);
    ReadNextDuration();
}

void RecordingsDialog::ShowTexts(int row)
{
    for (int column = 0; const Column& shown : Columns)
        list.SetCellText(row, column++, shown.text(files[row], row));
}

// Starts with the visible rows.
void RecordingsDialog::ReadNextDuration()
{
    const auto isUnknown = [](const ListedFile& file) { return !file.duration; };
    const auto firstVisible =
        files.begin() + std::clamp<ptrdiff_t>(list.Send(LVM_GETTOPINDEX), 0, std::ssize(files));
    // With 10 files and row 6 at the top, this looks at rows 6 to 9 and then at 0 to 5. When no
    // duration is unknown, the chain of readers ends.
    auto next = std::find_if(firstVisible, files.end(), isUnknown);
    if (next == files.end()) next = std::find_if(files.begin(), firstVisible, isUnknown);
    if (next == files.end()) return;
    durationReader.Release();
    durationReader = CThread([this, path = next->path, row = next - files.begin(), post = Poster(),
                              use = fileUse](std::stop_token stop) {
        // The captured text is computed here, on the reader's thread, before anything is posted.
        // Only the body runs later.
        post([this, stop, row, text = DurationText(path, stop)] {
            if (stop.stop_requested()) return;
            // Even an empty text counts as known from now on. Otherwise an unreadable file would
            // be tried again and again.
            files[row].duration = text;
            ShowTexts(int(row));
            ReadNextDuration();
        });
    });
}

// While the list is hidden, the user may be recording. ShowRecordings continues.
LRESULT RecordingsDialog::OnShowWindow(WPARAM isShown, LPARAM)
{
    if (!isShown) StopReading();
    return Default();
}

CString RecordingsDialog::SelectedFile() const
{
    // A negative row becomes a very large size_t, so one comparison covers a missing selection as
    // well as an empty list.
    const size_t row = list.Selected();
    return row < files.size() ? files[row].path : "";
}

void RecordingsDialog::StopReading()
{
    durationReader.Release();
    pictureReader.Release();
}

bool RecordingsDialog::CloseFiles()
{
    StopReading();
    // Keeps the event alive for the wait, because the FileUse itself may be destroyed before or
    // during it.
    const std::shared_ptr<CHandle> end = fileUse->end;
    // Gives up the dialog's own share, or the event would never be set. If no thread has a copy,
    // the FileUse ends in this statement and the wait returns at once.
    const std::weak_ptr<FileUse> use = std::exchange(fileUse, nullptr);
    const bool isClosed =
        RunWithProgress(*this, LoadText(IDS_PREPARING), [&](const ProgressCallback& onProgress) {
            // Waits in short steps, so that Cancel is noticed after about 100 ms even if the disk
            // never answers.
            while (WaitForSingleObject(*end, TimeToLookForCancel) == WAIT_TIMEOUT)
                if (!onProgress(0)) return false;
            return true;
        });
    fileUse = use.lock(); // after Cancel, a file may still be open
    // The event stays set once it has been signalled, so new readers need a new FileUse. One that
    // a thread still holds is kept, and the next CloseFiles waits for that thread too.
    if (!fileUse) fileUse = std::make_shared<FileUse>();
    return isClosed;
}

void RecordingsDialog::MakeWay()
{
    if (!IsWindowVisible(*this)) return;
    Show(false);
    StopReading();
    PauseWithMessages(TimeToRepaint);
}

LRESULT RecordingsDialog::OnItemChanged(const NMLISTVIEW& change)
{
    // Only a change of the selection counts. From 0 to LVIS_FOCUSED | LVIS_SELECTED (3) the
    // difference contains LVIS_SELECTED (2); from 2 to 3 it is only the focus (1), and the picture
    // isn't read again.
    if ((change.uNewState ^ change.uOldState) & LVIS_SELECTED) ShowSelected();
    return 0;
}

void RecordingsDialog::ShowSelected()
{
    const CString path = SelectedFile();
    // The old picture goes at once, and the file name stands in for the facts until the new reader
    // has finished.
    pictureReader.Release();
    picturePanel.SetPicture(nullptr);
    SetItemText(IDC_FILE_FACTS, !files.empty()  ? GetFileNameOfPath(path)
                                : hasReadFolder ? LoadText(IDS_NO_RECORDINGS)
                                                : LoadText(IDS_FOLDER_UNREADABLE));
    for (const int id : {IDC_PLAY_SELECTED, ID_USE_IN_EDITOR}) EnableWindow(Item(id), !path.empty());
    if (path.empty()) return;
    // PictureRect is asked here, before the thread starts, so that the thread doesn't need the
    // panel.
    pictureReader = CThread([this, path, place = picturePanel.PictureRect(), post = Poster(),
                             use = fileUse](std::stop_token stop) {
        const auto picture = ScaleToFit(ThumbnailOf(path), place);
        post([this, stop, picture, facts = DescribeFile(path, stop)] {
            if (stop.stop_requested()) return;
            picturePanel.SetPicture(picture);
            SetItemText(IDC_FILE_FACTS, facts);
        });
    });
}

void RecordingsDialog::PlaySelected()
{
    if (Fulfils(SelectedFile(), Tool::AnyFile)) PlayFile(SelectedFile());
}

void RecordingsDialog::OpenMenu(int buttonId)
{
    const int popup = buttonId - IDC_FIRST_MENU;
    const CRect button = menuButtons[popup].WindowRect();
    SetFocus(list);
    TrackMenu(IDR_MAIN_MENU, popup, {int(button.left), int(button.bottom)});
}

// The keyboard's menu key passes no position.
LRESULT RecordingsDialog::OnContextMenu(WPARAM window, LPARAM point)
{
    if (HWND(window) != list) return Default();
    const CPoint mouse = CPoint::FromMessage(point);
    TrackMenu(IDR_LIST_MENU, 0, mouse == CPoint(-1, -1) ? list.WindowRect().Center() : mouse);
    return 0;
}

void RecordingsDialog::TrackMenu(int menuId, int popup, CPoint point)
{
    SkinMenu menu(menuId);
    // Which commands are enabled is decided by the derived class, for both the main menu and the
    // context menu.
    menu.EnableCommands([this](int command) { return IsPossible(command); });
    menu.Track(*this, point, popup);
}
