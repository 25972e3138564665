// The window that greets the user. It does nothing itself: DoModal returns the command that was chosen, for
// the main window to carry out, or IDCANCEL.
#pragma once

#include <array>

#include "skin/controls/toolbutton.h"
#include "skin/skindialog.h"

class WelcomePage : public SkinDialog
{
public:
    WelcomePage(HWND parent, CStringArray recentProjects);

    static bool IsShownAtStartup();

private:
    bool OnInitDialog() override;
    void ShowRecentProjects();
    void OnPaint(const CDC& dc) override;
    void OnOK() override { OnCancel(); }
    void SaveShowAtStartup();

    const CStringArray recentProjects;
    bool showAtStartup = IsShownAtStartup();
    std::array<ToolButton, 6> actions;
    std::array<ToolButton, 3> recentRows;
};
