// The editor's application object.
#pragma once

#include <memory>
#include <optional>

#include "common/sharedblock.h"
#include "framework/app.h"
#include "framework/gdiplussession.h"
#include "skin/skinhost.h"

class EditorApp : public CWinApp, public SkinHost
{
public:
    void ShowHelp() override;

private:
    bool InitInstance() override;
    int ExitInstance() override;
    void LoadLook();

    CHandle instanceMapping;
    std::optional<GdiplusSession> gdiplus;
    std::unique_ptr<Gdiplus::Image> appIconImage;
    SharedBlock sharedBlock;
};
