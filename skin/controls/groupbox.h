// The frame around a group of controls. It draws only its line and its title, and leaves the rest to the
// dialog.
#pragma once

#include "framework/controls.h"

class GroupBox : public CButton
{
public:
    GroupBox();

private:
    void PreSubclassWindow() override;
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnChange(WPARAM, LPARAM);
};
