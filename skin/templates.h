// Lists the ids of skin/'s templates and texts. Only the application object of a program includes it, after
// the headers with the program's own ids.
#pragma once

#include "framework/resources.h"
#include "skin/skinlook.h"

namespace {

void LoadTemplates(SkinLook& look)
{
    look.productName = LoadText(IDS_PRODUCT_NAME);
    look.messageBox = {IDD_MESSAGE_BOX,  IDC_MESSAGE_FIRST,    IDC_MESSAGE_SECOND, IDC_MESSAGE_NO_TIPS,
                       LoadText(IDS_OK), LoadText(IDS_CANCEL), LoadText(IDS_YES),  LoadText(IDS_NO)};
    look.progressWindow = {IDD_PROGRESS,         IDC_PROGRESS_BAR,    IDC_PROGRESS_MESSAGE,
                           IDC_PROGRESS_PERCENT, IDC_PROGRESS_CANCEL, LoadText(IDS_CANCEL_PROGRESS)};
}

} // namespace
