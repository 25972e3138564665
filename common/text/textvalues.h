// Values that settings files keep as one line of text: fonts, rectangles and pairs of numbers.
#pragma once

#include <optional>
#include <utility>

#include "framework/geometry.h"
#include "framework/text.h"

// The numbers of the font and its face name, separated by commas: "-16,0,0,0,400,0,0,0,0,0,0,0,0,Arial".
// Empty for a font without a name.
CString FormatLogFont(const LOGFONTW& font);
// Leaves the font as it is when the text is not complete.
void ParseLogFont(std::string_view text, LOGFONTW& font);

// The rectangle "x,y,width,height" of a picture of the reference size, in that picture's place on the target.
std::optional<CRect> ParseScaledRect(std::string_view text, std::string_view delimiter, CSize reference,
                                     const CRect& target);

// Numbers taken in turn as the first and the second of a pair; the offsets are added. A last one without a
// partner is dropped.
std::vector<std::pair<int, int>> ParseIntPairs(std::string_view text, std::string_view delimiter,
                                               int firstOffset = 0, int secondOffset = 0);
