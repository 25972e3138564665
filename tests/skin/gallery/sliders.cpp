// Sliders: in the middle, with the keyboard, at both ends, disabled.
#include "skin/skinslider.h"
#include "skin/skinhost.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/strips.h"

namespace {

class SliderSection : public CWnd
{
public:
    SliderSection()
    {
        OnMessage(WM_PAINT, &SliderSection::OnPaint);
        OnMessage(WM_PRINTCLIENT, &SliderSection::OnPrintClient);
    }

    void Fill()
    {
        int y = 4;
        for (const int position : {40, 70, 0, 100, 60}) {
            sliders.push_back(std::make_unique<SkinSlider>());
            SkinSlider& slider = *sliders.back();
            slider.Create({.className = TRACKBAR_CLASSW,
                           .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | TBS_NOTICKS,
                           .rect = CRect({0, y}, {Scale(200), Scale(24)}),
                           .parent = *this});
            slider.CreateThumbFromStrip(strip);
            slider.SetPosNotify(position);
            y += Scale(28);
        }
        SetFocus(*sliders[1]);
        sliders.back()->Enable(false);
    }

private:
    void OnPaint()
    {
        const CPaintDC dc(*this);
        SkinHost::Get().FillDialogBackground(*this, dc);
    }
    LRESULT OnPrintClient(WPARAM wParam, LPARAM)
    {
        SkinHost::Get().FillDialogBackground(*this, CDC(HDC(wParam)));
        return 0;
    }

    const SkinFrameStrip strip = ThumbStrip();
    std::vector<std::unique_ptr<SkinSlider>> sliders;
};

const GallerySection section("Sliders", [](HWND gallery) -> std::unique_ptr<CWnd> {
    auto sliders = std::make_unique<SliderSection>();
    sliders->Create(
        {.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, .rect = CRect(0, 0, 220, 150), .parent = gallery});
    sliders->Fill();
    return sliders;
});

} // namespace
