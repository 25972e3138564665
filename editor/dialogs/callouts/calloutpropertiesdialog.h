// The name, text, picture and duration of a callout; how long it fades is only shown, since nothing draws
// that. What the user does not touch stays exactly as it is.
#pragma once

#include "editor/dialogs/callouts/callouttextdialog.h"
#include "skin/controls/colorpickerbutton.h"
#include "skin/controls/skinslider.h"

// Empty when the user cancels, or was told that the file is no picture.
CString ChooseCalloutPicture(HWND owner);

class CalloutPropertiesDialog : public CalloutTextDialog
{
public:
    CalloutPropertiesDialog(HWND parent, const CalloutItem& callout, int64_t projectMs);

private:
    bool OnInitDialog() override;
    void SetUpSlider(SkinSlider& slider, int least, double seconds);
    void ShowFont() override;
    void ShowDurations();
    LRESULT OnSliderChanged(WPARAM, LPARAM seconds);
    void OnColorChosen();
    void ChoosePicture();
    void OnOK() override;

    const int64_t projectMs;
    const CString formerPicture;
    ColorPickerButton textColor;
    SkinSlider showSlider, fadeSlider;
};
