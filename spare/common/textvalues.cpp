#include "spare/common/textvalues.h"

#include <cstdint>
#include <cstdlib>
#include <limits>

#include "common/text/strings.h"

// Returns the integer part of a decimal number, or 0 if it doesn't fit into an int.
static int WholePart(const CString& text)
{
    const double value = std::atof(text.c_str());
    const bool fits =
        value > std::numeric_limits<int>::min() - 1.0 && value < std::numeric_limits<int>::max() + 1.0;
    return fits ? int(value) : 0;
}

std::optional<CRect> ParseScaledRect(std::string_view text, std::string_view delimiter, CSize reference,
                                     const CRect& target)
{
    const CStringArray fields = SplitString(text, delimiter);
    if (fields.size() < 4 || !reference.cx || !reference.cy) return {};
    const auto across = [&](int value) { return int(int64_t(value) * target.Width() / reference.cx); };
    const auto down = [&](int value) { return int(int64_t(value) * target.Height() / reference.cy); };
    const CPoint corner(across(std::atoi(fields[0].c_str())), down(std::atoi(fields[1].c_str())));
    const CSize size(across(WholePart(fields[2])), down(std::atoi(fields[3].c_str())));
    return CRect(corner + target.TopLeft(), size);
}

std::vector<std::pair<int, int>> ParseIntPairs(std::string_view text, std::string_view delimiter,
                                               int firstOffset, int secondOffset)
{
    std::vector<std::pair<int, int>> pairs;
    std::optional<int> first;
    for (const CString& field : SplitString(text, delimiter)) {
        if (Trim(field).empty()) continue;
        const int number = WholePart(field);
        if (first)
            pairs.emplace_back(*std::exchange(first, {}) + firstOffset, number + secondOffset);
        else
            first = number;
    }
    return pairs;
}
