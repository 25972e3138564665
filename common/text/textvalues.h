// Converts fonts, which settings files store as one line of text.
#pragma once

#include "framework/geometry.h"
#include "framework/text.h"

// Returns the numbers of the font and its face name, separated by commas:
// "-16,0,0,0,400,0,0,0,0,0,0,0,0,Arial". Returns an empty text for a font without a name.
CString FormatLogFont(const LOGFONTW& font);
// Leaves the font unchanged if the text is incomplete.
void ParseLogFont(std::string_view text, LOGFONTW& font);
