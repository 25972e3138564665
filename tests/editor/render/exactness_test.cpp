// Checks that an export contains the right frames, clicks and colours at the right times.
#include <cmath>

#include "editor/effects/pixels/picturefiles.h"
#include "editor/project/content/frameclock.h"
#include "editor/render/frames/stillframes.h"
#include "framework/file.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/media.h"

namespace {

// Decodes a frame with the colour matrix that the file specifies.
SharedImage FrameOf(const CString& film, int number)
{
    const CString picture = film + ".bmp";
    // select counts decoded frames from 0, and its comma is escaped because a bare comma would
    // begin another filter. The scale flags ask for exact rounding, so that the conversion to RGB
    // adds little error to the colours under test.
    EXPECT_EQ(RunFFmpeg(Format(
                  "-i \"%s\" -vf \"select=eq(n\\,%d),scale=flags=accurate_rnd+full_chroma_int\" -frames:v 1 "
                  "-pix_fmt bgr24 \"%s\"",
                  film.c_str(), number, picture.c_str())),
              0);
    return LoadPicture(picture);
}

// Returns the largest difference of a single channel and ignores alpha. 0xC08040 and 0xC18340
// differ by 1, 3 and 0, so the result is 3.
int Difference(Pixel one, Pixel other)
{
    return std::max({std::abs(Red(one) - Red(other)), std::abs(Green(one) - Green(other)),
                     std::abs(Blue(one) - Blue(other))});
}

} // namespace

TEST(RenderExactness, EveryFrameHasItsOwnTime)
{
    for (const double rate : {1.0, 12.5, 15.0, 23.976, 29.97, 30.0, 60.0}) {
        const FrameClock clock = FrameClock::OfRate(rate);
        for (const int64_t frame : {1, 2, 3, 100, 107891, 107892, 5000000}) {
            const int64_t ms = clock.TimeOf(frame) / 1000;
            EXPECT_EQ(clock.FrameAt(ms), frame) << rate;
            EXPECT_EQ(clock.FrameAt(ms - 1), frame - 1) << rate;
            EXPECT_EQ(clock.TimeAt(ms), clock.TimeOf(frame)) << rate;
            // The length may have been rounded down or up.
            EXPECT_EQ(clock.CountIn(ms), frame) << rate;
            // At 30 frames a second, a length of 33 or 34 ms must count as one frame. Otherwise
            // the lost fraction would add or remove a frame.
            EXPECT_EQ(clock.CountIn(ms + 1), frame) << rate;
        }
    }
}

TEST(RenderExactness, CutsGapsAndASecondSoundTrack)
{
    ProjectFixture fixture;
    const auto film = fixture.Source("film.mp4", TestClip{});
    const auto recording = fixture.Source(
        "recording.wqz", TestRecording{.firstNumber = 1000, .sampleRate = 22050, .channels = 1});
    fixture.Append(film, 1200, 2000);
    fixture.Append(recording, 400, 1000);
    // The first two clips end at 800 + 600 = 1400 ms, so this start leaves a gap of 400 ms.
    fixture.Append(film, 0, 1000, 1800);
    // The last item of the film is its sound. It puts a click into the gap but no picture, so the
    // gap stays black.
    fixture.Append({film.back()}, 300, 700, 1400, ProjectFixture::Overlay);

    const CString path = fixture.Produce("cuts.mp4");
    std::vector<int> expected = Numbers({{30, 50}, {1010, 1025}, {0, 25}});
    // The gap follows 20 + 15 pictures and lasts 10 frames of 40 ms; -1 stands for a black one.
    expected.insert(expected.begin() + 35, 10, -1);
    EXPECT_EQ(FrameNumbers(path), expected);
    // The sources click at 500 ms and then once a second. The clips move these clicks to 1500 -
    // 1200 = 300, 800 + 500 - 400 = 900, 1400 + 500 - 300 = 1600 and 1800 + 500 = 2300 ms.
    ExpectClicks(ClickTimes(path), {300, 900, 1600, 2300});
    EXPECT_NEAR(ProbeNumber(path, "a", "stream=duration"), 2.8, 0.002);
    EXPECT_EQ(ProbeText(path, "v", "stream=codec_name"), "h264");
}

