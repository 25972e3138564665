/*
 * Starts an output three times while opening its device blocks, and checks that the control calls
 * return and that the last pause holds once the device responds.
 */
#include "audio/backgroundoutput.h"

#include <gtest/gtest.h>

#include "tests/support/waiting.h"

TEST(BackgroundOutput, IsStoppedPausedAndReplacedWhileItsDeviceDoesntRespond)
{
    constexpr PcmFormat format{1, 16, 8000};
    std::atomic<bool> responds = false;
    std::atomic<int> opened = 0;
    BackgroundOutput output;
    const auto start = [&] {
        const auto refill = [isSent = false](AudioBlock& block) mutable {
            const std::vector<int16_t> samples(4000);
            block.SetInterleaved(samples.data(), std::span(samples).size_bytes());
            return std::exchange(isSent, true) ? -1 : 1;
        };
        output.Start(format, refill, [&](const PcmFormat&) {
            while (!responds) Sleep(5);
            ++opened;
            return nullptr;
        });
    };
    // The device can't respond before `responds` is set below, so a call that waited for it would
    // hang the test.
    start();
    output.Stop();
    start();
    output.SetPaused(true);
    start();
    output.SetPaused(true);
    EXPECT_TRUE(output.IsStarted());
    EXPECT_FALSE(output.Playing());

    responds = true;
    ASSERT_TRUE(WaitUntil([&] { return output.Playing() && opened == 3; }));
    Sleep(100);
    // Still 0 after 100 ms, because the pause that was set before the device opened also applies
    // to it.
    EXPECT_EQ(0, output.Playing()->PlayedMilliseconds());
    output.SetPaused(false);
    EXPECT_TRUE(WaitUntil([&] { return output.Playing()->IsFinished(); }));
    output.Stop();
    CThread::JoinReleased(INFINITE);
}
