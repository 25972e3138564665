// Whatever way a film takes out of a project, it has the pictures and the sound of the preview.
#include <random>
#include <set>

#include "common/files/settings.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/production/formatparamspage.h"
#include "editor/project/content/shownpictures.h"
#include "editor/project/itempictures.h"
#include "editor/render/frames/stillframes.h"
#include "editor/render/sound/soundmixer.h"
#include "recfile/editing/recordingedit.h"
#include "recfile/recordingreader.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/media.h"

namespace {

// Makes films from one project in several ways and checks that their pictures and sound match the
// preview. The sources have numbered pictures and clicks, so a film is reduced to a list of
// numbers and a list of times, which are compared with those of the preview. The fixture takes its
// frame rate from the test parameter, builds random timelines with Append and Trim, and leaves the
// checks to Compare. The tests after it use fixtures of their own for joined recordings, texts,
// other frame rates and titles after the last clip.
class EveryWay : public testing::TestWithParam<float>, protected ProjectFixture
{
protected:
    EveryWay() : ProjectFixture(320, 240, GetParam()) {}

    const Sequence& Timeline() const { return project.GetCurrentSequence(); }
    FrameClock Clock() const { return FrameClock::OfRate(Timeline().FrameRate()); }

    // Returns the numbers of the pictures that the preview shows, and -1 where it is black.
    std::vector<int> Previewed() const
    {
        SourceFaults faults;
        LayerReader reader(faults);
        // One unchanging copy of the content serves all frames, so the project is not copied again
        // for each of them.
        const auto content = std::make_shared<const ProjectContent>(project.Content());
        std::vector<int> numbers;
        for (int64_t frame = 0; frame < Clock().CountIn(project.GetDuration()); ++frame) {
            const SharedImage still =
                MakeStillFrame({content, Clock().MsOf(frame), {320, 240}}, Libraries(), reader);
            numbers.push_back(FrameNumber(ToBitmap(*still).get()));
        }
        return numbers;
    }
    std::vector<double> Heard() const
    {
        constexpr PcmFormat format{2, 16, 44100};
        SourceFaults faults;
        const RenderItems items = PrepareRenderItems(project.Content(), 0);
        // The end is the largest possible value, so the mix is not cut short here. ClickTimes gets
        // the rate and channels of the same format, as it could not turn samples into times with
        // others.
        return ClickTimes(SoundMixer(items, 0, format, faults).MixUntil(INT32_MAX), format.sampleRate,
                          format.channels);
    }

    CString Join(const char* name)
    {
        const ExportResult result = Result(job.JoinRecordings(OutputPath(name)));
        // This is not an ASSERT, because those work only in functions that return void. The path
        // is returned even after a failure.
        EXPECT_EQ(result.outcome, ExportResult::Done) << result.message;
        return OutputPath(name);
    }

    // Cuts the clip like the timeline does, and removes one of the parts.
    void Trim(int64_t cutMs, bool keepsStart)
    {
        project.Preview([&](ProjectContent& content) {
            const int second = SplitBetweenPictures(content.sequence, Main, cutMs);
            // The index is that of the second part. With 3, keeping the start erases item 3 and
            // keeping the end erases item 2. Zero or less means that there are no two parts, and
            // the clip stays whole. Erasing does not itself move other items, so a removed start
            // leaves a gap.
            if (second > 0)
                content.sequence.tracks[Main].items.erase(content.sequence.tracks[Main].items.begin() +
                                                          second - !keepsStart);
        });
    }

    void Compare()
    {
        // The preview is read once, before any film is made, and every way is measured against
        // these same two lists.
        const std::vector<int> shown = Previewed();
        const std::vector<double> heard = Heard();
        EXPECT_EQ(FrameNumbers(Produce("film.mp4")), shown);
        ExpectClicks(ClickTimes(OutputPath("film.mp4")), heard);
        EXPECT_EQ(FrameNumbers(Produce("film.mkv")), shown);
        for (const char* name : {"film.wqn", "film.exe"}) {
            SCOPED_TRACE(name);
            EXPECT_EQ(RecordedNumbers(Produce(name)), shown);
            ExpectClicks(RecordedClicks(OutputPath(name)), heard);
            // Join writes to the path that Produce has just used, so the produced recording must
            // have been read before this line.
            EXPECT_EQ(RecordedNumbers(Join(name)), shown) << "joined";
            ExpectClicks(RecordedClicks(OutputPath(name)), heard);
        }
        ASSERT_EQ(Result(job.StartAudioExport(OutputPath("sound.mp3"))).outcome, ExportResult::Done);
        ExpectClicks(ClickTimes(OutputPath("sound.mp3")), heard);

        // Another rate repeats and skips pictures, but shows no others.
        const std::set<int> all(shown.begin(), shown.end());
        // At 25 pictures a second these rates are 50 and 17.5. The numbers then no longer match
        // one to one, so only their presence in the preview is checked. Black, -1, is accepted
        // only if the preview has it too.
        for (const double rate : {GetParam() * 2.0, GetParam() * 0.7})
            for (const int number : FrameNumbers(Produce("other.mp4", {.frameRate = rate})))
                EXPECT_TRUE(all.contains(number)) << "picture " << number << " at " << rate;

        for (const TimelineItem& clip : Timeline().tracks[Main].items) {
            // A start between two frames is first seen in the next one, so the play position is
            // set to that frame and its number is looked up in the preview.
            const int64_t first = Clock().FirstFrom(clip.startMs);
            project.SetPlayPosition(Clock().MsOf(first));
            ASSERT_EQ(Result(job.SaveFrameAsBitmap(OutputPath("frame.bmp"))).outcome, ExportResult::Done);
            EXPECT_EQ(FrameNumbers(OutputPath("frame.bmp")), std::vector{shown.at(size_t(first))});
            EXPECT_TRUE(all.contains(FrameNumber(GetItemFrameAt(clip, clip.startMs).get()))) << "thumbnail";
        }
    }
};

} // namespace

