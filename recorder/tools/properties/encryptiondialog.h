// Asks twice for the password that is to protect a recording.
#pragma once

#include "recorder/tools/tool.h"
#include "skin/skindialog.h"

class EncryptionDialog : public SkinDialog
{
public:
    explicit EncryptionDialog(HWND parent);

    CString password; // without blanks around it, and not empty

private:
    void OnOK() override;

    CString confirmation;
};

CString EncryptRecording(const ToolCall& call);
