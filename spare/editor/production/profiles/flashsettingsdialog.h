// Sets the options of Flash output on several tabs. They are loaded when it opens and saved by Ok.
#pragma once

#include <array>

#include "spare/editor/production/profiles/profileforms.h"

class FlashSettingsDialog : public SkinDialog
{
public:
    explicit FlashSettingsDialog(HWND parent = nullptr);

    FlashVideoTab videoTab;
    FlashAudioTab audioTab;
    FlashControllerTab controllerTab;
    FlashDimensionTab dimensionTab;
    FlashCaptionTab captionTab;
    FlashSurveyTab surveyTab;
    FlashMarkersTab markersTab;

private:
    bool OnInitDialog() override;
    void OnTabChanged();
    void OnOK() override;

    CTabCtrl tabControl;
    const std::array<FormDialog*, 7> pages{&videoTab,   &audioTab,  &controllerTab, &dimensionTab,
                                           &captionTab, &surveyTab, &markersTab};
};
