/*
 * Edits a duration as seconds: the constructor divides milliseconds by 1000, and OnOK closes the
 * dialog if the field can be read and its value is in range.
 */
#include "editor/dialogs/captions/durationdialog.h"

#include "editor/dialogs/captions/captiontiming.h"
#include "editor/dialogs/captions/resource.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/resources.h"

DurationDialog::DurationDialog(HWND parent, int64_t durationMs)
    : SkinDialog(IDD_DURATION, parent), seconds(durationMs / 1000.0)
{
    title = LoadText(IDS_DURATION);
    Field(IDC_DURATION_SECONDS, &seconds);
}

void DurationDialog::OnOK()
{
    if (!UpdateData(true)) return;
    // 0.0004 s passes here; DurationMs rounds it to 0 and then raises it to 1 ms.
    if (seconds > 0.0001 && seconds * 1000 <= LatestCaptionMs)
        EndDialog(IDOK);
    else
        AfxMessageBox(IDS_INVALID_DURATION);
}
