// The window that shows how far a long job is. It reads ProgressPercent once a second and closes by itself
// when the job is done or cancelled. Run it modally, or create it and call ShowProgress.
#pragma once

#include "skin/skindialog.h"

class ProgressDialog : public SkinDialog
{
public:
    explicit ProgressDialog(HWND parent = nullptr);

    CString message;
    bool showCancel = false; // it asks, then sets ProgressCancelled

    // For the start of the program: a large window with a picture and a large title. Pixels are unscaled; the
    // picture belongs to the caller.
    bool bigLayout = false;
    Gdiplus::Image* backgroundImage = nullptr;
    CString bigTitle;
    CRect titleRect{30, 5, 230, 65};
    int titleFontHeight = 60;

    // With `capture` the other windows of the program get no clicks in the meantime.
    void ShowProgress(bool reset, bool capture);
    void CloseProgress() { EndDialog(IDOK); }

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    // Enter and Esc do not close it.
    void OnOK() override {}
    void OnCancel() override {}
    LRESULT OnShowWindow(WPARAM wParam, LPARAM);
    void OnTimer();
    void AskToCancel();

    void Arrange();
    CRect ControlRect(int id) const;
    // Where the bar, the percentage and the message are drawn.
    struct Places
    {
        CRect bar, percent, message;
    };
    Places FindPlaces() const;
    void DrawBar(const CDC& dc, const CRect& bar) const;
    void DrawTitle(const CDC& dc) const;

    FlatButton cancelButton;
    CSize templateSize;
};
