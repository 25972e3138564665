// Grids of pictures with captions, of texts, and one that has dropped down.
#include "skin/pageditemgrid2.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/strips.h"

namespace {

class GridSection : public CWnd
{
public:
    void Fill()
    {
        for (const COLORREF color : {RGB(180, 90, 60), RGB(70, 120, 170), RGB(90, 150, 90), RGB(150, 120, 190)})
            pictures.push_back(MakePicture({160, 90}, {color, RGB(220, 220, 210), color}));
        recordings.columns = recordings.rows = 3;
        recordings.gap = 4;
        recordings.pictureOf = [this](int item) { return item == 4 ? nullptr : pictures[item % 4].get(); };
        recordings.captionOf = [](int item) {
            return item == 2 ? CString("A very long name of a recording") : Format("Lesson %d", item + 1);
        };
        recordings.Create(*this, 1, {0, 0, 380, 260});
        recordings.SetItemCount(14);
        recordings.Select(1);
        SetFocus(recordings);

        formats.columns = 2;
        formats.captionOf = [](int item) { return Format("MPEG-4, quality %d", item); };
        formats.Create(*this, 2, {390, 0, 640, 120});
        formats.SetItemCount(5);
        formats.Select(2);
    }

private:
    std::vector<ImagePtr> pictures;
    PagedItemGrid recordings, formats;
};

const GallerySection section("Grids", [](HWND gallery) -> std::unique_ptr<CWnd> {
    auto grids = std::make_unique<GridSection>();
    grids->Create(
        {.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, .rect = CRect(0, 0, 640, 260), .parent = gallery});
    grids->Fill();
    return grids;
});

} // namespace
