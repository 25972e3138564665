// The colours that drop down from a ColorPickerButton: an automatic one on top, forty with names, and one of
// the user's own mixing at the bottom. The keyboard stays where it is; the button hands over the keys.
#pragma once

#include <functional>

#include "framework/controls.h"

// Stands for "no colour chosen"; whoever draws decides what it looks like.
constexpr COLORREF AutomaticColor = 0xFF000000;

class ColorPopup : public CWnd
{
public:
    // An entry without a text is left out.
    ColorPopup(COLORREF color, const CString& defaultText, const CString& customText);

    // Opens below the button, or above it where the screen ends.
    bool Create(const CWnd& button);

    std::function<void(COLORREF color)> onPassed; // the mouse or the keys are on that colour
    std::function<void(bool accepted, COLORREF color)> onEnd;

    void PressKey(WORD key);
    // Ends the choice; accepting the bottom entry asks the user for a colour first.
    void EndSelection(bool accept);

private:
    enum Cell
    {
        NoCell = -1,
        CustomBox = -2,
        DefaultBox = -3
    };

    int BoxHeight(const CString& text) const { return text.empty() ? 0 : Scale(26); }
    CSize ContentSize() const;
    CRect GetCellRect(int cell) const;
    int CellAt(CPoint point) const;
    COLORREF ColorOf(int cell) const;
    int NeighbourOf(int cell, int step) const;
    int CellBelow(int cell, int rows) const;
    void ChangeSelection(int cell);

    void OnPaint();
    void DrawCell(const CDC& dc, int cell) const;
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnMouseActivate(WPARAM, LPARAM) { return MA_NOACTIVATE; }
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnCaptureChanged() { EndSelection(false); }

    const COLORREF initialColor;
    const CString defaultText, customText;
    std::vector<int> order; // of the cells, as the arrow keys go through them
    int chosenCell = NoCell, hotCell = NoCell;
    CPoint lastMouse; // on the screen
    HWND button = nullptr;
    HFONT font = nullptr;
    CToolTipCtrl tooltip;
    bool ended = false;
};
