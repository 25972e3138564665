#include "editor/effects/overlays/textoutline.h"

#include <usp10.h>

#include "common/drawing/images.h"
#include "common/text/installedface.h"
#include "editor/effects/recentvalues.h"
#include "framework/dc.h"
#include "framework/direction.h"
#include "framework/font.h"
#include "framework/wide.h"

namespace {

// Letters are enlarged for the layout, because some systems round their outlines and positions to integers.
constexpr float enlargement = 4;

int StyleOf(const TextFont& font)
{
    return (font.weight >= FW_SEMIBOLD ? Gdiplus::FontStyleBold : 0) |
           (font.italic ? Gdiplus::FontStyleItalic : 0) | (font.underline ? Gdiplus::FontStyleUnderline : 0) |
           (font.strikeOut ? Gdiplus::FontStyleStrikeout : 0);
}

struct TextPlace
{
    bool startsCharacter; // and isn't inside a combining sequence
    bool startsWord;      // of Thai, Lao, Khmer or Burmese, which have no spaces between words
};

bool IsCombining(wchar_t unit)
{
    WORD type = 0;
    GetStringTypeW(CT_CTYPE3, &unit, 1, &type);
    return !(type & C3_ALPHA) && type & (C3_NONSPACING | C3_VOWELMARK);
}

std::vector<TextPlace> PlacesIn(std::wstring_view text)
{
    constexpr wchar_t Joiner = 0x200D;
    std::vector<SCRIPT_ITEM> scripts(text.size() + 2); // ScriptItemize needs room for two, and for the end
    std::vector<SCRIPT_LOGATTR> breaks(text.size());
    const SCRIPT_PROPERTIES** properties = nullptr;
    int count = 0;
    if (FAILED(ScriptGetProperties(&properties, nullptr)) ||
        FAILED(ScriptItemize(text.data(), int(text.size()), int(text.size()) + 1, nullptr, nullptr,
                             scripts.data(), &count)))
        count = 0;
    std::vector<TextPlace> places(text.size());
    for (size_t i = 0; i < text.size(); ++i)
        places[i].startsCharacter = !IS_LOW_SURROGATE(text[i]) && !IsCombining(text[i]) &&
                                    text[i] != Joiner && (i == 0 || text[i - 1] != Joiner);
    for (int item = 0; item < count; ++item) {
        const int start = scripts[item].iCharPos, end = scripts[item + 1].iCharPos;
        if (FAILED(ScriptBreak(&text[start], end - start, &scripts[item].a, &breaks[start]))) continue;
        const bool hasNoSpaces = properties[scripts[item].a.eScript]->fNeedsWordBreaking;
        for (int i = start; i < end; ++i) {
            places[i].startsCharacter &= breaks[i].fCharStop;
            // Windows doesn't know what is before the item, which may be an opening bracket.
            places[i].startsWord = hasNoSpaces && i > start && breaks[i].fSoftBreak;
        }
    }
    return places;
}

// Breaks a text into lines. GDI+ can do this too, but under Wine it then only outlines the first line.
class LineBreaker
{
public:
    struct Line
    {
        std::wstring text;
        float width; // in ems
        bool isRightToLeft;
    };

    explicit LineBreaker(TextFont font)
    {
        font.height = -MeasuredEm;
        font.width = font.escapement = font.orientation = 0;
        const LOGFONTW description = ToLogFont(font);
        handle = CFont(CreateFontIndirectW(&description));
    }

