#include "spare/editor/production/dvdmenus/dvdmenuimages.h"

#include "common/drawing/imagefiles.h"
#include "common/text/numbers.h"
#include "editor/effects/pixels/bitmaps.h"

namespace {

// These colours are transparent, so that the button's picture remains visible.
constexpr Pixel HighlightColor = 0x80FDFD82, SelectColor = 0x80FC7E7E;
constexpr int LayerMargin = 2;

bool SavePng(const PixelImage& image, const CString& path)
{
    const ImagePtr bitmap = ToBitmap(image);
    return bitmap && SaveImageAs(*bitmap, "image/png", path);
}

bool DrawButtonLayer(const std::vector<DvdButton>& buttons, Pixel color, CSize size, const CString& path)
{
    PixelImage layer = PixelImage::Filled(size.cx, size.cy, 0);
    for (const DvdButton& button : buttons)
        layer.Part(PixelRect::Of(button.place.Shrunk(-LayerMargin))).Clear(color);
    return SavePng(layer, path);
}

} // namespace

std::vector<DvdMenuPage> MakeMenuImages(const DvdMenu& menu, const CString& folder)
{
    const DvdMenuTemplate design(menu);
    std::vector<DvdMenuPage> pages;
    for (int page = 0; page < design.PageCount(); ++page) {
        const auto picture = std::make_shared<PixelImage>(menu.size.cx, menu.size.cy);
        if (!picture->IsValid()) return {};
        std::vector<DvdButton> buttons = design.DrawMenuPage(*picture, page);
        pages.push_back({folder + "\\" + NewGuidString() + ".png", picture, std::move(buttons),
                         design.FirstTitle(page), design.EndTitle(page)});
        if (!SavePng(*picture, pages.back().path)) return {};
    }
    return pages;
}

bool MakeSubpictureImages(const std::vector<DvdButton>& buttons, CSize size, const SpumuxValues& files)
{
    return DrawButtonLayer(buttons, HighlightColor, size, files.highlight) &&
           DrawButtonLayer(buttons, SelectColor, size, files.select) &&
           DrawButtonLayer({}, 0, size, files.image);
}
