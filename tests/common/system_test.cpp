#include "common/system/system.h"

#include <gtest/gtest.h>

#include "common/system/awake.h"

namespace {

UINT exitFlags = 0;

BOOL WINAPI StayOn(UINT flags, DWORD)
{
    exitFlags = flags;
    return TRUE;
}

TEST(System, ShutsDownOnlyWithTheRightToDoSo)
{
    const auto call = ExitWindowsCall;
    ExitWindowsCall = StayOn;
    EXPECT_TRUE(ShutdownWindows());
    EXPECT_EQ(exitFlags, UINT(EWX_SHUTDOWN | EWX_POWEROFF | EWX_FORCE));

    // If the privilege was removed from the process, it can't be enabled again.
    exitFlags = 0;
    HANDLE token = nullptr;
    ASSERT_TRUE(OpenProcessToken(GetCurrentProcess(), TOKEN_ADJUST_PRIVILEGES | TOKEN_QUERY, &token));
    TOKEN_PRIVILEGES removal{1, {{{}, SE_PRIVILEGE_REMOVED}}};
    LookupPrivilegeValueW(nullptr, SE_SHUTDOWN_NAME, &removal.Privileges[0].Luid);
    ASSERT_TRUE(AdjustTokenPrivileges(token, FALSE, &removal, 0, nullptr, nullptr));
    CloseHandle(token);
    EXPECT_FALSE(ShutdownWindows());
    EXPECT_EQ(exitFlags, 0u);
    ExitWindowsCall = call;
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
