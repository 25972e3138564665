/*
 * Draws a callout in layers: outline and filling of each part, then the picture, then the text.
 * DrawCallout gets the parts of the path and also joins them into one list of figures, from which
 * CalloutPainter makes the area that clips the picture and the text. Shape, gradient, picture and
 * letters are turned by the same angle about the centre of the rectangle, so they stay aligned.
 */
#include "editor/effects/overlays/shapepath.h"

#include <cmath>

#include "editor/effects/overlays/pathdata.h"
#include "editor/effects/overlays/textoutline.h"
#include "editor/effects/pixels/scaling.h"

namespace {

// Returns the height of the figures' centre of gravity.
double MiddleOf(const Figures& figures)
{
    // Sums the cross products of the edges, which give twice the signed area. The sign cancels in
    // the division, so the direction of the outline doesn't matter. Without an area, the result
    // isn't a finite number, which TextPlace handles.
    double area = 0, moment = 0;
    for (const Figure& figure : figures)
        for (size_t i = 0; i < figure.size(); ++i) {
            const FloatPoint from = figure[i], to = figure[(i + 1) % figure.size()];
            const double part = double(from.x) * to.y - double(to.x) * from.y;
            area += part;
            moment += part * (from.y + to.y) / 3;
        }
    return moment / area;
}

// Returns the place for the text in the body of a speech bubble, without its tip.
FloatRect TextPlace(const FloatRect& rect, const Figures& figures)
{
    // The text is centred on the body: in a rectangle from 0 to 100 with the middle at 40, half is
    // 40, and the text gets 0 to 80.
    const double middle = MiddleOf(figures), half = std::min(middle - rect.y, rect.y + rect.height - middle);
    // Negated so that it also catches a middle that is not a number.
    if (!(half > rect.height / 4)) return rect; // the outline is open or crosses itself
    return {rect.x, float(middle - half), rect.width, float(2 * half)};
}

// Draws a single callout.
class CalloutPainter
{
public:
    CalloutPainter(PixelImage& target, const FloatRect& rect, const Figures& figures,
                   const CalloutTextStyle& style, float scale)
        : target(target), rect(rect), textPlace(TextPlace(rect, figures)), style(style), scale(scale),
          alpha(AlphaOfPercent(100 - style.transparency)),
          turn(Transform::Turn(std::max(0, style.rotation), rect.Center())),
          inside(Coverage::Filled(Transformed(figures, turn), target.Bounds()))
    {
    }

    // The filling covers the inner half of the outline.
    void DrawShape(const std::vector<Figures>& parts)
    {
        for (const Figures& part : parts) {
            const Figures turned = Transformed(part, turn);
            if (!style.noBorder) Outline(turned);
            if (style.noFill) continue;
            // A single part has the same area as inside, which is already computed. Several are
            // filled one by one, so later parts cover earlier ones.
            if (parts.size() == 1)
                Fill(inside);
            else
                Fill(Coverage::Filled(turned, target.Bounds()));
        }
    }

    void DrawPicture(const PixelImage& picture)
    {
        const PixelRect bounds = inside.Bounds(), place = rect.Pixels(), size = SizeFor(place);
        PixelImage fitted = Scaled(picture, size.Width(), size.Height());
        fitted.Flip(style.flipHorizontal, style.flipVertical);
        PixelImage layer = PixelImage::Filled(bounds.Width(), bounds.Height(), 0);
        if (!layer.IsValid()) return;
        // The layer is just as large as the bounds of inside, so positions in the target are moved
        // by its top left corner.
        DrawTransformed(layer, place, turn.Then(Transform::Move({float(-bounds.left), float(-bounds.top)})),
                        fitted, alpha);
        inside.PaintWith(target, [&](int x, int y) { return layer.At(x - bounds.left, y - bounds.top); });
    }

