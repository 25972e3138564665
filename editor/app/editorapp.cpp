#include "editor/app/editorapp.h"

#include "editor/app/editormainwindow.h"
#include "editor/resource.h"
#include "framework/resources.h"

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
}

void EditorApp::ShowHelp() {}
