// The tool tips of one window: the lines of a data file in Datas\Tips.
#pragma once

#include "editor/places.h"
#include "recfile/data/datafiles.h"

struct Tips
{
    explicit Tips(const CString& name)
    {
        LoadDataFileStrings(Places().DataFile("Tips\\" + name + ".dat"), "\r\n", lines);
    }
    // Empty where the file has no such line.
    CString operator[](size_t line) const { return line < lines.size() ? lines[line] : CString(); }

    CStringArray lines;
};
