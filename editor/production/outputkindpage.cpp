/*
 * Lets the user pick one kind of output from a row of picture tiles. The constructor connects all
 * the tiles, but only the kinds passed to it get a picture and a place and are shown when the
 * dialog opens. A click ends in Choose, which marks one tile and stores its index as the kind.
 */
#include "editor/production/outputkindpage.h"

#include "editor/production/formatinfo.h"
#include "editor/production/resource.h"
#include "skin/painting/heading.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

namespace {

constexpr int TilePicture = 64, TileGap = 12;

// The order must match the values of OutputKind, because an index into this table is cast to a
// kind, and a kind to an index.
constexpr struct
{
    int id;
    const char* icon;
} Tiles[]{{IDC_KIND_FILE, "IconFilm"},
          {IDC_KIND_DEVICE, "IconPhone"},
          {IDC_KIND_UPLOAD, "IconWeb"},
          {IDC_KIND_DISK, "IconDisc"}};

} // namespace

OutputKindPage::OutputKindPage(std::vector<OutputKind> offered)
    : SkinDialog(IDD_OUTPUT_KIND), offered(std::move(offered))
{
    noCaption = true;
    for (size_t i = 0; i < tiles.size(); ++i) {
        Control(Tiles[i].id, tiles[i]);
        OnCommandRange(Tiles[i].id, Tiles[i].id, &OutputKindPage::Choose);
    }
}

bool OutputKindPage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    ArrangeTiles();
    Choose(IDC_KIND_FILE);
    return false;
}

void OutputKindPage::ArrangeTiles()
{
    const COLORREF plate = Shade(SkinHost::Get().Look().dialogColor, -18);
    // The row counts one gap more than the page, so that the last tile ends exactly at the right
    // edge. With a width of 388, a gap of 12 and four tiles, the row is 400: the tiles start at 0,
    // 100, 200 and 300, and each is 88 wide.
    const int gap = Scale(TileGap), row = ClientRect().Width() + gap, count = int(offered.size());
    for (int i = 0; i < count; ++i) {
        ToolButton& tile = tiles[size_t(offered[i])];
        tile.SetPicture(LoadFormatImage(Tiles[size_t(offered[i])].icon), TilePicture);
        tile.labelPlace = ToolButton::Below;
        tile.plate = Gradient{plate, plate};
        tile.Move(CRect(row * i / count, 0, row * (i + 1) / count - gap, tile.ClientRect().Height()));
        tile.Show();
    }
}

void OutputKindPage::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    DrawHeadings(*this, dc, {IDC_FORMATS_HEADING, IDC_DESCRIPTIONS_HEADING, IDC_DEVICES_HEADING});
}

void OutputKindPage::Choose(int tileId)
{
    for (size_t i = 0; i < tiles.size(); ++i) {
        const bool chosen = Tiles[i].id == tileId;
        tiles[i].SetCheckQuiet(chosen);
        tiles[i].SetChosen(chosen);
        if (chosen) kind = OutputKind(i);
    }
}
