// Shows the progress of a long job. It reads the percentage once a second, and closes when the job is done or
// cancelled. Run it modally, or create it and call ShowProgress.
#pragma once

#include "common/system/progress.h"
#include "skin/skindialog.h"

class ProgressDialog : public SkinDialog
{
public:
    explicit ProgressDialog(HWND parent = nullptr);

    // The job that is shown. Its threads may use it longer than this window exists.
    std::shared_ptr<JobProgress> job = std::make_shared<JobProgress>();
    CString message;
    bool showCancel = false; // It asks the user and then cancels the job.

    // Shows a large window with a picture and a large title, for the start of the program. Sizes are in
    // pixels at 100% scaling, and the picture belongs to the caller.
    bool bigLayout = false;
    Gdiplus::Image* backgroundImage = nullptr;
    CString bigTitle;
    CRect titleRect{30, 5, 230, 65};
    int titleFontHeight = 60;

    // With `capture`, the other windows of the program get no clicks while it is open.
    void ShowProgress(bool reset, bool capture);
    void CloseProgress() { EndDialog(IDOK); }

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    // Enter and Esc don't close it.
    void OnOK() override {}
    void OnCancel() override {}
    LRESULT OnShowWindow(WPARAM wParam, LPARAM);
    void OnTimer();
    void AskToCancel();

    void Arrange();
    CRect ControlRect(int id) const;
    // The places of the bar, the percentage and the message.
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
