/*
 * Looks up a path's encoding options, works out how far to thin out a film's pictures, and splits
 * option texts into arguments.
 */
#include "recorder/conversion/filmformat.h"

#include <algorithm>
#include <cmath>

#include "common/text/strings.h"

const FilmFormat* FilmFormatOf(const CString& path)
{
    const OutputFormatInfo* const info = FormatOfPath(path);
    for (const FilmFormat& film : FilmFormats)
        if (info && film.format == info->format) return &film;
    return nullptr;
}

int StepFor(const FilmFormat& format, double frameRate)
{
    // Without it, 30.01 pictures a second would be too many for 30, and half of them would be
    // lost.
    constexpr double rounding = 0.001;
    return std::max(int(std::ceil(frameRate / format.highestRate - rounding)), 1);
}

CStringArray operator+(CStringArray arguments, std::string_view more)
{
    for (CString& word : SplitString(more, " ")) arguments.push_back(std::move(word));
    return arguments;
}