TEST(RenderExactness, ThirtyCutsOfMixedSources)
{
    ProjectFixture fixture(320, 240, 30);
    // Each source comes with a function that tells which picture is visible at a time in the
    // source. In the uneven one, pictures begin at 0 and 20 ms of each 100 ms, so 250 ms gives
    // 2000 + 2 * 5 + 1 = 2011.
    const struct
    {
        std::vector<TimelineItem> items;
        std::function<int(double)> numberAt;
    } sources[]{
        {fixture.Source("ntsc.mp4", TestClip{.rate = "30000/1001", .sampleRate = 48000}),
         [](double ms) { return int(ms * 30 / 1001); }},
        {fixture.Source("slow.mkv", TestClip{.rate = "10",
                                             .firstNumber = 1000,
                                             .sampleRate = 22050,
                                             .channels = 1,
                                             .options = "-pix_fmt yuv420p -preset ultrafast -c:a pcm_u8"}),
         [](double ms) { return 1000 + int(ms / 100); }},
        // Only the first two of every five pictures exist.
        {fixture.Source(
             "uneven.mp4",
             TestClip{
                 .rate = "50",
                 .firstNumber = 2000,
                 .sampleRate = 32000,
                 .channels = 6,
                 .options =
                     "-vf \"select='lt(mod(n,5),2)'\" -fps_mode vfr -pix_fmt yuv420p -preset ultrafast"}),
         [](double ms) { return 2000 + int(ms / 100) * 5 + (std::fmod(ms, 100) >= 20); }},
        {fixture.Source("own.wqz", TestRecording{.rate = 15, .firstNumber = 3000, .codec = Mp3Sound}),
         [](double ms) { return 3000 + int(ms * 15 / 1000); }}};

    std::vector<int> numbers;
    std::vector<double> clicks;
    for (int cut = 0; cut <= 30; ++cut) {
        const auto& source = sources[cut % 4];
        // The duration is read before Append, because it is the place where the new clip will
        // begin.
        const int64_t start = fixture.project.GetDuration(), click = 500 + cut % 3 * 1000;
        // The clip surrounds one click and grows by 10 ms with each cut, so the cuts fall at
        // changing places within a frame. Cut 0 takes 399 to 633 ms, cut 30 takes 189 to 723 ms.
        const int64_t from = click - 101 - cut * 7, to = click + 133 + cut * 3;
        fixture.Append(source.items, from, to);
        // In cut 0 the click comes 101 ms after the clip's start. The loop below adds the frames
        // that begin before the clip's end: 234 ms hold 8 of them, as the last begins at 233.33
        // ms.
        clicks.push_back(double(start + click - from));
        // Up to a millisecond before its start, a picture is already shown.
        while (numbers.size() * 1000 < size_t(start + to - from) * 30)
            numbers.push_back(source.numberAt(double(from - start) + numbers.size() * 1000.0 / 30 + 0.9985));
    }
    const CString path = fixture.Produce("mixed.mp4");
    EXPECT_EQ(FrameNumbers(path), numbers);
    ExpectClicks(ClickTimes(path), clicks);
}

// Frame 31 begins at 1033.33 ms, and a cut at 1033 ms must select it and not frame 30. Both clips
// therefore show pictures 31 to 60.
TEST(RenderExactness, ACutBetweenTwoMillisecondsRepeatsNoPicture)
{
    ProjectFixture fixture(320, 240, 30);
    fixture.Append(fixture.Source("film.mp4", TestClip{.rate = "30", .sampleRate = 0}), 1033, 2033);
    fixture.Append(fixture.Source("own.wqz", TestRecording{.rate = 30, .sampleRate = 0}), 1033, 2033);
    EXPECT_EQ(FrameNumbers(fixture.Produce("even.mp4")), Numbers({{31, 61}, {31, 61}}));
}

TEST(RenderExactness, OtherRatesKeepTheLength)
{
    ProjectFixture fixture(320, 240, 30);
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 2, .rate = "30", .sampleRate = 0}), 0,
                   2000);
    for (const int rate : {10, 25, 60}) {
        std::vector<int> expected;
        // Frame n shows picture n * 30 / rate, rounded down. Rate 10 gives 0, 3, 6, rate 25 goes
        // from 4 to 6, and rate 60 shows each picture twice.
        for (int frame = 0; frame < 2 * rate; ++frame) expected.push_back(frame * 30 / rate);
        EXPECT_EQ(FrameNumbers(fixture.Produce("rate.mp4", {.frameRate = double(rate)})), expected) << rate;
    }
    EXPECT_EQ(ProbeText(fixture.Produce("rate.mp4", {.frameRate = 29.97}), "v", "stream=r_frame_rate"),
              "30000/1001");
}

