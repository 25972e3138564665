/*
 * Turns a callout into one with a gradient and lets the user set it. The constructor already
 * changes the record, so OnInitDialog reports a change before the user does anything. Afterwards,
 * each new type or colour passes through TakeValues, which updates the record and has the sample
 * redrawn from it.
 */
#include "editor/dialogs/callouts/gradienteditordialog.h"

#include "editor/dialogs/callouts/calloutsample.h"
#include "editor/dialogs/callouts/resource.h"
#include "editor/resource.h"

constexpr int GradientKind = 2;

GradientEditorDialog::GradientEditorDialog(HWND parent, const CalloutItem& callout)
    : LiveDialog(IDD_GRADIENT, parent, callout)
{
    title = LoadText(IDS_TITLE_GRADIENT);
    CalloutTextStyle& style = record.style;
    style.noFill = 0;
    style.fillKind = GradientKind;
    record.imagePath.clear(); // it would cover the gradient
    // Two black colours would give no visible gradient, so it starts with red to green. If just
    // one is black, both are kept.
    if (!style.fillColor && !style.fillColor2) {
        style.fillColor = RGB(255, 0, 0);
        style.fillColor2 = RGB(0, 255, 0);
    }
    Choice(IDC_GRADIENT_TYPE, style.gradientType);
    Control(IDC_GRADIENT_FIRST, firstStop);
    Control(IDC_GRADIENT_SECOND, secondStop);
    OnControl(IDC_GRADIENT_TYPE, CBN_SELCHANGE, &GradientEditorDialog::TakeValues);
    OnMessage(UWM_COLOR_ACCEPTED, &GradientEditorDialog::TakeValues);
}

bool GradientEditorDialog::OnInitDialog()
{
    firstStop.SetColor(record.style.fillColor);
    secondStop.SetColor(record.style.fillColor2);
    Changed();
    return LiveDialog::OnInitDialog();
}

void GradientEditorDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    DrawCalloutSample(*this, dc, record.style, 0);
}

void GradientEditorDialog::TakeValues()
{
    // Fetches the type. The colours come from their buttons below, without the high byte.
    UpdateData(true);
    record.style.fillColor = firstStop.GetColor() & 0xFFFFFF;
    record.style.fillColor2 = secondStop.GetColor() & 0xFFFFFF;
    Invalidate();
    Changed();
}