TEST_P(EveryWay, ShowsTheSamePicturesWithTheSameSound)
{
    // The numbers of the second recording start at 1000, so a picture taken from the wrong source
    // is noticed.
    const auto one = Source("one.wqz", TestRecording{.rate = GetParam(), .codec = Mp3Sound}),
               other = Source("other.wqz", TestRecording{.rate = GetParam(), .firstNumber = 1000});
    // The seed is fixed, so a failing round can be repeated by running the test again.
    std::mt19937 random{1};
    const auto below = [&](int limit) { return int64_t(random() % unsigned(limit)); };
    // Later rounds are skipped after a failure, as each one makes many films.
    for (int round = 0; round < 4 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        project.Revert();
        for (int clip = 0; clip < 4; ++clip) {
            // Each clip consists of whole pictures and has one click. Some follow a gap.
            const auto pictureAt = [&](int64_t ms) { return Clock().MsOf(Clock().FrameAt(ms)); };
            // The clip starts up to 449 ms and ends 600 to 949 ms after a whole second, so the end
            // is always behind the start. At 25 pictures a second, 1449 becomes 1440 and 1600
            // stays, which gives 160 ms. The gap is a product with 0 or 1, so about half of the
            // clips have none. The end is that of the longer track, so neither pictures nor sound
            // overlap the clip before.
            const int64_t second = below(3) * 1000, from = pictureAt(second + below(450)),
                          to = pictureAt(second + 600 + below(350)), gap = below(2) * below(400),
                          end = std::max(Timeline().tracks[Main].GetTrackLength(),
                                         Timeline().tracks[Sound].GetTrackLength()),
                          startMs = Clock().MsOf(Clock().FirstFrom(end + gap));
            Append(random() % 2 ? one : other, from, to, startMs);
            // The cut is 60 to 259 ms after the start, which can be behind the end of a short
            // clip.
            Trim(startMs + 60 + below(200), random() % 2);
        }
        EXPECT_FALSE(SettingsOf(project.Content()).createFully);
        Compare();
    }
}

// A picture lasts exactly 40 ms at 25 pictures a second, but no whole number of milliseconds at 15
// and 30, so rounding of times is tested too.
INSTANTIATE_TEST_SUITE_P(Rates, EveryWay, testing::Values(15, 25, 30));

// A recording can have speech and background music, which are two clips on the timeline.
TEST(RenderExport, JoiningKeepsDeletedSpeechAway)
{
    ProjectFixture fixture;
    const CString path = fixture.SourcePath("own.wqz"), music = fixture.SourcePath("music.mp3");
    ASSERT_TRUE(TestRecording{.seconds = 2}.Write(path));
    // The music is silent except for a tone of about 1000 Hz from 1 to 1.02 seconds, which counts
    // as its click. The commas are escaped because FFmpeg would otherwise take them as separators
    // between filters.
    ASSERT_EQ(RunFFmpeg("-f lavfi -i \"aevalsrc=0.9*between(t\\,1\\,1.02)*sin(6283*t):s=44100:d=2\" \"" +
                        music + "\""),
              0);
    ASSERT_TRUE(SetBackgroundMusic(path, music));
    const std::vector<TimelineItem> items = BuildItemsFromMedia(path);
    ASSERT_EQ(items.size(), 3u);
    // The middle item, the speech, is left out. Its clicks would appear beside the one at 1000 if
    // joining took the sound of the recording as it is.
    fixture.Append({items[0], items[2]}, 0, 2000);
    const CString joined = fixture.OutputPath("joined.wqn");
    ASSERT_EQ(fixture.Result(fixture.job.JoinRecordings(joined)).outcome, ExportResult::Done);
    ExpectClicks(RecordedClicks(joined), {1000}, 30);
}

