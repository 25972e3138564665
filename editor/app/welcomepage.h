// The welcome window. DoModal returns the selected command, which the main window then executes, or
// IDCANCEL.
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
