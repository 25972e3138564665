/*
 * Checks that GuardedSource keeps answering, and keeps the sound it already has, when the device
 * behind it hangs, refuses to open or is unplugged. The fake Device takes its orders from a Driver
 * that the test changes while the source is in use. The test owns the Driver and the source owns
 * the Device, so the Driver must outlive the Device, even one that is stuck in a call. Lost
 * devices come back through further calls of Read, without another Open by the test.
 */
#include "audio/capture/guardedsource.h"

#include <gtest/gtest.h>
#include <atomic>

#include "tests/support/waiting.h"

namespace {

// The order matters: `call < Closing` selects the two calls whose hanging makes the source lost.
enum Call
{
    Opening,
    Reading,
    Closing,
    NoCall
};

// The fields are atomic because the test changes them while a call of the device may be running in
// another thread.
struct Driver
{
    std::atomic<Call> hangsIn = NoCall;
    std::atomic<bool> refuses = false, isUnplugged = false, isGone = false;
};

// A device whose sound consists of the samples 1, 2 and 3, and of a 4 when it ends.
class Device : public SoundSource
{
public:
    explicit Device(Driver& driver) : driver(driver) {}
    ~Device() override { driver.isGone = true; }

    bool Open() override
    {
        Enter(Opening);
        // A reopened device starts again at 1, which makes a second opening visible in the
        // samples.
        given = 0;
        return !driver.refuses && !driver.isUnplugged;
    }
    Samples Read() override
    {
        // The first three reads never hang, so a driver that hangs in reading has already
        // delivered 1, 2 and 3.
        if (given < 3) return {++given};
        Enter(Reading);
        Sleep(5);
        return {};
    }
    bool IsLost() const override { return driver.isUnplugged; }
    Samples Close() override
    {
        Enter(Closing);
        return Samples{4};
    }

private:
    void Enter(Call call) const
    {
        while (driver.hangsIn == call) Sleep(5);
    }

    Driver& driver;
    int16_t given = 0;
};

} // namespace

TEST(GuardedSource, KeepsTheSoundFromBeforeTheDriverHung)
{
    // The final 4 comes from Close alone, so it is missing whenever the driver hangs before or in
    // that call.
    const std::pair<Call, Samples> cases[] = {
        {NoCall, {1, 2, 3, 4}}, {Opening, {}}, {Reading, {1, 2, 3}}, {Closing, {1, 2, 3}}};
    std::vector<CThread> sideBySide;
    // The cases run in parallel because each hang costs the time until the source gives up.
    for (const auto& [call, expected] : cases)
        sideBySide.emplace_back([&](std::stop_token) {
            SCOPED_TRACE(call);
            Driver driver{call};
            {
                GuardedSource source(std::make_unique<Device>(driver));
                EXPECT_EQ(source.Open(), call != Opening);
                Samples heard;
                const auto hear = [&](const Samples& more) {
                    heard.insert(heard.end(), more.begin(), more.end());
                };
                while (call < Closing ? !source.IsLost() : heard.size() < 3) hear(source.Read());
                EXPECT_EQ(source.IsLost(), call < Closing);
                hear(source.Close());
                EXPECT_EQ(heard, expected);
            }
            // A device that hangs is still in its call and can't be destroyed yet, although the
            // source is already gone.
            EXPECT_EQ(driver.isGone, call == NoCall);
            // Ends the hang. The driver is a local variable that the device still refers to, so
            // the thread waits for the destructor of the device.
            driver.hangsIn = NoCall;
            while (!driver.isGone) Sleep(5);
        });
}

TEST(GuardedSource, ADeviceThatCannotBeOpenedIsHeardLater)
{
    for (const Call call : {NoCall, Opening}) {
        // The first round refuses to open, the second one hangs while opening.
        Driver driver{call, call == NoCall};
        GuardedSource source(std::make_unique<Device>(driver));
        EXPECT_FALSE(source.Open());
        EXPECT_TRUE(source.IsLost());
        driver.hangsIn = NoCall;
        driver.refuses = false; // The other program releases it.
        EXPECT_TRUE(WaitUntil([&] { return !source.Read().empty() && !source.IsLost(); }));
    }
}

TEST(GuardedSource, ADeviceThatIsBackIsHeardAgain)
{
    Driver driver;
    GuardedSource source(std::make_unique<Device>(driver));
    ASSERT_TRUE(source.Open());
    Samples heard;
    const auto hearUntil = [&](const auto& isOver) {
        // The time limit turns a source that never recovers into a failed expectation instead of
        // an endless loop.
        for (const ULONGLONG start = GetTickCount64(); !isOver() && GetTickCount64() - start < 20'000;) {
            const Samples more = source.Read();
            heard.insert(heard.end(), more.begin(), more.end());
        }
    };
    hearUntil([&] { return heard.size() == 3; });
    driver.isUnplugged = true;
    hearUntil([&] { return source.IsLost(); });
    EXPECT_TRUE(source.IsLost());
    driver.isUnplugged = false;
    hearUntil([&] { return heard.size() >= 7; });
    EXPECT_FALSE(source.IsLost());
    // The 4 shows that the unplugged device was closed, and the second 1, 2, 3 that it was opened
    // anew.
    EXPECT_EQ(heard, (Samples{1, 2, 3, 4, 1, 2, 3}));
}
