// The vertical scroll bar of an edit box or list box. It covers the place of Windows' own scroll bar, which
// is cut out of the control.
#pragma once

#include "skin/controls/skinscrollbar.h"

class FieldBar
{
public:
    explicit FieldBar(CWnd& field);

    // Updates the place and the position of the bar. Call it after anything that may have changed them.
    void Follow();

private:
    CRect FindPlace() const;
    void CutOut(CRect part) const;

    const HWND field;
    SkinVScrollBar bar;
    CRect place; // in the parent; empty if there is nothing to scroll
};
