#include "editor/effects/overlays/textoutline.h"

#include "common/drawing/images.h"
#include "editor/effects/recentvalues.h"
#include "framework/wide.h"

namespace {

// Letters are laid out larger than they are: some systems round their outlines and places to whole units.
constexpr float enlargement = 4;

int StyleOf(const TextFont& font)
{
    return (font.weight >= FW_SEMIBOLD ? Gdiplus::FontStyleBold : 0) |
           (font.italic ? Gdiplus::FontStyleItalic : 0) | (font.underline ? Gdiplus::FontStyleUnderline : 0) |
           (font.strikeOut ? Gdiplus::FontStyleStrikeout : 0);
}

void AddText(Gdiplus::GraphicsPath& path, const TextLayout& layout)
{
    const int align = layout.align >= 0 && layout.align < 9 ? layout.align : 0;
    Gdiplus::StringFormat format;
    format.SetAlignment(Gdiplus::StringAlignment(align % 3));
    format.SetLineAlignment(Gdiplus::StringAlignment(align / 3));
    const Gdiplus::RectF box(0, 0, layout.width * enlargement, layout.height * enlargement);
    const std::wstring text = Wide(layout.text);
    for (const std::wstring& face :
         {Wide(layout.font.face), std::wstring(L"Arial"), std::wstring(L"Tahoma")}) {
        const Gdiplus::FontFamily family(face.c_str());
        if (family.GetLastStatus() == Gdiplus::Ok &&
            path.AddString(text.c_str(), int(text.size()), &family, StyleOf(layout.font),
                           std::min(layout.emSize, 2000.f) * enlargement, box, &format) == Gdiplus::Ok)
            return;
    }
}

// The curves are flattened here: some letters overflow the stack in Wine's GraphicsPath::Flatten.
Figures FiguresOf(Gdiplus::GraphicsPath& path)
{
    const int count = path.GetPointCount();
    std::vector<Gdiplus::PointF> points(count);
    std::vector<BYTE> types(count);
    if (count == 0 || path.GetPathPoints(points.data(), count) != Gdiplus::Ok ||
        path.GetPathTypes(types.data(), count) != Gdiplus::Ok)
        return {};
    const auto at = [&](int i) { return FloatPoint{points[i].X, points[i].Y} * (1 / enlargement); };
    Figures figures;
    for (int i = 0; i < count; ++i) {
        const int type = types[i] & Gdiplus::PathPointTypePathTypeMask;
        if (i == 0 || type == Gdiplus::PathPointTypeStart) {
            figures.push_back({at(i)});
        } else if (type == Gdiplus::PathPointTypeBezier && i + 2 < count) {
            const FloatPoint chord = at(i + 2) - at(i - 1);
            const int steps = std::clamp(Truncated(std::sqrt(std::hypot(chord.x, chord.y))) + 1, 2, 16);
            AppendBezier(figures.back(), at(i), at(i + 1), at(i + 2), steps);
            i += 2;
        } else {
            figures.back().push_back(at(i));
        }
    }
    for (Figure& figure : figures) figure.push_back(figure.front());
    return figures;
}

} // namespace

Figures TextOutline(const TextLayout& layout)
{
    if (layout.text.empty() || layout.width <= 0 || layout.height <= 0 || !(layout.emSize > 0)) return {};
    static RecentValues<TextLayout, Figures, 32> recent;
    return recent.Get(layout, [&] {
        Gdiplus::GraphicsPath path;
        AddText(path, layout);
        return FiguresOf(path);
    });
}
