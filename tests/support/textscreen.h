// A screen on which text is typed and scrolled, like in typical recordings.
#pragma once

#include <random>

#include "recfile/overlays/dibcanvas.h"

class TextScreen
{
public:
    explicit TextScreen(CSize size);

    void Type();   // adds a letter
    void Scroll(); // by one new line
    // Fill the rectangle with noise, or with a smooth picture that moves with each call.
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
