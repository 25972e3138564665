#include "editor/app/editorapp.h"

#include "common/files/paths.h"
#include "common/files/writablefolder.h"
#include "editor/app/editormainwindow.h"
#include "editor/app/resource.h"
#include "editor/places.h"
#include "editor/resource.h"
#include "skin/windows/help.h"
#include "skin/windows/skinmessagebox.h"

#include "skin/templates.h"

bool EditorApp::InitInstance()
{
    if (!IsFirstInstance(L"vaziruvove", instanceMapping)) {
        MessageBoxW(nullptr, L"Program is running", L"Tips", MB_OK);
        return false;
    }
    Places().Settle(GetModuleFolder(), FindWritableFolder(GetModuleFolder(), "Editor"));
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
    LoadTemplates(look);
    appIconImage = LoadImageFromResource(IDB_CAPTION_ICON);
    look.captionImage = appIconImage.get();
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
