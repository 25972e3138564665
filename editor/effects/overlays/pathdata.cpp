#include "editor/effects/overlays/pathdata.h"

#include <cctype>

#include "editor/effects/overlays/numberlist.h"

namespace {

constexpr int stepsOfCurve = 24;

class SubPath
{
public:
    void Move(FloatPoint to)
    {
        start = current = to;
        Measure(to);
    }

    // Returns false if the letter isn't a command.
    bool Add(char letter, const std::vector<double>& numbers)
    {
        const char command = char(std::toupper(letter));
        const Figure points = PointsOf(command, letter != command, numbers);
        if (command == 'C') {
            for (size_t i = 0; i + 3 < points.size(); i += 3)
                AppendBezier(Open(), points[i + 1], points[i + 2], points[i + 3], stepsOfCurve);
        } else if (command == 'S') {
            AddCurveThrough(points);
        } else if (command == 'A' && points.size() > 1) {
            const FloatPoint size = points[1] - points[0];
            AddClosed(RectangleFigure({points[0].x, points[0].y, size.x, size.y}));
        } else if (command == 'L' && points.size() > 2) {
            AddClosed(points);
        } else if (command == 'L' || command == 'H' || command == 'V') {
            if (points.size() > 1) Open().push_back(points[1]);
        } else if (command != 'A') {
            return false;
        }
        for (const FloatPoint point : points) Measure(point);
        current = points.back();
        return true;
    }

    void Close()
    {
        if (open) Open().push_back(start);
        open = false;
        current = start;
    }

    const Figures& Drawn() const { return figures; }
    FloatRect Bounds() const { return {least.x, least.y, most.x - least.x, most.y - least.y}; }

private:
    // Returns the current point, followed by the points in `numbers`.
    Figure PointsOf(char command, bool relative, const std::vector<double>& numbers) const
    {
        const FloatPoint base = relative ? current : FloatPoint{};
        Figure points{current};
        if (numbers.empty()) return points;
        if (command == 'H') return {current, {base.x + float(numbers[0]), current.y}};
        if (command == 'V') return {current, {current.x, base.y + float(numbers[0])}};
        for (size_t i = 0; i < numbers.size(); i += 2)
            points.push_back(
                base + FloatPoint{float(numbers[i]), float(numbers[std::min(i + 1, numbers.size() - 1)])});
        return points;
    }

    void Measure(FloatPoint point)
    {
        least = {std::min(least.x, point.x), std::min(least.y, point.y)};
        most = {std::max(most.x, point.x), std::max(most.y, point.y)};
    }

    Figure& Open()
    {
        if (!open) figures.push_back({current});
        open = true;
        return figures.back();
    }

    void AddClosed(Figure figure)
    {
        if (figure.back() != figure.front()) figure.push_back(figure.front());
        figures.push_back(std::move(figure));
        open = false;
    }

    void AddCurveThrough(const Figure& points)
    {
        const auto heading = [&](size_t i) {
            return (points[std::min(i + 1, points.size() - 1)] - points[i > 0 ? i - 1 : 0]) * (1 / 6.f);
        };
        for (size_t i = 0; i + 1 < points.size(); ++i)
            AppendBezier(Open(), points[i] + heading(i), points[i + 1] - heading(i + 1), points[i + 1],
                         stepsOfCurve);
    }

    Figures figures;
    bool open = false; // the next segment continues the last figure
    FloatPoint start, current, least, most;
};

std::vector<SubPath> ReadParts(std::string_view path)
{
    std::vector<SubPath> parts(1);
    char letter = 0;
    for (const CString& piece : SplitString(path, ";")) {
        CString segment = Trim(piece);
        const bool closes =
            std::erase_if(segment, [](char character) { return character == 'z' || character == 'Z'; }) > 0;
        if (!segment.empty() && std::isalpha(uint8_t(segment[0]))) {
            letter = segment[0];
            segment.erase(0, 1);
        }
        const std::vector<double> numbers = NumberList(segment, " ");
        if (!numbers.empty() && (letter == 'M' || letter == 'm')) {
            parts.emplace_back().Move({float(numbers[0]), numbers.size() > 1 ? float(numbers[1]) : 0});
        } else if (!numbers.empty() && !parts.back().Add(letter, numbers)) {
            break;
        }
        if (closes) parts.back().Close();
    }
    std::erase_if(parts, [](const SubPath& part) { return part.Drawn().empty(); });
    return parts;
}

} // namespace

std::vector<Figures> ShapeParts(std::string_view path, const FloatRect& rect)
{
    std::vector<Figures> parts;
    for (const SubPath& part : ReadParts(path))
        parts.push_back(Transformed(part.Drawn(), Transform::Stretch(part.Bounds(), rect)));
    return parts;
}

std::vector<FloatRect> MeasurePathBounds(std::string_view path)
{
    std::vector<FloatRect> bounds;
    for (const SubPath& part : ReadParts(path)) bounds.push_back(part.Bounds());
    return bounds;
}
