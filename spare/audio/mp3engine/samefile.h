// Nothing here needs Windows.
#pragma once

#include "media/engine/output/localfile.h"

// Returns whether both exist and are the same file, even if their paths differ.
inline bool IsSameLocalFile(const CString& one, const CString& other)
{
    std::error_code ignored;
    return std::filesystem::equivalent(LocalPath(one), LocalPath(other), ignored);
}
