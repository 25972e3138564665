#include "recorder/app/recorderapp.h"

#include "framework/resources.h"
#include "skin/help.h"
#include "skin/skinmessagebox.h"
#include "recorder/app/recorderpanel.h"
#include "recorder/app/resource.h"
#include "recorder/resource.h"

bool RecorderApp::InitInstance()
{
    if (!IsFirstInstance(L"vtrlecstd", instanceMapping)) return false;
    {
        // Closed at once: the block belongs to the editor, and a new editor finds none of an old one.
        SharedBlock block;
        if (!block.Open() || !block.TakeEditorWindow()) return false;
    }
    gdiplus.emplace();
    LoadLook();
    RecorderPanel().DoModal();
    // The editor is hidden and waits: every end of the program tells it.
    HandBack("");
    return true;
}

int RecorderApp::ExitInstance()
{
    look.captionImage = nullptr;
    captionImage.reset();
    gdiplus.reset();
    return 0;
}

bool RecorderApp::HandBack(const CString& recording)
{
    SharedBlock block;
    if (!block.Open()) return false;
    AllowSetForegroundWindow(ASFW_ANY);
    return block.HandOver(recording);
}

void RecorderApp::LoadLook()
{
    look.productName = LoadText(IDS_PRODUCT_NAME);
    captionImage = LoadImageFromResource(IDB_CAPTION_ICON);
    look.captionImage = captionImage.get();
    look.messageBox = {IDD_MESSAGE_BOX,  IDC_MESSAGE_FIRST,    IDC_MESSAGE_SECOND, IDC_MESSAGE_NO_TIPS,
                       LoadText(IDS_OK), LoadText(IDS_CANCEL), LoadText(IDS_YES),  LoadText(IDS_NO)};
    look.progressWindow = {IDD_PROGRESS,         IDC_PROGRESS_BAR,    IDC_PROGRESS_MESSAGE,
                           IDC_PROGRESS_PERCENT, IDC_PROGRESS_CANCEL, LoadText(IDS_CANCEL_PROGRESS)};
    look.caption = {RGB(44, 44, 44), RGB(84, 84, 84)};
    look.bottomBandColor = RGB(52, 52, 52);
    look.bandLineColor = RGB(112, 112, 112);
    look.button = {RGB(132, 132, 132), RGB(84, 84, 84)};
    look.activeButton = {RGB(150, 150, 150), RGB(98, 98, 98)};
    look.progress = {RGB(144, 238, 144), RGB(84, 180, 90)};
}

int RecorderApp::DoMessageBox(const CString& text, UINT type)
{
    return ShowSkinMessage(text, type);
}

void RecorderApp::ShowHelp()
{
    ShowKeyboardHelp(PRODUCT_VERSION_TEXT);
}