TEST(RenderExport, RecordingsKeepTheirOwnTextsAndPlaybackSettings)
{
    ProjectFixture fixture;
    const CString texts = fixture.SourcePath("text.wqz");
    // The value 255 has only its low byte set, which is red in a Windows colour value. The corner
    // below is tested for it.
    WriteProfileStrings(texts + ".ini", "UserInfoEdit",
                        {{"xianshiwenzi", "1"},
                         {"shuipingjuli", "1000"},
                         {"chuizhijuli", "1000"},
                         {"shifouxianshiwenzibeijingse", "1"},
                         {"beijingse", "255"},
                         {"xianshineirong", "Mine"}});
    const auto withText = fixture.Source(
                   "text.wqz",
                   TestRecording{.seconds = 1, .player = {{"putong", "1"}, {"chuangkoubiaoti", "Tour"}}}),
               plain = fixture.Source("plain.wqz", TestRecording{.seconds = 1, .firstNumber = 100});
    // The recording with the title comes first, and the film is expected to have its playback
    // settings.
    fixture.Append(withText, 0, 1000);
    fixture.Append(plain, 0, 1000);
    for (const bool joined : {false, true}) {
        SCOPED_TRACE(joined);
        const CString path = fixture.OutputPath("film.wqn");
        ASSERT_EQ(
            fixture.Result(joined ? fixture.job.JoinRecordings(path) : fixture.job.Run({.outputPath = path}))
                .outcome,
            ExportResult::Done);
        // The reader exists for one pass only, so it is gone before the next pass writes to the
        // same path.
        RecordingReader reader;
        ASSERT_TRUE(reader.Open(path));
        EXPECT_EQ(FieldText(reader.overlays->player.title), "Tour");
        // Red minus blue near the bottom right corner is large for red and about 0 for black, grey
        // and white.
        const auto corner = [&](int frame) {
            reader.Seek(frame, true);
            Gdiplus::Color color;
            reader.RenderFrame()->GetPixel(318, 238, &color);
            return color.GetR() - color.GetB();
        };
        // Each clip lasts a second, which is 25 frames, so frame 10 is in the first recording and
        // frame 40 in the second.
        EXPECT_GT(corner(10), 150) << "the background of the text is red";
        EXPECT_NEAR(corner(40), 0, 20);
    }
}

// The user has seen only the pictures of the preview. Those in between may show what is hidden: here, a gap
// between two clips and the edges of a caption and a callout are between two frames.
TEST(RenderExport, FilmsShowOnlyThePicturesOfThePreviewAtEveryFrameRate)
{
    ProjectFixture fixture(320, 240, 30);
    const auto film = fixture.Source("film.mp4", TestClip{.seconds = 2, .rate = "60", .sampleRate = 0}),
               cover = fixture.Source(
                   "cover.mp4", TestClip{.seconds = 2, .rate = "60", .firstNumber = 1000, .sampleRate = 0});
    fixture.Append(film, 0, 2000);
    fixture.Append(cover, 0, 138, 700, ProjectFixture::Overlay);
    fixture.Append(cover, 1000, 857, 843, ProjectFixture::Overlay);
    const CaptionStyle box{.text = " ", .displayRect{0, 0, 100, 100}, .backColor = RGB(255, 255, 255)};
    fixture.project.Preview([&](ProjectContent& content) {
        // The caption is there from 210 to 510 ms. The preview has frames at 200 and 233 ms, so a
        // film with 60 pictures a second could show the caption at 217 ms, before the preview
        // does.
        content.captions = {{.startMs = 210, .durationMs = 300, .style = box}};
        content.callouts = {{.startMs = 1740,
                             .durationMs = 115,
                             .shapeKey = "BB6B64E4_A71A_4CC6_B78C_8462F47C7697",
                             .style{.noBorder = 1, .fillColor = 0xFFFFFF},
                             .rect = {0, 0, 100, 100}}};
    });
    const std::vector<int> shown = FrameNumbers(fixture.Produce("preview.mp4"));
    // The caption covers the frames 7 to 15 and the callout 53 to 55, which makes 12. More than 10
    // are found only if both hide the numbers.
    ASSERT_GT(std::ranges::count(shown, -1), 10) << "pictures are covered";
    for (const double rate : {60.0, 29.97, 25.0, 100.0}) {
        const std::vector<int> numbers = FrameNumbers(fixture.Produce("film.mp4", {.frameRate = rate}));
        ASSERT_NEAR(numbers.size(), 2 * rate, 1);
        // Each picture must be the one that the preview shows at that time. At a rate of 60, frame
        // 13 gives 6.5 and so picture 6. The small addition keeps a quotient that comes out just
        // below a whole number from being cut to the number before.
        for (size_t frame = 0; frame < numbers.size(); ++frame)
            EXPECT_EQ(numbers[frame], shown.at(size_t(double(frame) / rate * 30 + 1e-6)))
                << rate << ", " << frame;
    }
}

