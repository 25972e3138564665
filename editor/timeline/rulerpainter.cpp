/*
 * Paints the ruler in layers, so that what is painted later covers what came before: ground and
 * readout, ticks with their time codes, the marked part, vertical lines, markers, the play-head's
 * handle and the time tip. Times become pixels through the scene's layout, so all layers agree at
 * any zoom. ChooseRulerStep sets the distance between labels from the zoom, and DrawTicks fills
 * the visible span with it.
 */
#include "editor/timeline/rulerpainter.h"

#include "editor/project/content/frameclock.h"
#include "common/drawing/painting.h"
#include "skin/painting/smooth.h"

namespace {

constexpr UINT OneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;
constexpr int LabelRoom = 84; // in pixels at 100% scaling

void DrawTicks(const CDC& dc, const TimelineScene& scene)
{
    const TimelineLayout& layout = scene.layout;
    const CRect ruler = layout.Ruler();
    const RulerStep step = ChooseRulerStep(layout.PixelsPerMs(), layout.Scale(LabelRoom));
    const TimeSpan seen = layout.VisibleSpan();
    SetTextColor(dc, scene.colors.quietText);
    // Rounds down to a whole step, so a label that begins left of the visible span is still
    // painted in part. With steps of 2000 ms and a span from 7300, the loop starts at 6000.
    for (int64_t ms = std::max<int64_t>(seen.startMs, 0) / step.ms * step.ms; ms <= seen.endMs;
         ms += step.ms) {
        for (int tick = 0; tick < step.ticks; ++tick) {
            // Multiplies before it divides, so the integers lose nothing until the end. Tick 0
            // lies at the labelled time itself and is the tall one.
            const int x = layout.XOf(ms + step.ms * tick / step.ticks);
            const int height = tick ? layout.Scale(5) : ruler.Height() - layout.Scale(6);
            dc.FillSolidRect(CRect(x, ruler.bottom - height, x + 1, ruler.bottom), scene.colors.tick);
        }
        const CRect label(CPoint(layout.XOf(ms) + layout.Scale(8), ruler.top + layout.Scale(3)),
                          CSize(layout.Scale(LabelRoom), layout.Scale(16)));
        const CString text = TimeCode(ms, scene.content.sequence.FrameRate());
        // A label that would cross the right edge is left out, not cut off, because half a time
        // code could be misread.
        if (label.left + dc.TextSize(text).cx <= ruler.right) dc.DrawText(text, label, OneLine);
    }
}

void DrawMarkers(const CDC& dc, const TimelineScene& scene)
{
    for (int i = 0; i < int(scene.content.markers.size()); ++i) {
        const Element marker{ElementKind::Marker, i};
        const CRect rect = scene.layout.ElementRect(scene.content, marker, -1);
        if (!RectVisible(dc, &rect)) continue;
        const COLORREF color = marker == scene.selection ? scene.colors.selectedMarker : scene.colors.marker;
        SmoothGraphics(dc, rect).FillRoundRect(rect, rect.Width() / 2, {color, color});
    }
}

// The corners are fractions of the rectangle's width and height.
void FillShape(const CDC& dc, const CRect& rect, COLORREF color, std::vector<Gdiplus::PointF> corners)
{
    // The corners come by value, so they can be turned into pixels in place. In a rectangle 10
    // pixels wide, a corner with X 0.5 lies 5 pixels from the left.
    if (!RectVisible(dc, &rect)) return;
    for (auto& corner : corners)
        corner = {rect.left + corner.X * rect.Width(), rect.top + corner.Y * rect.Height()};
    const Gdiplus::SolidBrush brush(Opaque(color));
    SmoothGraphics(dc, rect)->FillPolygon(&brush, corners.data(), int(corners.size()));
}

void DrawMarks(const CDC& dc, const TimelineScene& scene)
{
    if (!scene.marks) return;
    const CRect in = scene.layout.MarkInHandle(scene.marks->startMs);
    const CRect out = scene.layout.MarkOutHandle(scene.marks->endMs);
    FillRectAlpha(dc, CRect(in.right, in.top, out.left, out.bottom).Common(scene.layout.Ruler()),
                  scene.colors.accent, 56);
    // The two triangles mirror each other: their upright edges face the marked part, and the
    // tinted band fills the space between them.
    FillShape(dc, in, scene.colors.accent, {{1, 0}, {1, 1}, {0, 1}});
    FillShape(dc, out, scene.colors.accent, {{0, 0}, {0, 1}, {1, 1}});
}

void DrawLineDown(const CDC& dc, const TimelineScene& scene, int64_t ms, int top, COLORREF color)
{
    const int x = scene.layout.XOf(ms);
    dc.FillSolidRect(CRect(x, top, x + 1, scene.layout.TrackArea().bottom), color);
}

void DrawTimeTip(const CDC& dc, const TimelineScene& scene)
{
    const TimelineLayout& layout = scene.layout;
    const CRect ruler = layout.Ruler();
    const CString text = TimeCode(*scene.tipMs, scene.content.sequence.FrameRate());
    const CSize size(dc.TextSize(text).cx + layout.Scale(12), layout.Scale(18));
    int left = layout.XOf(*scene.tipMs) + layout.Scale(9);
    // Near the right edge the tip changes sides. At 100% it starts 9 pixels right of the time, and
    // taking off its width plus 18 leaves the same 9 pixels on the left.
    if (left + size.cx > ruler.right) left -= size.cx + layout.Scale(18);
    const CRect tip(CPoint(left, ruler.top + layout.Scale(2)), size);
    SmoothGraphics(dc, tip).FillRoundRect(tip, layout.Scale(3), {scene.colors.accent, scene.colors.accent});
    SetTextColor(dc, scene.colors.line);
    dc.DrawText(text, tip, OneLine | DT_CENTER);
}

} // namespace

