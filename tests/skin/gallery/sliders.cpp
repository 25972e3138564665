// Sliders: in the middle, with the keyboard, at both ends, disabled.
#include "skin/controls/skinslider.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/gallery/page.h"
#include "tests/skin/strips.h"

namespace {

class SliderSection : public GalleryPage
{
public:
    explicit SliderSection(HWND gallery) : GalleryPage(gallery, {GalleryWidth, 84})
    {
        int place = 0;
        for (const int position : {40, 70, 0, 100, 55, 60}) {
            sliders.push_back(std::make_unique<SkinSlider>());
            SkinSlider& slider = *sliders.back();
            slider.Create({.className = TRACKBAR_CLASSW,
                           .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | TBS_NOTICKS,
                           .rect = At(place % 2 * 224, place / 2 * 30, 208, 24),
                           .parent = *this});
            slider.CreateThumbFromStrip(strip);
            slider.SetPosNotify(position);
            ++place;
        }
        sliders.back()->Enable(false);
    }

private:
    const SkinFrameStrip strip = ThumbStrip();
    std::vector<std::unique_ptr<SkinSlider>> sliders;
};

const GallerySection section("Sliders", [](HWND gallery) -> std::unique_ptr<CWnd> {
    return std::make_unique<SliderSection>(gallery);
});

} // namespace
