// The popup of a ColorPickerButton: an automatic colour on top, forty named ones, and a custom one at the
// bottom. The button keeps the keyboard focus and passes the keys on.
#pragma once

#include <functional>

#include "framework/controls.h"

// Means "no colour chosen". The code that draws decides what it looks like.
constexpr COLORREF AutomaticColor = 0xFF000000;

class ColorPopup : public CWnd
{
public:
    // An entry with an empty text is left out.
    ColorPopup(COLORREF color, const CString& defaultText, const CString& customText);

    // Opens below the button, or above it if there is no room below.
    bool Create(const CWnd& button);

    std::function<void(COLORREF color)> onPassed; // called when the mouse or the arrow keys are on a colour
    std::function<void(bool accepted, COLORREF color)> onEnd;

    void PressKey(WORD key);
    // Closes the popup. If the bottom entry is accepted, first asks the user for a custom colour.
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
    std::vector<int> order; // the cells in the order of the arrow keys
    int chosenCell = NoCell, hotCell = NoCell;
    CPoint lastMouse; // in screen coordinates
    HWND button = nullptr;
    HFONT font = nullptr;
    CToolTipCtrl tooltip;
    bool ended = false;
};
