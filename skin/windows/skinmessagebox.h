// The message box of both programs. It sizes itself to its lines: long ones are wrapped to a block about
// twice as wide as high.
#pragma once

#include "skin/skindialog.h"

class SkinMessageBox : public SkinDialog
{
public:
    explicit SkinMessageBox(HWND parent = nullptr);

    enum LineKind
    {
        WrappedText,
        Heading // centred between two rules
    };

    // The caller fills these before DoModal, which returns IDOK for the first button.
    CStringArray lines;         // a paragraph each; an empty one takes no room
    std::vector<int> lineKinds; // wrapped text where none is given
    CString okText, cancelText;
    bool showCancel = false, showNoTips = false;
    bool noTips = false; // whether "No tips" was checked when the first button closed the box

    // Sizes in unscaled pixels.
    int width = 0; // of the window; 0 is that of the template
    bool keepWidth = false;
    int margin = 20, lineGap = 8;
    float aspect = 0.5f;

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void OnOK() override {}
    bool PreTranslateMessage(MSG& message) override;
    void Accept();
    void Refuse() { EndDialog(IDCANCEL); }

    int WrapWidth(const CDC& dc, int available) const;
    int LineHeight(const CDC& dc, size_t line) const;
    void DrawHeading(const CDC& dc, const CString& text, const CRect& row) const;
    void FitWindow();
    void PlaceButtons();

    const HWND over; // the window that the box stands over; null: the screen
    FlatButton okButton, cancelButton;
    CRect textRect;
};

// Shows a text over the active window, a paragraph for each of its lines. MB_OKCANCEL and MB_YESNO have two
// buttons, every other type has "Ok" alone, and icons are not shown; the result is that of Windows'
// MessageBox. Both programs' DoMessageBox come here.
int ShowSkinMessage(const CString& text, UINT type);
