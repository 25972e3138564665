// Export, playback and still pictures of the editor.
#include <windows.h>

#include <psapi.h>

#include "editor/render/frames/compositor.h"
#include "tests/bench/timing.h"
#include "tests/editor/render/screen.h"
#include "tests/support/media.h"

namespace {

std::vector<TimelineItem> Film(const ProjectFixture& fixture, const char* name, const char* size, int seconds)
{
    const CString path = fixture.SourcePath(name);
    EXPECT_EQ(0,
              RunFFmpeg(Format(
                  "-f lavfi -i testsrc2=s=%s:r=30 -f lavfi -i sine=r=44100 -t %d -ac 2 -preset veryfast %s",
                  size, seconds, path.c_str())));
    return BuildItemsFromMedia(path);
}

// The best of several runs in turn, so that what else the machine does harms neither.
double ExportRatio(ProjectFixture& fixture, const char* name, const CString& toolInputs)
{
    const CString line = toolInputs + " -preset veryfast -crf 18 " + fixture.OutputPath("theirs.mp4");
    double ours = 1e9, tool = 1e9;
    for (int run = 0; run < 2; ++run) {
        tool = std::min(tool, SecondsOf([&] { EXPECT_EQ(0, RunFFmpeg(line)); }));
        ours = std::min(ours, SecondsOf([&] { fixture.Produce("ours.mp4"); }));
    }
    printf("%s: %.2f s, FFmpeg's tool %.2f s, ratio %.2f\n", name, ours, tool, ours / tool);
    return ours / tool;
}

double MegabytesInUse()
{
    PROCESS_MEMORY_COUNTERS memory{};
    GetProcessMemoryInfo(GetCurrentProcess(), &memory, sizeof memory);
    return double(memory.WorkingSetSize) / 1e6;
}

} // namespace

TEST(RenderBench, PlainExport)
{
    ProjectFixture fixture(1920, 1080, 30);
    fixture.Append(Film(fixture, "film.mp4", "1920x1080", 6), 0, 6000);
    EXPECT_LE(ExportRatio(fixture, "Plain", "-i " + fixture.SourcePath("film.mp4")), 1.15);
}

TEST(RenderBench, ExportWithASecondPicture)
{
    ProjectFixture fixture(1920, 1080, 30);
    fixture.Append(Film(fixture, "film.mp4", "1920x1080", 6), 0, 6000);
    fixture.Append({Film(fixture, "camera.mp4", "640x360", 6).front()}, 0, 6000, 0, ProjectFixture::Overlay);
    fixture.EditItem(ProjectFixture::Overlay, 0, [](auto& item) {
        item.pictureProps.placement = {70, 70, 25, 25};
    });
    const CString inputs =
        Format("-i %s -i %s -filter_complex [1:v]scale=480:270[small];[0:v][small]overlay=1344:756",
               fixture.SourcePath("film.mp4").c_str(), fixture.SourcePath("camera.mp4").c_str());
    EXPECT_LE(ExportRatio(fixture, "With a second picture", inputs), 1.25);
}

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
    const double ofMinute = std::max(peak, MegabytesInUse());
    for (int minute = 1; minute < 60; ++minute) fixture.Append(film, 0, 60000);
    const CString path = fixture.Produce("hour.mov", settings);
    printf("A minute %.0f MB, an hour %.0f MB\n", ofMinute, peak);
    EXPECT_LE(peak, ofMinute + 10) << "the file's index grows";

    std::vector<double> clicks;
    std::vector<int> numbers;
    for (int second = 0; second < 3600; ++second) clicks.push_back(second * 1000 + 500);
    for (int frame = 0; frame < 3600 * 5; ++frame)
        numbers.push_back(int((frame % 300 * 200 + 0.999) * 30 / 1001));
    ExpectClicks(ClickTimes(path), clicks);
    EXPECT_TRUE(FrameNumbers(path) == numbers);
}

TEST(RenderBench, PlaysFullHdWithTwoThousandCaptions)
{
    constexpr int frames = 300;
    ProjectFixture fixture(1920, 1080, 30);
    fixture.Append(Film(fixture, "film.mp4", "1920x1080", 10), 0, 10000);
    fixture.project.Preview([](ProjectContent& content) {
        for (int i = 0; i < 2000; ++i)
            content.captions.push_back({i * 1000, 1000, {.text = Format("Caption %d", i)}});
    });
    for (const CSize size : {CSize(960, 540), CSize(1920, 1080)}) {
        fixture.project.playPositionMs = 0;
        Screen screen(fixture, size);
        screen.Still();
        screen.numbers.clear();
        // The second frame is shown when the sound has played up to it.
        const double toSound = SecondsOf([&] {
                                   screen.host.Start();
                                   WaitUntil([&] { return fixture.project.playPositionMs > 0; });
                               }) * 1000 -
                               double(fixture.project.playPositionMs);
        screen.AwaitEnd();
        const int leftOut = frames - int(screen.numbers.size());

        fixture.project.playPositionMs = 5000;
        screen.host.Start();
        WaitUntil([&] { return fixture.project.playPositionMs > 5500; });
        const double toStop = SecondsOf([&] { screen.host.Stop(), screen.host.ReleaseSources(); }) * 1000;
        printf("%ld wide: %d of %d frames left out, sound after %.0f ms, stopped in %.0f ms\n", size.cx,
               leftOut, frames, toSound, toStop);
        EXPECT_LT(leftOut, frames / 100);
        EXPECT_LE(toSound, 200);
        EXPECT_LT(toStop, 100);
    }
}

TEST(RenderBench, DraggingOverARecording)
{
    ProjectFixture fixture(1920, 1080, 15);
    fixture.Append(
        fixture.Source("own.wqz", TestRecording{.seconds = 30, .width = 1920, .height = 1080, .rate = 15}), 0,
        30000);
    Screen screen(fixture, {960, 540});
    screen.Still();
    double worst = 0;
    for (int step = 1; step < 40; ++step) {
        const int64_t ms = fixture.project.playPositionMs = step * 11800 % 30000;
        worst = std::max(worst, SecondsOf([&] { EXPECT_EQ(screen.Still(), ms * 15 / 1000); }) * 1000);
    }
    printf("The slowest picture came after %.0f ms\n", worst);
    EXPECT_LE(worst, 80);
}

TEST(RenderBench, ThreeCalloutsAndACaption)
{
    ProjectFixture fixture(1920, 1080, 30);
    fixture.Append({TimelineItem{.lengthMs = 4000}}, 0, 4000);
    const std::vector<Layer> layers{
        {ProjectFixture::Main, 0, PictureOf(PixelImage::Filled(1920, 1080, 0xFF336699))}};
    const auto millisecondsOfFrame = [&] {
        return SecondsOf([&] {
                   for (int frame = 0; frame < 100; ++frame)
                       ComposeFrame(fixture.project.Content(), ProjectFixture::Libraries(), frame * 33,
                                    {1920, 1080}, layers);
               }) *
               10;
    };
    const double plain = millisecondsOfFrame();
    fixture.project.Preview([](ProjectContent& content) {
        const std::vector<CalloutShape>& shapes = ProjectFixture::Libraries().calloutShapes;
        for (int i = 0; i < 3; ++i) {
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
    EXPECT_LE(more, 10);
}
