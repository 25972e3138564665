/*
 * Checks that FrameStepPlayer plays both sound tracks of a film together, starting at the position
 * it was moved to. FFmpeg makes the film, and a device that only collects samples takes the place
 * of the real one. The clicks found in these samples tell which tracks were heard and when.
 */
#include "recorder/tools/framestepplayer.h"

#include "tests/recorder/capture/capturefixture.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

#include <gtest/gtest.h>

namespace {

// The device and the test share this, so the samples outlive the device. Both take the lock.
struct Played
{
    std::mutex lock;
    std::vector<int16_t> samples;
};

struct RecordingDevice : OutputDevice
{
    explicit RecordingDevice(std::shared_ptr<Played> played) : played(std::move(played)) {}
    bool Write(std::vector<uint8_t> frames) override
    {
        const std::lock_guard guard(played->lock);
        const auto first = reinterpret_cast<const int16_t*>(frames.data());
        played->samples.insert(played->samples.end(), first, first + frames.size() / 2);
        return true;
    }
    bool SetPaused(bool) override { return true; }
    std::optional<int64_t> PlayedFrames() override
    {
        const std::lock_guard guard(played->lock);
        // Two samples, left and right, make one frame. Whatever was written counts as played at
        // once.
        return std::ssize(played->samples) / 2;
    }

    const std::shared_ptr<Played> played;
};

} // namespace

// Screen recorders can store the microphone and the computer's sound separately.
TEST(FrameStepPlayer, PlaysEverySoundOfAFilm)
{
    const QuietRecorder recorder;
    const CString film = recorder.folder.path + "\\screen.mp4";
    const auto clicks = [](double second) {
        return Format("-f lavfi -i \"aevalsrc='0.8*between(mod(t,1),%g,%g)*cos(2*PI*1000*t)':s=44100:d=3\" ",
                      second, second + 0.005);
    };
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i testsrc2=s=320x180:r=25:d=3 " + clicks(0.25) + clicks(0.75) +
                           "-map 0 -map 1 -map 2 \"" + film + "\""));
    FrameStepPlayer player;
    const auto played = std::make_shared<Played>();
    player.openDevice = [=](const PcmFormat&) { return std::make_unique<RecordingDevice>(played); };
    player.Open(film, 3000);
    player.SeekTo(1000);
    player.TogglePause();
    EXPECT_TRUE(WaitUntil([&] { return player.IsComplete(); }));
    const std::lock_guard guard(played->lock);
    // The tracks click at 250 and 750 ms of each second. Playing from 1000 to 3000 ms leaves two
    // clicks of each, counted from the start of playing.
    EXPECT_TRUE(AreNear(ClickTimes(played->samples, 44100, 2), {250, 750, 1250, 1750}, 15));
}
