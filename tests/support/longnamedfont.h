// A font whose name is too long for the fields of files. The destructor removes it.
#pragma once

#include "tests/support/folder.h"

class LongNamedFont
{
public:
    // There is one with a weight of 400, and one with 700.
    explicit LongNamedFont(int weight);
    LongNamedFont(const LongNamedFont&) = delete;
    ~LongNamedFont();

    const CString name;

private:
    const TestFolder folder;
    const std::wstring path;
};
