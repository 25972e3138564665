/*
 * Renames a recording together with the files that belong to it by name, so that either all of
 * them get new names or the earlier ones are changed back. RenameRecording shows the dialog, runs
 * the renaming through AskWithCancel and asks again with the reason if it failed. The typed name
 * stays in the dialog object meanwhile.
 */
#include "recorder/tools/files/recordingrenamedialog.h"

#include "common/files/paths.h"
#include "common/text/strings.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/filename.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "recorder/capture/recordingsession.h"
#include "recorder/resource.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/files/relatedfiles.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr int LongestText = 240;

// Never replaces another file. Other programs look at new files, and players keep them open for a moment.
bool Rename(const CString& from, const CString& to)
{
    const auto move = [&] { return MoveFileW(WidePath(from).c_str(), WidePath(to).c_str()); };
    // MoveFileW fails if the new name exists. The second attempt is made only if the name is still
    // free and CanBeReplaced agrees.
    return move() || (!FileExists(to) && CanBeReplaced(from) && move());
}

// Also renames the further parts, the marks and the webcam film, which belong to the recording by their
// names. Returns a message that explains why all keep their names, or an empty text.
CString RenameWithRelatedFiles(const CString& from, const CString& to, const std::stop_token& stop)
{
    const bool exists = FileExists(from); // waits until the disk responds; meanwhile, the user may cancel
    // The token isn't looked at again, so a cancellation can't leave the files half renamed.
    if (stop.stop_requested()) return {};
    // The recording must stay first, because the messages below recognise it by its position.
    std::vector<std::pair<CString, CString>> names{{from, to}};
    const CStringArray parts = PartsOf(from);
    // The first element is the recording itself, which is already in the list. So parts[1] becomes
    // part 2 of the new name.
    for (int part = 1; part < std::ssize(parts); ++part)
        names.emplace_back(parts[part], NameOfPart(to, part + 1));
    names.emplace_back(MarksFileOf(from), MarksFileOf(to));
    const CStringArray films = OwnsWebcamFilm(from) ? WebcamFilesOf(from) : CStringArray();
    for (int part = 1; part <= std::ssize(films); ++part)
        names.emplace_back(films[part - 1],
                           part == 1 ? WebcamFilmOf(to) : NameOfPart(WebcamFilmOf(to), part));
    // A missing companion would count as a failed renaming and undo the others. The recording
    // stays in the list even if it is missing, so that this is reported.
    std::erase_if(names, [&](const auto& name) { return name.first != from && !FileExists(name.first); });

    // The search does the renaming itself and stops at the first failure. If the recording doesn't
    // exist, it counts as failed without an attempt.
    const auto failed = exists ? std::ranges::find_if_not(
                                     names, [](const auto& name) { return Rename(name.first, name.second); })
                               : names.begin();
    if (failed == names.end()) return {};
    const bool isTaken = FileExists(failed->second);
    CString reason = LoadText(isTaken ? IDS_NAME_TAKEN : IDS_NOT_RENAMED);
    // The user only knows the name of the recording itself.
    if (failed != names.begin()) reason += "\n" + (isTaken ? failed->second : failed->first);
    // Gives the files before the failed one their old names back. If the third fails, these are
    // the first two.
    for (auto renamed = names.begin(); renamed != failed; ++renamed) Rename(renamed->second, renamed->first);
    return reason;
}

} // namespace

RecordingRenameDialog::RecordingRenameDialog(HWND parent, const CString& name, int templateId,
                                             double mostBytes)
    : SkinDialog(templateId, parent), name(name)
{
    title = LoadText(IDS_TITLE_NEW_NAME);
    // The parameter hides the member of the same name, but the field must be bound to the member,
    // which outlives the constructor.
    Field(IDC_NEW_NAME, &this->name, 0, mostBytes);
}

bool RecordingRenameDialog::OnInitDialog()
{
    SetItemText(IDC_NEW_NAME_LABEL, title + ":");
    // Windows applies this limit to what the user types or pastes, not to text that the program
    // sets.
    SendMessageW(Item(IDC_NEW_NAME), EM_LIMITTEXT, LongestText, 0);
    return SkinDialog::OnInitDialog();
}

void RecordingRenameDialog::OnOK()
{
    if (!UpdateData(true)) return;
    name = Trim(name);
    // With an extension, the complete file name is checked, and the dialog stays open if it isn't
    // accepted.
    if (!extension || CheckFileName(name + *extension, IDS_NAME_NEEDED)) EndDialog(IDOK);
}

CString RenameRecording(const ToolCall& call)
{
    RecordingRenameDialog dialog(call.owner, GetFileTitleOfPath(call.file));
    dialog.extension = GetFileExtension(call.file);
    while (dialog.DoModal() == IDOK) {
        const CString target = GetFolderOfPath(call.file) + "\\" + dialog.name + *dialog.extension;
        // An unchanged name ends the tool like a cancellation, with an empty result.
        if (target == call.file) break;
        const std::optional<CString> obstacle =
            AskWithCancel(LoadText(IDS_CHANGING), [=, file = call.file](const std::stop_token& stop) {
                return RenameWithRelatedFiles(file, target, stop);
            });
        // Nothing means that the user cancelled, an empty text means success, and any other text
        // is the reason for a failure.
        if (!obstacle) break;
        if (obstacle->empty()) return target;
        AfxMessageBox(*obstacle);
    }
    return {};
}
