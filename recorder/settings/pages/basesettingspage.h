// Sets the folder, the contents, the frame rate and the format of recordings.
#pragma once

#include "framework/thread.h"
#include "recorder/settings/settingspagebase.h"

class BaseSettingsPage : public SettingsPageBase
{
public:
    explicit BaseSettingsPage(RecorderSettings& settings);
    ~BaseSettingsPage() override { diskReader.Release(); }

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    OutputFormat CheckedFormat() const;
    void ShowFileName();
    void ChooseFolder();
    void ShowDiskSpace();
    void ToggleDefaultRate();
    void OpenFormatSettings();

    CString fileName, folder;
    bool sound = false, cursor = false, video = false;
    double rate = 0;
    CThread diskReader;
};
