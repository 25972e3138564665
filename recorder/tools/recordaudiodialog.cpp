/*
 * Records a voice into a working file and brings it to the destination when the user presses OK.
 * ChooseFile protects an earlier take, either by moving on to an unused working path or by asking.
 * OnOK ends the recording, completes the typed name and calls SaveToDestination, unless both paths
 * mean the same file. The member showPath decides whether the user sees the path, and also who
 * removes the working file after saving.
 */
#include "recorder/tools/recordaudiodialog.h"

#include "common/files/fileaccess.h"
#include "common/files/filedialogs.h"
#include "common/files/paths.h"
#include "common/text/strings.h"
#include "framework/app.h"
#include "framework/filedraft.h"
#include "framework/filename.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/resource.h"
#include "recorder/tools/longwork.h"
#include "recorder/tools/resource.h"
#include "recorder/tools/tool.h"
#include "skin/itemrect.h"
#include "skin/windows/askwithcancel.h"

static const CStringArray Extensions{".wav", ".wma", ".mp3", ".aac", ".mpa", ".m4a", ".flac", ".mp2", ".ac3"};

// A name can contain a dot, for example in a date.
static CString CompletePath(const CString& typed, const CString& model)
{
    if (typed.empty()) return model;
    const auto hasExtension = [&](const CString& extension) { return HasExtension(typed, extension); };
    // A network path or a drive counts as a folder: in "D:\a.mp3" the colon is at index 1. Other
    // names are placed in the folder of the model.
    const bool hasFolder = typed.starts_with("\\\\") || typed.find(":\\") == 1;
    // Only the listed endings count as an extension, so "talk 3.12" with an MP3 file as the model
    // becomes "talk 3.12.mp3".
    const CString extension = std::ranges::any_of(Extensions, hasExtension) ? "" : GetFileExtension(model);
    return (hasFolder ? "" : GetFolderOfPath(model) + "\\") + typed + extension;
}

RecordAudioDialog::RecordAudioDialog(HWND parent) : VoiceDialog(IDD_RECORD_AUDIO, parent)
{
    title = "Record Audio";
    Field(IDC_VOICE_PATH, &destinationPath);
    OnCommand(IDC_VOICE_BROWSE, &RecordAudioDialog::Browse);
}

bool RecordAudioDialog::OnInitDialog()
{
    // The inner assignment sets the member as well as the field.
    if (destinationPath.empty()) SetItemText(IDC_VOICE_PATH, destinationPath = workingPath);
    if (!showPath) RemovePathRow();
    return VoiceDialog::OnInitDialog();
}

void RecordAudioDialog::RemovePathRow()
{
    for (const int id : {IDC_VOICE_PATH_LABEL, IDC_VOICE_PATH, IDC_VOICE_BROWSE})
        ShowWindow(Item(id), SW_HIDE);
    // The buttons and the lower edge of the window go up by the height of the path field. If that
    // is 24, a button at 200 moves to 176.
    const int height = ItemRect(*this, IDC_VOICE_PATH).Height();
    for (const int id : {IDOK, IDCANCEL}) {
        const CRect button = ItemRect(*this, id);
        MoveWindow(Item(id), button.left, button.top - height, button.Width(), button.Height(), FALSE);
    }
    CRect window = WindowRect();
    window.bottom -= height;
    Move(window);
}

void RecordAudioDialog::Browse()
{
    const CString path = ChooseSaveFile(*this, {{"WAV (*.wav)", "*.wav"},
                                                {"WMA (*.wma)", "*.wma"},
                                                {"MP3 (*.mp3)", "*.mp3"},
                                                {"AAC (*.aac)", "*.aac"},
                                                {"MPA (*.mpa)", "*.mpa"}});
    // The path is remembered, so that OnOK doesn't ask about replacing the same file a second
    // time.
    if (!path.empty()) SetItemText(IDC_VOICE_PATH, agreedPath = path);
}

// Recording again must not destroy the earlier take. For dubbing, which hides the path, only one is of use.
bool RecordAudioDialog::ChooseFile()
{
    if (!showPath) {
        // The take can also come from an earlier dialog, so the file at the destination counts
        // too.
        const bool hasTake = HasRecording() || GetFileSizeByName(destinationPath) > 0;
        return !hasTake || AfxMessageBox(IDS_REPLACE_TAKE, MB_YESNO | MB_DEFBUTTON2) == IDYES;
    }
    if (!HasRecording()) return true;
    const std::optional<CString> next =
        AskWithCancel(LoadText(IDS_PREPARING), [path = workingPath] { return UnusedPath(path); });
    if (!next) return false;
    // The field follows the working path only while it still shows the old one. A name that the
    // user has entered stays.
    if (ItemText(IDC_VOICE_PATH) == workingPath) SetItemText(IDC_VOICE_PATH, *next);
    workingPath = *next;
    return true;
}

void RecordAudioDialog::OnOK()
{
    // A second press while the first one waits would save the recording twice.
    if (std::exchange(isStopping, true)) return;
    const bool isStopped = Stop();
    // Reset before the checks below, because they can return to the open dialog, where OK has to
    // work again.
    isStopping = false;
    if (!isStopped) return;
    UpdateData(true);
    destinationPath = CompletePath(Trim(destinationPath), workingPath);
    if (!HasRecording()) return EndDialog(IDOK);
    if (!CheckFileName(GetFileNameOfPath(destinationPath), IDS_NAME_NEEDED)) return;
    // The comparison is needed because a different spelling can name the working file itself.
    // Saving would then copy the file onto itself, and the deletion after it would destroy the
    // only take.
    const std::optional<bool> isSame = AskWithCancel(
        LoadText(IDS_PREPARING), [from = workingPath, to = destinationPath] { return IsSameFile(to, from); });
    if (!isSame) return;
    if (*isSame) return EndDialog(IDOK);
    if (showPath && destinationPath != agreedPath && !MayReplaceFile(destinationPath)) return;
    if (SaveToDestination()) {
        // With a hidden path the working file stays, and the caller has to delete it, as
        // RecorderDubDialog::Record does.
        if (showPath) ForceDeleteFile(workingPath);
        return EndDialog(IDOK);
    }
    if (!WasCancelled()) AfxMessageBox("Failed to write file.\n" + destinationPath + TakeWriteFault());
}

bool RecordAudioDialog::SaveToDestination()
{
    return RunWithProgress(*this, LoadText(IDS_SAVING_RECORDING), [&](const auto& onProgress) {
        // Equal extensions need only a copy. A different one, such as .wav for an .mp3 working
        // file, needs encoding.
        if (HasExtension(destinationPath, GetFileExtension(workingPath)))
            return CopySafely(workingPath, destinationPath, onProgress);
        return EncodeFilm({"-i", workingPath}, destinationPath, onProgress);
    });
}
