// Pictures that take the place of a recording's cursor.
#pragma once

#include "framework/text.h"

// The paths of those that come with the product, by name.
CStringArray ShippedCursorPictures();
