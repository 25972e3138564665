// The editor's main window: it runs as long as the program.
#pragma once

#include "framework/dialog.h"

class EditorMainWindow : public CDialog
{
public:
    EditorMainWindow();

private:
    bool OnInitDialog() override;
    void OnPaint();
    LRESULT OnNcHitTest(WPARAM wParam, LPARAM position);
};
