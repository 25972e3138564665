/*
 * Lets the user type a placement or pick a preset, and draws the result on a small screen. A
 * change in one of the four number fields invalidates the window, and OnPaint then reads the
 * controls' texts, so the preview doesn't depend on `placement` being up to date.
 */
#include "recorder/settings/positionsizedialog.h"

#include "recorder/settings/resource.h"
#include "recorder/settings/settingspagebase.h"

namespace {
constexpr PlacementControls Controls{IDC_PLACE_X,      IDC_PLACE_Y,       IDC_PLACE_WIDTH,
                                     IDC_PLACE_HEIGHT, IDC_PLACE_PRESETS, IDC_PREVIEW};
}

PositionSizeDialog::PositionSizeDialog(const Placement& start, HWND parent)
    : SkinDialog(IDD_POSITION_SIZE, parent), placement(start)
{
    title = "Set position and size";
    // The fields get addresses in the dialog's own copy, so the caller's `start` stays unchanged.
    Field(Controls.x, &placement.x, 0, 100);
    Field(Controls.y, &placement.y, 0, 100);
    Field(Controls.width, &placement.width, 0, 100);
    Field(Controls.height, &placement.height, 0, 100);
    for (const int id : {Controls.x, Controls.y, Controls.width, Controls.height})
        OnControl(id, EN_CHANGE, &CWnd::Invalidate);
    OnControl(Controls.presets, CBN_SELCHANGE, &PositionSizeDialog::TakePreset);
}

bool PositionSizeDialog::OnInitDialog()
{
    Controls.FillPresets(*this);
    return SkinDialog::OnInitDialog();
}

void PositionSizeDialog::TakePreset()
{
    Controls.TakePreset(*this);
}

void PositionSizeDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    CRect place = Controls.PaintPreview(*this, dc);
    // Shows at least the position if the size isn't set here.
    place.right = std::max(place.right, place.left + Scale(8));
    place.bottom = std::max(place.bottom, place.top + Scale(8));
    // Position and size are limited one by one, so 90 plus 50 percent would reach beyond the
    // preview without this cut.
    dc.FillSolidRect(place.Common(ItemRect(*this, Controls.preview)), RGB(0, 0, 0));
}
