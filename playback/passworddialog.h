// Asks for the password of a protected recording.
#pragma once

#include <optional>

#include "skin/skindialog.h"

class PasswordDialog : public SkinDialog
{
public:
    PasswordDialog();

    CString password; // without blanks around it, and not empty

private:
    void OnOK() override;
};

// The password that opens the recording, asked again after a wrong one. Empty for a recording without one,
// nothing when the user gives up.
std::optional<CString> AskRecordingPassword(const CString& path);
