// Nothing here needs Windows.
#pragma once

#include "media/engine/output/localfile.h"

// Both exist and are one file, whatever their paths look like.
inline bool IsSameLocalFile(const CString& one, const CString& other)
{
    std::error_code ignored;
    return std::filesystem::equivalent(LocalPath(one), LocalPath(other), ignored);
}
