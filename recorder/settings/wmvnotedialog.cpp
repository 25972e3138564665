#include "recorder/settings/wmvnotedialog.h"

#include "framework/resources.h"
#include "recorder/resource.h"
#include "recorder/settings/resource.h"

WmvNoteDialog::WmvNoteDialog(HWND parent) : SkinDialog(IDD_WMV_NOTE, parent)
{
    title = LoadText(IDS_TITLE_WMV);
    text = LoadText(IDS_WMV_NOTE_PATCH) + " " + LoadText(IDS_WMV_NOTE_DOWNLOAD) +
           LoadText(IDS_WMV_NOTE_RESOLUTION) + LoadText(IDS_WMV_NOTE_CONVERT) + "\r\n\r\n" +
           LoadText(IDS_WMV_NOTE_TUTORIALS);
    Field(IDC_WMV_NOTE, &text);
    OnCommand(IDC_WMV_NOTE_CLOSE, &WmvNoteDialog::Close);
}
