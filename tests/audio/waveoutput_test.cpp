/*
 * Feeds the sound output with known samples and checks what reaches the device and how the clock
 * runs. Most tests set openDevice to a Card, the real device or none, supply sound through
 * refillCallback or QueueBlock(), and poll with WaitUntil(). A Card keeps what is written but
 * plays nothing by itself: its position moves only when a test stores it in played. It has to
 * outlive the output that writes to it, so each test declares it first.
 */
#include <atomic>
#include <random>

#include "spare/audio/mp3engine/output/waveoutmodule.h"
#include "tests/audio/sounds.h"
#include "tests/support/waiting.h"

namespace {

constexpr PcmFormat stereo{2, 16, 44100};

// A sound card whose play position is set by the test.
struct Card
{
    struct Device : OutputDevice
    {
        explicit Device(Card& card) : card(card) {}
        bool Write(std::vector<uint8_t> frames) override
        {
            card.got.insert(card.got.end(), frames.begin(), frames.end());
            // Stored after the bytes are in place. While sound is being written, a test reads this
            // atomic and leaves got alone until the output has finished.
            card.bytes = card.got.size();
            return !card.isGone;
        }
        bool SetPaused(bool) override { return !card.isGone; }
        std::optional<int64_t> PlayedFrames() override
        {
            return card.isGone ? std::nullopt : std::optional(card.played.load());
        }
        Card& card;
    };

    void PlugInto(WaveOutput& output)
    {
        output.openDevice = [this](const PcmFormat&) { return std::make_unique<Device>(*this); };
    }

    std::vector<uint8_t> got;
    // Since C++20 these start as zero and false without an initializer, so a new Card is present
    // and has played nothing.
    std::atomic<size_t> bytes;
    std::atomic<int64_t> played;
    std::atomic<bool> isGone;
};

std::unique_ptr<OutputDevice> NoCard(const PcmFormat&)
{
    return nullptr;
}

int EndlessTone(AudioBlock& block)
{
    // The format is read from the block before the assignment replaces it with 100 ms of sound.
    // The result is 1 each time, so the stream doesn't end by itself.
    block = ClickingTone(block, 100);
    return 1;
}

} // namespace

TEST(WaveOutput, GivesTheDeviceEverySampleInOrder)
{
    for (const PcmFormat format : {stereo, {1, 8, 8000}, {6, 16, 48000}}) {
        Card card;
        WaveAudio audio;
        card.PlugInto(audio);
        std::atomic<int> done = 0;
        audio.doneCallback = [&] { ++done; };
        const AudioBlock whole = ClickingTone(format, 4000);
        // After a refill of zero frames the stream must go on, until the callback returns -1. The
        // sizes add up to 30721 frames, and even at 8000 Hz the 4000 ms above hold 32000.
        const uint32_t sizes[] = {10240, 0, 10239, 1, 0, 0, 10241};
        size_t next = 0, first = 0;
        audio.refillCallback = [&](AudioBlock& block) {
            if (next == std::size(sizes)) return -1;
            block.frameCount = sizes[next++];
            WaveAudio::SplitChannels(block, whole.Interleaved(first, block.frameCount).data());
            first += block.frameCount;
            return int(block.frameCount);
        };
        ASSERT_EQ(1, audio.OpenOutput(format));
        audio.StartStream();
        ASSERT_TRUE(WaitUntil([&] {
            // Plays whatever has been written so far; otherwise the position would stay at 0. With
            // 6 channels of 16 bits, a frame has 12 bytes and 122880 bytes become 10240 frames.
            card.played = int64_t(card.bytes / format.FrameBytes());
            return audio.IsFinished() && done == 5;
        }));
        EXPECT_DOUBLE_EQ(30721000.0 / format.sampleRate, audio.PlayedMilliseconds());
        EXPECT_TRUE(whole.Interleaved(0, 30721) == card.got);
    }
}

TEST(WaveOutput, ClockWaitsForTheDeviceAndRunsOnWithoutIt)
{
    Card card;
    WaveOutput output;
    card.PlugInto(output);
    ASSERT_EQ(1, output.OpenOutput(stereo));
    for (int block = 0; block < 8; ++block) output.QueueBlock(ClickingTone(stereo, 250));
    // 4410 frames are 100 ms. The position then stands still, and the clock may pass it by at most
    // 20 ms, although 2000 ms are queued.
    card.played = 4410;
    ASSERT_TRUE(WaitUntil([&] { return output.PlayedMilliseconds() >= 100; }));
    Sleep(100);
    EXPECT_LE(output.PlayedMilliseconds(), 120);
    EXPECT_FALSE(output.IsQueueDrained());
    EXPECT_FALSE(output.IsOutputLost());

    // Without the device, the clock has to run on through the rest of the eight blocks and end at
    // exactly 2000 ms.
    card.isGone = true;
    ASSERT_TRUE(WaitUntil([&] { return output.IsFinished(); }));
    EXPECT_TRUE(output.IsOutputLost() && output.IsSilent() && output.IsQueueDrained());
    EXPECT_EQ(2000, output.PlayedMilliseconds());
}

TEST(WaveOutput, GivesUpADeviceThatHangs)
{
    Card card;
    WaveOutput output;
    card.PlugInto(output);
    output.OpenOutput(stereo);
    // The Card accepts the samples and no call fails, but its position stays at 0. The output has
    // to conclude from the missing progress that the device is lost.
    output.QueueBlock(ClickingTone(stereo, 100));
    WaitUntil([&] { return output.IsFinished(); });
    EXPECT_TRUE(output.IsOutputLost());
}

