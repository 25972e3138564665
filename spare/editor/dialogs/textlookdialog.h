// The base of dialogs that set the font of a text, two colours and a background picture. The caller sets the
// members and reads them after Ok. Cancel doesn't change them.
#pragma once

#include "skin/controls/colorpickerbutton.h"
#include "skin/skindialog.h"

class TextLookDialog : public SkinDialog
{
public:
    LOGFONTW font{};
    COLORREF textColor = RGB(255, 255, 255), backColor = 0;
    CString backImagePath;

protected:
    struct Ids
    {
        int dialog, font, textColor, backColor, image, browse;
    };
    TextLookDialog(const Ids& ids, HWND parent);

private:
    bool OnInitDialog() override;
    void ChooseTextFont();
    void ChooseBackImage();
    void OnOK() override;

    const int imageId;
    ColorPickerButton textColorButton, backColorButton;
    LOGFONTW chosenFont{};
};
