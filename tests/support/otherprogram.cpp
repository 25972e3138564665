/*
 * Starts startedprogram.exe to hold a file or scan a folder, and returns when it is ready. The
 * factories leave an empty argument, which the constructor fills with the name of a new event. The
 * other program reports through this event, so the caller can rely on the file being open.
 */
#include "tests/support/otherprogram.h"

#include <gtest/gtest.h>

#include "common/files/paths.h"
#include "common/system/process.h"
#include "common/text/numbers.h"
#include "framework/wide.h"

OtherProgram OtherProgram::Holding(const CString& file, const char* sharing, int milliseconds)
{
    // The empty text at index 3 is the place for the event name. A time follows it only if it is
    // positive.
    CStringArray arguments{"hold", file, sharing, ""};
    if (milliseconds > 0) arguments.push_back(std::to_string(milliseconds));
    return OtherProgram(std::move(arguments), 3);
}

OtherProgram OtherProgram::Scanning(const CString& folder, const char* sharing, int milliseconds)
{
    return OtherProgram({"scan", folder, sharing, std::to_string(milliseconds), ""}, 4);
}

OtherProgram::OtherProgram(CStringArray arguments, size_t eventAt)
{
    const CString name = arguments[eventAt] = NewGuidString();
    const CHandle event(CreateEventW(nullptr, TRUE, FALSE, Wide(name).c_str()));
    process = RunCommandLine(GetModuleFolder() + "\\startedprogram.exe", arguments);
    // The process is in the list so that an early exit ends the wait at once. It gives
    // WAIT_OBJECT_0 + 1, which fails the test, while the event gives WAIT_OBJECT_0.
    const HANDLE both[]{event, process};
    EXPECT_EQ(process ? WaitForMultipleObjects(2, both, FALSE, 30'000) : WAIT_FAILED, WAIT_OBJECT_0)
        << "The other program could not open " << arguments[1];
}

void OtherProgram::End()
{
    if (!process) return;
    TerminateProcess(process, 0);
    // TerminateProcess returns before the process is gone, and its files can be open until then.
    WaitForSingleObject(process, 10'000);
    process.Reset();
}
