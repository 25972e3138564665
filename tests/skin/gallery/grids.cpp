// Grids: pictures with captions, and texts.
#include "skin/lists/pageditemgrid.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/gallery/page.h"
#include "tests/skin/strips.h"

namespace {

class GridSection : public GalleryPage
{
public:
    explicit GridSection(HWND gallery) : GalleryPage(gallery, {GalleryWidth, 300})
    {
        for (const COLORREF color :
             {RGB(180, 90, 60), RGB(70, 120, 170), RGB(90, 150, 90), RGB(150, 120, 190)})
            pictures.push_back(MakePicture({160, 90}, {color, RGB(220, 220, 210), color}));
        recordings.columns = 4;
        recordings.rows = 2;
        recordings.gap = 4;
        recordings.pictureOf = [this](int item) { return item == 4 ? nullptr : pictures[item % 4].get(); };
        recordings.captionOf = [](int item) {
            return item == 2 ? CString("A very long name of a recording") : Format("Lesson %d", item + 1);
        };
        recordings.Create(*this, 1, At(0, 0, GalleryWidth, 192));
        recordings.SetItemCount(14);
        recordings.Select(1);

        formats.columns = 2;
        formats.rows = 3;
        formats.captionOf = [](int item) { return Format("MPEG-4, quality %d", item); };
        formats.Create(*this, 2, At(0, 204, GalleryWidth, 96));
        formats.SetItemCount(5);
        formats.Select(2);
    }

private:
    std::vector<ImagePtr> pictures;
    PagedItemGrid recordings, formats;
};

const GallerySection section("Grids", [](HWND gallery) -> std::unique_ptr<CWnd> {
    return std::make_unique<GridSection>(gallery);
});

} // namespace
