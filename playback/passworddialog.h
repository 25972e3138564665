// Asks for the password of a protected recording.
#pragma once

#include <optional>

#include "skin/skindialog.h"

class PasswordDialog : public SkinDialog
{
public:
    PasswordDialog();

    CString password; // not empty, and without blanks at its ends

private:
    void OnOK() override;
};

// Some keyboards type an accented letter as two characters, others as one. Returns the same text for both.
CString ComposedPassword(const CString& typed);

// Returns the password that opens the recording, and asks again after a wrong one. Returns an empty text for
// a recording without a password, and nothing if the user cancels.
std::optional<CString> AskRecordingPassword(const CString& path);
