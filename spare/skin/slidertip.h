// A tooltip for a slider and its thumb. The slider's parent supplies the text when it gets TTN_GETDISPINFO,
// so that it can show the current value.
#pragma once

#include "skin/controls/skinslider.h"

class SliderTip : public CToolTipCtrl
{
public:
    // The slider must already have its thumb.
    explicit SliderTip(const SkinSlider& slider);
};
