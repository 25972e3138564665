#include "recorder/app/recorderapp.h"

#include "framework/resources.h"
#include "recorder/app/recorderpanel.h"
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
    look.titleRect = CRect(30, 1, 221, 33);
    look.caption = {RGB(17, 17, 17), RGB(150, 150, 150)};
    look.bottomBandColor = RGB(120, 120, 120);
    look.bandLines = true;
    look.button = {RGB(200, 200, 200), RGB(80, 80, 80)};
    look.activeButton = {RGB(220, 220, 220), RGB(100, 100, 100)};
    look.progressColor = RGB(144, 238, 144);
}

void RecorderApp::ShowHelp() {}
