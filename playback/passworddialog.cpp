#include "playback/passworddialog.h"

#include "common/text/strings.h"
#include "framework/app.h"
#include "playback/resource.h"
#include "recfile/editing/recordingpassword.h"

PasswordDialog::PasswordDialog() : SkinDialog(IDD_RECORDING_PASSWORD)
{
    title = "Decrypt";
    Field(IDC_RECORDING_PASSWORD, &password);
}

void PasswordDialog::OnOK()
{
    UpdateData(true);
    password = Trim(password);
    if (password.empty())
        AfxMessageBox("Password must be not empty.");
    else
        EndDialog(IDOK);
}

std::optional<CString> AskRecordingPassword(const CString& path)
{
    if (CheckRecordingPassword(path) != RecordingError::NeedsPassword) return CString();
    for (;;) {
        PasswordDialog dialog;
        if (dialog.DoModal() != IDOK) return std::nullopt;
        if (CheckRecordingPassword(path, dialog.password) == RecordingError::None) return dialog.password;
        AfxMessageBox("Invalid password.");
    }
}
