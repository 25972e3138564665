// An empty folder for one test, removed at its end.
#pragma once

#include "framework/text.h"

struct TestFolder
{
    TestFolder();
    TestFolder(const TestFolder&) = delete;
    ~TestFolder();

    CString path; // without a backslash at its end
};

// The folder that this variable of the environment names; the current one without it.
CString NamedFolder(const wchar_t* variable);
