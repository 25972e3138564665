/*
 * Asks Windows for the directional class of each UTF-16 unit and answers both questions from that
 * list.
 */
#include "framework/direction.h"

#include <windows.h>
#include <algorithm>
#include <vector>

// Returns the direction of each character.
static std::vector<WORD> DirectionsOf(std::wstring_view text)
{
    std::vector<WORD> directions(text.size());
    if (!text.empty()) GetStringTypeW(CT_CTYPE2, text.data(), int(text.size()), directions.data());
    return directions;
}

bool IsRightToLeft(std::wstring_view text)
{
    const std::vector<WORD> directions = DirectionsOf(text);
    const WORD letters[] = {C2_LEFTTORIGHT, C2_RIGHTTOLEFT};
    // Digits, spaces and punctuation are skipped, so "12 " before a Hebrew letter still gives
    // true. Without letters, the result is false.
    const auto first = std::ranges::find_first_of(directions, letters);
    return first != directions.end() && *first == C2_RIGHTTOLEFT;
}

bool HasRightToLeft(std::wstring_view text)
{
    return std::ranges::count(DirectionsOf(text), C2_RIGHTTOLEFT) > 0;
}
