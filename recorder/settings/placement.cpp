/*
 * Converts placements between percentages, the tenths that the settings use, and pixels of a given
 * picture. While a dialog is open, the texts of its controls hold the values: choosing a preset
 * writes two of them, and the preview parses all four again whenever it is painted. FillPresets
 * has to run before TakePreset, because the index in the list selects the entry of the table.
 */
#include "recorder/settings/placement.h"

#include <cmath>

#include "framework/typednumber.h"
#include "framework/wide.h"
#include "recorder/settings/settingspagebase.h"
#include "skin/painting/gradient.h"
#include "skin/skinhost.h"

namespace {

// The combo box must keep this order, because TakePreset uses its index here. A position of 90
// leaves room for an item of the default 10 percent.
constexpr struct
{
    const char* name;
    int x, y;
} Presets[] = {{"Top-Left Corner", 0, 0},       {"Top-Right Corner", 90, 0}, {"Top-Center", 50, 0},
               {"Center-Left", 0, 50},          {"Center-Right", 90, 50},    {"Bottom-Left Corner", 0, 90},
               {"Bottom-Right Corner", 90, 90}, {"Bottom-Center", 50, 90},   {"Center", 50, 50}};

constexpr Gradient PreviewScreen{RGB(132, 170, 196), RGB(84, 122, 152)};

} // namespace

CRect Placement::On(const CRect& picture) const
{
    const auto part = [](int whole, double percent) { return int(std::lround(whole * percent / 100)); };
    // Position and size are rounded separately: 33.3 percent of 1920 is 639.36, which gives 639
    // pixels.
    return {picture.TopLeft() + CPoint(part(picture.Width(), x), part(picture.Height(), y)),
            CSize(part(picture.Width(), width), part(picture.Height(), height))};
}

Placement PlacementOfTenths(int x, int y, int width, int height)
{
    const auto percent = [](int tenths) { return std::clamp(tenths, 0, 1000) / 10.0; };
    return {percent(x), percent(y), percent(width), percent(height)};
}

int Tenths(double percent)
{
    return int(percent * 10 + 1e-6); // corrects the rounding error of numbers like 33.3
}

void PlacementControls::FillPresets(const CWnd& dialog) const
{
    for (const auto& preset : Presets)
        SendMessageW(dialog.Item(presets), CB_ADDSTRING, 0, LPARAM(Wide(preset.name).c_str()));
}

void PlacementControls::TakePreset(CWnd& dialog) const
{
    const size_t index = SendMessageW(dialog.Item(presets), CB_GETCURSEL, 0, 0);
    // Without a selection, CB_ERR (-1) becomes the largest size_t, so this check covers it too.
    if (index >= std::size(Presets)) return;
    dialog.SetItemText(x, Format("%d", Presets[index].x));
    dialog.SetItemText(y, Format("%d", Presets[index].y));
}

Placement PlacementControls::Typed(const CWnd& dialog) const
{
    const auto percent = [&](int id) {
        const double value = std::atof(PlainNumber(dialog.ItemText(id)).c_str());
        // Negative numbers and text that atof can't read give 0.
        return value > 0 ? std::min(value, 100.0) : 0;
    };
    return {percent(x), percent(y), percent(width), percent(height)};
}

CRect PlacementControls::PaintPreview(const CWnd& dialog, const CDC& dc) const
{
    const CRect frame = ItemRect(dialog, preview), screen = frame.Shrunk(1);
    FillGradient(dc, screen, PreviewScreen);
    dc.FrameRect(frame, SkinHost::Get().Look().buttonEdgeColor);
    return Typed(dialog).On(screen);
}
