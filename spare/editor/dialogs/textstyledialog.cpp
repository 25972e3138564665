/*
 * Binds the caption's type text and the three list indexes to their controls, and leaves the font,
 * the colours and the picture to TextLookDialog, which gets the control ids from here.
 */
#include "spare/editor/dialogs/textstyledialog.h"

#include "spare/editor/dialogs/resource.h"
#include "editor/resource.h"
#include "framework/resources.h"

TextStyleDialog::TextStyleDialog(HWND parent)
    : TextLookDialog({IDD_TEXT_STYLE, IDC_TEXT_STYLE_FONT, IDC_TEXT_STYLE_COLOR, IDC_TEXT_STYLE_BACK_COLOR,
                      IDC_TEXT_STYLE_IMAGE, IDC_TEXT_STYLE_BROWSE},
                     parent)
{
    title = LoadText(IDS_TITLE_CAPTION_STYLE);
    Field(IDC_TEXT_STYLE_TYPE, &typeText);
    Choice(IDC_TEXT_STYLE_TRANSPARENCY, transparency);
    Choice(IDC_TEXT_STYLE_ALIGN, align);
    Choice(IDC_TEXT_STYLE_POSITION, position);
}
