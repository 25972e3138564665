#include "playback/passworddialog.h"

#include "common/text/strings.h"
#include "framework/app.h"
#include "playback/resource.h"
#include "recfile/editing/recordingpassword.h"
#include "skin/windows/askwithcancel.h"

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
    const auto check = [&path](const CString& password) {
        return AskWithCancel("Opening the recording ...",
                             [=] { return CheckRecordingPassword(path, password); });
    };
    std::optional<RecordingError> state = check({});
    if (state && state != RecordingError::NeedsPassword) return CString();
    while (state) {
        PasswordDialog dialog;
        if (dialog.DoModal() != IDOK) break;
        state = check(dialog.password);
        if (state == RecordingError::None) return dialog.password;
        if (state) AfxMessageBox("Invalid password.");
    }
    return std::nullopt;
}
