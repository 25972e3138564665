#include "spare/editor/dialogs/calloutactiondialog.h"

#include "common/text/strings.h"
#include "spare/editor/dialogs/resource.h"
#include "editor/resource.h"
#include "framework/resources.h"
#include "framework/wide.h"

CalloutActionDialog::CalloutActionDialog(HWND parent, CalloutItem edited, CStringArray labels)
    : SkinDialog(IDD_CALLOUT_ACTION, parent), callout(std::move(edited)), labels(std::move(labels)),
      action(int(callout.clickAction)), label(FindStringInArray(this->labels, callout.actionTarget)),
      frame(callout.clickAction == ClickAction::GoToFrame ? callout.actionTarget : ""),
      link(callout.clickAction == ClickAction::OpenLink ? callout.actionTarget : "")
{
    title = LoadText(IDS_TITLE_CALLOUT_ACTION);
    Choice(IDC_ACTION_CONTINUE, action);
    Field(IDC_ACTION_FRAME, &frame);
    Choice(IDC_ACTION_LABEL, label);
    Field(IDC_ACTION_LINK, &link);
    Field(IDC_ACTION_NEW_BROWSER, &inNewBrowser);
    Field(IDC_ACTION_PAUSE, &callout.pauseAtEnd);
}

bool CalloutActionDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    for (const CString& text : labels)
        SendMessageW(Item(IDC_ACTION_LABEL), CB_ADDSTRING, 0, LPARAM(Wide(text).c_str()));
    return UpdateData(false);
}

void CalloutActionDialog::OnOK()
{
    UpdateData(true);
    callout.clickAction = ClickAction(action);
    const CString targets[]{callout.actionTarget, frame, label < 0 ? "" : labels[label], link};
    callout.actionTarget = targets[action];
    EndDialog(IDOK);
}
