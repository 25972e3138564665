// Shows tips for using the recorder. initrw.dat contains their titles, and the folder cankao their
// texts.
#pragma once

#include "common/files/paths.h"
#include "skin/lists/skinlistctrl.h"
#include "skin/skindialog.h"

class UsageTipsDialog : public SkinDialog
{
public:
    explicit UsageTipsDialog(HWND parent = nullptr, const CString& folder = GetModuleFolder());

private:
    // An arrow button. The buttons that scroll to the start or end show a line at the tip of the arrow.
    class ScrollButton : public FlatButton
    {
    public:
        bool goesToEnd = false;

    private:
        void Paint(const CDC& dc, const CRect& rect, UINT state) const override;
    };

    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void OnHelpButton() override;
    void ShowTip();
    void Scroll(int buttonId);

    const CString folder;
    SkinGridList list;
    ScrollButton scrollButtons[4];
};
