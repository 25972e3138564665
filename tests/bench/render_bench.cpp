// Measures playback, still pictures and the memory of the editor.
#include <windows.h>

#include <psapi.h>

#include "editor/render/frames/compositor.h"
#include "tests/bench/films.h"
#include "tests/bench/timing.h"
#include "tests/editor/render/screen.h"

namespace {

double MegabytesInUse()
{
    PROCESS_MEMORY_COUNTERS memory{};
    GetProcessMemoryInfo(GetCurrentProcess(), &memory, sizeof memory);
    return double(memory.WorkingSetSize) / 1e6;
}

} // namespace

// Exports one minute and then sixty from the same project. Memory that grows with the length shows
// up as a difference between the two peaks, and the finished hour is then checked for its clicks
// and frame numbers.
TEST(RenderBench, AnHourStaysInTimeAndInItsMemory)
{
    ProjectFixture fixture(80, 16, 5);
    const auto film = fixture.Source(
        "film.mp4",
        TestClip{.seconds = 60, .width = 80, .height = 16, .rate = "30000/1001", .sampleRate = 48000});
    double peak = 0;
    fixture.job.onProgress = [&](double, SharedImage) { peak = std::max(peak, MegabytesInUse()); };
    const ExportSettings settings{.sampleRate = 22050, .channels = 1, .audioEncoder = "alac"};
    fixture.Append(film, 0, 60000);
    fixture.Produce("minute.mov", settings);
    // Also looks after the export, so there is a value even if progress was never reported. `peak`
    // isn't reset, so later it covers both exports.
    const double ofMinute = std::max(peak, MegabytesInUse());
    // Starts at 1 because the first minute is already in the project, which makes sixty.
    for (int minute = 1; minute < 60; ++minute) fixture.Append(film, 0, 60000);
    const CString path = fixture.Produce("hour.mov", settings);
    printf("A minute %.0f MB, an hour %.0f MB\n", ofMinute, peak);
    EXPECT_LE(peak, ofMinute + 10) << "the file's index grows";

    std::vector<double> clicks;
    std::vector<int> numbers;
    for (int second = 0; second < 3600; ++second) clicks.push_back(second * 1000 + 500);
    // The film repeats after 300 exported frames of 200 ms. Adding 0.999 counts a film frame as
    // shown if it begins anywhere within the current millisecond. Film frame 6 begins at 200.2 ms:
    // for exported frame 1, 200.999 * 30 / 1001 is 6.02 and gives 6, while 200 alone would give 5.
    for (int frame = 0; frame < 3600 * 5; ++frame)
        numbers.push_back(int((frame % 300 * 200 + 0.999) * 30 / 1001));
    ExpectClicks(ClickTimes(path), clicks);
    EXPECT_TRUE(FrameNumbers(path) == numbers);
}

TEST(RenderBench, PlaysFullHdWithTwoThousandCaptions)
{
    constexpr int rate = 30;
    ProjectFixture fixture(1920, 1080, rate);
    fixture.Append(Film(fixture, "film.mp4", "1920x1080", 10), 0, 10000);
    fixture.project.Preview([](ProjectContent& content) {
        for (int i = 0; i < 2000; ++i)
            content.captions.push_back({i * 1000, 1000, {.text = Format("Caption %d", i)}});
    });
    for (const CSize size : {CSize(960, 540), CSize(1920, 1080)}) {
        Screen screen(fixture, size);
        // The second frame is shown when the sound has reached its time.
        const auto millisecondsToSound = [&](int64_t from) {
            fixture.project.SetPlayPosition(from);
            // Draws the picture at the start position before the clock runs. Its number is then
            // cleared, so that `numbers` holds just what playback draws.
            screen.Still();
            screen.numbers.clear();
            return SecondsOf([&] {
                       screen.host.Start();
                       WaitUntil([&] { return fixture.project.PlayPosition() > from; });
                   }) * 1000 -
                   double(fixture.project.PlayPosition() - from);
        };
        const double toSound = millisecondsToSound(0);
        // The captions go on for half an hour.
        WaitUntil([&] { return fixture.project.PlayPosition() > 9500; });
        // Counts the frames due so far, including the one at time 0. At 9510 ms, 9510 * 30 / 1000
        // is 285, so 286 should have been shown.
        const int frames = int(fixture.project.PlayPosition() * rate / 1000) + 1;
        const int leftOut = frames - int(screen.numbers.size());
        screen.host.Stop();

        const double toSoundInside = millisecondsToSound(5000);
        // Plays for another half second, so that the stop measured next interrupts a running
        // playback.
        WaitUntil([&] { return fixture.project.PlayPosition() > 5500; });
        const double toStop = SecondsOf([&] {
                                  screen.host.Stop();
                                  screen.host.ReleaseSources();
                              }) *
                              1000;
        printf("%ld wide: %d of %d frames left out, sound after %.0f ms, in the middle after %.0f ms, "
               "stopped in %.0f ms\n",
               size.cx, leftOut, frames, toSound, toSoundInside, toStop);
        // The division is between integers: with 286 frames the limit is 2, so one frame may be
        // left out.
        EXPECT_LT(leftOut, frames / 100);
        CompareWithGoal("milliseconds to the sound", std::max(toSound, toSoundInside), 200);
        CompareWithGoal("milliseconds to stop", toStop, 100);
    }
}

