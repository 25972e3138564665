// The running program as the kit sees it. EditorApp and RecorderApp are one; the tests have their own.
#pragma once

#include "framework/dc.h"
#include "framework/wnd.h"
#include "skin/skinlook.h"

class SkinHost
{
public:
    SkinHost();
    SkinHost(const SkinHost&) = delete;
    virtual ~SkinHost();

    // The host of this process. There is one from the program's start to its end.
    static SkinHost& Get();

    const SkinLook& Look() const { return look; }

    // The background of the skinned dialogs, and that of the task-pane pages and property dialogs.
    void FillDialogBackground(const CWnd& window, const CDC& dc) const;
    void FillSkinBackground(const CWnd& window, const CDC& dc) const;
    // The caption band of a dialog with the program's picture and the title in the font of the device
    // context.
    void DrawCaptionBand(const CWnd& window, std::string_view title, const CRect& band, const CDC& dc) const;
    // Answers WM_CTLCOLOR...: static texts lie in a light colour on what their parent paints under them,
    // which it must do for WM_PRINTCLIENT too. Edit boxes and lists get the colour of fields.
    HBRUSH CtlColorTransparent(HDC dc, HWND control) const;

    // What the "?" of every skinned dialog does.
    virtual void ShowHelp() = 0;

protected:
    SkinLook look;
};
