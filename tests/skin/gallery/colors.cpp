// Colour pickers: with and without text, the automatic colour, disabled, and one with its popup.
#include "skin/colorpickerbutton.h"
#include "skin/skinhost.h"
#include "tests/skin/gallery/gallery.h"

namespace {

class ColorSection : public CWnd
{
public:
    ColorSection()
    {
        OnMessage(WM_PAINT, &ColorSection::OnPaint);
    }

    void Fill()
    {
        const struct
        {
            const char* text;
            COLORREF color;
        } shown[]{{"", RGB(255, 104, 32)},
                  {"Set back color", RGB(240, 240, 200)},
                  {"Set back color", RGB(0, 0, 139)},
                  {"", AutomaticColor},
                  {"", RGB(50, 205, 50)}};
        int x = 0;
        for (const auto& [text, color] : shown) {
            pickers.push_back(std::make_unique<ColorPickerButton>());
            ColorPickerButton& picker = *pickers.back();
            const int width = *text ? 120 : 50;
            picker.Create({.className = L"BUTTON",
                           .text = text,
                           .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP,
                           .rect = CRect({x, 0}, {width, 24}),
                           .parent = *this});
            picker.SetColor(color);
            x += width + 8;
        }
        pickers.back()->Enable(false);
        Post([this] { pickers[0]->Send(BM_CLICK); });
    }

private:
    void OnPaint()
    {
        const CPaintDC dc(*this);
        SkinHost::Get().FillDialogBackground(*this, dc);
    }

    std::vector<std::unique_ptr<ColorPickerButton>> pickers;
};

const GallerySection section("Colours", [](HWND gallery) -> std::unique_ptr<CWnd> {
    auto colors = std::make_unique<ColorSection>();
    colors->Create(
        {.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, .rect = CRect(0, 0, 420, 180), .parent = gallery});
    colors->Fill();
    return colors;
});

} // namespace
