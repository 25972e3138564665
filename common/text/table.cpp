#include "common/text/table.h"

#include <algorithm>

#include "common/text/strings.h"

std::vector<CStringArray> ParseCommentedLines(std::span<const CString> lines, size_t fields)
{
    std::vector<CStringArray> rows;
    for (const CString& whole : lines) {
        const CString line = Trim(whole);
        if (line.empty() || line.starts_with("//")) continue;
        CStringArray& row = rows.emplace_back(SplitString(line, "\t"));
        for (CString& field : row) field = Trim(field);
        row.resize(std::max(row.size(), fields));
    }
    return rows;
}
