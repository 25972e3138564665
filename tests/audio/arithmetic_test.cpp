// Tests of code that doesn't need Windows. They also run on Linux with sanitizers.
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <random>

#include "audio/mp3/mp3frames.h"
#include "audio/playclock.h"
#include "audio/samples.h"
#include "audio/wav/wavlayout.h"

using Bytes = std::vector<uint8_t>;

TEST(Samples, AreAddedWithoutClipping)
{
    std::vector<int16_t> mix{0, 1000, -16000, 30000, 0, 20000, -32768, 7};
    // Small samples are summed, -16000 twice to -32000, but of a loud pair one remains: 20000 and
    // 25000 give 25000, and 30000 and -30000 give 30000. The second vector is one sample shorter,
    // so the last 7 stays as it is.
    MixSamples(mix, std::vector<int16_t>{0, -300, -16000, -30000, 30000, 25000, -32768});
    EXPECT_EQ((std::vector<int16_t>{0, 700, -32000, 30000, 30000, 25000, -32768, 7}), mix);

    Bytes narrow{200, 100, 9};
    MixSamples(narrow, Bytes{200, 51}, 8);
    EXPECT_EQ((Bytes{255, 97, 9}), narrow);
}

TEST(Samples, AreScaledAndClipped)
{
    const struct
    {
        int bits;
        Bytes from, to;
    } cases[] = {
        {8, {128, 138, 118, 250, 3}, {128, 148, 108, 255, 0}},
        {16, {0x80, 0, 0xff, 0xff, 0, 0x50, 0, 0xa0}, {0, 1, 0xfe, 0xff, 0xff, 0x7f, 0, 0x80}},
        {24, {0, 0x80, 0, 0, 0, 0xa0}, {0, 0, 1, 0, 0, 0x80}},
        {32, {0, 0, 0, 0x50, 0xff, 0xff, 0xff, 0xff}, {0xff, 0xff, 0xff, 0x7f, 0xfe, 0xff, 0xff, 0xff}}};
    // The members are copied, so the constant cases stay unchanged while the samples are scaled by
    // 2. In 8 bits the middle is 128: 138 is 10 above it and becomes 148, and 250 is clipped to
    // 255.
    for (auto [bits, samples, expected] : cases) {
        ScaleSamples(samples, bits, 2);
        EXPECT_EQ(expected, samples) << bits;
    }
}

TEST(AudioBlock, ReadsMissingSamplesAsSilence)
{
    // Takes two frames from frame 1. The second channel has no third sample, so 128, the silence
    // of 8 bits, replaces it.
    EXPECT_EQ((Bytes{2, 5, 3, 128}), (AudioBlock{{2, 8, 8000}, 3, {{1, 2, 3}, {4, 5}}}.Interleaved(1, 2)));
    // Here one vector holds both channels interleaved. Frame 1 is bytes 5 to 8, and the incomplete
    // frame 2 is read as zeros.
    EXPECT_EQ((Bytes{5, 6, 7, 8, 0, 0, 0, 0}),
              (AudioBlock{{2, 16, 8000}, 3, {{1, 2, 3, 4, 5, 6, 7, 8, 9}}}.Interleaved(1, 2)));
}

TEST(PlayClock, RunsEvenlyWithADeviceThatStepsAndDrifts)
{
    for (const double speed : {0.9997, 1.0, 1.0003}) {
        PlayClock clock;
        for (double now = 0.004, before = 0; now < 3600; now += 0.004) {
            // The sound starts 50 ms late, and the device reports its position in steps of 10 ms.
            // A drift of 0.0003 adds up to about a second in the hour, so a clock that ignored the
            // device would leave the tolerance.
            const double heard = std::max(now - 0.05, 0.0) * speed;
            clock.Advance(now, heard + 1, std::floor(heard * 100) / 100);
            ASSERT_NEAR(heard, clock.Position(), 0.016) << now;
            ASSERT_GE(clock.Position(), before);
            ASSERT_LE(clock.Position(), before + 0.0041);
            before = clock.Position();
        }
    }
}

