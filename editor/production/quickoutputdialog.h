// Asks for the path and the settings of a recording, a self-playing file or a Flash movie. It is used instead
// of the wizard.
#pragma once

#include "editor/production/formatparamspage.h"

class QuickOutputDialog : public SkinDialog
{
public:
    // Starts with the given settings, and changes them if it ends with IDOK.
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
    CString browsedPath; // selected in the file dialog, which has already asked whether to replace it
};
