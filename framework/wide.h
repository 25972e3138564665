// Converts between UTF-8, which we use, and UTF-16, which Windows uses.
#pragma once

#include "framework/text.h"

std::wstring Wide(std::string_view text);
CString Narrow(std::wstring_view text);

// Returns an absolute path for the file functions, in the long form that has no length limit.
std::wstring WidePath(std::string_view path);
