// A slider with a tooltip. The parent supplies the text when it gets TTN_GETDISPINFO, so that it can show the
// current position with a unit.
#pragma once

#include "skin/controls/skinslider.h"

class TippedSlider : public SkinSlider
{
public:
    // Call it when the thumb exists.
    bool CreateTip();

private:
    bool PreTranslateMessage(MSG& message) override;

    CToolTipCtrl tip;
};
