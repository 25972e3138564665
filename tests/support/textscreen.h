// A screen of text on which somebody types and scrolls: what recordings mostly show.
#pragma once

#include <random>

#include "recfile/overlays/dibcanvas.h"

class TextScreen
{
public:
    explicit TextScreen(CSize size);

    void Type();   // one letter
    void Scroll(); // by one new line
    // Fills the rectangle with noise, or with a smooth picture that moves from call to call.
    void Noise(const CRect& rect);
    void Film(const CRect& rect);

    std::span<const uint32_t> Pixels() const { return canvas.Pixels(); }
    int Stride() const { return canvas.Size().cx * 4; }

private:
    void Write(const CString& text);

    DibCanvas canvas;
    Owner<HFONT, ReleaseGdiObject> font;
    std::minstd_rand random;
    int column = 0, filmFrame = 0;
};
