#include "common/system/system.h"

#include <gtest/gtest.h>

#include "common/system/awake.h"

namespace {

DWORD shutdownFlags = 0;

DWORD WINAPI StayOn(wchar_t*, wchar_t*, DWORD, DWORD flags, DWORD)
{
    shutdownFlags = flags;
    return 0;
}

TEST(System, ShutsDownOnlyWithTheRightToDoSo)
{
    const auto call = ShutdownCall;
    ShutdownCall = StayOn;
    EXPECT_EQ(ShutdownWindows(), 0u);
    EXPECT_EQ(shutdownFlags, DWORD(SHUTDOWN_POWEROFF | SHUTDOWN_FORCE_SELF)) << "of this user only";

    // If the privilege was removed from the process, it can't be enabled again.
    shutdownFlags = 0;
    HANDLE token = nullptr;
    ASSERT_TRUE(OpenProcessToken(GetCurrentProcess(), TOKEN_ADJUST_PRIVILEGES | TOKEN_QUERY, &token));
    TOKEN_PRIVILEGES removal{1, {{{}, SE_PRIVILEGE_REMOVED}}};
    LookupPrivilegeValueW(nullptr, SE_SHUTDOWN_NAME, &removal.Privileges[0].Luid);
    ASSERT_TRUE(AdjustTokenPrivileges(token, FALSE, &removal, 0, nullptr, nullptr));
    CloseHandle(token);
    EXPECT_NE(ShutdownWindows(), 0u);
    EXPECT_EQ(shutdownFlags, 0u);
    ShutdownCall = call;
}

TEST(System, PrivilegeIsSetOrAFailureIsReported)
{
    EXPECT_TRUE(EnableProcessPrivilege(SE_DEBUG_NAME));
    EXPECT_TRUE(EnableProcessPrivilege(SE_DEBUG_NAME, false));
    EXPECT_FALSE(EnableProcessPrivilege(L"SeNoSuchPrivilege"));
}

} // namespace

TEST(System, StaysAwakeWhileItWorks)
{
    const auto state = [] { return SetThreadExecutionState(ES_SYSTEM_REQUIRED) & ~ES_CONTINUOUS; };
    {
        const StayAwake awake(StayAwake::Pictures);
        EXPECT_EQ(state(), ES_SYSTEM_REQUIRED | ES_DISPLAY_REQUIRED);
    }
    {
        const StayAwake awake(StayAwake::Work);
        EXPECT_EQ(state(), ES_SYSTEM_REQUIRED);
    }
    EXPECT_EQ(state(), 0u);
}
