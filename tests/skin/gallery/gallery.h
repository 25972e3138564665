// One window with every control of the kit in each of its states. A family of controls is a section in a file
// of its own, which registers itself:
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

private:
    struct Shown
    {
        const char* title;
        std::unique_ptr<CWnd> window;
        CRect titleRect;
    };

    void Arrange();
    void OnPaint();
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }

    std::vector<Shown> sections;
};
