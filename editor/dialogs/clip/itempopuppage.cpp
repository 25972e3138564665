/*
 * Edits the owner's mask in place: the grid sets its name and the four sliders its edges. Both
 * report to the owner, and a new name also decides whether the sliders are enabled.
 */
#include "editor/dialogs/clip/itempopuppage.h"

#include "editor/dialogs/clip/resource.h"
#include "editor/resource.h"
#include "framework/resources.h"

constexpr int RowsHeight = 72;

ItemPopupPage::ItemPopupPage(const MaskLibrary& library, MaskSelection& mask, std::function<void()> onChange)
    : SkinDialog(IDD_ITEM_POPUP_PAGE), library(library), mask(mask)
{
    noCaption = true;
    OnMessage(WM_SIZE, &ItemPopupPage::Arrange);
    grid.onSelected = [this, onChange] {
        // `this->` is needed, as the constructor's parameter hides the member of the same name.
        this->mask.name = grid.SelectedKey();
        EnableSides();
        onChange();
    };
    rows.onChange = [onChange](int, bool) { onChange(); };
}

bool ItemPopupPage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    grid.Create(*this, IDC_MASK_GRID);
    grid.Fill(library.entries);
    // The grid must be filled before the key of the current mask can be found in it.
    grid.SelectKey(mask.name);
    rows.Create(*this);
    sides = {rows.AddSliderRow(LoadText(IDS_ROW_LEFT), 0, 100, &mask.rect.left),
             rows.AddSliderRow(LoadText(IDS_ROW_TOP), 0, 100, &mask.rect.top),
             rows.AddSliderRow(LoadText(IDS_ROW_RIGHT), 0, 100, &mask.rect.right),
             rows.AddSliderRow(LoadText(IDS_ROW_BOTTOM), 0, 100, &mask.rect.bottom)};
    EnableSides();
    return false;
}

// Without a mask, its edges have no effect.
void ItemPopupPage::EnableSides()
{
    for (const int row : sides) rows.EnableRow(row, !mask.name.empty());
}

void ItemPopupPage::Arrange()
{
    const CRect client = ClientRect();
    // The sliders keep their height at the bottom and the grid gets the rest: of 300 pixels at 96
    // dpi, 228.
    const int parting = client.bottom - Scale(RowsHeight);
    grid.Place(CRect(0, 0, client.right, parting));
    rows.Move(CRect(0, parting, client.right, client.bottom));
}