    // The width is in ems. Returns at most `most` lines.
    std::vector<Line> Break(std::wstring text, float width, size_t most) const
    {
        const SelectGuard font(dc, handle);
        std::erase(text, L'\r');
        std::ranges::replace(text, L'\t', L' ');
        std::vector<Line> lines;
        bool isParagraphStart = true, isRightToLeft = false;
        for (std::wstring_view rest = text; !rest.empty() && lines.size() < most;) {
            // A line that begins with a foreign word still has the direction of its paragraph.
            if (isParagraphStart) isRightToLeft = IsRightToLeft(rest.substr(0, rest.find(L'\n')));
            const std::wstring_view paragraph = rest.substr(0, std::min(rest.find(L'\n'), LongestLine));
            std::wstring_view line = paragraph.substr(0, FirstLineLength(paragraph, width));
            rest.remove_prefix(std::min(rest.find_first_not_of(L' ', line.size()), rest.size()));
            isParagraphStart = rest.starts_with(L'\n');
            if (isParagraphStart) rest.remove_prefix(1);
            line = line.substr(0, line.find_last_not_of(L' ') + 1);
            SIZE size{};
            GetTextExtentPoint32W(dc, line.data(), int(line.size()), &size);
            lines.push_back({std::wstring(line), float(size.cx) / MeasuredEm, isRightToLeft});
        }
        return lines;
    }

    // Returns the distance between two lines in ems.
    float LineSpacing() const
    {
        const SelectGuard font(dc, handle);
        TEXTMETRICW metrics{};
        GetTextMetricsW(dc, &metrics);
        return float(metrics.tmHeight + metrics.tmExternalLeading) / MeasuredEm;
    }

private:
    static constexpr int MeasuredEm = 256;
    static constexpr size_t LongestLine = 2000;
    static constexpr wchar_t ZeroWidthSpace = 0x200B;
    static constexpr wchar_t FirstIdeograph = 0x2E80; // these scripts have no spaces between words
    static constexpr std::wstring_view NeverFirst = L"、。，．・：；？！）」』】〉》〕］｝〗〙〟ーゝゞヽヾ々"
                                                    L"〻ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ";
    static constexpr std::wstring_view NeverLast = L"（「『【〈《〔［｛〖〘〝“‘([{￥＄＋－＃＠";

    // A plus or minus of the width of an ideograph is a sign that belongs to the next number. But after a
    // digit or a foreign letter, it belongs to a sum or a range.
    static bool IsOperator(std::wstring_view text, size_t at)
    {
        constexpr wchar_t firstWideLetter = 0xFF01;
        if (at == 0 || (text[at] != L'＋' && text[at] != L'－')) return false;
        const wchar_t before = text[at - 1];
        return IsCharAlphaNumericW(before) && (before < FirstIdeograph || before >= firstWideLetter);
    }

    static bool CanBreakAt(std::wstring_view text, size_t at, const TextPlace& place)
    {
        const wchar_t before = text[at - 1], next = text[at];
        if (next == L' ' || before == L'-' || before == ZeroWidthSpace || place.startsWord) return true;
        // After an ideograph, a foreign word may begin a line, but not a comma.
        const bool isBetweenWords =
            next >= FirstIdeograph || (before >= FirstIdeograph && IsCharAlphaNumericW(next));
        return isBetweenWords && place.startsCharacter && NeverFirst.find(next) == NeverFirst.npos &&
               (NeverLast.find(before) == NeverLast.npos || IsOperator(text, at - 1));
    }

    size_t FirstLineLength(std::wstring_view text, float width) const
    {
        int fitting = 0;
        SIZE size;
        GetTextExtentExPointW(dc, text.data(), int(text.size()),
                              Truncated(std::clamp(width, 0.1f, 1e4f) * MeasuredEm), &fitting, nullptr,
                              &size);
        const size_t most = std::max(fitting, 1);
        if (most >= text.size()) return text.size();
        const std::vector<TextPlace> places = PlacesIn(text);
        for (size_t at = most; at > 0; --at)
            if (CanBreakAt(text, at, places[at])) return at;
        size_t end = most;
        while (end > 0 && !places[end].startsCharacter) --end;
        if (end == 0) end = 1; // even the first character doesn't fit
        while (end < text.size() && !places[end].startsCharacter) ++end;
        return end;
    }

