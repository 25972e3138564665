#include "spare/editor/effects/svgshapes.h"

#include <pugixml.hpp>

#include "editor/effects/overlays/pathdata.h"
#include "editor/effects/overlays/shapepath.h"
#include "spare/editor/effects/svgpathdata.h"
#include "framework/file.h"

namespace {

void CollectPaths(const pugi::xml_node& node, CStringArray& paths)
{
    for (const pugi::xml_node& child : node.children()) {
        const CString name = child.name();
        const CString data = child.attribute("d").value();
        // Such files may contain callout shapes in their own format, which has semicolons.
        if (name.substr(name.find(':') + 1) == "path")
            paths.push_back(data.find(';') == CString::npos ? TranslateSvgPath(data) : data);
        CollectPaths(child, paths);
    }
}

float MapAlong(float place, float from, float fromLength, float to, float toLength, bool low, bool high)
{
    if (!low && !high) {
        low = from == to;
        high = from + fromLength == to + toLength;
    }
    if (low != high) return low ? place - from + to : place - from - fromLength + to + toLength;
    return fromLength > 0 ? to + (place - from) * toLength / fromLength : to;
}

} // namespace

CStringArray LoadSvgShapeFile(const CString& path)
{
    CStringArray paths;
    pugi::xml_document document;
    if (const std::optional<CString> text = ReadWholeFile(path);
        text && document.load_buffer(text->data(), text->size()))
        CollectPaths(document, paths);
    return paths;
}

void DrawSvgElements(PixelImage& target, const FloatRect& rect, const CStringArray& paths,
                     const CalloutTextStyle& style)
{
    for (const CString& path : paths) DrawShapePath(target, rect, path, style);
}

FloatPoint MapPathPointAnchored(FloatPoint point, const FloatRect& from, const FloatRect& to, int anchors)
{
    return {
        MapAlong(point.x, from.x, from.width, to.x, to.width, anchors & AnchorLeft, anchors & AnchorRight),
        MapAlong(point.y, from.y, from.height, to.y, to.height, anchors & AnchorTop, anchors & AnchorBottom)};
}

void DrawPathOutline(PixelImage& target, std::string_view path, const FloatRect& from, const FloatRect& to,
                     const CalloutTextStyle& style, int anchors)
{
    for (Figures& part : ShapeParts(path, from)) {
        for (Figure& figure : part)
            for (FloatPoint& point : figure) point = MapPathPointAnchored(point, from, to, anchors);
        Coverage::Outlined(part, float(std::max<int>(1, style.borderWidth)), target.Bounds())
            .Paint(target, FromColorRef(style.borderColor, AlphaOfPercent(100 - style.transparency)));
    }
}
