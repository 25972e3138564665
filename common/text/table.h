// Reads the lists in the data files, which are tables with tabs between the fields. Nothing here needs
// Windows.
#pragma once

#include <span>

#include "framework/text.h"

// Returns one row per line. Empty lines and lines that begin with "//" are skipped. Each row has at least
// this number of fields; missing ones are empty.
std::vector<CStringArray> ParseCommentedLines(std::span<const CString> lines, size_t fields);
