#include "recorder/app/recorderapp.h"

#include "recorder/app/recorderlook.h"
#include "recorder/app/recorderpanel.h"
#include "recorder/app/resource.h"
#include "recorder/resource.h"
#include "skin/windows/help.h"
#include "skin/windows/skinmessagebox.h"

#include "skin/templates.h"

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
    LoadTemplates(look);
    captionImage = LoadImageFromResource(IDB_CAPTION_ICON);
    look.captionImage = captionImage.get();
    SetRecorderColors(look);
}

int RecorderApp::DoMessageBox(const CString& text, UINT type)
{
    return ShowSkinMessage(text, type);
}

void RecorderApp::ShowHelp()
{
    ShowKeyboardHelp(PRODUCT_VERSION_TEXT);
}
