/*
 * Finds the password of a recording by trying. AskRecordingPassword first tries none, and then
 * shows the dialog until a typed password fits or the user cancels.
 */
#include "playback/passworddialog.h"

#include <set>

#include "common/text/strings.h"
#include "framework/app.h"
#include "framework/wide.h"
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
        AfxMessageBox("Please enter a password.");
    else
        EndDialog(IDOK);
}

CString ComposedPassword(const CString& typed)
{
    const std::wstring wide = Wide(typed);
    // Composed text can take up to three times as many UTF-16 units. If the call fails, the length
    // isn't positive and the typed text is returned unchanged.
    std::wstring composed(3 * wide.size(), L'\0'); // rare characters become longer
    const int length =
        NormalizeString(NormalizationC, wide.data(), int(wide.size()), composed.data(), int(composed.size()));
    return length > 0 ? Narrow(composed.substr(0, size_t(length))) : typed;
}

std::optional<CString> AskRecordingPassword(const CString& path)
{
    const auto check = [&path](const CString& password) {
        return AskWithCancel("Opening the recording ...",
                             [=] { return CheckRecordingPassword(path, password); });
    };
    std::optional<RecordingError> state = check({});
    // Other errors also end here with an empty text, since a password would not help against them.
    if (state && state != RecordingError::NeedsPassword) return CString();
    while (state) {
        PasswordDialog dialog;
        if (dialog.DoModal() != IDOK) break;
        // Earlier versions have used the password as it was typed.
        for (const CString& password : std::set{ComposedPassword(dialog.password), dialog.password}) {
            // The set contains a single entry if composing changes nothing, so the same password
            // isn't checked twice.
            state = check(password);
            if (state == RecordingError::None) return password;
            // A cancelled check leaves no state, which ends both loops without the message about a
            // wrong password.
            if (!state) break;
        }
        if (state) AfxMessageBox("Invalid password.");
    }
    return std::nullopt;
}