// AVI files have no timestamps. Players show everything in the order of the file.
TEST(RenderExactness, SoundInAviKeepsItsTime)
{
    for (const double rate : {15, 30}) {
        ProjectFixture fixture(320, 240, float(rate));
        fixture.Append(fixture.Source("film.mp4", TestClip{.rate = Format("%g", rate)}), 0, 4000);
        for (const auto& [encoder, sound] : {std::pair{"libx264", "libmp3lame"}, {"mpeg4", "ac3"}}) {
            SCOPED_TRACE(Format("%g %s %s", rate, encoder, sound));
            const CString path =
                fixture.Produce("film.avi", {.videoEncoder = encoder, .audioEncoder = sound});
            // A picture that was doubled or dropped to make up for the sound would change this
            // list of 60 or 120 numbers.
            EXPECT_EQ(FrameNumbers(path), Numbers({{0, int(rate) * 4}}));
            EXPECT_EQ(atof(ProbeText(path, "v", "frame=best_effort_timestamp_time").c_str()), 0);
            ExpectClicks(ClickTimes(path), {500, 1500, 2500, 3500});
        }
    }
}

TEST(RenderExactness, ColourBarsKeepTheirColours)
{
    constexpr Pixel bars[]{0xFFFFFF, 0xFFFF00, 0x00FFFF, 0x00FF00, 0xFF00FF,
                           0xFF0000, 0x0000FF, 0,        0x808080, 0xC08040};
    ProjectFixture fixture(640, 360);
    std::vector<Pixel> pixels;
    // The column divided by 64 selects the bar, so column 130 belongs to bar 2.
    for (int at = 0; at < 640 * 360; ++at) pixels.push_back(bars[at % 640 / 64] | opaqueBlack);
    const CString raw = fixture.SourcePath("bars.raw"), picture = fixture.SourcePath("bars.png");
    ASSERT_TRUE(ReplaceWholeFile(raw, {reinterpret_cast<char*>(pixels.data()), pixels.size() * 4}));
    ASSERT_EQ(RunFFmpeg(Format("-f rawvideo -pix_fmt bgra -s 640x360 -i \"%s\" \"%s\"", raw.c_str(),
                               picture.c_str())),
              0);
    // Makes a short film of the picture. It uses EXPECT because an ASSERT cannot leave a function
    // that returns a value.
    const auto filmOf = [&](const char* name, const char* options) {
        EXPECT_EQ(RunFFmpeg(Format("-loop 1 -i \"%s\" -t 0.4 -sws_flags accurate_rnd -crf 10 %s \"%s\"",
                                   picture.c_str(), options, fixture.SourcePath(name).c_str())),
                  0);
        return BuildItemsFromMedia(fixture.SourcePath(name));
    };
    // The same bars enter as a picture, as a film without a named matrix, as one marked bt709 and
    // as one with the full range of values. Each clip lasts 5 frames, and the middle one is
    // compared.
    fixture.Append(BuildItemsFromMedia(picture), 0, 200);
    fixture.Append(filmOf("601.mp4", "-pix_fmt yuv420p"), 0, 200);
    fixture.Append(
        filmOf("709.mp4",
               "-vf scale=out_color_matrix=bt709:flags=accurate_rnd -colorspace bt709 -pix_fmt yuv420p"),
        0, 200);
    fixture.Append(filmOf("full.mp4", "-pix_fmt yuvj420p"), 0, 200);

    for (const int width : {640, 1280}) { // players expect a different colour matrix for each of these sizes
        const CString path = fixture.Produce("bars.mp4", {.width = width, .height = width * 9 / 16});
        for (int clip = 0; clip < 4; ++clip) {
            const SharedImage frame = FrameOf(path, clip * 5 + 2);
            ASSERT_TRUE(frame);
            // The sample is taken in the middle of a bar, at column 32 for the first one at width
            // 640. Near an edge, the halved colour resolution would mix two bars.
            for (int bar = 0; bar < 10; ++bar)
                EXPECT_LE(Difference(frame->At((2 * bar + 1) * width / 20, 100), bars[bar]), 2)
                    << width << " wide, clip " << clip << ", bar " << bar;
        }
    }
}

