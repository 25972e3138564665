#include "recorder/tools/properties/encryptiondialog.h"

#include "common/text/strings.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "recfile/editing/recordingpassword.h"
#include "recorder/resource.h"
#include "recorder/tools/longwork.h"
#include "recorder/tools/resource.h"
#include "skin/windows/askwithcancel.h"

EncryptionDialog::EncryptionDialog(HWND parent) : SkinDialog(IDD_ENCRYPTION, parent)
{
    title = LoadText(IDS_TITLE_ENCRYPT);
    Field(IDC_NEW_PASSWORD, &password);
    Field(IDC_CONFIRMATION, &confirmation);
    Choice(IDC_PROTECTION, method);
}

void EncryptionDialog::OnOK()
{
    UpdateData(true);
    password = Trim(password);
    if (password.empty())
        AfxMessageBox(IDS_PASSWORD_NEEDED);
    else if (Trim(confirmation) != password)
        AfxMessageBox(IDS_PASSWORDS_DIFFER);
    else
        EndDialog(IDOK);
}

CString EncryptRecording(const ToolCall& call)
{
    EncryptionDialog dialog(call.owner);
    const std::optional<RecordingError> state =
        AskWithCancel(LoadText(IDS_PREPARING), [path = call.file] { return CheckRecordingPassword(path); });
    if (!state) return {};
    if (*state != RecordingError::None)
        AfxMessageBox(IDS_ALREADY_ENCRYPTED);
    else if (dialog.DoModal() != IDOK)
        return {};
    else if (RunWithProgress(call.owner, LoadText(IDS_CHANGING), [&](const ProgressCallback& onProgress) {
                 return ProtectRecording(call.file, dialog.password, Protection(dialog.method), onProgress);
             }))
        AfxMessageBox(IDS_ENCRYPTED);
    else
        ReportFailure(IDS_NOT_CHANGED);
    return {};
}
