/*
 * Lets the user choose a source, a destination and a compressor, and encodes the film on a worker
 * thread while the dialog stays open. StartCompress reads the controls into job, MayStart checks
 * the paths, and the worker gets its own copy of the job. Whether worker holds a thread is the
 * state that ShowButtons and Stop go by. The worker reports back with a posted call to Finish,
 * which clears that state. While the user is asked about cancelling, the shared flag isAsking
 * holds the worker in its progress callback.
 */
#include "recorder/tools/avi/avicompressdialog.h"

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "framework/app.h"
#include "framework/filename.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "recorder/resource.h"
#include "recorder/settings/recordersettings.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/losses.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr char Section[] = "DidUzevediv", CompressorKey[] = "CompressorNumber";
// An index into AviCompressors(), where 1 is H.264. It must change if the table is ever reordered.
constexpr int UsualCompressor = 1;

// The conversion to size_t turns a negative number into a huge one, so a single comparison rejects
// both "-1" and an index past the end. Text without a number counts as 0 and selects the first
// compressor.
int StoredCompressor(const CString& iniPath)
{
    const CString text = ReadProfileString(iniPath, Section, CompressorKey);
    const size_t stored = std::atoi(text.c_str());
    return !text.empty() && stored < AviCompressors().size() ? int(stored) : UsualCompressor;
}

// Returns nothing if the user cancels.
std::optional<bool> IsFile(const CString& path)
{
    return AskWithCancel(LoadText(IDS_PREPARING), [=] { return FileExists(path) && !IsFolder(path); });
}

} // namespace

AviCompressDialog::AviCompressDialog(const ToolCall& call)
    : SkinDialog(IDD_AVI_COMPRESS, call.owner), iniPath(call.settings.programFolder + "\\DidUzevediv.ini")
{
    title = LoadText(IDS_TITLE_COMPRESS_AVI);
    // No window exists yet, so this only fills job. The controls get the values through the fields
    // bound below.
    if (HasExtension(call.file, ".avi")) TakeSource(call.file);
    Control(IDC_COMPRESSOR, compressors);
    Control(IDC_COMPRESS_VIDEO, video);
    Field(IDC_COMPRESS_SOURCE, &job.source);
    Field(IDC_COMPRESS_DESTINATION, &job.destination);
    Field(IDC_KEEP_SOUND, &job.keepSound);
    Choice(IDC_COMPRESSOR, job.compressor);
    OnCommand(IDC_COMPRESS_CHOOSE_SOURCE, &AviCompressDialog::ChooseSource);
    OnCommand(IDC_COMPRESS_CHOOSE_DESTINATION, &AviCompressDialog::ChooseDestination);
    OnControl(IDC_COMPRESS_SOURCE, EN_CHANGE, &AviCompressDialog::OnSourceChanged);
    OnControl(IDC_COMPRESS_DESTINATION, EN_CHANGE, &AviCompressDialog::ShowButtons);
    OnControl(IDC_COMPRESSOR, CBN_SELCHANGE, &AviCompressDialog::RememberCompressor);
    OnCommand(IDC_PLAY_SOURCE, &AviCompressDialog::PlaySource);
    OnCommand(IDC_PLAY_DESTINATION, &AviCompressDialog::PlayDestination);
    OnCommand(IDC_COMPRESS_STOP, &AviCompressDialog::Stop);
    OnCommand(IDC_START_COMPRESS, &AviCompressDialog::StartCompress);
}

bool AviCompressDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    // The position in the list is stored and later indexes the table, so the list must keep the
    // table's order.
    for (const AviCompressor& compressor : AviCompressors()) compressors.Add(compressor.name);
    compressors.Select(StoredCompressor(iniPath));
    ShowButtons();
    return true;
}

// Returns true without asking if nothing runs or the work is already stopping. Finish can run
// while the message box is open and reset worker, so worker is tested again afterwards. The stop
// is requested before isAsking is cleared: in the opposite order, the waiting worker could go on
// and complete the film after the user chose to cancel it.
bool AviCompressDialog::MayCancelWork()
{
    if (!worker || isStopping) return true;
    *isAsking = true; // so that the work replaces no older film
    const bool mayCancel = AfxMessageBox(IDS_CANCEL_PROGRESS, MB_YESNO | MB_DEFBUTTON2) == IDYES;
    if (mayCancel && worker) worker->RequestStop();
    *isAsking = false;
    return mayCancel;
}