TEST(WaveOutput, KeepsTimeAndPausesWithAndWithoutASoundCard)
{
    for (const bool hasCard : {true, false}) {
        WaveOutput output;
        output.openDevice = hasCard ? OpenLoop : NoCard;
        output.refillCallback = EndlessTone;
        ASSERT_EQ(1, output.OpenOutput(stereo));
        const ULONGLONG begun = GetTickCount64();
        output.StartStream();
        ASSERT_TRUE(WaitUntil([&] { return output.PlayedMilliseconds() > 400; }));
        output.Pause();
        const double paused = output.PlayedMilliseconds();
        Sleep(300);
        EXPECT_EQ(paused, output.PlayedMilliseconds());
        output.Resume();
        ASSERT_TRUE(WaitUntil([&] { return output.PlayedMilliseconds() > paused + 400; }));
        // 400 ms before the pause, 300 ms in it and 400 ms after it are 1100 ms. The tolerance of
        // 30 ms covers the coarse steps of GetTickCount64().
        EXPECT_GT(GetTickCount64() - begun, 1070u);
        EXPECT_EQ(!hasCard, output.IsSilent());
        EXPECT_FALSE(output.IsOutputLost() || output.IsFinished());
    }
}

TEST(WaveOutput, CanBeCalledInAnyOrder)
{
    WaveOutput output;
    EXPECT_EQ(0, output.OpenOutput({0, 16, 44100}));
    // Asks for the time from inside the callback, so PlayedMilliseconds() must not wait for
    // anything that is held during a refill.
    output.refillCallback = [&](AudioBlock& block) {
        return output.PlayedMilliseconds() < 5 ? EndlessTone(block) : 0;
    };
    const CThread window([&](std::stop_token stop) {
        for (; !stop.stop_requested(); Sleep(1)) {
            output.Pause();
            output.IsFinished();
            output.Resume();
        }
    });
    const std::function<void()> calls[] = {[&] { output.OpenOutput(stereo); },
                                           [&] { output.StartStream(); },
                                           [&] { output.Pause(); },
                                           [&] { output.Resume(); },
                                           [&] { output.SignalStop(); },
                                           [&] { output.Stop(); },
                                           [] { Sleep(5); },
                                           [&] { output.QueueBlock(ClickingTone(stereo, 20)); }};
    std::mt19937 random(3);
    for (int step = 0; step < 600; ++step) calls[random() % std::size(calls)]();
    output.Stop();
    EXPECT_FALSE(output.IsOpen());

    // Now QueueBlock() alone feeds the output, without StartStream(). This test doesn't replace
    // openDevice, so a real device has to open again.
    output.refillCallback = nullptr;
    output.OpenOutput(stereo);
    output.QueueBlock(ClickingTone(stereo, 100));
    WaitUntil([&] { return output.IsFinished(); });
    EXPECT_FALSE(output.IsSilent()) << "a device was left open";
}

TEST(PcmWaveOutput, PlaysEachFormatToItsEnd)
{
    struct Player : PcmWaveOutput
    {
        explicit Player(Card& card) { card.PlugInto(output); }
    };
    Card card;
    card.played = int64_t(1) << 40; // plays everything at once
    Player player(card);
    std::vector<int32_t> left, right;
    for (int i = 0; i < 15000; ++i) {
        left.push_back(i << 14);
        right.push_back(-i << 13);
    }
    AudioStatistics statistics;
    std::vector<uint8_t> expected;
    EXPECT_TRUE(player.Init(""));
    // 12 and 40 bits follow depths that can be played. Play() must then fail too, instead of going
    // on with the previous format.
    for (const int bits : {0, 16, 12, 24, 8, 40, 32}) {
        const bool isPlayable = bits == 8 || bits == 16 || bits == 24 || bits == 32;
        PcmFormat format{2, bits, 44100};
        EXPECT_EQ(isPlayable, player.Config(format)) << bits;
        EXPECT_EQ(bits, format.bitsPerSample);
        // The first piece is sent at once. The second one is too short, and waits for more.
        for (const size_t count : {15000, 500}) {
            const FixedSound sound{{std::span(left).first(count), std::span(right).first(count)}, false};
            EXPECT_EQ(isPlayable, player.Play(sound, statistics)) << bits;
            if (!isPlayable) continue;
            // The 500 waiting samples must come out before those of the next format. With 2, 3, 1
            // and 4 bytes per sample, 15500 samples on two channels make 310000 bytes in total.
            const auto bytes = PcmConverter().Convert(EncodingOf(format.SampleBytes()), sound, statistics);
            expected.insert(expected.end(), bytes.begin(), bytes.end());
        }
    }
    EXPECT_TRUE(player.Finish());
    EXPECT_TRUE(expected == card.got);
    EXPECT_EQ("", player.error);
}

TEST(PcmWaveOutput, IsCurrentWhileItExists)
{
    auto first = std::make_unique<PcmWaveOutput>(), second = std::make_unique<PcmWaveOutput>();
    EXPECT_EQ(second.get(), PcmWaveOutput::Current());
    // The older player goes first and must not clear the pointer to the newer one.
    first.reset();
    EXPECT_EQ(second.get(), PcmWaveOutput::Current());
    second.reset();
    EXPECT_EQ(nullptr, PcmWaveOutput::Current());
}

TEST(SoundCard, StaysPausedWhenItGetsItsFirstSamples)
{
    const auto card = OpenLoop({1, 16, 44100});
    ASSERT_TRUE(card);
    for (const bool paused : {true, false, true}) card->SetPaused(paused);
    Sleep(30);
    ASSERT_TRUE(card->Write(std::vector<uint8_t>(44100)) && card->Write(std::vector<uint8_t>(44100)));
    Sleep(600);
    // Both writes together last one second. If the pause were lost, 600 ms would play about 26460
    // frames, more than the limit. A failed query counts as 44100 and fails as well.
    EXPECT_LT(card->PlayedFrames().value_or(44100), 22050);
}
