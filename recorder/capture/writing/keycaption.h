// The picture that shows which keys were pressed.
#pragma once

#include "common/drawing/images.h"
#include "framework/text.h"

ImagePtr MakeKeyCaption(const CString& keys);
