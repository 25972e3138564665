// Asks for the new name of a recording, or for another line of text.
#pragma once

#include "recorder/tools/resource.h"
#include "recorder/tools/tool.h"
#include "skin/skindialog.h"

class RecordingRenameDialog : public SkinDialog
{
public:
    // The templates have the same controls.
    RecordingRenameDialog(HWND parent, const CString& name, int templateId = IDD_RENAME,
                          double mostBytes = HUGE_VAL);

    CString name; // without blanks at its ends
    // That of the file. Without one, any text is valid, and the title describes it.
    std::optional<CString> extension;

private:
    bool OnInitDialog() override;
    void OnOK() override;
};

CString RenameRecording(const ToolCall& call);
