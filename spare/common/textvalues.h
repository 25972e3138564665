// Reads rectangles and pairs of numbers from one line of text.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "framework/geometry.h"
#include "framework/text.h"

// Reads "x,y,width,height" in a picture of the reference size, and scales the rectangle to the target.
std::optional<CRect> ParseScaledRect(std::string_view text, std::string_view delimiter, CSize reference,
                                     const CRect& target);

// Reads numbers in pairs and adds the offsets to them. A last number without a partner is
// dropped.
std::vector<std::pair<int, int>> ParseIntPairs(std::string_view text, std::string_view delimiter,
                                               int firstOffset = 0, int secondOffset = 0);
