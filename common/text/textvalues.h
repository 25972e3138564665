// Converts values that settings files store as one line of text: fonts, rectangles and pairs of numbers.
#pragma once

#include <optional>
#include <utility>

#include "framework/geometry.h"
#include "framework/text.h"

// Returns the numbers of the font and its face name, separated by commas:
// "-16,0,0,0,400,0,0,0,0,0,0,0,0,Arial". Returns an empty text for a font without a name.
CString FormatLogFont(const LOGFONTW& font);
// Leaves the font unchanged if the text is incomplete.
void ParseLogFont(std::string_view text, LOGFONTW& font);

// Reads "x,y,width,height" in a picture of the reference size, and scales the rectangle to the target.
std::optional<CRect> ParseScaledRect(std::string_view text, std::string_view delimiter, CSize reference,
                                     const CRect& target);

// Reads numbers in pairs and adds the offsets to them. A last number without a partner is
// dropped.
std::vector<std::pair<int, int>> ParseIntPairs(std::string_view text, std::string_view delimiter,
                                               int firstOffset = 0, int secondOffset = 0);
