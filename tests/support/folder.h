// An empty folder for a test. The destructor deletes it.
#pragma once

#include "framework/text.h"

struct TestFolder
{
    TestFolder();
    TestFolder(const TestFolder&) = delete;
    ~TestFolder();

    CString path; // without a backslash at the end
};

// Returns the folder in this environment variable, or the current folder if it isn't set.
CString NamedFolder(const wchar_t* variable);

// Returns a name for an unfinished version of the file, which a program left when it was ended.
CString DraftOfEndedProgram(const CString& path);
