// The pages of the older wizard that follow the list of profiles.
#pragma once

#include "editor/dialogs/project/projectinfodialog.h"
#include "spare/editor/production/profiles/profilefiles.h"
#include "spare/editor/production/profiles/profileforms.h"

// Sets the name of the configuration and its output format.
class EditConfigPage : public ProfileFormOf<IDD_EDIT_CONFIG>
{
public:
    EditConfigPage();
    void LoadSettings() override;

private:
    bool OnInitDialog() override;
    void OnFormatChanged();
    void OnParameters();

    const std::vector<ProfileFormat> formats = ReadProfileFormats();
    CComboBox formatCombo;
};

// Sets additional outputs, and the size.
class OthersPage : public ProfileFormOf<IDD_OTHERS>
{
public:
    OthersPage();

    ProjectInfoDialog projectInfoDialog;
    ScormDialog scormDialog;
    WatermarkDialog watermarkDialog;
    WebPlaybackDialog webPlaybackDialog;

private:
    void OnSizePreset();
    void OnSetVideoInfo() { projectInfoDialog.DoModal(); }
    void OnSetCourses() { scormDialog.DoModal(); }
    void OnSetWatermark() { watermarkDialog.DoModal(); }
    void OnWebPageSettings() { webPlaybackDialog.DoModal(); }
};

// Sets the name and the folder of the video.
class SaveAsPage : public ProfileFormOf<IDD_SAVE_AS_PAGE>
{
public:
    SaveAsPage() { OnCommand(IDC_SAVE_AS_BROWSE, &SaveAsPage::OnBrowse); }

private:
    void OnBrowse();
};
