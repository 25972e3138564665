// The editor's application object.
#pragma once

#include <memory>
#include <optional>

#include "common/drawing/images.h"
#include "common/system/sharedblock.h"
#include "framework/app.h"
#include "framework/gdiplussession.h"
#include "skin/skinhost.h"

class EditorApp : public CWinApp, public SkinHost
{
public:
    int DoMessageBox(const CString& text, UINT type) override;
    void ShowHelp() override;

    // Only tests and unused code call these.

    const Gradient& TitleBand() const { return titleBand; }

protected:
    void LoadLook();

private:
    bool InitInstance() override;
    int ExitInstance() override;
    void ReadSkinSettings();

    CHandle instanceMapping;
    std::optional<GdiplusSession> gdiplus;
    ImagePtr appIconImage;
    Gradient titleBand{RGB(44, 44, 46), RGB(32, 32, 34)};
    SharedBlock sharedBlock;
};
