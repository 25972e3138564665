/*
 * Checks that worker threads pass results to a window in order, end with their owner, have COM
 * ready and can't miss a request to stop.
 */
#include "framework/thread.h"

#include <gtest/gtest.h>
#include <objbase.h>

#include <condition_variable>

#include "framework/wnd.h"
#include "tests/support/picture.h"

TEST(Thread, PostsItsResultsToTheWindow)
{
    CWnd window;
    ASSERT_TRUE(window.Create({.style = WS_OVERLAPPEDWINDOW}));
    const DWORD windowThread = GetCurrentThreadId();
    std::vector<int> results;
    CThread worker([&](std::stop_token) {
        for (int i = 0; i < 100; ++i) {
            window.Post([&, i] {
                EXPECT_EQ(GetCurrentThreadId(), windowThread);
                results.push_back(i);
            });
        }
    });
    // All calls are queued by now, but they run only in HandleMessages, on this thread. So the
    // results need no lock.
    worker.Join();
    HandleMessages();
    ASSERT_EQ(results.size(), 100u);
    EXPECT_TRUE(std::is_sorted(results.begin(), results.end()));
}

TEST(Thread, IsStoppedAndJoinedByItsOwner)
{
    std::atomic<bool> ended = false;
    {
        const CThread worker([&](std::stop_token stop) {
            while (!stop.stop_requested()) Sleep(1);
            ended = true;
        });
        EXPECT_TRUE(worker.IsRunning());
    }
    // The destructor must both request the stop and wait for the end; otherwise, this could still
    // be false.
    EXPECT_TRUE(ended);
}

TEST(Thread, HasCom)
{
    APTTYPE type;
    // Starts with the value of a thread that never initialized COM itself, so the call has to
    // change it.
    APTTYPEQUALIFIER qualifier = APTTYPEQUALIFIER_IMPLICIT_MTA;
    HRESULT result = E_FAIL;
    CThread([&](std::stop_token) { result = CoGetApartmentType(&type, &qualifier); }).Join();
    EXPECT_EQ(result, S_OK);
    EXPECT_EQ(qualifier, APTTYPEQUALIFIER_NONE);
}

// framework/addresswait.h explains the problem.
TEST(Thread, IsAlwaysStoppedWhileItWaits)
{
    std::mutex lock;
    std::condition_variable_any changed;
    for (int round = 0; round < 100; ++round) {
        int waiting = 0;
        std::vector<CThread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([&](std::stop_token stop) {
                std::unique_lock held(lock);
                ++waiting;
                changed.notify_all();
                // The condition is never true, so only a stop request can end this wait.
                changed.wait(held, stop, [] { return false; });
            });
        std::unique_lock held(lock);
        // A thread counts itself under the lock and releases it only by waiting, so at 4 all of
        // them wait. At the end of the round, the lock is released before the threads are
        // destroyed, as they need it to wake up.
        changed.wait(held, [&] { return waiting == 4; });
    }
}
