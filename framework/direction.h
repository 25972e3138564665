#pragma once

#include <string_view>

// Return whether the first letter, or any letter, belongs to a script that is written from right to left.
bool IsRightToLeft(std::wstring_view text);
bool HasRightToLeft(std::wstring_view text);
