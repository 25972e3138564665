/*
 * Edits a picture style that belongs to the owner, using one list of rows that is emptied and
 * refilled for each side tab. The rows write directly into the style, and a change then refreshes
 * the shown values, updates which rows are enabled and calls the owner. For the shadow and the
 * border, `outline` and `outlineRows` remember what is shown, so that a distance of 0 can disable
 * the rows that depend on it.
 */
#include "editor/dialogs/clip/colorpalettepage.h"

#include "editor/dialogs/clip/resource.h"
#include "editor/resource.h"
#include "framework/resources.h"

namespace {

constexpr int SideTabNames[]{IDS_TAB_PART_TRANSPARENT, IDS_TAB_SHADE, IDS_TAB_BORDER, IDS_TAB_ROTATE};
constexpr int SideTabCount = int(std::size(SideTabNames));
constexpr int UsualKeyLevel = 10;

// Shows quarter turns as degrees. `direction` is 1 for clockwise and -1 for counterclockwise.
RowNumber Degrees(int32_t& quarterTurns, int direction)
{
    // Three quarter turns show as 270 clockwise; counterclockwise, -3 & 3 is 1, which shows as
    // -90. Entering -90 gives -1 & 3, which is 3 again, so the stored value stays from 0 to 3.
    return {[&quarterTurns, direction] { return double((quarterTurns * direction & 3) * 90 * direction); },
            [&quarterTurns](double degrees) { quarterTurns = int(degrees) / 90 & 3; }};
}

} // namespace

ColorPalettePage::ColorPalettePage(PictureStyle& style, std::function<void()> onChange,
                                   std::function<ImagePtr()> picture)
    : SkinDialog(IDD_COLOR_PALETTE_PAGE), style(style), picture(std::move(picture))
{
    noCaption = true;
    OnCommandRange(IDC_PIP_SIDE_TAB, IDC_PIP_SIDE_TAB + SideTabCount - 1, &ColorPalettePage::ShowSideTab);
    OnMessage(WM_SIZE, &ColorPalettePage::Arrange);
    rows.onChange = [this, onChange](int, bool) {
        rows.ShowValues(); // both rows for the rotation show the same value
        EnableOutlineRows();
        onChange();
    };
}

bool ColorPalettePage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    for (int i = 0; i < SideTabCount; ++i) SetItemText(IDC_PIP_SIDE_TAB + i, LoadText(SideTabNames[i]));
    CheckDlgButton(*this, IDC_PIP_SIDE_TAB, BST_CHECKED);
    rows.Create(*this);
    // The rows start a new group, so that the arrow keys stay among the side tabs.
    rows.ChangeStyle(0, WS_GROUP);
    // Checking a button by code sends no command, so the first tab's rows are added here.
    ShowSideTab(IDC_PIP_SIDE_TAB);
    return false;
}

void ColorPalettePage::Arrange()
{
    CRect rest = ClientRect();
    rest.left = FromHandle(Item(IDC_PIP_SIDE_TAB))->RectInParent().right;
    rows.Move(rest);
}

void ColorPalettePage::ShowSideTab(int id)
{
    using Self = ColorPalettePage;
    constexpr void (Self::*addRows[SideTabCount])(){&Self::AddKeyRows, &Self::AddShadeRows,
                                                    &Self::AddBorderRows, &Self::AddRotateRows};
    // The methods below set only what their tab needs, so the rest of the former tab is cleared
    // first. A leftover `outline` would make EnableOutlineRows use ids of rows that are gone.
    rows.ClearRows();
    rows.pickImage = nullptr;
    outline = nullptr;
    (this->*addRows[id - IDC_PIP_SIDE_TAB])();
    EnableOutlineRows();
}

// Without a distance, there is no shadow or border that the other rows could change.
void ColorPalettePage::EnableOutlineRows()
{
    if (!outline) return;
    for (const int row : outlineRows) rows.EnableRow(row, outline->distance > 0);
}

void ColorPalettePage::AddKeyRows()
{
    // Only this tab offers the picture for picking a colour; ShowSideTab takes it away again.
    rows.pickImage = picture;
    rows.AddButtonRow(
        "Color",
        {[this] { return double(style.keyColor); }, [this](double color) { TakeKeyColor(ColorRef(color)); }},
        RowColor);
    rows.AddSliderRow("Level", 0, 100, &style.keyLevel);
}

// Without a level, the picked colour would have no effect. It may be the one that was already set, which the
// list doesn't report as a change.
void ColorPalettePage::TakeKeyColor(ColorRef color)
{
    style.keyColor = color;
    if (style.keyLevel > 0) return;
    // Picking a colour at level 0 sets the level to 10, while a level of 25 stays as it is. The
    // call below then shows the new level and informs the owner.
    style.keyLevel = UsualKeyLevel;
    rows.onChange(0, true);
}

void ColorPalettePage::AddShadeRows()
{
    // Must come before the other rows are added, because it replaces the list of ids that they are
    // appended to.
    AddOutlineSliders(style.shadow);
    outlineRows.push_back(rows.AddButtonRow("Shadow Color", &style.shadow.color, RowColor));
    outlineRows.push_back(rows.AddButtonRow("Shadow Direction", &style.shadow.direction, RowAnchor));
}

void ColorPalettePage::AddBorderRows()
{
    AddOutlineSliders(style.border);
    outlineRows.push_back(rows.AddButtonRow("Gradient Start Color", &style.border.color, RowColor));
    outlineRows.push_back(rows.AddButtonRow("Gradient End Color", &style.border.secondColor, RowColor));
    outlineRows.push_back(rows.AddButtonRow("Gradient Direction", &style.border.direction, RowAnchor));
}

void ColorPalettePage::AddRotateRows()
{
    rows.AddButtonRow("Rotate Clockwise", Degrees(style.quarterTurns, 1), RowRotateClockwise);
    rows.AddButtonRow("Rotate Counterclockwise", Degrees(style.quarterTurns, -1), RowRotateAnticlockwise);
    rows.AddButtonRow("Flip Horizontal", &style.flipHorizontal, RowYesNo);
    rows.AddButtonRow("Flip Vertical", &style.flipVertical, RowYesNo);
}

// Leaves the distance itself out of `outlineRows`: at 0 it would otherwise disable the one slider
// that can bring the other rows back. `edited` must be part of the style, since its address is
// kept.
void ColorPalettePage::AddOutlineSliders(OutlineStyle& edited)
{
    outline = &edited;
    rows.AddSliderRow("Distance", 0, 30, &edited.distance);
    outlineRows = {rows.AddSliderRow("Blur", 0, 10, &edited.blur),
                   rows.AddSliderRow("Transparency", 0, 100, &edited.transparency)};
}
