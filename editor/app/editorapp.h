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

protected:
    void LoadLook();

private:
    bool InitInstance() override;
    int ExitInstance() override;

    CHandle instanceMapping;
    std::optional<GdiplusSession> gdiplus;
    ImagePtr appIconImage;
    SharedBlock sharedBlock;
};
