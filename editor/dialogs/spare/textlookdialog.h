// The base of the dialogs that give a text its font, two colours and a picture behind it. The caller sets the
// members and reads them after Ok; Cancel leaves them as they were.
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
