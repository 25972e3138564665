// A window that shows all controls of the programs in all their states. Each kind of control has a section in
// its own file, which registers itself:
//
//     const GallerySection section("Buttons", [](HWND gallery) -> std::unique_ptr<CWnd> { ... });
//
// The function creates a visible child window, and the gallery sets its position. If there is no space left
// on the screen, the gallery gets another page.
#pragma once

#include <algorithm>
#include <memory>

#include "framework/font.h"
#include "framework/wnd.h"

// The widths of sections that need one or two columns, in pixels at 100% scaling.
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
