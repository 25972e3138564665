#pragma once

#include "framework/text.h"

// Returns a number that a user has typed in any language in the form that conversion functions need: with a
// decimal point instead of a comma, and with the digits 0 to 9 instead of full-width, Arabic, Thai or Hindi
// ones.
CString PlainNumber(std::string_view typed);
