// Parses lists of numbers in the data files of motions and styles, and in path data.
#pragma once

#include <cstdlib>

#include "common/text/strings.h"

// Returns at least `count` numbers. Missing and invalid ones are 0.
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
