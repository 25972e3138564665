// A program that tests can start. Its file name can be chosen, so that no other process has the same name.
#pragma once

#include <gtest/gtest.h>

#include "framework/wide.h"
#include "tests/support/folder.h"

struct StartedProgram
{
    explicit StartedProgram(const CString& name) : path(folder.path + "\\" + name)
    {
        wchar_t tests[MAX_PATH];
        GetModuleFileNameW(nullptr, tests, MAX_PATH);
        const CString source = Narrow(tests);
        const CString program = source.substr(0, source.rfind('\\')) + "\\startedprogram.exe";
        EXPECT_TRUE(CopyFileW(Wide(program).c_str(), Wide(path).c_str(), FALSE)) << program;
    }

    TestFolder folder;
    CString path;
};
