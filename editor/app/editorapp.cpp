#include "editor/app/editorapp.h"

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "common/files/unpacked.h"
#include "common/files/writablefolder.h"
#include "common/system/waiting.h"
#include "editor/app/editormainwindow.h"
#include "editor/app/resource.h"
#include "editor/app/startup.h"
#include "editor/effects/libraries.h"
#include "editor/resource.h"
#include "editor/timeline/chosencolors.h"
#include "editor/tips.h"
#include "framework/wide.h"
#include "skin/windows/help.h"
#include "skin/windows/skinmessagebox.h"

#include "skin/templates.h"

bool EditorApp::InitInstance()
{
    if (!IsFirstInstance(L"vaziruvove", instanceMapping)) {
        MessageBoxW(nullptr, L"The program is already running.", L"Note", MB_OK);
        return false;
    }
    if (!RequireUnpacked({"Datas", "Recorder"}, L"Vestrel Pro")) return false;
    const CString program = GetModuleFolder(), writable = FindWritableFolder(program, "Editor");
    Places().SetFolders(program, writable);
    gdiplus.emplace();
    LoadLook();
    if (!sharedBlock.Create()) {
        AfxMessageBox("The memory that the editor shares with the recorder could not be made.");
        return false;
    }
    CopyFileW(WidePath(Places().LogConfigPath()).c_str(),
              WidePath(Places().programFolder + "\\Recorder\\LogConfig.dat").c_str(), FALSE);
    DrawingLibraries libraries;
    std::optional<Startup> startup(std::in_place);
    if (writable != program) {
        // The user's folders may be on a network drive.
        const CThread folders([](std::stop_token) { Places().KeepResultsForUser(); });
        WaitForHandleWithMessages(folders.Handle());
    }
    startup->LoadModules(libraries);
    bool isOpened = false;
    {
        EditorMainWindow window(libraries, titleBand);
        // If a program closes its only window, Windows activates another program, and opens later windows
        // behind it.
        window.onShown = [&] { startup.reset(); };
        isOpened = window.DoModal() != -1;
    }
    EndReleasedThreads();
    return isOpened;
}

int EditorApp::ExitInstance()
{
    if (!gdiplus) return 0;                                    // this is a second editor
    RemoveDirectoryW(WidePath(Places().TempFolder()).c_str()); // fails if the folder isn't empty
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
    look.pageTips = Tips("pgctrltips").lines;
    ReadSkinSettings();
}

void EditorApp::ReadSkinSettings()
{
    const auto number = [](const CString& key) {
        return ReadProfileInt(Places().LogConfigPath(), "LogConfig", key);
    };
    const auto color = [&](const CString& key) {
        return RGB(number(key + "R"), number(key + "G"), number(key + "B"));
    };
    look.productName = Places().productName;
    const int colourOverride = number("ppe");
    if (colourOverride != 0) titleBand = {color("TooF"), color("TooT")};
    chosenTimelineColors = colourOverride != 0 ? std::optional(titleBand) : std::nullopt;
    if (colourOverride > 0) look.panelColor = titleBand.top;
}

int EditorApp::DoMessageBox(const CString& text, UINT type)
{
    return ShowSkinMessage(text, type);
}

void EditorApp::ShowHelp()
{
    ShowKeyboardHelp(PRODUCT_VERSION_TEXT);
}
