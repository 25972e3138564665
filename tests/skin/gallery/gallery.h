// Every control of the kit in each of its states, on as many pages as the screen needs. A family of controls is
// a section in a file of its own, which registers itself:
//
//     const GallerySection section("Buttons", [](HWND gallery) -> std::unique_ptr<CWnd> { ... });
//
// It makes a visible child of the gallery, as large as it likes, and the gallery finds the place.
#pragma once

#include <memory>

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
    int PageCount() const { return pageCount; }
    void ShowPage(int number);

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
    int page = 0, pageCount = 1;
};
