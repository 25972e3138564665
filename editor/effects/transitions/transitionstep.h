// The geometry of the transitions: which part of the next picture is visible after each step.
#pragma once

#include <array>

#include "editor/effects/pixels/coverage.h"

class TransitionStep
{
public:
    // The picture has the size of its place, which may exceed the target. 0 <= step < total.
    TransitionStep(PixelImage& target, const PixelRect& place, const PixelImage& picture, int step,
                   int total);
    void Render(int code);

private:
    // All coordinates are relative to the picture.
    using Polygon = std::vector<std::array<int, 2>>;

    void RenderWipe(int code);
    void RenderBlinds(bool vertical);
    void RenderDissolve();
    void RenderDiagonal(int code);
    void RenderBars(int code);
    void RenderSweep(int code);
    void RenderBoxZoom(int code);
    void RenderShapes(int code);
    void RenderIris(bool opening);
    void RenderSlide(int code);

    int Part(int whole) const { return int(int64_t(whole) * step / total); }
    void Copy(int x, int y, int width, int height) { Copy(x, y, width, height, x, y); }
    void Copy(int x, int y, int width, int height, int fromX, int fromY);
    void Show(const std::vector<Polygon>& polygons);
    void Show(const Figures& figures);

    PixelImage& target;
    const PixelRect place;
    const PixelImage& picture;
    const int step, total, w, h;
};
