// The small window from which a recording is started and ended.
#pragma once

#include "skin/skindialog.h"

class RecorderPanel : public SkinDialog
{
public:
    RecorderPanel();

private:
    LRESULT OnNcHitTest(CPoint screenPoint) override;
};
