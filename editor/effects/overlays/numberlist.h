// Numbers between signs, as the lists of motions and looks and the path data have them.
#pragma once

#include <cstdlib>

#include "common/text/strings.h"

// At least `count` of them: what is missing or no number is 0.
inline std::vector<double> NumberList(std::string_view text, std::string_view delimiter, size_t count = 0)
{
    std::vector<double> numbers;
    for (const CString& piece : SplitString(text, delimiter)) {
        if (piece.empty() && delimiter == " ") continue;
        const double number = std::strtod(piece.c_str(), nullptr);
        numbers.push_back(number > -1e10 && number < 1e10 ? number : 0);
    }
    if (numbers.size() < count) numbers.resize(count);
    return numbers;
}

// The fields between the tabs of each line. Empty lines and those with "//" anywhere are left out.
inline std::vector<CStringArray> FieldsOfLines(const CStringArray& lines)
{
    std::vector<CStringArray> rows;
    for (const CString& line : lines)
        if (const CString trimmed = Trim(line); !trimmed.empty() && trimmed.find("//") == CString::npos)
            rows.push_back(SplitString(trimmed, "\t"));
    return rows;
}
