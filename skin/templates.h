// The kit's templates and texts as the running program numbers them. Only for the application object of a
// program, behind the headers with its ids.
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
