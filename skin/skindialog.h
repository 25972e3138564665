// The base of all dialogs in the look of the program. It paints the frame, lets the user move the dialog by
// its caption, and gives buttons and static texts their look.
//
// A derived dialog sets the title in its constructor. If it has its own OnInitDialog, that first calls
// SkinDialog::OnInitDialog. To draw its own content, it overrides OnPaint and first calls PaintFrame. Static
// texts are transparent. The dialog is drawn in memory and without its controls, so nothing flickers.
#pragma once

#include <memory>
#include <vector>

#include "framework/dialog.h"
#include "skin/controls/flatbutton.h"

class SkinDialog : public CDialog
{
public:
    explicit SkinDialog(int templateId, HWND parent = nullptr);

    CString title;          // the name of the product if the dialog doesn't set it
    bool noCaption = false; // for pages inside another window: no caption, button area or border
    bool showTitle = true;
    bool showBottomBand = true;
    int bottomBandHeight = 40; // in pixels at 100% scaling
    bool hideOnClose = false;

    // Moves the window back if a part of it lies beside all monitors, as after one was unplugged. This also
    // happens by itself when the monitors change.
    void StayOnScreen();

    // Return client coordinates, or an empty rectangle if the dialog has no such area.
    CRect CaptionRect() const;
    CRect BottomBandRect() const;

protected:
    bool OnInitDialog() override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    // Draws everything behind the controls.
    virtual void OnPaint(const CDC& dc) { PaintFrame(dc); }
    void PaintFrame(const CDC& dc) const;
    // Returns the brush for a control and sets its text colour in the device context.
    virtual HBRUSH OnCtlColor(HDC dc, HWND control);
    virtual LRESULT OnNcHitTest(CPoint screenPoint);
    // For resizable dialogs: returns HTLEFT, HTTOPRIGHT, ... near an edge, and otherwise HTNOWHERE.
    LRESULT SizingEdgeAt(CPoint screenPoint) const;
    // Removes the frame from a dialog, or adds it again.
    void ShowCaption(bool show);
    virtual void OnMinimizeButton();
    virtual void OnHelpButton();
    // Called for the "x" in the caption. It does not call OnCancel.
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
    void DragMaximized(CPoint pressed);

    FlatButton minimizeButton, helpButton, closeButton;
    std::vector<std::unique_ptr<CWnd>> skinned; // controls for which the derived dialog has no objects
};
