// The vertical scroll bar of an edit box or list box that has an object. It lies where Windows has its own,
// which is cut out of the field.
#pragma once

#include "skin/controls/skinscrollbar.h"

class FieldBar
{
public:
    explicit FieldBar(CWnd& field);

    // Goes with the field and shows where it stands: to be called after whatever may have changed that.
    void Follow();

private:
    CRect FindPlace() const;
    void CutOut(CRect part) const;

    const HWND field;
    SkinVScrollBar bar;
    CRect place; // in the parent; empty while there is nothing to scroll
};