void AviCompressDialog::OnCancel()
{
    if (!MayCancelWork()) return;
    if (worker) worker->Release();
    video.Close();
    EndDialog(IDCANCEL);
}

// Suggests a destination beside the source, so "C:\a.avi" gives "C:\aX.avi". It changes only job,
// and the caller must bring the values to the controls.
void AviCompressDialog::TakeSource(const CString& path)
{
    job.source = path;
    job.destination = WithoutExtension(path) + "X.avi";
    const std::optional<FileFacts> facts = AskForFileFacts(path);
    isSilent = facts && facts->audio.empty(); // after Cancel, the film may have sound
    job.keepSound = !isSilent;
}

// Nothing is known yet about a film whose path is typed, so keep its sound.
void AviCompressDialog::OnSourceChanged()
{
    // Setting the text from job also sends EN_CHANGE, but then both paths are equal and the known
    // silence is kept.
    if (isSilent && ItemText(IDC_COMPRESS_SOURCE) != job.source) {
        isSilent = false;
        CheckDlgButton(*this, IDC_KEEP_SOUND, BST_CHECKED);
    }
    ShowButtons();
}

void AviCompressDialog::ChooseSource()
{
    const CString path = ChooseOpenFile(
        *this, {{"Video files (*.mpg, *.mpeg, *.avi, *.qt, *.mov)", "*.mpg;*.mpeg;*.avi;*.qt;*.mov"}},
        "Select an input file...");
    if (path.empty()) return;
    video.Close();
    // UpdateData(false) below writes all bound controls, so their present values must be read
    // first. Otherwise, a new dialog that shows compressor 1 would jump to 0, the initial value in
    // job.
    UpdateData(true);
    TakeSource(path);
    UpdateData(false);
}

void AviCompressDialog::ChooseDestination()
{
    const CString path = ChooseTarget(*this, FiltersFor({".avi"}), ItemText(IDC_COMPRESS_DESTINATION),
                                      {ItemText(IDC_COMPRESS_SOURCE)});
    if (!path.empty()) SetItemText(IDC_COMPRESS_DESTINATION, path);
}

void AviCompressDialog::RememberCompressor()
{
    // Windows sends CBN_SELCHANGE only for a choice by the user, so the selection in OnInitDialog
    // isn't written back.
    WriteProfileInt(iniPath, Section, CompressorKey, compressors.Selected());
}

void AviCompressDialog::Play(const CString& path)
{
    // After Cancel, this holds no value and neither message appears.
    const std::optional<bool> isFile = IsFile(path);
    if (isFile == false)
        AfxMessageBox("The specified file does not exist.\r\n\r\nPlease provide a valid media filename.");
    else if (isFile && !video.Play(path))
        AfxMessageBox("Could not render selected file");
}

void AviCompressDialog::Stop()
{
    // Without work, the same button stops the film that is playing.
    if (!worker) return video.Stop();
    // The work may have ended during the question, and then there is no worker left to stop.
    if (!MayCancelWork() || !worker) return;
    isStopping = true;
    worker->RequestStop();
}

// Each check can be cancelled, which gives an empty optional. Comparing with true or false
// explicitly makes that case refuse the start without a message.
bool AviCompressDialog::MayStart() const
{
    const std::optional<bool> hasSource = IsFile(job.source);
    if (hasSource == false) AfxMessageBox(IDS_FILE_MISSING);
    if (hasSource != true) return false;
    const std::optional<FileFacts> facts = AskForFileFacts(job.source);
    if (!facts) return false;
    if (facts->video.empty()) {
        AfxMessageBox("Could not load source filter for file");
        return false;
    }
    const std::optional<bool> isSame = AskWithCancel(
        LoadText(IDS_PREPARING), [job = job] { return IsSameFile(job.source, job.destination); });
    if (isSame == true) AfxMessageBox(IDS_SAME_FILE);
    if (isSame != false) return false;
    const std::optional<bool> replaces = IsFile(job.destination);
    return replaces == false ||
           (replaces && AfxMessageBox(LoadText(IDS_REPLACE_FILE) + "\n" + job.destination,
                                      MB_YESNO | MB_DEFBUTTON2) == IDYES);
}

