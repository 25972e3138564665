// Colour pickers: with and without a text, the automatic colour, disabled, and one with its colours open.
#include "skin/colorpickerbutton.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/gallery/page.h"

namespace {

class ColorSection : public GalleryPage
{
public:
    explicit ColorSection(HWND gallery) : GalleryPage(gallery, {440, 180})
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
                           .rect = At(x, 0, width, 24),
                           .parent = *this});
            picker.SetColor(color);
            x += width + 8;
        }
        pickers.back()->Enable(false);
        popup.onEnd = [](bool, COLORREF) {};
    }

private:
    // The colours open when the gallery has found the place of the buttons.
    void OnPaint(const CDC& dc) override
    {
        PaintFrame(dc);
        if (IsWindowVisible(*this) && !std::exchange(opened, true))
            Post([this] { popup.Create(*pickers[0]); });
    }

    std::vector<std::unique_ptr<ColorPickerButton>> pickers;
    ColorPopup popup{RGB(255, 104, 32), "Automatic", "Custmize..."};
    bool opened = false;
};

const GallerySection section("Colours", [](HWND gallery) -> std::unique_ptr<CWnd> {
    return std::make_unique<ColorSection>(gallery);
});

} // namespace