RulerStep ChooseRulerStep(double pixelsPerMs, int leastPixels)
{
    // Must stay in ascending order, because the first step that is wide enough wins. With 0.05
    // pixels per ms and at least 84 pixels, 1000 ms gives 50 and 2000 ms gives 100, so labels are
    // 2 seconds apart with a tick each 500 ms.
    constexpr RulerStep Steps[]{{200, 2},    {500, 5},     {1000, 10},   {2000, 4},   {5000, 5},
                                {10000, 10}, {15000, 3},   {30000, 6},   {60000, 6},  {120000, 4},
                                {300000, 5}, {600000, 10}, {1800000, 6}, {3600000, 6}};
    for (const RulerStep& step : Steps)
        if (step.ms * pixelsPerMs >= leastPixels) return step;
    RulerStep hours{7200000, 2};
    while (hours.ms * pixelsPerMs < leastPixels) hours.ms *= 2;
    return hours;
}

void DrawRuler(const CDC& dc, const TimelineScene& scene)
{
    const TimelineLayout& layout = scene.layout;
    const TimelineColors& colors = scene.colors;
    const CRect ruler = layout.Ruler(), readout = layout.Readout();
    dc.FillSolidRect(CRect(0, ruler.top, layout.Toolbar().right, ruler.bottom), colors.ruler);
    dc.FillSolidRect(CRect(0, ruler.bottom - 1, layout.Toolbar().right, ruler.bottom), colors.line);
    SetTextColor(dc, colors.accent);
    dc.DrawText(TimeCode(scene.playPositionMs, scene.content.sequence.FrameRate()),
                readout.Shrunk(layout.Scale(14), 0), OneLine);

    // Set after the ground and the readout, which aren't bound to this area. It lets the lines run
    // down across the tracks but keeps ticks and labels from spilling out left of the ruler.
    const ClipGuard clip(dc, CRect(ruler.left, ruler.top, ruler.right, layout.TrackArea().bottom));
    DrawTicks(dc, scene);
    DrawMarks(dc, scene);
    if (scene.tipMs) DrawLineDown(dc, scene, *scene.tipMs, ruler.top, colors.quietText);
    const CRect handle = layout.PlayHeadHandle(scene.playPositionMs);
    DrawLineDown(dc, scene, scene.playPositionMs, handle.top, colors.playHead);
    DrawMarkers(dc, scene);
    FillShape(dc, handle, colors.playHead, {{0, 0}, {1, 0}, {1, 0.55f}, {0.5f, 1}, {0, 0.55f}});
    if (scene.tipMs) DrawTimeTip(dc, scene);
}
