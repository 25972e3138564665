// The button of both programs: push buttons, check boxes and radio buttons, with text, marks or pictures.
// A check box or radio button of the style BS_PUSHLIKE stays pressed instead of showing a tick.
#pragma once

#include <memory>

#include "framework/controls.h"
#include "skin/skinlook.h"

class FlatButton : public CButton
{
public:
    FlatButton();

    enum Glyph
    {
        NoGlyph,
        TwoBoxes,
        Cross,
        Bar,
        Box,
        ArrowLeft = 6,
        ArrowRight,
        ArrowUp,
        ArrowDown,
        BentRight,
        BentLeft,
        DropMark = 13
    };

    // The owner sets these before the button shows, or calls Invalidate afterwards.
    Glyph glyph = NoGlyph;  // in place of the text
    bool dropArrow = false; // "there is more below", at the right edge
    bool leftAligned = false;
    bool quiet = false;     // no face while nobody touches it
    bool takesFocus = true; // a click leaves the keyboard where it is when this is false
    // Pictures belong to the owner. The icon lies beside the text; the others fill the whole button.
    Gdiplus::Image *icon = nullptr, *image = nullptr, *hoverImage = nullptr, *pressedImage = nullptr;

    void SetTextColor(COLORREF color);
    // A face of one colour in every state, such as a button that shows the colour it stands for.
    void SetColor(COLORREF face);
    void SetGradient(const Gradient& rest, const Gradient& active);
    void SetTooltipText(std::string_view text);

private:
    enum Kind
    {
        PushButton,
        CheckBox,
        RadioButton
    };

    void PreSubclassWindow() override;
    LRESULT OnDrawItem(WPARAM, LPARAM lParam);
    LRESULT OnNotified(WPARAM wParam, LPARAM);
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnGetDlgCode(WPARAM, LPARAM lParam);
    LRESULT OnSetStyle(WPARAM wParam, LPARAM);
    LRESULT OnSetCheck(WPARAM wParam, LPARAM);
    LRESULT OnGetCheck(WPARAM, LPARAM) { return checked; }
    LRESULT OnKeyDown(WPARAM wParam, LPARAM);
    LRESULT OnDoubleClick(WPARAM wParam, LPARAM lParam) { return Send(WM_LBUTTONDOWN, wParam, lParam); }
    LRESULT OnSetCursor(WPARAM, LPARAM lParam);
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    LRESULT OnCaptureChanged(WPARAM, LPARAM);

    std::vector<HWND> Group() const;
    void GoToNeighbour(int step);
    void PaintFace(const CDC& dc, const CRect& rect, UINT state) const;
    CRect PaintMark(const CDC& dc, const CRect& rect, UINT state) const;
    void PaintText(const CDC& dc, CRect rect, UINT state) const;
    void PaintGlyph(const CDC& dc, const CRect& rect, COLORREF color) const;

    Gradient rest, active, pressed;
    COLORREF textColor;
    Kind kind = PushButton;
    bool automatic = false, pushLike = false, isDefault = false, checked = false, hover = false, held = false;
    std::unique_ptr<CToolTipCtrl> tooltip;
};
