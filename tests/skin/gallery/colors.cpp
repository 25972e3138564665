// Colour pickers: with and without a text, the automatic colour, disabled, and one with its colours open.
#include "skin/controls/colorpickerbutton.h"
#include "tests/skin/gallery/gallery.h"
#include "tests/skin/gallery/page.h"

namespace {

class ColorSection : public GalleryPage
{
public:
    explicit ColorSection(HWND gallery) : GalleryPage(gallery, {GalleryWidth, 168})
    {
        const struct
        {
            CRect place;
            const char* text;
            COLORREF color;
        } shown[]{{At(0, 0, 100, 24), "", RGB(255, 104, 32)},
                  {At(224, 0, 208, 24), "Set back color", RGB(240, 240, 200)},
                  {At(224, 34, 208, 24), "Set back color", RGB(0, 0, 139)},
                  {At(224, 68, 208, 24), "", AutomaticColor},
                  {At(224, 102, 208, 24), "", RGB(50, 205, 50)}};
        for (const auto& [place, text, color] : shown) {
            pickers.push_back(std::make_unique<ColorPickerButton>());
            ColorPickerButton& picker = *pickers.back();
            picker.Create({.className = L"BUTTON",
                           .text = text,
                           .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP,
                           .rect = place,
                           .parent = *this});
            picker.SetColor(color);
        }
        pickers.back()->Enable(false);
        popup.onEnd = [](bool, COLORREF) {};
    }

private:
    // Opens the popup when the gallery has set the position of the buttons.
    void OnPaint(const CDC& dc) override
    {
        PaintFrame(dc);
        if (IsWindowVisible(*this) && !std::exchange(opened, true))
            Post([this] { popup.Create(*pickers[0]); });
    }

    std::vector<std::unique_ptr<ColorPickerButton>> pickers;
    ColorPopup popup{RGB(255, 104, 32), "Automatic", "Customize..."};
    bool opened = false;
};

const GallerySection section("Colours", [](HWND gallery) -> std::unique_ptr<CWnd> {
    return std::make_unique<ColorSection>(gallery);
});

} // namespace
