#include "tests/support/waiting.h"

#include <gtest/gtest.h>

#include "tests/support/input.h"
#include "tests/support/picture.h"

namespace {

constexpr ULONGLONG LongestWait = 60'000;

std::atomic<const testing::TestInfo*> testThatGaveUp = nullptr;

void GiveUp(const CString& what, const std::source_location& caller)
{
    const testing::TestInfo* const test = testing::UnitTest::GetInstance()->current_test_info();
    ADD_FAILURE_AT(caller.file_name(), int(caller.line())) << "Waited in vain for " << what;
    if (!test || testThatGaveUp.exchange(test) == test) return;
    CString name = Format("failure-%s.%s", test->test_suite_name(), test->name());
    std::ranges::replace(name, '/', '-');
    SaveScreen(name.c_str());
}

} // namespace

bool WaitUntil(const CString& what, const std::function<bool()>& condition,
               const std::source_location& caller)
{
    const bool gaveUp = testing::Test::HasFailure() &&
                        testThatGaveUp == testing::UnitTest::GetInstance()->current_test_info();
    const ULONGLONG end = GetTickCount64() + (gaveUp ? 0 : LongestWait);
    while (!condition()) {
        if (GetTickCount64() >= end) {
            GiveUp(what, caller);
            return false;
        }
        MsgWaitForMultipleObjects(0, nullptr, FALSE, 10, QS_ALLINPUT);
        PumpMessages(0);
    }
    return true;
}

bool WaitUntil(const std::function<bool()>& condition, const std::source_location& caller)
{
    return WaitUntil("the condition", condition, caller);
}
