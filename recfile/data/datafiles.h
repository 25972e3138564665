// Loads the product's lists and pictures, encrypted or not. Every thread can call these functions.
#pragma once

#include "common/drawing/images.h"

// Returns the text up to the first zero byte with lines that end in CR LF, or nothing on failure.
CString ReadDataFileText(std::string_view path);
// Appends the parts between the delimiters, including empty ones.
void LoadDataFileStrings(std::string_view path, std::string_view delimiter, CStringArray& strings);
// Returns null if the file is missing or isn't a picture. The file is closed again.
ImagePtr LoadDataFileImage(std::string_view path);
