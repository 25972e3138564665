// The button of both programs: push buttons, check boxes and radio buttons with texts, symbols or pictures.
// With the style BS_PUSHLIKE, a check box or radio button stays pressed instead of showing a tick.
#pragma once

#include "common/drawing/cursor.h"
#include "common/drawing/images.h"
#include "framework/controls.h"
#include "skin/skinlook.h"

class SkinButton : public CButton
{
public:
    SkinButton();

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

    // Set these before the button is shown, or call Redraw afterwards.
    Glyph glyph = NoGlyph; // replaces the text
    int glyphPenWidth = 2;
    COLORREF glyphPenColor;
    bool dropArrow = false; // an arrow at the right edge, which tells that the button opens a menu
    bool leftAligned = false;
    bool quiet = false;     // shows no surface until the mouse or the focus is on it
    bool takesFocus = true; // false: a click doesn't move the keyboard focus
    // For a button that goes a step further, such as "next frame": a double click presses it twice. It
    // presses all others once, because a second press would undo the first one, or add or remove something
    // else.
    bool stepsTwice = false;
    HCURSOR cursor = LoadHandCursor();
    Gdiplus::Image* iconImage = nullptr; // a picture beside the text, which belongs to the owner

    // Returns the previous text colour.
    COLORREF SetTextColor(COLORREF color);
    // Sets the plain surface colour of each state. A button that shows a colour passes the same one for all.
    void SetColors(COLORREF normal, COLORREF pressed, COLORREF hover, COLORREF disabled);
    // Sets the shaded surfaces: one for normal use, and one for a hovered, pressed or checked button.
    void SetGradient(const Gradient& rest, const Gradient& active);
    // Does not change the other buttons of the group.
    void SetCheckQuiet(bool check);
    void Redraw() { Invalidate(); }

    // Only tests and unused code use these.

    virtual bool ShowsWholeText() const;
    Gdiplus::DashStyle glyphPenStyle = Gdiplus::DashStyleSolid;

protected:
    // Draws the whole button over its background. The state is that of an owner-drawn control.
    virtual void Paint(const CDC& dc, const CRect& rect, UINT state) const;
    void PaintFace(const CDC& dc, const CRect& rect, UINT state) const;
    void PaintText(const CDC& dc, CRect rect, UINT state) const;
    bool HasFace() const { return buttonKind == PushButton || pushLike; }
    bool IsHovered() const { return hover; }

    Gradient normal, hovered, pressed, disabled, checkedFace;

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
    LRESULT OnDoubleClick(WPARAM wParam, LPARAM lParam)
    {
        return stepsTwice ? Send(WM_LBUTTONDOWN, wParam, lParam) : 0;
    }
    LRESULT OnSetCursor(WPARAM, LPARAM lParam);
    void OnSetFocus();
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    LRESULT OnCaptureChanged(WPARAM, LPARAM);

    std::vector<HWND> Group() const;
    void GoToNeighbour(int step);
    CRect IconRect(const CRect& rect) const;
    CRect TextRect(CRect rect) const;
    int MarkExtent(int height) const;
    void PaintMark(const CDC& dc, const CRect& rect, UINT state) const;
    void PaintGlyph(const CDC& dc, const CRect& rect, COLORREF color) const;

    COLORREF textColor;
    Kind buttonKind = PushButton;
    bool automatic = false, pushLike = false, isDefault = false, checked = false, hover = false, held = false;
};
