// The editor's main window: it runs as long as the program.
#pragma once

#include "skin/skindialog.h"

class EditorMainWindow : public SkinDialog
{
public:
    EditorMainWindow();

private:
    // Enter and Esc do not end the program.
    void OnOK() override {}
    void OnCancel() override {}
};