// The play position may be between the start times of two frames.
TEST(RenderExactness, TimesBetweenTwoFramesBelongToTheVisibleFrame)
{
    ProjectFixture fixture(320, 240, 12.5);
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 2, .sampleRate = 0}), 0, 2000);
    const std::vector<int> film = FrameNumbers(fixture.Produce("film.mp4"));
    SourceFaults faults;
    LayerReader reader(faults);
    TimelineProject& project = fixture.project;
    project.Commit();
    for (const int ms : {0, 79, 80, 150, 333, 719, 1999}) {
        const auto content = std::make_shared<const ProjectContent>(project.Content());
        const SharedImage still =
            MakeStillFrame({content, ms, {320, 240}}, ProjectFixture::Libraries(), reader);
        // A frame lasts 80 ms, so 79 ms still belongs to frame 0, 719 ms to frame 8 and 1999 ms to
        // frame 24.
        EXPECT_EQ(FrameNumber(still->Row(0), 320, 240), film[ms / 80]) << ms;
        project.SetPlayPosition(ms);
        project.InsertCalloutItem({});
        // The callout starts with the visible frame and not at the play position: 333 becomes 320.
        EXPECT_EQ(project.Content().callouts.back().startMs, ms / 80 * 80);
        project.SelectTrack(ProjectFixture::Main);
        const int effect = project.AddEffectAtPosition(0, "Zoom");
        EXPECT_EQ(project.GetCurrentTrack()->effectSet.entries[effect].startMs, ms / 80 * 80);
        // These two calls take back the effect and the callout, so that the next position finds
        // the same project.
        project.Undo();
        project.Undo();
    }
}

TEST(RenderExactness, TheStillPictureIsTheProducedFrame)
{
    ProjectFixture fixture(320, 240, 30);
    const auto film = fixture.Source("film.mp4", TestClip{.rate = "30", .sampleRate = 0});
    fixture.Append(film, 1033, 2033);
    fixture.Append(film, 0, 500);
    fixture.Append(film, 2500, 3700, 100, ProjectFixture::Overlay);
    fixture.EditItem(ProjectFixture::Main, 0,
                     [](auto& item) { item.itemTransition = {.typeIndex = 6, .durationMs = 600}; });
    fixture.EditItem(ProjectFixture::Overlay, 0, [](TimelineItem& item) {
        item.pictureProps = {.transparency = 30, .rotation = 20, .placement = {50, 10, 40, 40}};
        item.pictureSettings.motionName = ProjectFixture::Libraries().motions.entries.at(1).key;
    });
    fixture.project.Preview([](ProjectContent& content) {
        content.callouts = {{.shapeKey = ProjectFixture::Libraries().calloutShapes.back().key,
                             .text = "Here",
                             .rect = {5, 5, 40, 30}}};
        content.captions = {{.style = {.text = "A caption"}}};
        content.sequence.tracks[ProjectFixture::Main].effectSet.entries = {
            {.startMs = 600, .rect = {10, 10, 80, 80}}};
    });
    // This codec and pixel format lose nothing, so the comparison below can demand equal pixels.
    const CString path =
        fixture.Produce("film.mkv", {.videoEncoder = "ffv1", .options = {"-pix_fmt", "bgr0"}});
    // Frame 2 lies before the overlay's start at 100 ms, frame 23 within it and frame 40 after its
    // end at 1300 ms.
    for (const int number : {2, 23, 40}) {
        // The division cuts 66.67 ms down to 66 for frame 2, which still selects that frame.
        fixture.project.SetPlayPosition(number * 1000 / 30);
        ASSERT_EQ(fixture.Result(fixture.job.SaveFrameAsBitmap(fixture.OutputPath("still.bmp"))).outcome,
                  ExportResult::Done);
        const SharedImage still = LoadPicture(fixture.OutputPath("still.bmp")),
                          produced = FrameOf(path, number);
        ASSERT_TRUE(still && produced && still->Bounds() == produced->Bounds());
        int worst = 0;
        for (int y = 0; y < 240; ++y)
            for (int x = 0; x < 320; ++x)
                worst = std::max(worst, Difference(still->At(x, y), produced->At(x, y)));
        EXPECT_EQ(worst, 0) << "frame " << number;
    }
}
