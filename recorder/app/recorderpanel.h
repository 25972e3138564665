// The small window from which a recording is started and ended.
#pragma once

#include "framework/dialog.h"

class RecorderPanel : public CDialog
{
public:
    RecorderPanel();

private:
    bool OnInitDialog() override;
    void OnPaint();
    LRESULT OnNcHitTest(WPARAM wParam, LPARAM position);
};
