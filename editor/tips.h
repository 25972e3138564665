// The tooltips of a window, which are the lines of a data file in Datas\Tips.
#pragma once

#include "editor/places.h"
#include "recfile/data/datafiles.h"

struct Tips
{
    explicit Tips(const CString& name)
    {
        LoadDataFileStrings(Places().DataFile("Tips\\" + name + ".dat"), "\r\n", lines);
    }
    // Returns an empty text if the file has no such line.
    CString operator[](size_t line) const { return line < lines.size() ? lines[line] : CString(); }

    CStringArray lines;
};
