// Loads pictures that replace the cursor of a recording.
#pragma once

#include "framework/text.h"

// Returns the paths of the pictures that are part of the product, sorted by name.
CStringArray ShippedCursorPictures();
