// Asks for the position and size of an item in the recorded picture.
#pragma once

#include "recorder/settings/placement.h"
#include "skin/skindialog.h"

class PositionSizeDialog : public SkinDialog
{
public:
    PositionSizeDialog(const Placement& placement, HWND parent);

    Placement placement;

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void TakePreset();
};
