// Sets the name, text, picture and duration of a callout. The fading times are disabled, because nothing
// draws them. Values that the user doesn't change keep their full precision.
#pragma once

#include "editor/dialogs/callouts/callouttextdialog.h"
#include "media/mediainfo.h"
#include "skin/controls/colorpickerbutton.h"
#include "skin/controls/skinslider.h"

// Returns an empty text if the user cancels. Also returns it, after a message, if the file isn't a picture.
CString ChooseCalloutPicture(HWND owner);
// Returns the place of a callout whose picture is replaced by that of another file. If the callout only
// consists of the picture, the new one has its own shape and the size of the former one. But if the user has
// stretched the former one, for example to cover something, the new one is stretched, too.
FloatRect PlaceOfPicture(const CalloutItem& former, const CString& path, const VideoStreamInfo& frame);

class CalloutPropertiesDialog : public CalloutTextDialog
{
public:
    // The user can't choose a longer duration, but the callout may already have one.
    CalloutPropertiesDialog(HWND parent, const CalloutItem& callout, int64_t longestMs,
                            const VideoStreamInfo& frame);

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
    const VideoStreamInfo frame;
    const CalloutItem former;
    ColorPickerButton textColor;
    SkinSlider showSlider, fadeSlider;
};
