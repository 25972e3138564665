/*
 * Turns the lines of a list into rows: trims each line, skips it if it is empty or a comment,
 * splits it at the tabs and trims the fields.
 */
#include "common/text/table.h"

#include <algorithm>

#include "common/text/strings.h"

std::vector<CStringArray> ParseCommentedLines(std::span<const CString> lines, size_t fields,
                                              Comments comments)
{
    std::vector<CStringArray> rows;
    for (const CString& whole : lines) {
        const CString line = Trim(whole);
        const size_t comment = line.find("//");
        if (line.empty() || comment == 0 || (comments == Comments::Anywhere && comment != CString::npos))
            continue;
        CStringArray& row = rows.emplace_back(SplitString(line, "\t"));
        for (CString& field : row) field = Trim(field);
        // Trimming the line has removed tabs at its end, so this restores empty last fields. Extra
        // fields stay.
        row.resize(std::max(row.size(), fields));
    }
    return rows;
}
