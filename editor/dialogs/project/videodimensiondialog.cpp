/*
 * Lets the user choose a listed frame size or type one, and can keep the proportions meanwhile.
 * The first three entries get their real sizes when the dialog opens, and choosing an entry reads
 * the numbers back from its text. Typing clears the choice in the list and works out the other
 * field from the remembered shape.
 */
#include "editor/dialogs/project/videodimensiondialog.h"

#include <cstdio>

#include "editor/dialogs/project/resource.h"
#include "framework/wide.h"

namespace {

constexpr LONG Largest = 3000;

} // namespace

VideoDimensionDialog::VideoDimensionDialog(CSize present, CSize automatic, CSize recording, CSize recent,
                                           HWND parent)
    : SkinDialog(IDD_VIDEO_DIMENSION, parent), width(present.cx), height(present.cy),
      automaticSize(automatic), recordingSize(recording), recentSize(recent)
{
    title = "Video Dimensions";
    Control(IDC_DIMENSION_SIZE, sizeCombo);
    // The project can have a larger size from its first film. It can keep that, and get it back.
    Field(IDC_DIMENSION_HEIGHT, &height, 1,
          std::max({Largest, present.cy, automatic.cy, recording.cy, recent.cy}));
    Field(IDC_DIMENSION_WIDTH, &width, 1,
          std::max({Largest, present.cx, automatic.cx, recording.cx, recent.cx}));
    OnControl(IDC_DIMENSION_SIZE, CBN_SELCHANGE, &VideoDimensionDialog::TakeListedSize);
    OnCommand(IDC_DIMENSION_KEEP_ASPECT, &VideoDimensionDialog::RememberShape);
    OnControl(IDC_DIMENSION_WIDTH, EN_CHANGE, &VideoDimensionDialog::OnWidthTyped);
    OnControl(IDC_DIMENSION_HEIGHT, EN_CHANGE, &VideoDimensionDialog::OnHeightTyped);
}

bool VideoDimensionDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    for (const auto& [entry, size] : {std::pair(0, automaticSize), {1, recordingSize}, {2, recentSize}}) {
        if (size.cx <= 0 || size.cy <= 0) continue;
        // Everything from the first double space on is the name and stays. With 1280 x 720, "320 x
        // 240  Name" becomes "1280 x 720  Name".
        const CString text = sizeCombo.EntryText(entry), name = text.substr(text.find("  "));
        sizeCombo.Send(CB_DELETESTRING, entry);
        // The new text goes back to the same index, because TakeListedSize recognises the
        // automatic entry by its index 0.
        sizeCombo.Send(CB_INSERTSTRING, entry,
                       LPARAM(Wide(Format("%ld x %ld", size.cx, size.cy) + name).c_str()));
    }
    return true;
}

void VideoDimensionDialog::TakeListedSize()
{
    if (std::sscanf(sizeCombo.EntryText(sizeCombo.Selected()).c_str(), "%d x %d", &width, &height) != 2)
        return;
    isAutomatic = sizeCombo.Selected() == 0;
    UpdateData(false);
    // Reads the fields, so it has to come after UpdateData has filled them.
    RememberShape();
}

void VideoDimensionDialog::RememberShape()
{
    const bool keep = IsDlgButtonChecked(*this, IDC_DIMENSION_KEEP_ASPECT);
    const int shownHeight = Number(IDC_DIMENSION_HEIGHT);
    // A height of 0 or an empty field gives 0, which avoids the division and leaves the fields
    // independent.
    aspect = keep && shownHeight > 0 ? double(Number(IDC_DIMENSION_WIDTH)) / shownHeight : 0;
}

void VideoDimensionDialog::OnWidthTyped()
{
    Follow(IDC_DIMENSION_WIDTH, IDC_DIMENSION_HEIGHT, aspect > 0 ? 1 / aspect : 0);
}

void VideoDimensionDialog::OnHeightTyped()
{
    Follow(IDC_DIMENSION_HEIGHT, IDC_DIMENSION_WIDTH, aspect);
}

void VideoDimensionDialog::Follow(int typedId, int otherId, double factor)
{
    if (GetFocus() != Item(typedId)) return; // the dialog itself has changed the text
    sizeCombo.Select(-1);
    isAutomatic = false;
    // After 1920 x 1080, typing a width of 1280 sets the height to 720.
    if (factor > 0) SetItemText(otherId, Format("%.0f", Number(typedId) * factor));
}
