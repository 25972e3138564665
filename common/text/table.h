// Reads the lists in the data files, which are tables with tabs between the fields. Nothing here needs
// Windows.
#pragma once

#include <span>

#include "framework/text.h"

// Returns one row per line. Empty lines and comments are skipped: these lines begin with "//", or in some
// lists contain it anywhere. Each row has at least this number of fields; missing ones are empty.
enum class Comments
{
    AtTheStart,
    Anywhere
};
std::vector<CStringArray> ParseCommentedLines(std::span<const CString> lines, size_t fields,
                                              Comments comments = Comments::AtTheStart);
