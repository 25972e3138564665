// Sets the gradient of a callout: its type and its two colours, with a sample.
#pragma once

#include "editor/dialogs/livedialog.h"
#include "editor/project/content/companions.h"
#include "skin/controls/colorpickerbutton.h"

class GradientEditorDialog : public LiveDialog<CalloutItem>
{
public:
    GradientEditorDialog(HWND parent, const CalloutItem& callout);

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void TakeValues();

    ColorPickerButton firstStop, secondStop;
};
