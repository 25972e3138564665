// The border between our UTF-8 text and Windows' wide one.
#pragma once

#include "framework/text.h"

std::wstring Wide(std::string_view text);
CString Narrow(std::wstring_view text);

// A path as the file functions want it: absolute and in the long form, so that its length has no limit.
std::wstring WidePath(std::string_view path);