// After the last clip, titles are shown on black until the last one has ended.
TEST(RenderExport, TheFilmEndsWithItsLastTitle)
{
    ProjectFixture fixture;
    TimelineProject& project = fixture.project;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    // The titles are given no start of their own, so the play position must be set before each one
    // is inserted. The caption lasts from 1000 to 1800 ms and the callout from 1400 to 2000 ms.
    project.SetPlayPosition(project.GetDuration());
    const CaptionStyle title{.text = " ", .displayRect{0, 0, 50, 100}, .backColor = RGB(255, 255, 255)};
    project.InsertCaptionItem({.durationMs = 800, .style = title});
    project.SetPlayPosition(1400);
    project.InsertCalloutItem({.durationMs = 600,
                               .shapeKey = "BB6B64E4_A71A_4CC6_B78C_8462F47C7697",
                               .style{.noBorder = 1, .fillColor = RGB(255, 255, 255)},
                               .rect{50, 0, 50, 100}});
    ASSERT_EQ(project.GetDuration(), 2000);

    // Describes the halves of a picture: white, black or with a part of the clip.
    const auto seen = [](const auto& brightnessAt) {
        CString halves;
        // A half is white or black only if its upper and its lower point agree. Anything else
        // counts as the clip.
        for (const double x : {0.25, 0.75}) {
            const int top = brightnessAt(x, 0.25), bottom = brightnessAt(x, 0.75);
            halves += top > 200 && bottom > 200 ? 'w' : top < 50 && bottom < 50 ? 'b' : 'c';
        }
        return halves;
    };
    const auto expect = [&](const auto& at, const char* way) {
        // A frame lasts 40 ms. The caption on the left fills the frames 25 to 44 and the callout
        // on the right 35 to 49, so the pairs are the frames on both sides of each change.
        const std::pair<int, const char*> expected[]{{24, "cc"}, {25, "wb"}, {34, "wb"}, {35, "ww"},
                                                     {44, "ww"}, {45, "bw"}, {49, "bw"}};
        for (const auto& [frame, halves] : expected) EXPECT_EQ(at(frame), halves) << way << ", " << frame;
    };

    SourceFaults faults;
    LayerReader reader(faults);
    const auto content = std::make_shared<const ProjectContent>(project.Content());
    const auto still = [&](int frame) {
        const SharedImage image =
            MakeStillFrame({content, frame * 40, {320, 240}}, ProjectFixture::Libraries(), reader);
        return seen([&](double x, double y) { return Green(image->At(int(320 * x), int(240 * y))); });
    };
    expect(still, "still");
    // Frame 50 is at 2000 ms, exactly the end, where the last picture stays instead of black.
    EXPECT_EQ(still(50), "bw") << "at the end";

    const DecodedClip film(fixture.Produce("film.mp4"), {320, 240});
    // Checked before the pixels are read, because the index below is computed from the frame
    // number without a check of its own.
    ASSERT_EQ(film.FrameCount(), 50);
    const auto produced = [&](int frame) {
        return seen([&](double x, double y) {
            return film.pixels[size_t(frame) * 320 * 240 + size_t(240 * y) * 320 + size_t(320 * x)];
        });
    };
    expect(produced, "film");
    // The first 9 characters are the text "duration=".
    EXPECT_NEAR(atof(Probe(fixture.OutputPath("film.mp4"), "format=duration").substr(9).c_str()), 2, 0.1);

    for (const char* name : {"film.wqn", "film.exe"}) {
        RecordingReader recording;
        ASSERT_TRUE(recording.Open(fixture.Produce(name)));
        ASSERT_EQ(recording.video.frameCount, 50);
        const auto recorded = [&](int frame) {
            recording.Seek(frame, true);
            const ImagePtr image = recording.RenderFrame();
            return seen([&](double x, double y) {
                Gdiplus::Color color;
                image->GetPixel(int(320 * x), int(240 * y), &color);
                // Green alone is enough, since the titles are white and the background is black.
                return color.GetG();
            });
        };
        expect(recorded, name);
    }
    ASSERT_EQ(fixture.Result(fixture.job.StartAudioExport(fixture.OutputPath("sound.wav"))).message, "");
    // The clip ends after one second, but the sound must last as long as the titles.
    EXPECT_EQ(Probe(fixture.OutputPath("sound.wav"), "format=duration"), "duration=2.000000\n");
}
