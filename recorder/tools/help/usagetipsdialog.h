// What the recorder is good for, and how: a list from initrw.dat, and for each of its lines a text from the
// folder cankao.
#pragma once

#include "common/files/paths.h"
#include "skin/lists/skinlistctrl.h"
#include "skin/skindialog.h"

class UsageTipsDialog : public SkinDialog
{
public:
    explicit UsageTipsDialog(HWND parent = nullptr, const CString& folder = GetModuleFolder());

private:
    // An arrow; at a bar for those that go to an end of the text.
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
