// Loads photos that are too large to be used in their own size.
#pragma once

#include "common/drawing/images.h"

// Loads the first picture of a file. Divides its sides by the ShrinkingFactor and averages the pixels.
ImagePtr LoadSmaller(std::string_view file);
