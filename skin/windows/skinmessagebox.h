// The message box of both programs. It adapts its size to the text. Long lines are wrapped, so that the text
// is about twice as wide as high.
#pragma once

#include "skin/skindialog.h"

class SkinMessageBox : public SkinDialog
{
public:
    explicit SkinMessageBox(HWND parent = nullptr);

    enum LineKind
    {
        WrappedText,
        Heading // centred between two lines
    };

    // The caller sets these before it calls DoModal, which returns IDOK for the first button.
    CStringArray lines;         // one for each paragraph; an empty one takes no space
    std::vector<int> lineKinds; // wrapped text by default
    CString okText, cancelText;
    bool showCancel = false, preselectCancel = false, showNoTips = false;
    bool staysOnTop = false;
    int secondResult = IDCANCEL; // returned for the second button
    bool noTips = false;         // whether "No tips" was checked when the user pressed the first button

    // Sizes in pixels at 100% scaling.
    int width = 0; // of the window; 0 uses that of the template
    bool keepWidth = false;
    int margin = 20, lineGap = 8;
    float aspect = 0.5f;

    // Only tests and unused code call this.

    // Returns whether a key that is pressed now has an effect.
    bool TakesKeys() const { return takesKeys || HasPauseBefore(GetTickCount()); }

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void OnOK() override {}
    bool PreTranslateMessage(MSG& message) override;
    bool HasPauseBefore(DWORD time) const;
    void Accept();
    void Refuse() { EndDialog(secondResult); }

    int WrapWidth(const CDC& dc, int available) const;
    int LineHeight(const CDC& dc, size_t line) const;
    void DrawHeading(const CDC& dc, const CString& text, const CRect& row) const;
    CSize FitText();
    LRESULT OnScaleChanged(WPARAM, LPARAM);
    void PlaceButtons();

    const HWND over; // the window behind the box, or null for the screen
    FlatButton okButton, cancelButton;
    CRect textRect;
    std::optional<DWORD> shownTime, lastKeyTime;
    bool takesKeys = false;
};

// Shows a text over the active window, with one paragraph for each line. MB_OKCANCEL and MB_YESNO show two
// buttons, all other types only "OK". MB_YESNOCANCEL shows the same as MB_YESNO, but Escape and the "x"
// return IDCANCEL and not IDNO. With MB_DEFBUTTON2, the second one is preselected: use it if the first one
// destroys something. With MB_TOPMOST, no other program can cover it. Icons are not shown. Returns the same
// as Windows' MessageBox. DoMessageBox of both programs calls it.
int ShowSkinMessage(const CString& text, UINT type);
// Both are for the message that ShowSkinMessage is showing, if there is one. The first one brings it to the
// user, who may have minimised it together with the program. The second one presses its first button.
void ActivateSkinMessage();
void AcceptSkinMessage();