void AviCompressDialog::StartCompress()
{
    // Fills job from the controls. For the source "C:\Films\a.avi", the destination "b" becomes
    // "C:\Films\b.avi", and the dialog then shows that path.
    if (worker || !UpdateData(true)) return;
    // A name without a folder means the folder of the source.
    if (job.destination.find_first_of("\\/") == CString::npos)
        job.destination = GetFolderOfPath(job.source) + "\\" + job.destination;
    // Without it, no player and no list would know the film.
    if (!HasExtension(job.destination, ".avi")) job.destination += ".avi";
    UpdateData(false);
    const CString name = job.destination.substr(job.destination.find_last_of("\\/") + 1);
    if (!CheckFileName(name, IDS_NAME_NEEDED)) return;
    // The view may be playing the very file that is about to be replaced.
    video.Close();
    if (!MayStart()) return;
    // The worker uses copies, because it may outlive the dialog. Only the posted call uses this.
    worker.emplace([this, job = job, bar = Item(IDC_COMPRESS_PROGRESS), post = Poster(),
                    isAsking = isAsking](std::stop_token stop) {
        const WriteFaultScope ownWriteFaults;
        // A share of 0.25 sets the bar to 25. Returning false cancels the work.
        const AviCompression::Result outcome = job.Run([&](double part) {
            PostMessageW(bar, PBM_SETPOS, int(100 * part), 0);
            while (*isAsking && !stop.stop_requested()) Sleep(20);
            return !stop.stop_requested();
        });
        // Taken on the worker thread while ownWriteFaults still exists, and then handed to Finish
        // as text.
        const CString notes = outcome == AviCompression::Failed ? TakeWriteFault() : TakeKeptFiles();
        post([=, this] { Finish(outcome, stop.stop_requested(), notes); });
    });
    SetItemText(IDC_COMPRESS_STATUS, "Compressing to output file...");
    ShowButtons();
    SetFocus(Item(IDC_COMPRESS_STOP));
}

void AviCompressDialog::Finish(AviCompression::Result outcome, bool wasCancelled, const CString& notes)
{
    // This reads files, so the buttons must still wait.
    const CString lines = notes + (outcome == AviCompression::Failed ? "" : LossesOfChange(job.source));
    // ShowButtons reads worker, so this must come before it.
    worker.reset();
    isStopping = false;
    // The controls were disabled during the work, so job still has the destination that the worker
    // used. A failure keeps the result of an earlier run.
    if (outcome != AviCompression::Failed) result = job.destination;
    // Indexed by Result, so the order must match that enum. If the stop came too late and the film
    // is complete, the text says so.
    const char* const texts[] = {wasCancelled ? "Compression cancelled." : "Compression failed.",
                                 "Compression complete.",
                                 "The source is damaged: only a part of it was compressed."};
    SetItemText(IDC_COMPRESS_STATUS, texts[outcome]);
    PostMessageW(Item(IDC_COMPRESS_PROGRESS), PBM_SETPOS, 0, 0);
    ShowButtons();
    MessageBeep(MB_OK);
    // A user who cancelled needs no message box about the failure.
    if ((outcome != AviCompression::Failed || !wasCancelled) && !lines.empty())
        AfxMessageBox(texts[outcome] + lines);
}

// Call this after each change of worker. The stop button also works without a worker, because it
// stops playback too.
void AviCompressDialog::ShowButtons()
{
    const bool hasSource = !worker && !ItemText(IDC_COMPRESS_SOURCE).empty();
    const bool hasDestination = !worker && !ItemText(IDC_COMPRESS_DESTINATION).empty();
    for (const int id : {IDC_COMPRESS_SOURCE, IDC_COMPRESS_CHOOSE_SOURCE, IDC_COMPRESS_DESTINATION,
                         IDC_COMPRESS_CHOOSE_DESTINATION, IDC_COMPRESSOR, IDC_KEEP_SOUND})
        EnableWindow(Item(id), !worker);
    EnableWindow(Item(IDC_PLAY_SOURCE), hasSource);
    EnableWindow(Item(IDC_PLAY_DESTINATION), hasDestination);
    EnableWindow(Item(IDC_START_COMPRESS), hasSource && hasDestination);
    EnableWindow(Item(IDC_COMPRESS_STOP), worker || hasSource || hasDestination);
}

CString CompressAvi(const ToolCall& call)
{
    AviCompressDialog dialog(call);
    // The return value doesn't matter: closing the dialog ends it with IDCANCEL even after a film
    // was created.
    dialog.DoModal();
    return dialog.result;
}
