// Sets the transparency of a callout, with a sample.
#pragma once

#include "editor/dialogs/livedialog.h"
#include "editor/project/content/companions.h"
#include "skin/controls/skinslider.h"

class TransparencyDialog : public LiveDialog<CalloutItem>
{
public:
    TransparencyDialog(HWND parent, const CalloutItem& callout);

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void ShowValue();
    void OnSliderChanged();

    SkinSlider slider;
};
