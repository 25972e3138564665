// Sets the rate and tilt of a zoom. It is part of the effect's dialog.
#pragma once

#include "skin/controls/skinslider.h"
#include "skin/skindialog.h"

class ZoomPanDialog : public SkinDialog
{
public:
    ZoomPanDialog();

    void ShowValues();

    int rate = 100;  // percentage of the frame that remains visible
    double tilt = 0; // only shown; it has no effect on the picture
    std::function<void()> onChange;

private:
    bool OnInitDialog() override;
    void OnTyped();
    LRESULT OnSlider(WPARAM id, LPARAM position);
    void ShowSliders();

    SkinSlider rateSlider, tiltSlider;
    bool showing = false;
};
