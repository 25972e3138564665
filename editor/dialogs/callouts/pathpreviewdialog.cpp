/*
 * Draws a picture of each shape in the constructor and shows them in a grid with pages. Item i of
 * the grid is both picture i and shape i, and Chosen gives that index to the caller. The dialog
 * keeps a reference to the caller's shapes, which must stay alive and unchanged while it is open.
 */
#include "editor/dialogs/callouts/pathpreviewdialog.h"

#include "editor/dialogs/callouts/resource.h"
#include "editor/effects/overlays/shapepath.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/resource.h"
#include "framework/resources.h"
#include "skin/skinhost.h"

namespace {

// Texts and pictures have no shape, so they get a symbol.
ImagePtr PictureOf(const CalloutShape& shape)
{
    const SkinLook& look = SkinHost::Get().Look();
    PixelImage picture = PixelImage::Filled(192, 128, WithAlpha(FromColorRef(look.accentColor), 0));
    const FloatRect rect{28, 20, 136, 92};
    const CalloutTextStyle filled{.noBorder = 1, .fillColor = look.accentColor};
    if (shape.key == textCalloutKey) {
        DrawCallout(picture, rect, {}, filled,
                    {"Abc", {{.height = 48, .weight = FW_BOLD}, "Arial"}, look.accentColor});
    } else if (shape.key == pictureCalloutKey) {
        DrawShapePath(picture, rect, shape.path,
                      {.borderWidth = 5, .borderColor = look.accentColor, .noFill = 1});
        // The coordinates are percentages of the part. The outline has two peaks, at 35 and 74
        // percent of the width; the first is as high as the part, the second reaches 60 percent of
        // it.
        DrawShapePath(picture, rect.Part({10, 30, 80, 56}), "M0 100; L35 0 60 66 74 40 100 100", filled);
    } else {
        DrawShapePath(picture, rect, shape.path, filled);
    }
    return ToBitmap(picture);
}

} // namespace

PathPreviewDialog::PathPreviewDialog(HWND parent, const std::vector<CalloutShape>& shapes, int current)
    : SkinDialog(IDD_CALLOUT_SHAPES, parent), shapes(shapes)
{
    title = LoadText(IDS_TITLE_CALLOUT_SHAPE);
    showBottomBand = false;
    for (const CalloutShape& shape : shapes) pictures.push_back(PictureOf(shape));
    grid.columns = 6;
    grid.rows = 5;
    grid.gap = 4;
    grid.pictureOf = [this](int item) { return pictures[item].get(); };
    // Needs `this->`, because the plain name would mean the constructor's parameter, which isn't
    // captured.
    grid.captionOf = [this](int item) { return this->shapes[item].title; };
    grid.onClick = [this] { OnOK(); };
    grid.SetItemCount(int(shapes.size()));
    grid.Select(current);
}

bool PathPreviewDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    CRect rect = ClientRect().Shrunk(1);
    rect.top = CaptionRect().bottom;
    grid.Create(*this, IDC_SHAPE_GRID, rect);
    SetFocus(grid);
    return false;
}

void PathPreviewDialog::OnOK()
{
    // A negative index means that nothing is selected. The dialog then stays open.
    if (Chosen() >= 0) EndDialog(IDOK);
}