TEST(RenderBench, DraggingOverARecording)
{
    ProjectFixture fixture(1920, 1080, 15);
    fixture.Append(
        fixture.Source("own.wqz", TestRecording{.seconds = 30, .width = 1920, .height = 1080, .rate = 15}), 0,
        30000);
    Screen screen(fixture, {960, 540});
    // Draws a first picture untimed, so that the work of the first use doesn't count as the
    // slowest step.
    screen.Still();
    double worst = 0;
    for (int step = 1; step < 40; ++step) {
        // Jumps about in the recording: 11800, 23600, then back to 5400. No position comes twice
        // in the 39 steps. All are multiples of 200 ms, which is exactly 3 frames at 15 per
        // second, so the expected number needs no rounding: 5400 gives 81.
        const int64_t ms = step * 11800 % 30000;
        fixture.project.SetPlayPosition(ms);
        worst = std::max(worst, SecondsOf([&] { EXPECT_EQ(screen.Still(), ms * 15 / 1000); }) * 1000);
    }
    printf("The slowest picture came after %.0f ms\n", worst);
    CompareWithGoal("milliseconds for a picture", worst, 80);
}

TEST(RenderBench, ThreeCalloutsAndACaption)
{
    ProjectFixture fixture(1920, 1080, 30);
    fixture.Append({TimelineItem{.lengthMs = 4000}}, 0, 4000);
    const std::vector<Layer> layers{
        {ProjectFixture::Main, 0, PictureOf(PixelImage::Filled(1920, 1080, 0xFF336699))}};
    const auto millisecondsOfFrame = [&] {
        // The seconds for 100 frames times 1000 / 100, which is 10, are the milliseconds for one.
        return SecondsOf([&] {
                   for (int frame = 0; frame < 100; ++frame)
                       ComposeFrame(fixture.project.Content(), ProjectFixture::Libraries(), frame * 33000,
                                    {1920, 1080}, layers);
               }) *
               10;
    };
    // Has to be measured before the overlays are added, because the same function reads the
    // project's current content on each call.
    const double plain = millisecondsOfFrame();
    fixture.project.Preview([](ProjectContent& content) {
        const std::vector<CalloutShape>& shapes = ProjectFixture::Libraries().calloutShapes;
        for (int i = 0; i < 3; ++i) {
            // Takes the shapes at one, two and three quarters of the library, so 40 shapes give
            // the indexes 10, 20 and 30. An empty library makes `at` throw.
            content.callouts.push_back({.shapeKey = shapes.at(shapes.size() / 4 * (i + 1)).key,
                                        .text = "Click here to go on",
                                        .style = {.borderWidth = 3,
                                                  .fillColor = 0xFFFFFF,
                                                  .fillColor2 = 0xFFCC00,
                                                  .fillKind = i % 2},
                                        .rect = {5 + 30.f * i, 10, 25, 25}});
            content.callouts.back().font.height = 28;
        }
        content.captions = {
            {.style = {.text = "This is what the speaker says just now, in one line", .transparency = 40}}};
        content.captions[0].style.font.height = 48;
    });
    const double more = millisecondsOfFrame() - plain;
    printf("Three callouts and a caption: %.1f ms more than a plain frame\n", more);
    CompareWithGoal("milliseconds for the overlays", more, 10);
}
