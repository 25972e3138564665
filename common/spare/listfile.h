// Files that hold nothing but numbers: as text, or one little-endian value after another. A last value that
// was cut short is left out, a missing file gives none.
#pragma once

#include "framework/text.h"

// The pieces that begin with a digit: "12 frames" gives 12, "-3" and "x" nothing.
std::vector<int> ReadNumberListFile(std::string_view path, std::string_view separator);
std::vector<int> ReadInt16ArrayFile(std::string_view path);
std::vector<int> ReadInt32ArrayFile(std::string_view path);
