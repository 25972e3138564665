// Creates the picture that shows the pressed keys.
#pragma once

#include "common/drawing/images.h"
#include "framework/text.h"

ImagePtr MakeKeyCaption(const CString& keys);
