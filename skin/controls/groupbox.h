// The frame around controls that belong together. It draws its line and its title only: what lies inside is
// not its own.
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
