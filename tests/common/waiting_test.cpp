#include "common/system/waiting.h"

#include <gtest/gtest.h>

#include "framework/file.h"
#include "framework/thread.h"
#include "framework/wnd.h"
#include "spare/common/process.h"
#include "tests/support/folder.h"

namespace {

class CountingWindow : public CWnd
{
public:
    CountingWindow()
    {
        OnMessage(WM_TIMER, &CountingWindow::OnTimer);
        OnMessage(WM_USER, &CountingWindow::OnUser);
        Create({nullptr, "counting", WS_POPUP});
    }
    void OnTimer()
    {
        if (++ticks == 5) SetEvent(fifthTick);
    }
    void OnUser() { ++userMessages; }

    const CHandle fifthTick{CreateEventW(nullptr, TRUE, FALSE, nullptr)};
    int ticks = 0, userMessages = 0;
};

CThread After(DWORD milliseconds, std::function<void()> work)
{
    return CThread([=](std::stop_token) {
        Sleep(milliseconds);
        work();
    });
}

TEST(Waiting, WindowsRespondAndPostedMessagesWait)
{
    CountingWindow window;
    SetTimer(window, 1, 10, nullptr);
    PostMessageW(window, WM_USER, 0, 0);
    EXPECT_TRUE(WaitForHandleWithMessages(window.fifthTick, 60'000));
    EXPECT_TRUE(WaitWithMessages([&] { return window.ticks >= 10; }, 60'000));
    EXPECT_EQ(window.userMessages, 0);
    MSG message;
    EXPECT_TRUE(PeekMessageW(&message, window, WM_USER, WM_USER, PM_REMOVE));
}

TEST(Waiting, PostedCallsArriveInTheirOrder)
{
    CountingWindow window;
    std::vector<int> calls;
    window.Post([&] {
        calls.push_back(1);
        window.Post([&] { calls.push_back(3); });
        WaitWithMessages([&] { return calls.size() >= 3; }, 60'000);
    });
    window.Post([&] { calls.push_back(2); });
    EXPECT_TRUE(WaitWithMessages([&] { return !calls.empty(); }, 60'000));
    EXPECT_EQ(calls, (std::vector{1, 2, 3}));
}

TEST(Waiting, ChecksWithoutATimeHandleMessagesToo)
{
    CountingWindow window;
    for (const bool there : {true, false}) {
        PostMessageW(window, WM_TIMER, 1, 0);
        EXPECT_EQ(WaitWithMessages([=] { return there; }, 0), there);
    }
    EXPECT_EQ(window.ticks, 2);
}

TEST(Waiting, HandleIsNoticedDespiteManyMessages)
{
    // Each message posts the next one.
    class BusyWindow : public CWnd
    {
    public:
        BusyWindow()
        {
            OnMessage(WM_NULL, &BusyWindow::Again);
            Create({nullptr, "busy", WS_POPUP});
            Again();
        }
        void Again() { PostMessageW(*this, WM_NULL, 0, 0); }
    } window;
    const CHandle event(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    EXPECT_FALSE(WaitForHandleWithMessages(event, 50));
    SetEvent(event);
    EXPECT_TRUE(WaitForHandleWithMessages(event));
}

TEST(Waiting, QuitMessageReachesTheOuterLoops)
{
    PostQuitMessage(7);
    const CHandle event(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    const CThread setter = After(100, [&] { SetEvent(event); });
    EXPECT_TRUE(WaitForHandleWithMessages(event)); // WM_QUIT doesn't end the wait
    MSG message{};
    ASSERT_TRUE(PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE));
    EXPECT_EQ(message.message, UINT(WM_QUIT));
    EXPECT_EQ(message.wParam, 7u);
}

TEST(Waiting, NothingToWaitForEndsAtOnce)
{
    EXPECT_FALSE(WaitForHandleWithMessages(nullptr));
    EXPECT_TRUE(WaitWithMessages([] { return true; }, 0));
    EXPECT_FALSE(WaitWithMessages([] { return false; }, 0));
}

TEST(Waiting, FileIsThereWhenItIsLongEnough)
{
    const TestFolder folder;
    const CString path = folder.path + "\\growing.txt";
    EXPECT_FALSE(WaitForFileSize(path, 0, 0));
    const CThread writer([&](std::stop_token) {
        const CHandle file = OpenFileHandle(path, GENERIC_WRITE, FILE_SHARE_READ, CREATE_ALWAYS);
        for (int i = 0; i < 4; ++i) {
            DWORD written;
            WriteFile(file, "12345", 5, &written, nullptr);
            Sleep(100);
        }
    });
    EXPECT_TRUE(WaitForFileSize(path, 10, 60'000));
    EXPECT_GE(ReadWholeFile(path)->size(), 10u);
    EXPECT_FALSE(WaitForFileSize(path, 21, 500));
}

} // namespace
