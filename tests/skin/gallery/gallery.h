// One window with every control of the kit in each of its states. A family of controls is a section in a file
// of its own, which registers itself:
//
//     const GallerySection section("Buttons", [](HWND gallery) -> std::unique_ptr<CWnd> { ... });
//
// It makes a visible child of the gallery, as large as it likes, and the gallery finds the place. What does
// not fit on the screen any more goes to a further page.
#pragma once

#include <memory>

#include "framework/font.h"
#include "framework/wnd.h"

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
    int PageCount() const { return sections.back().page + 1; }
    void ShowPage(int page);

private:
    struct Shown
    {
        const char* title;
        std::unique_ptr<CWnd> window;
        CRect titleRect;
        int page;
    };

    void Arrange();
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }

    std::vector<Shown> sections;
    int shownPage = 0;
    CFont titleFont;
};
