/*
 * Connects the controls of a text look dialog to its members and runs the choosers for font and
 * picture. The derived class supplies the control ids. The font isn't bound to a field, so it
 * travels separately: from font to chosenFont at the start, through the chooser, and back on Ok.
 */
#include "spare/editor/dialogs/textlookdialog.h"

#include "common/files/filedialogs.h"
#include "framework/commondialogs.h"

TextLookDialog::TextLookDialog(const Ids& ids, HWND parent)
    : SkinDialog(ids.dialog, parent), imageId(ids.image)
{
    Control(ids.textColor, textColorButton);
    Control(ids.backColor, backColorButton);
    Field(ids.textColor, &textColor);
    Field(ids.backColor, &backColor);
    Field(ids.image, &backImagePath);
    OnCommand(ids.font, &TextLookDialog::ChooseTextFont);
    OnCommand(ids.browse, &TextLookDialog::ChooseBackImage);
}

bool TextLookDialog::OnInitDialog()
{
    // The copy is made here and not in the constructor, because the caller sets font after
    // construction.
    chosenFont = font;
    return SkinDialog::OnInitDialog();
}

void TextLookDialog::ChooseTextFont()
{
    const auto chosen = ChooseFontFrom(*this, {chosenFont, textColorButton.GetColor()});
    if (chosen) chosenFont = chosen->font;
}

void TextLookDialog::ChooseBackImage()
{
    const CString path = ChooseOpenFile(*this, {{"BMP (*.bmp)", "*.bmp"}});
    if (!path.empty()) SetItemText(imageId, path);
}

void TextLookDialog::OnOK()
{
    // If a field can't be read, the dialog stays open and font keeps its old value.
    if (!UpdateData(true)) return;
    font = chosenFont;
    EndDialog(IDOK);
}
