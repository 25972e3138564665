// The base of the skinned dialogs: it paints the frame that their templates lack, moves with its caption band
// and gives every button and static text the program's look.
//
// Static texts lie on whatever Paint draws under them, and nothing is painted twice: the controls are cut out
// of the dialog, and the dialog comes to the screen as one picture.
#pragma once

#include <memory>
#include <vector>

#include "framework/dialog.h"
#include "skin/flatbutton.h"

class SkinDialog : public CDialog
{
public:
    enum Frame
    {
        Window, // caption band, bottom band and border
        Page,   // a part of another dialog: its background alone
        Panel   // the same on the task pane and in property dialogs
    };
    explicit SkinDialog(int templateId, HWND parent = nullptr, Frame frame = Window);

    // The title is the window's text, or the product's name when that is empty.
    bool showTitle = true;
    bool showBottomBand = true;
    bool hideOnClose = false;

    // In client coordinates; empty where there is no such band.
    CRect CaptionRect() const;
    CRect BottomBandRect() const;

protected:
    // A derived dialog calls this first in its own.
    bool OnInitDialog() override;
    // Everything under the controls. A dialog with content of its own calls PaintFrame, then draws it.
    virtual void Paint(const CDC& dc) { PaintFrame(dc); }
    void PaintFrame(const CDC& dc) const;
    // The "x" of the caption. It does not ask OnCancel.
    virtual void OnCloseButton();

private:
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnPrintClient(WPARAM wParam, LPARAM);
    LRESULT OnCtlColor(WPARAM wParam, LPARAM lParam);
    LRESULT OnNcHitTest(WPARAM, LPARAM lParam);
    LRESULT OnSize(WPARAM, LPARAM);
    LRESULT OnSetText(WPARAM, LPARAM);
    void OnMinimizeButton();
    void OnHelpButton();
    void CreateCaptionButtons();
    void PlaceCaptionButtons();
    void SkinControls();

    const Frame frame;
    FlatButton minimizeButton, helpButton, closeButton;
    std::vector<std::unique_ptr<CButton>> skinned; // the buttons that the derived dialog has no objects for
};
