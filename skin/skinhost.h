// The interface of the running program for skin/. EditorApp and RecorderApp implement it, and so do tests.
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

    // Returns the host of this process. It exists as long as the program runs.
    static SkinHost& Get();

    const SkinLook& Look() const { return look; }

    // Fill the background of the skinned dialogs, and that of the task pane's pages and property dialogs.
    void FillDialogBackground(const CWnd& window, const CDC& dc) const;
    void FillSkinBackground(const CWnd& window, const CDC& dc) const;
    // Draws the caption of a dialog with the program's picture and the title. The title uses the font of the
    // device context.
    void DrawCaptionBand(const CWnd& window, std::string_view title, const CRect& band, const CDC& dc) const;
    // Handles WM_CTLCOLOR... Static texts are light and transparent, so their parent must also handle
    // WM_PRINTCLIENT. Edit boxes and lists get the colour of input fields.
    HBRUSH CtlColorTransparent(HDC dc, HWND control) const;

    // Called when the user clicks the "?" of a skinned dialog.
    virtual void ShowHelp() = 0;

protected:
    SkinLook look;
};
