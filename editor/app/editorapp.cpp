#include "editor/app/editorapp.h"

#include "editor/app/editormainwindow.h"
#include "editor/app/resource.h"
#include "editor/resource.h"
#include "framework/resources.h"
#include "skin/help.h"
#include "skin/skinmessagebox.h"

bool EditorApp::InitInstance()
{
    if (!IsFirstInstance(L"vaziruvove", instanceMapping)) {
        MessageBoxW(nullptr, L"Program is running", L"Tips", MB_OK);
        return false;
    }
    gdiplus.emplace();
    LoadLook();
    sharedBlock.Create();
    return EditorMainWindow().DoModal() != -1;
}

int EditorApp::ExitInstance()
{
    look.captionImage = nullptr;
    appIconImage.reset();
    gdiplus.reset();
    return 0;
}

void EditorApp::LoadLook()
{
    look.productName = LoadText(IDS_PRODUCT_NAME);
    appIconImage = LoadImageFromResource(IDB_CAPTION_ICON);
    look.captionImage = appIconImage.get();
    look.messageBox = {IDD_MESSAGE_BOX,  IDC_MESSAGE_FIRST,    IDC_MESSAGE_SECOND, IDC_MESSAGE_NO_TIPS,
                       LoadText(IDS_OK), LoadText(IDS_CANCEL), LoadText(IDS_YES),  LoadText(IDS_NO)};
    look.progressWindow = {IDD_PROGRESS,         IDC_PROGRESS_BAR,    IDC_PROGRESS_MESSAGE,
                           IDC_PROGRESS_PERCENT, IDC_PROGRESS_CANCEL, LoadText(IDS_CANCEL_PROGRESS)};
    look.tooltipTemplate = IDD_TOOLTIP;
    look.commandListTemplate = IDD_COMMAND_LIST;
}

int EditorApp::DoMessageBox(const CString& text, UINT type)
{
    return ShowSkinMessage(text, type);
}

void EditorApp::ShowHelp()
{
    ShowKeyboardHelp(PRODUCT_VERSION_TEXT);
}