    // The transparency is that of the shape. Only text without a shape has it, too.
    void Write(const CalloutContent& content, bool shaped)
    {
        const TextFont font = content.font.Usable();
        // The layout uses the frame's pixels, so lines break alike at every scale: a place 300
        // wide at scale 1.5 is laid out as 200. The outline is then stretched to the real size.
        const TextLayout layout{content.text,
                                font,
                                std::abs(float(font.height)) * pixelsOfPoint,
                                Truncated(textPlace.width / scale + 0.501), // like that of a caption
                                Truncated(textPlace.height / scale + 0.5),
                                4};
        const Transform place =
            Transform::Stretch({0, 0, float(layout.width), float(layout.height)}, textPlace);
        Coverage letters = Coverage::Filled(Transformed(TextOutline(layout), place.Then(turn)),
                                            inside.Bounds(), Coverage::Winding);
        letters.Intersect(inside);
        letters.Paint(target, FromColorRef(content.textColor, shaped ? 255 : alpha));
    }

private:
    void Outline(const Figures& figures)
    {
        Coverage::Outlined(figures, std::max<int>(1, style.borderWidth) * scale, target.Bounds())
            .Paint(target, FromColorRef(style.borderColor, alpha));
    }

    void Fill(const Coverage& area)
    {
        const Pixel first = FromColorRef(style.fillColor, alpha),
                    second = FromColorRef(style.fillColor2, alpha);
        const FloatPoint corner{rect.x, rect.y};
        // Turning both ends makes the gradient rotate with the shape. They come from the whole
        // rectangle, so several parts share one gradient.
        const auto linear = [&](FloatPoint along) {
            area.PaintWith(target, LinearGradient(turn(corner), first, turn(corner + along), second));
        };
        if (style.fillKind <= 0) return area.Paint(target, first);
        if (style.gradientType == GradientHorizontal) linear({rect.width, 0});
        if (style.gradientType == GradientVertical) linear({0, rect.height});
        if (style.gradientType == GradientCenterToEdge) FillFromCenter(area, first, second);
        if (style.gradientType == GradientEdgeToCenter) FillFromCenter(area, second, first);
    }

    void FillFromCenter(const Coverage& area, Pixel center, Pixel edge)
    {
        // Turns each pixel back instead of turning the rectangle, so the angle has to be limited
        // as in the constructor.
        const Transform back = Transform::Turn(-std::max(0, style.rotation), rect.Center());
        area.PaintWith(target, [&](int x, int y) {
            const FloatPoint point = back({float(x), float(y)});
            return Mix(center, edge, int(Outwards(rect, Truncated(point.x), Truncated(point.y)) * 255));
        });
    }

    PixelImage& target;
    const FloatRect rect, textPlace;
    const CalloutTextStyle& style;
    const float scale;
    const int alpha;
    // Has to be declared before inside, whose initialiser uses it: members are initialised in the
    // order of their declaration.
    const Transform turn;
    const Coverage inside;
};

} // namespace

void DrawShapePath(PixelImage& target, const FloatRect& rect, std::string_view path,
                   const CalloutTextStyle& style, float scale)
{
    if (!path.empty()) DrawCallout(target, rect, path, style, {}, scale);
}

void DrawCallout(PixelImage& target, const FloatRect& rect, std::string_view path,
                 const CalloutTextStyle& style, const CalloutContent& content, float scale)
{
    // Write divides by the scale. The negated test also rejects one that is not a number.
    if (rect.IsEmpty() || !(scale > 0)) return;
    const bool shaped = !path.empty();
    const std::vector<Figures> parts = ShapeParts(path, rect);
    Figures figures;
    for (const Figures& part : parts) figures.insert(figures.end(), part.begin(), part.end());
    // This rectangle just clips the content. It isn't added to the parts, so DrawShape neither
    // fills nor outlines it.
    if (!shaped) figures = {RectangleFigure(FloatRect::Of(rect.Pixels()))};
    CalloutPainter painter(target, rect, figures, style, scale);
    painter.DrawShape(parts);
    if (content.picture) painter.DrawPicture(*content.picture);
    if (!content.text.empty()) painter.Write(content, shaped);
}
