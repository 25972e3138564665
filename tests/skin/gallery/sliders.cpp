// Sliders: in the middle, with the keyboard, at both ends, disabled.
#include "skin/skinslider.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/gallery/page.h"
#include "tests/skin/strips.h"

namespace {

class SliderSection : public GalleryPage
{
public:
    explicit SliderSection(HWND gallery) : GalleryPage(gallery, {220, 140})
    {
        int y = 4;
        for (const int position : {40, 70, 0, 100, 60}) {
            sliders.push_back(std::make_unique<SkinSlider>());
            SkinSlider& slider = *sliders.back();
            slider.Create({.className = TRACKBAR_CLASSW,
                           .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | TBS_NOTICKS,
                           .rect = At(0, y, 200, 24),
                           .parent = *this});
            slider.CreateThumbFromStrip(strip);
            slider.SetPosNotify(position);
            y += 27;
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
