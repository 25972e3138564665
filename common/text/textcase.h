// Searches that are not case-sensitive in any language: "Ä" equals "ä".
#pragma once

#include <span>

#include "framework/text.h"

// Returns the position of the first match in bytes, or -1.
int FindIgnoringCase(std::string_view text, std::string_view sought);
// Returns the first element that equals the text or, unless `exact` is set, contains it. Returns -1 if there
// is none.
int FindStringInArrayEx(std::span<const CString> array, std::string_view text, bool exact);
