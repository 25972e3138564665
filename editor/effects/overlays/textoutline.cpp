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

Figures FiguresOf(Gdiplus::GraphicsPath& path)
{
    path.Flatten(nullptr, 0.25f);
    const int count = path.GetPointCount();
    std::vector<Gdiplus::PointF> points(count);
    std::vector<BYTE> types(count);
    if (count == 0 || path.GetPathPoints(points.data(), count) != Gdiplus::Ok ||
        path.GetPathTypes(types.data(), count) != Gdiplus::Ok)
        return {};
    Figures figures;
    for (int i = 0; i < count; ++i) {
        if (i == 0 || (types[i] & Gdiplus::PathPointTypePathTypeMask) == Gdiplus::PathPointTypeStart)
            figures.emplace_back();
        figures.back().push_back({points[i].X / enlargement, points[i].Y / enlargement});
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
