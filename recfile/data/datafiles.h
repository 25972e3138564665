// The product's lists and pictures, packed or plain. The loaders keep no state and run on any thread.
#pragma once

#include "common/drawing/images.h"

// The content up to its first zero byte; empty when the file is missing or damaged. Lines end in CR LF.
CString ReadDataFileText(std::string_view path);
// Appends the pieces between the delimiters, empty ones too.
void LoadDataFileStrings(std::string_view path, std::string_view delimiter, CStringArray& strings);
// Null when the file is missing or no picture. It does not stay open.
ImagePtr LoadDataFileImage(std::string_view path);
