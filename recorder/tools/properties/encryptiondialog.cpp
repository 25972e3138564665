/*
 * Encrypts a recording with a password and then names the related files that can still be opened
 * without one. EncryptRecording gets the password from ChoosePassword, which looks at the present
 * state of the file and shows the dialog only for a recording that isn't encrypted. The protection
 * then runs with a progress display, and the search for open files follows in the same piece of
 * work.
 */
#include "recorder/tools/properties/encryptiondialog.h"

#include "common/files/paths.h"
#include "common/text/strings.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "playback/passworddialog.h"
#include "recfile/editing/recordingpassword.h"
#include "recorder/resource.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/files/relatedfiles.h"
#include "recorder/tools/longwork.h"
#include "recorder/tools/resource.h"
#include "skin/windows/askwithcancel.h"

// Returns the webcam film, the other parts of the recording, and the films and programs made or cut from it
// that anybody can still open, as lines.
static CString OpenFilesBeside(const CString& recording)
{
    // The search starts from the first part, whichever part was chosen.
    const CString first = FirstPartOf(recording);
    CString lines;
    const auto addOpen = [&](CString part) {
        const CString whole = part;
        // Follows the numbered parts up to the first name that doesn't exist. Each name is made
        // from the unnumbered one, so the numbers don't pile up. A part whose header alone is
        // encrypted still counts as open.
        for (int number = 2; FileExists(part); part = NameOfPart(whole, number++))
            if (CheckRecordingPassword(part) != RecordingError::NeedsPassword || IsOnlyHeaderEncrypted(part))
                lines += "\n" + part;
    };
    // Webcam films are listed without a check for a password.
    for (const CString& film : WebcamFilesOf(first)) lines += "\n" + film;
    addOpen(first);
    for (const CString& made : NamesakesOf(first)) addOpen(made);
    CString part = first;
    for (int number = 2; FileExists(part); part = NameOfPart(first, number++)) {
        for (const OutputFormatInfo& info : OutputFormats) {
            // Cuts and extracted streams are named after the part they come from, so every part is
            // tried with every output format.
            addOpen(NameForCut(part, info.extension));
            for (const bool videoOnly : {true, false})
                addOpen(NameForStreams(part, videoOnly, info.extension));
        }
    }
    return lines;
}

EncryptionDialog::EncryptionDialog(HWND parent) : SkinDialog(IDD_ENCRYPTION, parent)
{
    title = LoadText(IDS_TITLE_ENCRYPT);
    Field(IDC_NEW_PASSWORD, &password);
    Field(IDC_CONFIRMATION, &confirmation);
}

void EncryptionDialog::OnOK()
{
    UpdateData(true);
    // Blanks at the ends are removed first, so a password of blanks counts as empty, and the
    // confirmation is compared in the same trimmed form.
    password = Trim(password);
    if (password.empty())
        AfxMessageBox(IDS_PASSWORD_NEEDED);
    else if (Trim(confirmation) != password)
        AfxMessageBox(IDS_PASSWORDS_DIFFER);
    else
        EndDialog(IDOK);
}

// Asks for a new password, or for that of a recording that is not yet encrypted completely.
static std::optional<CString> ChoosePassword(const ToolCall& call)
{
    struct State
    {
        RecordingError error;
        bool isOnlyHeader;
    };
    const std::optional<State> state = AskWithCancel(LoadText(IDS_PREPARING), [path = call.file] {
        return State{CheckRecordingPassword(path), IsOnlyHeaderEncrypted(path)};
    });
    if (!state) return {};
    // This is tested before the error, so that such a recording gets the offer to encrypt its
    // content whatever the password check has returned. The question then is for its existing
    // password, not for a new one.
    if (state->isOnlyHeader)
        return AfxMessageBox(IDS_ENCRYPT_CONTENT, MB_YESNO) == IDYES ? AskRecordingPassword(call.file)
                                                                     : std::nullopt;
    if (state->error != RecordingError::None) {
        AfxMessageBox(IDS_ALREADY_ENCRYPTED);
        return {};
    }
    EncryptionDialog dialog(call.owner);
    return dialog.DoModal() == IDOK ? std::optional(ComposedPassword(dialog.password)) : std::nullopt;
}

CString EncryptRecording(const ToolCall& call)
{
    const std::optional<CString> password = ChoosePassword(call);
    if (!password) return {};
    CString open;
    const auto encrypt = [&](const ProgressCallback& onProgress) {
        const bool isDone = ProtectRecording(call.file, *password, onProgress, PlayerProgram());
        // The search waits for the encryption to succeed, since before that the recording itself
        // would be listed as open.
        if (isDone) open = OpenFilesBeside(call.file);
        return isDone;
    };
    if (RunWithProgress(call.owner, LoadText(IDS_CHANGING), encrypt))
        AfxMessageBox(LoadText(IDS_ENCRYPTED) + (open.empty() ? "" : "\n" + LoadText(IDS_STILL_OPEN) + open));
    else if (!WasCancelled())
        ReportFailure(IDS_NOT_CHANGED);
    return {};
}
