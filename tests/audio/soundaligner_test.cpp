#include "audio/capture/soundaligner.h"

#include <random>

#include "tests/recorder/capture/capturefixture.h"
#include "tests/support/testclip.h"

// The device clicks half a second after each full second, for ten minutes.
TEST(SoundAligner, KeepsAnyDeviceInSyncWithoutNeedlessCuts)
{
    constexpr int Rate = 8000, Block = Rate / 20, Seconds = 600;
    const struct
    {
        const char* name;
        double speed;
        int64_t start, jitter, stall; // a stall happens every ten seconds and loses no sound
        double within;
    } devices[] = {{"true", 1, 0, 0, 0, 1},
                   {"begins early", 1, -300'000, 0, 0, 1},
                   {"begins late", 1, 300'000, 0, 0, 1},
                   {"fast", 1.001, 0, 10'000, 0, 30},
                   {"slow", 0.999, 0, 10'000, 0, 30},
                   {"on a busy computer", 1, 0, 15'000, 1'800'000, 16}};
    const SessionClock::Run runs[] = {{0, SessionClock::NoEnd, 0}};
    const Samples second = TestClipSound(Rate, 1, 1000);
    for (const auto& device : devices) {
        SoundAligner aligner(Rate, 1);
        std::mt19937 random;
        Samples all;
        int cuts = 0;
        int64_t arrival = INT64_MIN;
        const auto timeOf = [&](int64_t sample) {
            return device.start + int64_t(sample * Second / Rate / device.speed);
        };
        for (int64_t first = 0; timeOf(first) < Seconds * Second; first += Block) {
            Samples block(Block);
            for (int i = 0; i < Block; ++i)
                block[i] = second[(timeOf(first + i) + Second) * Rate / Second % Rate];
            const int64_t full = timeOf(first + Block), intoStall = (full + 5 * Second) % (10 * Second);
            arrival = std::max(arrival, full + int64_t(random() % (device.jitter + 1)) +
                                            std::max<int64_t>(device.stall - intoStall, 0));
            const Samples placed = aligner.Add(block, arrival, runs);
            cuts += !all.empty() && placed != block;
            all.insert(all.end(), placed.begin(), placed.end());
        }
        const std::vector<double> clicks = ClickTimes(all, Rate, 1);
        EXPECT_GE(clicks.size(), Seconds - 5u) << device.name;
        double worst = 0;
        for (const double click : clicks) worst = std::max(worst, std::abs(std::fmod(click, 1000) - 500));
        EXPECT_LE(worst, device.within) << device.name;
        EXPECT_LE(cuts, device.speed == 1 ? 0 : 35) << device.name;
    }
}