TEST(PlayClock, StopsInAPauseAndWithoutSound)
{
    PlayClock clock;
    clock.Advance(100, 0, std::nullopt);
    // The second argument limits the position. It reaches 1 here, stays there during the pause,
    // and gets to 1.5 at 150.5. The step to 152 ends at the limit of 2.
    clock.Advance(101, 2, std::nullopt);
    clock.paused = true;
    clock.Advance(150, 2, std::nullopt);
    clock.paused = false;
    clock.Advance(150.5, 2, std::nullopt);
    EXPECT_EQ(1.5, clock.Position());
    clock.Advance(152, 2, std::nullopt);
    clock.Advance(152.25, 3, std::nullopt);
    EXPECT_EQ(2.25, clock.Position());
}

// Otherwise a film would be ahead of the voice that the user records to it.
TEST(PlayClock, StopsWhileTheComputerIsAsleepWithoutADevice)
{
    PlayClock clock;
    clock.Advance(100, 0, std::nullopt);
    clock.Advance(100.5, 1.5, std::nullopt);
    // The jump of almost an hour adds nothing, not even up to the limit of 1.5: 0.5 before it and
    // 0.25 after it give 0.75.
    clock.Advance(3700, 1.5, std::nullopt);
    clock.Advance(3700.25, 1.5, std::nullopt);
    EXPECT_EQ(0.75, clock.Position());
}

TEST(WavLayout, OfADamagedFileStaysInsideTheFile)
{
    const WavHeader header({2, 16, 44100}, 40);
    Bytes good(sizeof header + 40);
    std::memcpy(good.data(), &header, sizeof header);
    std::mt19937 random(1);
    int accepted = 0;
    for (int run = 0; run < 50000; ++run) {
        Bytes file = good;
        for (int hits = run % 4; hits > 0; --hits)
            file[random() % sizeof header] = uint8_t(run % 3 ? random() : 0);
        if (run % 5 == 0) file.resize(random() % file.size());
        const auto layout = ReadWavLayout(std::ssize(file), [&](int64_t at, void* buffer, size_t count) {
            return size_t(at) + count <= file.size() && std::memcpy(buffer, &file[size_t(at)], count);
        });
        if (!layout) continue;
        ++accepted;
        ASSERT_LE(layout->FrameCount() * int64_t(layout->format.FrameBytes()), 40);
        for (const auto [position, bytes] : layout->data)
            ASSERT_TRUE(bytes >= 0 && position + bytes <= std::ssize(file));
    }
    // 10000 runs leave the file whole, those divisible by 4 but not by 5, so some damaged files
    // must be accepted too.
    EXPECT_GT(accepted, 10000);
}

TEST(Mp3Frames, EveryKindHoldsTheInfoAndSurvivesTruncation)
{
    int kinds = 0;
    for (int bits = 0; bits < 1 << 15; ++bits) {
        const auto frame =
            Mp3Frame::At(Bytes{0xff, uint8_t(0xe0 | bits >> 10), uint8_t(bits >> 2), uint8_t(bits << 6)});
        if (!frame) continue;
        ++kinds;
        Bytes made = MakeMp3InfoFrame(*frame, {1234, 567890, 576, 2000});
        ASSERT_EQ(made.size(), Mp3Frame::At(made).value().Bytes());
        const Mp3Info info = ReadMp3InfoFrame(made).value();
        ASSERT_TRUE(info.frames == 1234 && info.bytes == 567890 && info.delay == 576 && info.padding == 2000);
        ReadMp3InfoFrame(Bytes(made.begin(), made.begin() + kinds % 160));
    }
    // The factors are the versions, the checksum flag, the bit rates, the sample rates, the
    // padding and private bits, and the channel modes, for a single layer.
    EXPECT_EQ(3 * 2 * 14 * 3 * 4 * 4, kinds);
}
