// The recorder's application object. The recorder works for a waiting editor and ends at once when there is
// none.
#pragma once

#include <memory>
#include <optional>

#include "common/drawing/images.h"
#include "common/system/sharedblock.h"
#include "framework/app.h"
#include "framework/gdiplussession.h"
#include "skin/skinhost.h"

class RecorderApp : public CWinApp, public SkinHost
{
public:
    int DoMessageBox(const CString& text, UINT type) override;
    void ShowHelp() override;

    // Gives the editor the new recording, or no text when there is none. False when the editor is gone.
    bool HandBack(const CString& recording);

protected:
    void LoadLook();

private:
    bool InitInstance() override;
    int ExitInstance() override;

    CHandle instanceMapping;
    std::optional<GdiplusSession> gdiplus;
    ImagePtr captionImage;
};
