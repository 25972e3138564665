#include "spare/editor/effects/svgpathdata.h"

#include <array>
#include <cctype>
#include <cmath>
#include <complex>
#include <cstring>
#include <numbers>

#include "editor/effects/pixels/geometry.h"

namespace {

class Translator
{
public:
    explicit Translator(const CString& data) : rest(data.c_str()) {}

    CString Translate()
    {
        char letter = 0;
        for (SkipBlanks(); *rest; SkipBlanks()) {
            if (std::isalpha(uint8_t(*rest)))
                letter = *rest++;
            else if (std::toupper(letter) == 'Z')
                break;
            if (!TakeStep(letter)) break;
            // The further points of a move command are lines.
            if (letter == 'M') letter = 'L';
            if (letter == 'm') letter = 'l';
        }
        return path;
    }

private:
    void SkipBlanks()
    {
        while (*rest == ',' || std::isspace(uint8_t(*rest))) ++rest;
    }

    bool TakeNumber(float& number)
    {
        SkipBlanks();
        if (!*rest || !std::strchr("+-.0123456789", *rest)) return false;
        char* end = nullptr;
        number = float(std::strtod(rest, &end));
        if (end == rest || !std::isfinite(number)) return false;
        rest = end;
        return true;
    }

    // Reads a single digit, because the next number may follow without a separator.
    bool TakeFlag(float& flag)
    {
        SkipBlanks();
        if (*rest != '0' && *rest != '1') return false;
        flag = float(*rest++ - '0');
        return true;
    }

    bool TakeStep(char letter)
    {
        constexpr std::string_view commands = "MLTHVQSCAZ";
        constexpr int counts[]{2, 2, 2, 1, 1, 4, 4, 6, 7, 0};
        const char command = char(std::toupper(letter));
        const size_t index = commands.find(command);
        if (letter == 0 || index == commands.npos) return false;
        std::array<float, 7> numbers{};
        for (int i = 0; i < counts[index]; ++i)
            if (!(command == 'A' && (i == 3 || i == 4) ? TakeFlag(numbers[i]) : TakeNumber(numbers[i])))
                return false;
        const FloatPoint base = letter == command ? FloatPoint{} : current;
        const auto point = [&](int i) { return base + FloatPoint{numbers[i], numbers[i + 1]}; };
        // A smooth curve continues in the direction of the previous one.
        const auto mirrored = [&](std::string_view kinds) {
            return kinds.find(previous) != kinds.npos ? current * 2 - handle : current;
        };
        switch (command) {
        case 'M':
            Write('M', {start = point(0)});
            break;
        case 'L':
            Write('L', {point(0)});
            break;
        case 'H':
            Write('L', {{base.x + numbers[0], current.y}});
            break;
        case 'V':
            Write('L', {{current.x, base.y + numbers[0]}});
            break;
        case 'C':
            Curve(point(0), point(2), point(4));
            break;
        case 'S':
            Curve(mirrored("CS"), point(0), point(2));
            break;
        case 'Q':
            FlatCurve(point(0), point(2));
            break;
        case 'T':
            FlatCurve(mirrored("QT"), point(0));
            break;
        case 'A':
            Arc({numbers[0], numbers[1]}, numbers[2], numbers[3] != 0, numbers[4] != 0, point(5));
            break;
        default:
            path += path.empty() ? "" : ";Z";
            current = start;
        }
        previous = command;
        return true;
    }

    void Write(char command, std::initializer_list<FloatPoint> points)
    {
        if (!path.empty()) path += ';';
        path += command;
        for (const FloatPoint point : points) path += Format(" %.9g %.9g", point.x, point.y);
        current = *(points.end() - 1);
    }

    void Curve(FloatPoint first, FloatPoint second, FloatPoint end)
    {
        Write('C', {first, second, end});
        handle = second;
    }

    // Adds a curve with one control point.
    void FlatCurve(FloatPoint control, FloatPoint end)
    {
        const float part = 2 / 3.f;
        Curve(current + (control - current) * part, end + (control - end) * part, end);
        handle = control;
    }

    // Calculates in coordinates in which the ellipse is a circle with radius 1.
    void Arc(FloatPoint radii, double degrees, bool isLarge, bool isClockwise, FloatPoint end)
    {
        using Complex = std::complex<double>;
        double across = std::abs(radii.x), down = std::abs(radii.y);
        if (across == 0 || down == 0 || end == current) return Write('L', {end});
        const Complex turn = std::polar(1.0, degrees * std::numbers::pi / 180);
        const auto toCircle = [&](FloatPoint point) {
            const Complex turned = Complex(point.x, point.y) * std::conj(turn);
            return Complex(turned.real() / across, turned.imag() / down);
        };
        const auto fromCircle = [&](Complex place) {
            const Complex point = Complex(place.real() * across, place.imag() * down) * turn;
            return FloatPoint{float(point.real()), float(point.imag())};
        };
        // An ellipse that is too small for the distance is enlarged.
        const double half = std::abs(toCircle(end) - toCircle(current)) / 2;
        if (half > 1) {
            across *= half;
            down *= half;
        }
        const Complex from = toCircle(current), to = toCircle(end), middle = (from + to) / 2.0;
        const Complex aside = Complex(0, isLarge == isClockwise ? -1 : 1) * (to - from) / std::abs(to - from);
        const Complex center = middle + aside * std::sqrt(std::max(0.0, 1 - std::norm(to - middle)));

        double angle = std::arg((to - center) / (from - center));
        if (isClockwise && angle < 0) angle += 2 * std::numbers::pi;
        if (!isClockwise && angle > 0) angle -= 2 * std::numbers::pi;
        const int pieces = std::max(1, int(std::ceil(std::abs(angle) / (std::numbers::pi / 2) - 1e-6)));
        const Complex step = std::polar(1.0, angle / pieces),
                      reach(0, 4 / 3.0 * std::tan(angle / pieces / 4));
        Complex spoke = from - center;
        for (int i = 1; i <= pieces; ++i) {
            const Complex next = spoke * step;
            Curve(fromCircle(center + spoke * (1.0 + reach)), fromCircle(center + next * (1.0 - reach)),
                  i == pieces ? end : fromCircle(center + next));
            spoke = next;
        }
    }

    const char* rest;
    CString path;
    char previous = 0;                 // command
    FloatPoint start, current, handle; // `handle` is the last control point
};

} // namespace

CString TranslateSvgPath(const CString& data)
{
    return Translator(data).Translate();
}
