// The base of the skinned dialogs: it paints the frame that their templates lack, moves with its caption band
// and gives every button and static text the program's look.
//
// A derived dialog calls SkinDialog::OnInitDialog first in its own and then sets the title. One with content
// of its own draws it in OnPaint, after PaintFrame. Static texts lie on whatever is painted under them, and
// nothing flickers: the controls are cut out of the dialog, which comes to the screen as one picture.
#pragma once

#include <memory>
#include <vector>

#include "framework/dialog.h"
#include "skin/controls/flatbutton.h"

class SkinDialog : public CDialog
{
public:
    explicit SkinDialog(int templateId, HWND parent = nullptr);

    CString title;          // the product's name where the dialog sets none
    bool noCaption = false; // a page inside another window has neither bands nor border
    bool showTitle = true;
    bool showBottomBand = true;
    bool hideOnClose = false;

    // In client coordinates; empty where there is no such band.
    CRect CaptionRect() const;
    CRect BottomBandRect() const;

protected:
    bool OnInitDialog() override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    // Draws everything that lies under the controls.
    virtual void OnPaint(const CDC& dc) { PaintFrame(dc); }
    void PaintFrame(const CDC& dc) const;
    // The brush of a control; its text colour is set in the device context.
    virtual HBRUSH OnCtlColor(HDC dc, HWND control);
    virtual LRESULT OnNcHitTest(CPoint screenPoint);
    // For a dialog that the user may size: HTLEFT, HTTOPRIGHT, ... near its edge, else HTNOWHERE.
    LRESULT SizingEdgeAt(CPoint screenPoint) const;
    // Takes the frame away from a dialog that has one, or gives it back.
    void ShowCaption(bool show);
    virtual void OnMinimizeButton();
    virtual void OnHelpButton();
    // The "x" of the caption. It does not ask OnCancel.
    virtual void OnCloseButton();

private:
    void PaintWindow();
    LRESULT PaintOn(WPARAM wParam, LPARAM);
    LRESULT EraseNothing(WPARAM, LPARAM) { return TRUE; }
    LRESULT ColorControl(WPARAM wParam, LPARAM lParam);
    LRESULT HitTest(WPARAM, LPARAM lParam);
    void OnSetFocus();
    void CreateCaptionButtons();
    void PlaceCaptionButtons();
    void SkinControls();
    void AlignBandButtons();

    FlatButton minimizeButton, helpButton, closeButton;
    std::vector<std::unique_ptr<CWnd>> skinned; // the controls that the derived dialog has no objects for
};
