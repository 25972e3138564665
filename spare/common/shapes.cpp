#include "spare/common/shapes.h"

#include <algorithm>
#include <cstdlib>

#include "common/text/strings.h"

CRect EdgeHandleRect(const RECT& rect, int side, int edge)
{
    const int half = side / 2;
    const int middleX = rect.left + (rect.right - rect.left) / 2 - half;
    const int middleY = rect.top + (rect.bottom - rect.top) / 2 - half;
    const CSize size(side, side);
    switch (edge) {
    case TopEdge:
        return {CPoint(middleX, rect.top - half), size};
    case BottomEdge:
        return {CPoint(middleX, rect.bottom - half), size};
    case LeftEdge:
        return {CPoint(rect.left - half, middleY), size};
    case RightEdge:
        return {CPoint(rect.right - half, middleY), size};
    }
    return {CPoint(0, 0), size};
}

std::vector<Gdiplus::PointF> ParsePointList(std::string_view text, std::string_view delimiter, float baseX,
                                            float baseY)
{
    static constexpr const char* blanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    text = text.substr(0, text.find_last_not_of(blanks) + 1);

    std::vector<float> numbers;
    for (const CString& piece : SplitString(text, delimiter))
        if (piece.find_first_not_of(blanks) != CString::npos)
            numbers.push_back(float(std::atof(piece.c_str())));
    if (numbers.empty()) return {{0, 0}};
    if (text.find(delimiter) == text.npos) numbers.push_back(numbers[0]);

    std::vector<Gdiplus::PointF> points;
    for (size_t i = 0; i < numbers.size(); i += 2)
        points.emplace_back(numbers[i] + baseX, i + 1 < numbers.size() ? numbers[i + 1] + baseY : 0);
    return points;
}
