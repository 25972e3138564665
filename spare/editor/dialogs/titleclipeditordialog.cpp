/*
 * Binds the name, text, position and size of a title clip to their controls. The font, the colours
 * and the picture are handled by TextLookDialog with the ids passed here. No control is bound to
 * align.
 */
#include "spare/editor/dialogs/titleclipeditordialog.h"

#include "spare/editor/dialogs/resource.h"

TitleClipEditorDialog::TitleClipEditorDialog(HWND parent)
    : TextLookDialog({IDD_TITLE_CLIP_EDITOR, IDC_TITLE_CLIP_FONT, IDC_TITLE_CLIP_TEXT_COLOR,
                      IDC_TITLE_CLIP_BACK_COLOR, IDC_TITLE_CLIP_IMAGE, IDC_TITLE_CLIP_BROWSE},
                     parent)
{
    title = "Edit title clip";
    Field(IDC_TITLE_CLIP_NAME, &name);
    Field(IDC_TITLE_CLIP_TEXT, &text);
    Field(IDC_TITLE_CLIP_X, &x);
    Field(IDC_TITLE_CLIP_Y, &y);
    Field(IDC_TITLE_CLIP_WIDTH, &width);
    Field(IDC_TITLE_CLIP_HEIGHT, &height);
}
