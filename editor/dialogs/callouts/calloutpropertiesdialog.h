// Sets the name, text, picture and duration of a callout. The fading times are disabled, because nothing
// draws them. Values that the user doesn't change keep their full precision.
#pragma once

#include "editor/dialogs/callouts/callouttextdialog.h"
#include "skin/controls/colorpickerbutton.h"
#include "skin/controls/skinslider.h"

// Returns an empty text if the user cancels. Also returns it, after a message, if the file isn't a picture.
CString ChooseCalloutPicture(HWND owner);

class CalloutPropertiesDialog : public CalloutTextDialog
{
public:
    // The user can't choose a longer duration, but the callout may already have one.
    CalloutPropertiesDialog(HWND parent, const CalloutItem& callout, int64_t longestMs);

private:
    bool OnInitDialog() override;
    void SetUpSlider(SkinSlider& slider, int least, double seconds);
    int LastPosition() const;
    int PositionOf(double seconds, int least) const;
    void ShowFont() override;
    void ShowDurations();
    LRESULT OnSliderChanged(WPARAM, LPARAM seconds);
    void OnColorChosen();
    void ChoosePicture();
    void OnOK() override;

    const int64_t longestMs;
    const CString formerPicture;
    ColorPickerButton textColor;
    SkinSlider showSlider, fadeSlider;
};
