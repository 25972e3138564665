// Asks twice for the new password of a recording.
#pragma once

#include "recorder/tools/tool.h"
#include "skin/skindialog.h"

class EncryptionDialog : public SkinDialog
{
public:
    explicit EncryptionDialog(HWND parent);

    CString password; // not empty, and without blanks at its ends

private:
    void OnOK() override;

    CString confirmation;
};

CString EncryptRecording(const ToolCall& call);
