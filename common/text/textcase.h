// Searches to which "Ä" and "ä" are the same.
#pragma once

#include <span>

#include "framework/text.h"

// The byte where the text first stands, or -1.
int FindIgnoringCase(std::string_view text, std::string_view sought);
// The first element that is the text or, when it need not be exact, holds it somewhere; -1 when there is
// none.
int FindStringInArrayEx(std::span<const CString> array, std::string_view text, bool exact);
