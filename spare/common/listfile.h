// Reads files that hold only numbers, either as text or as little-endian values. A truncated last value is
// left out, and a missing file has no values.
#pragma once

#include "framework/text.h"

// Reads the elements that begin with a digit: "12 frames" gives 12, while "-3" and "x" are skipped.
std::vector<int> ReadNumberListFile(std::string_view path, std::string_view separator);
std::vector<int> ReadInt16ArrayFile(std::string_view path);
std::vector<int> ReadInt32ArrayFile(std::string_view path);
