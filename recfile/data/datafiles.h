// Loads the product's lists and pictures, whether encrypted or not. The functions can be called on any
// thread.
#pragma once

#include "common/drawing/images.h"

// Returns the text up to the first zero byte, or nothing if the file is missing or damaged. Lines end in CR
// LF.
CString ReadDataFileText(std::string_view path);
// Appends the parts between the delimiters, including empty ones.
void LoadDataFileStrings(std::string_view path, std::string_view delimiter, CStringArray& strings);
// Returns null if the file is missing or isn't a picture. The file is closed again.
ImagePtr LoadDataFileImage(std::string_view path);
