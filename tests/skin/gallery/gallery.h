// One window with every control of the kit in each of its states. A family of controls is a section in a file
// of its own, which registers itself:
//
//     const GallerySection section("Buttons", [](HWND gallery) -> std::unique_ptr<CWnd> { ... });
//
// It makes a visible child of the gallery in the colour of the dialogs, and the gallery finds the place. What
// does not fit on the screen any more goes to a further page.
#pragma once

#include <algorithm>
#include <memory>

#include "framework/font.h"
#include "framework/wnd.h"

// Widths of sections that fill one column or two, in pixels of an unscaled screen.
constexpr int GalleryWidth = 432, GalleryDoubleWidth = 908;

class GallerySection
{
public:
    using Make = std::unique_ptr<CWnd> (*)(HWND gallery);
    GallerySection(const char* title, Make make);

    const char* title;
    Make make;
};

class Gallery : public CWnd
{
public:
    Gallery();
    bool Create();
    int PageCount() const { return std::ranges::max_element(sections, {}, &Shown::page)->page + 1; }
    void ShowPage(int page);

private:
    struct Shown
    {
        const char* title;
        std::unique_ptr<CWnd> window;
        CRect card;
        int page;
    };

    CRect CaptionRect() const;
    void Arrange();
    void StretchCard(Shown& section, int bottom) const;
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }

    std::vector<Shown> sections;
    int shownPage = 0;
    CFont font, titleFont;
};
