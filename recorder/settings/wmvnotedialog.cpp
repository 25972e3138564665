/*
 * Puts together a numbered note from resource texts. After a failure, the first point is left out
 * and the others move up.
 */
#include "recorder/settings/wmvnotedialog.h"

#include "framework/resources.h"
#include "recorder/resource.h"
#include "recorder/settings/resource.h"

WmvNoteDialog::WmvNoteDialog(HWND parent, bool isAfterFailure) : SkinDialog(IDD_WMV_NOTE, parent)
{
    title = LoadText(IDS_TITLE_WMV);
    CString notes[]{LoadText(IDS_WMV_NOTE_RESOLUTION), LoadText(IDS_WMV_NOTE_CONVERT) + "\r\n\r\n",
                    LoadText(IDS_WMV_NOTE_TUTORIALS)};
    if (!isAfterFailure) text = LoadText(IDS_WMV_NOTE_PATCH) + " " + LoadText(IDS_WMV_NOTE_DOWNLOAD);
    char number = '1';
    for (CString& note : notes) {
        // Turns "2." into "1." and so on, which needs a single digit at the very start of each
        // text.
        if (isAfterFailure) note[0] = number++; // the texts begin with "2.", "3." and "4."
        text += note;
    }
    Field(IDC_WMV_NOTE, &text);
    OnCommand(IDC_WMV_NOTE_CLOSE, &WmvNoteDialog::Close);
}