    const CMemoryDC dc{nullptr, {1, 1}};
    CFont handle;
};

// Uses GDI, which knows all fonts, and also writes from right to left. GDI+ orders the words of every
// language from left to right, and under Wine also the letters.
void AddWithGdi(Gdiplus::GraphicsPath& path, const LineBreaker::Line& line, TextFont font, float em,
                Gdiplus::PointF place)
{
    font.height = -Truncated(em);
    font.width = font.escapement = font.orientation = 0;
    const LOGFONTW description = ToLogFont(font);
    const CFont handle(CreateFontIndirectW(&description));
    const CMemoryDC dc(nullptr, {1, 1});
    const SelectGuard guard(dc, handle);
    SetBkMode(dc, TRANSPARENT);
    BeginPath(dc);
    ExtTextOutW(dc, 0, 0, line.isRightToLeft ? ETO_RTLREADING : 0, nullptr, line.text.c_str(),
                UINT(line.text.size()), nullptr);
    EndPath(dc);
    const int count = GetPath(dc, nullptr, nullptr, 0);
    if (count <= 0) return;
    std::vector<POINT> corners(count);
    std::vector<BYTE> kinds(count);
    GetPath(dc, corners.data(), kinds.data(), count);
    std::vector<Gdiplus::PointF> points;
    for (const POINT& corner : corners)
        points.push_back(place + Gdiplus::PointF(float(corner.x), float(corner.y)));
    for (BYTE& kind : kinds) {
        const BYTE type = kind & ~PT_CLOSEFIGURE;
        const int same = type == PT_MOVETO     ? Gdiplus::PathPointTypeStart
                         : type == PT_BEZIERTO ? Gdiplus::PathPointTypeBezier
                                               : Gdiplus::PathPointTypeLine;
        kind = BYTE(same | (kind & PT_CLOSEFIGURE ? Gdiplus::PathPointTypeCloseSubpath : 0));
    }
    const Gdiplus::GraphicsPath outline(points.data(), kinds.data(), count);
    path.AddPath(&outline, FALSE);
}

float LineSpacingOf(const Gdiplus::FontFamily& family, int style)
{
    const int design = family.GetEmHeight(style);
    return design ? float(family.GetLineSpacing(style)) / design : 0;
}

// Without a family, GDI+ doesn't know the font.
void AddLines(Gdiplus::GraphicsPath& path, const TextLayout& layout, const Gdiplus::FontFamily* family)
{
    const int align = layout.align >= 0 && layout.align < 9 ? layout.align : 0, style = StyleOf(layout.font);
    const float em = std::clamp(layout.emSize, 0.5f, 2000.f), margin = em / 6,
                room = layout.width - 2 * margin;
    const LineBreaker breaker(layout.font);
    const float pitch = em * std::max(1.f, family ? LineSpacingOf(*family, style) : breaker.LineSpacing());
    const auto lines = breaker.Break(Wide(layout.text), room / em, size_t(layout.height / pitch) + 1);
    const Gdiplus::StringFormat format(Gdiplus::StringFormat::GenericTypographic());
    float top = (layout.height - lines.size() * pitch) * (align / 3) / 2;
    if (lines.size() > 1) top = std::max(top, 0.f); // if there are too many lines, show the first ones
    for (const LineBreaker::Line& line : lines) {
        const std::wstring& text = line.text;
        const float left = margin + (room - line.width * em) * (align % 3) / 2;
        const Gdiplus::PointF place(left * enlargement, top * enlargement);
        if (!family || line.isRightToLeft || HasRightToLeft(text))
            AddWithGdi(path, line, layout.font, em * enlargement, place);
        else if (!text.empty())
            path.AddString(text.c_str(), int(text.size()), family, style, em * enlargement, place, &format);
        top += pitch;
    }
}

void AddText(Gdiplus::GraphicsPath& path, TextLayout layout)
{
    for (const CString& face :
         CStringArray{InstalledFace(layout.font.face, layout.font.weight), "Arial", "Tahoma"}) {
        const Gdiplus::FontFamily family(Wide(face).c_str());
        const bool isKnown = family.GetLastStatus() == Gdiplus::Ok;
        // GDI+ doesn't know every installed font, for example those with PostScript outlines.
        if (!isKnown && !IsInstalledFace(face)) continue;
        layout.font.face = face;
        AddLines(path, layout, isKnown ? &family : nullptr);
        if (path.GetPointCount() > 0) return;
    }
}

// Converts curves to lines, because GraphicsPath::Flatten of Wine overflows the stack with some letters.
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
