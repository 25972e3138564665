// The application object of the two small programs:
//   WqzPlayer.exe [RECORDING]            without an argument, plays the recording in its own file
//   Previewer.exe FILE [RESULT-FILE]     with a result file, asks what to do with a new recording
// The further parts of a recording that was split can follow.
#pragma once

#include "common/drawing/images.h"
#include "framework/app.h"
#include "framework/gdiplussession.h"
#include "skin/skinhost.h"

class PlayerApp : public CWinApp, public SkinHost
{
public:
    enum Kind
    {
        Player,
        Previewer
    };
    explicit PlayerApp(Kind kind);

    int DoMessageBox(const CString& text, UINT type) override;
    void ShowHelp() override;

private:
    bool InitInstance() override;
    bool Play();

    const Kind kind;
    GdiplusSession gdiplus;
    ImagePtr captionImage;
};
