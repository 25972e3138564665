// Asks for the path and the settings of a recording, a self-playing file or a Flash movie, without the
// wizard.
#pragma once

#include "editor/production/formatparamspage.h"

class QuickOutputDialog : public SkinDialog
{
public:
    // It begins with the settings' mode and values, and changes them when it ends with IDOK.
    QuickOutputDialog(ExportSettings& settings, const ProjectContent& content, HWND parent);

private:
    bool OnInitDialog() override;
    void GrowBy(int height);
    void OnBrowse();
    void OnOK() override;
    CString Extension() const;

    ExportSettings& settings;
    const ProjectContent& content;
    std::unique_ptr<FormatParamsPage> page;
    CString browsedPath; // the file dialog has asked before it named an existing file
};
