/*
 * Runs exports to their end, to a failure or to a stop, and checks the files they leave, the
 * outcome and the wording of its message. A typical test builds a project from generated media,
 * starts the fixture's job and waits for its result. Tests that must interfere in the middle pass
 * their own work to RunWork and wrap the production's onProgress, which lets them take a disk
 * away, open a file or cancel at a known point. ResultOverOlderFile holds the rule shared by
 * failed and stopped jobs: the older file survives and no draft remains.
 */
#include "editor/effects/frames/effectid.h"
#include "spare/editor/render/otherexports.h"
#include "common/drawing/imagefiles.h"
#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/system/waiting.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/render/export/exportwriter.h"
#include "editor/render/export/productions.h"
#include "framework/file.h"
#include "framework/filedraft.h"
#include "framework/thread.h"
#include "framework/wnd.h"
#include "framework/writefault.h"
#include "media/engine/conversionengine.h"
#include "media/engine/ffmpeg.h"
#include "recfile/quiz/quizfile.h"
#include "recfile/recordingreader.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/fulldisk.h"
#include "tests/support/lostdisk.h"
#include "tests/support/media.h"
#include "tests/support/otherprogram.h"
#include "tests/support/waiting.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

// Targets for tests that must hold for different kinds of output. The names ending in .wqn and
// .exe are read back as recordings, the other two as films.
constexpr const char* routes[]{"film.mp4", "film.wqn", "film.exe", "film.swf"};

// Starts a job that replaces an older file. Expects that no other files are left.
template<class Start>
ExportResult ResultOverOlderFile(ProjectFixture& fixture, const char* name, const Start& start)
{
    // The folder must be empty at the start, or the count of files below would include the results
    // of earlier calls.
    EmptyFolder(fixture.output.path);
    const CString path = fixture.OutputPath(name);
    EXPECT_TRUE(ReplaceWholeFile(path, "older"));
    // start gets the path and returns whether the job has started; Result then waits for the end.
    // Use this helper just for jobs that must fail or be stopped, since a finished export would
    // replace the older text.
    const ExportResult result = fixture.Result(start(path));
    EXPECT_EQ(ReadWholeFile(path), "older") << name;
    EXPECT_EQ(ListFilesInFolder(fixture.output.path).size(), 1u) << name;
    EXPECT_TRUE(IsFolderEmpty(Places().TempFolder())) << name;
    // A job that did not finish must not have shown 100 percent.
    EXPECT_LT(fixture.job.Progress()->percent, 100) << name;
    return result;
}

// The cause may be any part of the message, with the same upper and lower case. One result can be
// passed several times to require several parts.
void ExpectFailure(const ExportResult& result, const CString& cause)
{
    EXPECT_EQ(result.outcome, ExportResult::Failed) << cause;
    EXPECT_NE(result.message.find(cause), CString::npos) << result.message << " lacks " << cause;
}

} // namespace

TEST(RenderExport, TheFileHasTheChosenSettings)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    // The expected texts list codec, width and rate for the picture, and codec, sample rate and
    // channels for the sound. Some formats override the settings: the odd width 161 becomes 160,
    // 3GP reduces 640 to 352 and the sound to 8000 Hz mono, and FLV turns 48000 Hz into 44100.
    const struct
    {
        const char* name;
        ExportSettings settings;
        const char *video, *audio;
    } cases[]{{"a.avi",
               {.frameRate = 15,
                .width = 161,
                .height = 121,
                .sampleRate = 22050,
                .channels = 1,
                .videoEncoder = "mpeg4",
                .audioEncoder = "libmp3lame",
                .videoBitrate = 500,
                .audioBitrate = 64},
               "mpeg4 160 15/1",
               "mp3 22050 1"},
              {"a.wmv", {.videoEncoder = "wmv2", .audioEncoder = "wmav2"}, "wmv2 320 25/1", "wmav2 44100 2"},
              {"a.3GP", {.width = 640, .height = 480}, "h263 352 25/1", "amr_nb 8000 1"},
              {"a.flv", {.sampleRate = 48000}, "flv1 320 25/1", "mp3 44100 2"},
              {"a.vob", {.options = {"-target", "ntsc-dvd"}}, "mpeg2video 720 30000/1001", "ac3 48000 2"},
              {"a.mov", {.noAudio = true}, "h264 320 25/1", "  "},
              {"a.mp3", {}, "  ", "mp3 44100 2"},
              {"a.m4a", {}, "  ", "aac 44100 2"}};
    for (const auto& [name, settings, video, audio] : cases) {
        const CString path = fixture.Produce(name, settings);
        // Joins three values of one kind of stream with spaces. If the file has no such stream,
        // all three are empty and two spaces remain, which is what the cases without sound or
        // without pictures expect.
        const auto described = [&](const char* stream, const char* second, const char* third) {
            const CString lines = Probe(path, Format("stream=codec_name,%s,%s", second, third),
                                        Format("-select_streams %s", stream));
            // Finds "key=" anywhere in the output and takes the rest of that line, so the order in
            // which the values are printed doesn't matter. From "width=320" it takes "320".
            // Without a line end, the count is larger than the text and substr stops at its end.
            const auto value = [&](const CString& key) {
                const size_t at = lines.find(key + "="), from = at + key.size() + 1;
                return at == CString::npos ? CString()
                                           : lines.substr(from, lines.find_first_of("\r\n", from) - from);
            };
            return value("codec_name") + " " + value(second) + " " + value(third);
        };
        EXPECT_EQ(described("v", "width", "r_frame_rate"), video) << name;
        EXPECT_EQ(described("a", "sample_rate", "channels"), audio) << name;
    }
    // The setting counts in thousands of bits, so 64 becomes 64000.
    EXPECT_EQ(ProbeNumber(fixture.OutputPath("a.avi"), "a", "stream=bit_rate"), 64000);
    EXPECT_EQ(fixture.job.Progress()->percent, 100);
}

TEST(RenderExport, AnotherAspectRatioGetsOptionalBars)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1, .firstNumber = 1, .sampleRate = 0}), 0,
                   40);
    // The project is 4:3 and the target is twice as wide for its height. Without keepShape the
    // picture fills the whole width, and its number can still be read from the stretched frame.
    EXPECT_EQ(FrameNumbers(fixture.Produce("stretched.mp4", {.width = 640, .height = 240})), std::vector{1});
    const CString barred = fixture.Produce("barred.mp4", {.width = 640, .height = 240, .keepShape = true});
    const CString middle = fixture.OutputPath("middle.mp4");
    // With bars, the picture keeps its 320 x 240 pixels in the middle. crop without a position
    // cuts out the centre, so a readable number proves that the bars are equally wide.
    ASSERT_EQ(RunFFmpeg(Format("-i \"%s\" -vf crop=320:240 \"%s\"", barred.c_str(), middle.c_str())), 0);
    EXPECT_EQ(FrameNumbers(middle), std::vector{1});
}

TEST(RenderExport, RecordingsRenderedOrJoined)
{
    ProjectFixture fixture;
    const auto recording = fixture.Source("own.wqz", TestRecording{});
    fixture.Append(recording, 2200, 3000);
    fixture.Append(recording, 0, 1000);
    // The quizzes are given in reverse order to show that both routes sort them by time, and that
    // a start beyond the film's end doesn't lose a quiz.
    fixture.project.Preview([](ProjectContent& content) {
        // The film is 1800 ms long, and players ask the last two at its end.
        content.quizItems = {{.startMs = 5000, .name = "Last"},
                             {.startMs = 1800, .name = "Second"},
                             {.startMs = 100, .name = "First"}};
    });
    // Both routes must give the same film, so the expectations don't depend on joined. The second
    // round also replaces the files of the first.
    for (const bool joined : {false, true})
        for (const char* name : {"film.WQN", "film.exe"}) {
            SCOPED_TRACE(Format("%s %d", name, joined));
            const CString path = fixture.OutputPath(name);
            const ExportResult result = fixture.Result(joined ? fixture.job.JoinRecordings(path)
                                                              : fixture.job.Run({.outputPath = path}));
            ASSERT_EQ(result.outcome, ExportResult::Done) << result.message;
            // At 40 ms a picture, 2200 to 3000 ms are pictures 55 to 74. The second clip begins at
            // 800 ms, which puts its click at 1300 ms.
            EXPECT_EQ(RecordedNumbers(path), Numbers({{55, 75}, {0, 25}}));
            ExpectClicks(RecordedClicks(path), {300, 1300});
            std::vector<QuizItem> quizzes;
            ASSERT_TRUE(ReadRecordingQuiz(path, quizzes));
            CStringArray names;
            for (const QuizItem& quiz : quizzes) names.push_back(quiz.name);
            EXPECT_EQ(names, (CStringArray{"First", "Second", "Last"}));
        }
    // Both rounds used the same two names, so a third file would be a leftover.
    EXPECT_EQ(ListFilesInFolder(fixture.output.path).size(), 2u);
    EXPECT_TRUE(IsFolderEmpty(Places().TempFolder()));

    // A film among the clips can't be joined as a recording, and the message must point to the
    // other way of creating it.
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    ExpectFailure(fixture.Result(fixture.job.JoinRecordings(fixture.OutputPath("no.wqn"))), "Create fully");
}

TEST(RenderExport, JoinedRecordingsAskTheirQuizzesAtTheSamePictures)
{
    ProjectFixture fixture;
    const auto recording = fixture.Source("own.wqz", TestRecording{});
    fixture.Append(recording, 2200, 3000);
    // The first clip ends at 800 ms and this one begins at 5000 ms, so the joined recording has to
    // contain the gap as well.
    fixture.Append(recording, 0, 1000, 5000);
    fixture.project.Preview([](ProjectContent& content) {
        // 6000 ms is the very end, 5500 lies in the second clip, 3000 in the gap and 100 in the
        // first clip. All must keep their times, although they are added in reverse order.
        for (const int64_t ms : {6000, 5500, 3000, 100}) content.quizItems.push_back({.startMs = ms});
    });
    const CString path = fixture.OutputPath("film.wqn");
    ASSERT_EQ(fixture.Result(fixture.job.JoinRecordings(path)).outcome, ExportResult::Done);
    std::vector<QuizItem> quizzes;
    ASSERT_TRUE(ReadRecordingQuiz(path, quizzes));
    std::vector<int64_t> starts;
    for (const QuizItem& quiz : quizzes) starts.push_back(quiz.startMs);
    EXPECT_EQ(starts, (std::vector<int64_t>{100, 3000, 5500, 6000}));
    std::vector<int> numbers = Numbers({{55, 75}});
    // 5000 ms are 125 frames. The first 20 come from the clip, and resize fills the other 105 with
    // -1.
    numbers.resize(125, -1); // the gap between them is black
    for (int number = 0; number < 25; ++number) numbers.push_back(number);
    EXPECT_EQ(RecordedNumbers(path), numbers);
}

TEST(RenderExport, JoinedRecordingsOfAnotherShapeGetBars)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("narrow.wqz", TestRecording{}), 0, 1000);
    // Scaled to a width of 320, this 640 x 360 recording is 180 high. That leaves bars of 30 rows
    // above and below it in the 320 x 240 film.
    fixture.Append(fixture.Source("wide.wqz", TestRecording{.width = 640, .height = 360, .firstNumber = 1}),
                   0, 1000);
    const CString path = fixture.OutputPath("film.wqn");
    ASSERT_EQ(fixture.Result(fixture.job.JoinRecordings(path)).outcome, ExportResult::Done);
    RecordingReader reader;
    // The first recording takes 25 frames, so frame 25 is the first one of the wide recording.
    ASSERT_TRUE(reader.Open(path) && reader.Seek(25, true));
    // The picture covers rows 30 to 209, and its upper half ends at row 119. Row 25 is therefore
    // bar, rows 40 and 110 are white, and rows 130 and 200 are in the black lower half.
    const ImagePtr frame = reader.RenderFrame();
    // The first column of the clip's picture 1 is white in its upper half.
    for (const auto& [y, brightness] : {std::pair{25, 0}, {40, 255}, {110, 255}, {130, 0}, {200, 0}}) {
        Gdiplus::Color color;
        frame->GetPixel(8, y, &color);
        EXPECT_NEAR(color.GetG(), brightness, 20) << y;
    }
}

TEST(RenderExport, FlashSoundAloneAndOneFrame)
{
    ProjectFixture fixture;
    // An empty project must be refused with a message and not produce an empty film.
    ExpectFailure(fixture.Result(fixture.job.Run({.outputPath = fixture.OutputPath("empty.mp4")})),
                  "nothing");
    // The clip begins after 400 ms of black and ends at 1200 ms, which makes 15 frames at the
    // chosen 12.5 a second.
    fixture.Append(fixture.Source("film.mp4", TestClip{}), 1200, 2000, 400);

    // The movie plays at 12 frames a second, which shifts the pictures. The first frame after the
    // black ones is frame 5 at 416.67 ms. It shows 1216.67 ms of the source, picture 30, and frame
    // 12 at 1000 ms shows 1800 ms, picture 45.
    const CString flash = fixture.Produce("film.swf", {.frameRate = 12.5});
    const CString bytes = ReadWholeFile(flash).value_or("");
    // The rate follows a rectangle of variable size after the first 8 bytes. Its top 5 bits tell
    // how many bits each of its four numbers has, and it is filled up to whole bytes. With 14
    // bits, (5 + 56 + 7) / 8 = 8 bytes, so the rate is at 16.
    const size_t rateAt = 8 + (5 + 4 * (uint8_t(bytes.at(8)) >> 3) + 7) / 8;
    EXPECT_EQ(bytes.substr(rateAt, 4), CString("\0\x0C\x0F\0", 4)) << "12 a second, 15 frames";
    // The movie stores the picture of the five black frames only once.
    EXPECT_EQ(FrameNumbers(flash), (std::vector{-1, 30, 32, 34, 36, 38, 40, 42, 45, 47, 49}));

    EXPECT_EQ(fixture.Result(fixture.job.StartAudioExport(fixture.OutputPath("sound.mp3"))).outcome,
              ExportResult::Done);
    // The click at 1500 ms of the source is 300 ms into the clip, which itself begins at 400 ms.
    ExpectClicks(ClickTimes(fixture.OutputPath("sound.mp3")), {700});
    EXPECT_EQ(ProbeNumber(fixture.OutputPath("sound.mp3"), "a", "stream=bit_rate"), 192000);

    // 600 ms is 200 ms into the clip, so the bitmap shows 1400 ms of the source, which is picture
    // 35.
    fixture.project.SetPlayPosition(600);
    EXPECT_EQ(fixture.Result(fixture.job.SaveFrameAsBitmap(fixture.OutputPath("frame.bmp"))).outcome,
              ExportResult::Done);
    EXPECT_EQ(FrameNumbers(fixture.OutputPath("frame.bmp")), std::vector{35});
}

TEST(RenderExport, AFlashMovieOfAStillPictureKeepsItsLength)
{
    ProjectFixture fixture(320, 240, 10);
    // With 2 pictures a second in a project of 10, each picture stands still for 5 frames. The
    // movie can therefore hold fewer pictures than frames and must still tell its real length.
    const auto film = fixture.Source("film.mp4", TestClip{.rate = "2", .sampleRate = 0});
    fixture.Append(film, 0, 2000, 400);
    const CString flash = fixture.Produce("film.swf", {.frameRate = 10});
    // An ordinary film of the same project serves as the reference: 4 black frames, then pictures
    // 0 to 3 for 5 frames each.
    const std::vector<int> numbers = FrameNumbers(fixture.Produce("direct.mp4", {.frameRate = 10}));
    const std::vector<TimelineItem> items = BuildItemsFromMedia(flash);
    ASSERT_EQ(items.size(), 1u);
    EXPECT_EQ(items[0].lengthMs, 2400);
    EXPECT_EQ(items[0].videoInfo.frameRate, 10);
    // Picture 3 begins at frame 4 + 15 = 19, so the converted film has 20 frames and not 24.
    ASSERT_EQ(ConversionEngine().Main({"-i", flash, fixture.OutputPath("converted.mp4")}), 0);
    // The conversion ends with the first frame of the last picture.
    EXPECT_EQ(FrameNumbers(fixture.OutputPath("converted.mp4")),
              std::vector(numbers.begin(), numbers.begin() + 20));

    // The movie now becomes a source itself. Its clips must last to the full 2400 ms, including
    // the time in which the last picture stands still.
    fixture.project.Revert();
    fixture.Append(items, 1500, 2400);
    fixture.Append(items, 0, 2400);
    // At 10 frames a second, 1500 ms is frame 15, so the first clip contributes the last 9 numbers
    // and the second all 24.
    std::vector<int> expected(numbers.begin() + 15, numbers.end());
    expected.insert(expected.end(), numbers.begin(), numbers.end());
    EXPECT_EQ(FrameNumbers(fixture.Produce("again.mp4", {.frameRate = 10})), expected);
}

TEST(RenderExport, AMissingOrDamagedSourceIsReported)
{
    // Each entry names the cause that the message must contain and a way to bring it about. A file
    // can be gone, hold nothing but the letter x or be cut to a third of its length.
    const std::pair<const char*, std::function<void(const CString&)>> harms[]{
        {"missing", [](const CString& path) { ForceDeleteFile(path); }},
        {"damaged", [](const CString& path) { EXPECT_TRUE(ReplaceWholeFile(path, CString(5000, 'x'))); }},
        {"damaged", [](const CString& path) {
             EXPECT_TRUE(ReplaceWholeFile(path, ReadWholeFile(path)->substr(0, GetFileSizeByName(path) / 3)));
         }}};
    for (const auto& [cause, harm] : harms) {
        // The harm ruins the source files, so each kind of harm gets a fixture with new ones.
        ProjectFixture fixture;
        // faststart puts the index at the front of the file. The film cut to a third can then
        // still be opened, and the damage shows when its later parts are read.
        const TestClip film{.options = "-pix_fmt yuv420p -preset ultrafast -movflags faststart"};
        for (const auto& source :
             {fixture.Source("film.mp4", film), fixture.Source("own.wqz", TestRecording{})}) {
            // The message quotes the path, so the closing quote belongs to the expected text.
            const CString path = source.front().sourcePath, named = path + "\" is " + cause;
            fixture.Append(source, 0, 4000);
            harm(path);
            for (const char* name : {"film.mp4", "film.wqn"})
                ExpectFailure(
                    ResultOverOlderFile(fixture, name,
                                        [&](auto& path) { return fixture.job.Run({.outputPath = path}); }),
                    named);
            ExpectFailure(ResultOverOlderFile(fixture, "sound.mp3",
                                              [&](auto& path) { return fixture.job.StartAudioExport(path); }),
                          named);
            // Joining accepts recordings alone, so the film isn't tried here.
            if (source.front().fromRecording)
                ExpectFailure(
                    ResultOverOlderFile(fixture, "film.wqn",
                                        [&](auto& path) { return fixture.job.JoinRecordings(path); }),
                    named);
            fixture.project.Revert();
        }
    }
}

// For example, a stick was pulled out too early.
TEST(RenderExport, AFilmThatLostAPieceIsProducedAndNamed)
{
    // Damage in the middle of a film doesn't stop the export. The result is Done, and its message
    // names the source if the clip needed the damaged part.
    ProjectFixture fixture;
    // Uncompressed sound shows no damage.
    for (const auto& [name, options, hasPackedSound] : {std::tuple("film.mp4", "-g 25", true),
                                                        {"film.avi", "-g 25 -q:v 2", true},
                                                        {"film.wmv", "-g 25 -q:v 2", true},
                                                        {"camera.mov", "-g 25 -c:a pcm_s16le", false}}) {
        SCOPED_TRACE(name);
        // The items are built while the file is still whole; the damage comes afterwards. A key
        // frame every 25 pictures lets the decoder recover within about a second.
        const auto source = fixture.Source(name, TestClip{.seconds = 9, .options = options});
        const CString path = source.front().sourcePath;
        CString bytes = *ReadWholeFile(path);
        const size_t lost = bytes.size() / 12;
        // As many zeros are written as bytes are taken out, so everything behind them keeps its
        // place and the index still fits.
        ASSERT_TRUE(ReplaceWholeFile(path, bytes.replace(bytes.size() / 2, lost, lost, '\0')));
        // Exports one part of the source on its own and returns the message. Revert removes the
        // clip of the previous call, so that its losses can't be reported again.
        const auto lossesOf = [&](int64_t fromMs, int64_t toMs, const auto& start) {
            fixture.project.Revert();
            fixture.Append(source, fromMs, toMs);
            const ExportResult result = fixture.Result(start());
            EXPECT_EQ(result.outcome, ExportResult::Done) << result.message;
            return result.message;
        };
        const auto film = [&] { return fixture.job.Run({.outputPath = fixture.OutputPath("new.mp4")}); };
        const auto sound = [&] { return fixture.job.StartAudioExport(fixture.OutputPath("new.mp3")); };
        // The path must stand at the beginning of a line of its own.
        EXPECT_THAT(lossesOf(0, 9000, film), HasSubstr("\n" + path));
        // Packed sound that was damaged can't be decoded, so the path must be named. For plain
        // samples, zeros are as good as other values, and the message must not name the file.
        EXPECT_EQ(lossesOf(0, 9000, sound).find(path) != CString::npos, hasPackedSound);
        EXPECT_EQ(lossesOf(0, 2500, film), "") << "the clip ends before the damage";
        EXPECT_EQ(lossesOf(8000, 9000, film), "") << "the clip begins after the damage";
    }
}

// A few kilobytes of a film often contain no sound.
TEST(RenderExport, AFilmThatLostOnlyPicturesIsNamedIfTheyAreShown)
{
    ProjectFixture fixture;
    // Pictures that refer to later or earlier ones make it harder to tell a loss from a normal
    // start in the middle of a film.
    for (const auto& [name, options] : {std::pair("film.mp4", "-g 25 -bf 3 -x264-params open-gop=1"),
                                        {"film.avi", "-g 25 -q:v 2"},
                                        {"film.mkv", "-g 25 -c:v mpeg4 -bf 2 -q:v 2"}}) {
        SCOPED_TRACE(name);
        const auto source = fixture.Source(name, TestClip{.seconds = 9, .sampleRate = 0, .options = options});
        const CString path = source.front().sourcePath;
        const auto lossesOf = [&](int64_t fromMs, int64_t toMs) {
            fixture.project.Revert();
            fixture.Append(source, fromMs, toMs);
            return fixture.Result(fixture.job.Run({.outputPath = fixture.OutputPath("new.mp4")})).message;
        };
        // This runs before the file is damaged. The clip starts between two key frames, and
        // pictures that can't be decoded there must not be taken for a loss.
        EXPECT_EQ(lossesOf(3300, 9000), "") << "whole, but its first pictures lack those before them";
        CString bytes = *ReadWholeFile(path);
        const size_t lost = bytes.size() / 20;
        // The hole has the length of the bytes it replaces, so the rest of the file stays where
        // the index expects it.
        ASSERT_TRUE(ReplaceWholeFile(path, bytes.replace(bytes.size() / 2, lost, lost, '\x55')));
        EXPECT_THAT(lossesOf(0, 9000), HasSubstr("\n" + path));
        EXPECT_EQ(lossesOf(0, 2500), "") << "the clip ends before the damage";
        EXPECT_EQ(lossesOf(7000, 9000), "") << "the clip begins after the damage";
    }
}

TEST(RenderExport, ARecordingThatLostSpeechIsProducedAndNamed)
{
    ProjectFixture fixture;
    const auto source = fixture.Source("own.wqz", TestRecording{.seconds = 9, .codec = Mp3Sound});
    const CString path = source.front().sourcePath;
    // The items were built before the damage, so the project opens a recording that changed after
    // it was added.
    ASSERT_TRUE(DamageSound(path));
    fixture.Append(source, 0, 9000);
    // The loss must be noticed both when the sound goes into a film and when it goes into a new
    // recording. In both cases the job is Done and the message names the source.
    for (const char* name : {"new.mp4", "new.wqn"}) {
        const ExportResult result = fixture.Result(fixture.job.Run({.outputPath = fixture.OutputPath(name)}));
        EXPECT_EQ(result.outcome, ExportResult::Done) << result.message;
        EXPECT_THAT(result.message, HasSubstr("\n" + path)) << name;
    }
}

TEST(RenderExport, WaitsForADiskThatIsAwayForAMoment)
{
    ProjectFixture fixture;
    // The sources get a folder of their own, so that taking away their disk leaves the output
    // folder in place.
    const TestFolder folder;
    const CString media = folder.path + "\\film.mkv", recording = folder.path + "\\own.wqz",
                  path = fixture.OutputPath("film.mp4");
    ASSERT_TRUE(TestClip{.options = "-c:v mjpeg -c:a pcm_s16le"}.Write(media) &&
                TestRecording().Write(recording));
    for (const CString& source : {media, recording}) {
        SCOPED_TRACE(source);
        fixture.Append(BuildItemsFromMedia(source), 0, 4000);
        std::optional<LostDisk> disk;
        // The work receives a constant production, so it changes a copy. The new onProgress still
        // calls the original one and returns its answer, otherwise the job could neither show
        // progress nor be stopped.
        const bool started = fixture.job.RunWork([&](const Production& production) {
            Production film = production;
            film.onProgress = [&](double done, const Picture* frame) {
                // The disk goes away once, after a tenth of the film, when the source is already
                // open and more of it is needed.
                if (done > 0.1 && !disk) disk.emplace(folder.path, 5);
                return production.onProgress(done, frame);
            };
            film.RenderFilm({.outputPath = path});
        });
        // An empty message means that there was neither a failure nor a loss; the job has waited
        // and then read everything.
        EXPECT_EQ(fixture.Result(started).message, "");
        // The disk has to be back by now. If it were still away, the export would have ended
        // without needing it and the test would prove nothing.
        EXPECT_TRUE(disk && disk->IsConnected()) << "nobody has missed it";
        disk.reset();
        EXPECT_EQ(FrameNumbers(path), Numbers({{0, 100}}));
        ExpectClicks(ClickTimes(path), {500, 1500, 2500, 3500}, 15);
        fixture.project.Revert();
    }
}

// A callout's picture may hide a password. There are more of them than the cache can hold.
TEST(RenderExport, WaitsForTheDiskOfTheDrawings)
{
    // Each of the 16 pictures is 20 pixels wide, so together they cover the 320 pixels of the
    // film's width side by side.
    constexpr int count = 16, side = 20;
    ProjectFixture fixture(count * side, side, 10);
    const TestFolder folder;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 3}), 0, 3000);
    fixture.project.Preview([&](ProjectContent& content) {
        for (int i = 0; i < count; ++i) {
            const CString picture = folder.path + "\\" + std::to_string(i) + ".png";
            ASSERT_TRUE(
                SaveImageAs(*ToBitmap(PixelImage::Filled(side, side, opaqueWhite)), "image/png", picture));
            // A callout is 6.25 percent wide, which is 20 pixels. All of them appear for the last
            // second, at frames 20 to 29.
            content.callouts.push_back({.startMs = 2000,
                                        .durationMs = 1000,
                                        .shapeKey = CString(pictureCalloutKey),
                                        .imagePath = picture,
                                        .rect = {100.f * i / count, 0, 100.f / count, 100}});
        }
    });
    std::optional<LostDisk> disk;
    const CString path = fixture.OutputPath("film.wqn");
    const bool started = fixture.job.RunWork([&](const Production& production) {
        Production film = production;
        film.onProgress = [&](double done, const Picture* frame) {
            // The disk goes away with the first picture that is reported, and the drawings are
            // needed from 2000 ms on.
            if (frame && !disk) disk.emplace(folder.path, 5);
            return production.onProgress(done, frame);
        };
        film.RenderFilm({.outputPath = path});
    });
    EXPECT_EQ(fixture.Result(started).message, "");
    EXPECT_TRUE(disk && disk->IsConnected()) << "nobody has missed it";
    disk.reset();
    RecordingReader film;
    ASSERT_TRUE(film.Open(path));
    // The loop looks at the centre of each drawing in each of the ten frames. A drawing that was
    // left out in a single frame would show the film there instead of white.
    for (int frame = 20; frame < 30; ++frame) {
        film.Seek(frame, true);
        const PixelImage picture = FromBitmap(*film.RenderFrame());
        for (int i = 0; i < count; ++i)
            EXPECT_GT(Green(picture.At(i * side + side / 2, side / 2)), 240) << frame << ", " << i;
    }
}

TEST(RenderExport, AMissingDrawingIsReported)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    const CString picture = fixture.SourcePath("snow.png");
    // Two ways to use the picture file, both from 400 ms on. The second removes the callout first,
    // so that the effect alone must lead to the failure.
    const std::function<void(ProjectContent&)> uses[]{
        [&](ProjectContent& content) { content.callouts = {{.startMs = 400, .imagePath = picture}}; },
        [&](ProjectContent& content) {
            content.callouts.clear();
            EffectEntry snow{.startMs = 400,
                             .effectId = EffectId::PictureParticles,
                             .params = DefaultEffectParams(EffectId::PictureParticles)};
            snow.params.picturePath = picture;
            content.InsertEffectEntry(0, snow);
        }};
    for (const auto& use : uses) {
        fixture.project.Preview(use);
        // A round without content leaves the file absent and expects "missing". A round with
        // content writes text that is no image and expects "damaged".
        for (const char* content : {"", "no picture"}) {
            if (*content) {
                EXPECT_TRUE(ReplaceWholeFile(picture, content));
            }
            const CString named = picture + (*content ? "\" is damaged" : "\" is missing");
            ExpectFailure(
                ResultOverOlderFile(fixture, "film.mp4",
                                    [&](auto& path) { return fixture.job.Run({.outputPath = path}); }),
                named);
            // 500 ms is after the start at 400 ms, so the single frame needs the picture too.
            fixture.project.SetPlayPosition(500);
            ExpectFailure(
                ResultOverOlderFile(fixture, "frame.bmp",
                                    [&](auto& path) { return fixture.job.SaveFrameAsBitmap(path); }),
                named);
        }
        // The picture is not used yet at this time.
        fixture.project.SetPlayPosition(300);
        // The file is still damaged here. At 300 ms the drawing hasn't begun, so the frame must be
        // saved all the same.
        EXPECT_EQ(fixture.Result(fixture.job.SaveFrameAsBitmap(fixture.OutputPath("frame.bmp"))).outcome,
                  ExportResult::Done);
        // The next use begins with a missing file again.
        ForceDeleteFile(picture);
    }
}

TEST(RenderExport, FormatsWithoutSoundNeedPictures)
{
    ProjectFixture fixture;
    // Only the last item of the film is added, which is its sound. The project is thus not empty
    // and still has no pictures.
    fixture.Append({fixture.Source("film.mp4", TestClip{.seconds = 1}).back()}, 0, 1000);
    ExpectFailure(ResultOverOlderFile(fixture, "film.swf",
                                      [&](auto& path) { return fixture.job.Run({.outputPath = path}); }),
                  "no pictures");
    ExpectFailure(
        ResultOverOlderFile(fixture, "film.avi",
                            [&](auto& path) { return RunToAvi(fixture.job, {.outputPath = path}); }),
        "no pictures");
}

TEST(RenderExport, ATargetThatCannotBeWritten)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 4000);
    const auto run = [&](const CString& path) { return fixture.job.Run({.outputPath = path}); };
    for (const char* name : routes) {
        // The handle belongs to one round of the loop and closes at its end, so the next target
        // starts unlocked.
        CHandle locked;
        ExpectFailure(ResultOverOlderFile(fixture, name,
                                          [&](const CString& path) {
                                              // The file is locked after the helper has written
                                              // the older text and before the job starts. Shared
                                              // reading stays allowed, because the helper reads
                                              // the file again while the handle is open.
                                              locked = OpenFileHandle(path, GENERIC_READ, FILE_SHARE_READ,
                                                                      OPEN_EXISTING);
                                              return run(path);
                                          }),
                      "in use");
        ExpectFailure(fixture.Result(run(fixture.OutputPath("nowhere\\") + name)), "folder does not exist");
    }
    // The name of the unknown encoder must reach the user, so that the wrong setting can be found.
    ExpectFailure(fixture.Result(fixture.job.Run(
                      {.outputPath = fixture.OutputPath("a.mp4"), .videoEncoder = "unheard"})),
                  "unheard");

    {
        // The limit holds for this block only. The films below need the output folder without it.
        const FullDisk disk(fixture.output.path, 20000);
        for (const char* name : {"film.wqn", "film.exe", "film.swf"})
            ExpectFailure(ResultOverOlderFile(fixture, name, run), "disk is full");
        ExpectFailure(ResultOverOlderFile(fixture, "film.wqn",
                                          [&](auto& path) { return fixture.job.JoinRecordings(path); }),
                      "disk is full");
    }
    // A full temporary folder is no obstacle.
    const FullDisk disk(Places().TempFolder(), 20000);
    // Produce expects a finished film, so each route must do without much room in the temporary
    // folder.
    for (const char* name : routes) fixture.Produce(name);
}

TEST(RenderExport, AllMissingFilesAreNamedAtOnce)
{
    ProjectFixture fixture;
    CStringArray films;
    for (const char* name : {"a.mp4", "b.mp4", "c.mp4"}) {
        fixture.Append(fixture.Source(name, TestClip{.seconds = 1}), 0, 1000);
        films.push_back(fixture.SourcePath(name));
    }
    // The first round deletes b.mp4 and the second also c.mp4. The message must then name b alone,
    // later b and c together, and not a.mp4, which is still there.
    for (const size_t missing : {1, 2}) {
        ASSERT_TRUE(ForceDeleteFile(films[missing]));
        const ExportResult result =
            fixture.Result(fixture.job.Run({.outputPath = fixture.OutputPath("f.mp4")}));
        for (size_t i = 0; i < films.size(); ++i)
            EXPECT_EQ(result.message.find(films[i]) != CString::npos, i > 0 && i <= missing)
                << result.message;
    }
}

TEST(RenderExport, AFilmIsKeptBesideOneThatIsOpenedMeanwhile)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 1000);
    // ResultOverOlderFile can't be used here, as two files are expected at the end: the older one
    // and the new film under another name.
    for (const char* name : routes) {
        SCOPED_TRACE(name);
        EmptyFolder(fixture.output.path);
        const CString path = fixture.OutputPath(name);
        EXPECT_TRUE(ReplaceWholeFile(path, "older"));
        std::optional<OtherProgram> player;
        const ExportResult result = fixture.Result(fixture.job.RunWork([&](const Production& production) {
            Production film = production;
            film.onProgress = [&](double done, const Picture* frame) {
                // The first call opens the older file in another program and looks at the folder;
                // later calls just pass the progress on.
                if (player) return production.onProgress(done, frame);
                // The other program opens the target after the job has started, so a check at the
                // start can't notice it. The conflict appears when the finished film should take
                // the older file's place.
                player.emplace(OtherProgram::Holding(path, Sharing::Player));
                // If the program crashes now, Windows deletes a ".part" file, and DeleteAbandonedDrafts all
                // others.
                for (const CString& file : ListFilesInFolder(fixture.output.path))
                    EXPECT_TRUE(file == name || file == name + CString(".part") ||
                                file.starts_with("~vestrel"))
                        << file;
                return production.onProgress(done, frame);
            };
            film.RenderFilm({.outputPath = path});
        }));
        // The film gets a numbered name beside the one in use. The outcome is still Failed,
        // because the chosen file wasn't replaced, and the message tells both the cause and the
        // new name.
        const CString kept = NumberedPath(path, 2);
        ExpectFailure(result, "in use by another program");
        ExpectFailure(result, kept);
        EXPECT_EQ(ReadWholeFile(path), "older");
        EXPECT_EQ(ListFilesInFolder(fixture.output.path).size(), 2u);
        EXPECT_TRUE(IsFolderEmpty(Places().TempFolder()));
        const bool isRecording = HasExtension(name, ".wqn") || HasExtension(name, ".exe");
        // The kept film must be complete, with all 25 pictures of the second.
        EXPECT_EQ(isRecording ? RecordedNumbers(kept) : FrameNumbers(kept), Numbers({{0, 25}}));
    }
}

TEST(RenderExport, AFilmIsKeptIfThereIsNoRoomForItsQuizzes)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 1000);
    // The size of the same film without quizzes tells how much room the pictures and the sound
    // need.
    const int64_t bytes = GetFileSizeByName(fixture.Produce("film.wqn"));
    fixture.project.Preview([](ProjectContent& content) {
        content.quizItems = {{.name = "Long", .feedback = CString(1 << 20, 'f')}};
    });
    // The room suffices for the film, but not for the quiz with its 1048576 characters of
    // feedback. The disk is therefore full after the pictures have been written.
    const FullDisk disk(fixture.output.path, bytes + 1000);
    const CString path = fixture.OutputPath("asking.wqn");
    const ExportResult result = fixture.Result(fixture.job.Run({.outputPath = path}));
    ExpectFailure(result, "disk is full");
    // Unlike with other failures, something useful exists: the film without its quiz stays under
    // the chosen name, and the message says so.
    ExpectFailure(result, "kept as \"" + path);
    EXPECT_EQ(RecordedNumbers(path), Numbers({{0, 25}}));
}

TEST(RenderExport, TheDiskFillsUpWhileFFmpegWrites)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 2000);
    for (const char* name :
         {"film.mp4", "film.mov", "film.avi", "film.mkv", "film.wmv", "film.mpg", "sound.mp3"}) {
        // This format is finished by moving all of its pictures.
        ExportSettings settings;
        // The index then moves to the front when the film is finished, so the disk can also fill
        // up in this last step.
        if (HasExtension(name, ".mov")) settings.options = {"-movflags", "+faststart"};
        int64_t room = 0;
        std::optional<FullDisk> disk;
        // The disk is limited inside the start function, after the helper has written the older
        // file. With no room at all, that file couldn't be written otherwise.
        const auto run = [&](const CString& path) {
            disk.emplace(fixture.output.path, room);
            settings.outputPath = path;
            return fixture.job.Run(settings);
        };
        // The first export has no limit and gives the size from which the three limits are
        // derived.
        const int64_t whole = GetFileSizeByName(fixture.Produce(name, settings));
        // The same film is sometimes a byte shorter, although its pictures are the same.
        constexpr int64_t difference = 100;
        // The disk is full at the very start, in the middle of the film, and shortly before its
        // end, where a missed error would leave a film that looks finished.
        for (const int64_t next : {int64_t(0), whole / 2, whole - difference}) {
            room = next;
            SCOPED_TRACE(Format("%s %d", name, int(room)));
            ExpectFailure(ResultOverOlderFile(fixture, name, run), "disk is full");
            // The limit must be lifted before the next round writes its older file and before the
            // next format is measured.
            disk.reset();
        }
    }
}

TEST(RenderExport, JobsAtTheSameTimeNameTheirOwnCauses)
{
    // Records a failed write with the given cause, as a real one would leave it in the last error
    // of the calling thread.
    const auto fail = [](DWORD cause) {
        SetLastError(cause);
        NoteFailedWrite(false);
    };
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    // Both events stay set once they are signalled, so it doesn't matter which side arrives first.
    // They force the order: the job fails, then the window fails, then the job reports.
    const CHandle jobHasFailed(CreateEventW(nullptr, TRUE, FALSE, nullptr)),
        windowHasFailed(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    // This failure belongs to the window's thread and happens before the job starts. The job must
    // not report it as its own.
    fail(ERROR_PATH_NOT_FOUND);
    ASSERT_TRUE(fixture.job.RunWork([&](const Production&) {
        // The disk fills up on a helper thread that has ended before the job reports. The cause
        // must still reach the job that started the thread.
        CThread([&](std::stop_token) { fail(ERROR_DISK_FULL); }).Join();
        SetEvent(jobHasFailed);
        WaitForSingleObject(windowHasFailed, INFINITE);
        FailToWrite(fixture.OutputPath("film.mp4"), "the encoder has failed.");
    }));
    WaitForSingleObject(jobHasFailed, INFINITE);
    // The window gets its own earlier cause, although the job has noted a full disk since then.
    EXPECT_EQ(TakeWriteFault(), "\nIts folder does not exist, or its disk is not connected.");
    // A later failure of the window must not replace the cause that the job is about to report.
    fail(ERROR_ACCESS_DENIED);
    SetEvent(windowHasFailed);
    ExpectFailure(fixture.job.Wait(), "the disk is full");
}

TEST(RenderExport, NamesTheCauseThatWindowsGives)
{
    const TestFolder folder;
    // Notes an error and returns the message that FailToWrite makes of it. Nothing is returned
    // after the try block, so FailToWrite has to throw in each case.
    const auto messageAfter = [](DWORD error, const CString& path, const char* detail = "") -> CString {
        NoteWriteError(error);
        try {
            FailToWrite(path, detail);
        } catch (const ExportFailure& failure) {
            return failure.message;
        }
    };
    const CString film = folder.path + "\\film.exe";
    EXPECT_THAT(messageAfter(VirusWasFound, film, "the encoder has failed."), HasSubstr("virus scanner"));
    EXPECT_THAT(messageAfter(ERROR_ACCESS_DENIED, film), HasSubstr("read-only"));
    // With the same error, the encoder's own text must not be lost. Without such a text, the
    // message above suggests a read-only target.
    EXPECT_THAT(messageAfter(ERROR_ACCESS_DENIED, film, "the encoder has failed."), HasSubstr("the encoder"));
    EXPECT_THAT(messageAfter(ERROR_NOT_READY, "B:\\film.mp4"), HasSubstr("disk is not connected"));
    // Windows gives no cause here, so the message must come from a look at the path, whose folder
    // doesn't exist.
    EXPECT_THAT(messageAfter(0, folder.path + "\\none\\film.mp4"), HasSubstr("folder does not exist"));
}

TEST(RenderExport, TooLittleMemoryForAFrameIsReported)
{
    struct GreedyWriter : ExportWriter
    {
        // The writer has to state the size and the rate of its film, since the base class is used
        // without a real output format.
        GreedyWriter()
        {
            size = {320, 240};
            clock = {25, 1};
        }
        SharedPicture Prepare(SharedPicture frame) const override
        {
            // The fifth picture fails, in the midst of a film of 25. The method is const, so the
            // counter is mutable, and it is atomic so that pictures may be prepared on several
            // threads.
            if (++prepared == 5) throw std::bad_alloc();
            return frame;
        }
        void AddFrame(const SharedPicture&) override {}
        // Finish would complete a film in which a picture is missing, so the failure must end the
        // job before this call.
        void Finish() override { ADD_FAILURE() << "The film lacks a frame."; }

        mutable std::atomic<int> prepared = 0;
    };
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    const auto produce = [&](const Production& production) {
        // The second argument creates the writer, which replaces the one that the file's extension
        // would select.
        production.RenderFilm({.outputPath = fixture.OutputPath("film.mp4")},
                              [](const ExportSettings&) { return std::make_unique<GreedyWriter>(); });
    };
    ExpectFailure(fixture.Result(fixture.job.RunWork(produce)), "not enough memory");
}

TEST(RenderExport, ARecordingThatCannotBePackedIsKept)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 1000);
    // The recording itself can be made, and the failure comes when it should be packed with the
    // player.
    Places().programFolder = fixture.writable.path; // the folder contains no player
    const ExportResult result =
        fixture.Result(fixture.job.Run({.outputPath = fixture.OutputPath("film.exe")}));
    const CString kept = fixture.OutputPath("film.wqn");
    // The list is exact: the recording is kept with its own extension, and neither an .exe nor a
    // draft stays beside it.
    EXPECT_EQ(ListFilesInFolder(fixture.output.path), CStringArray{"film.wqn"});
    ExpectFailure(result, "is missing");
    ExpectFailure(result, kept);
    EXPECT_EQ(RecordedNumbers(kept), Numbers({{0, 25}}));
}

// The pixels of a DVD aren't square.
TEST(RenderExport, ShowsTheProgressInTheShapeOfTheFilm)
{
    ProjectFixture fixture(640, 360);
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1, .width = 640, .height = 360}), 0, 1000);
    SharedImage shown;
    // Progress may come without a picture, so the last one that came is kept.
    fixture.job.onProgress = [&](double, SharedImage frame) { shown = frame ? frame : shown; };
    for (const char* standard : {"pal-dvd", "ntsc-dvd"}) {
        fixture.Produce("film.vob", {.keepShape = true, .options = {"-target", standard, "-aspect", "16:9"}});
        ASSERT_TRUE(shown);
        // A PAL frame has 720 x 576 pixels and an NTSC frame 720 x 480, which are ratios of 1.25
        // and 1.5. The picture that is shown must be stretched to 1.78 for both.
        EXPECT_NEAR(double(shown->Width()) / shown->Height(), 16.0 / 9, 0.02) << standard;
    }
}

TEST(RenderExport, StopPauseAndEditsAtAnyMoment)
{
    ProjectFixture fixture;
    const auto recording = fixture.Source("own.wqz", TestRecording{});
    // 150 clips of 4 seconds make a film of ten minutes, so that the job is still at work when it
    // is stopped.
    for (int i = 0; i < 150; ++i) fixture.Append(recording, 0, 4000);
    double done = 0;
    int ends = 0;
    SharedImage shown;
    fixture.job.onProgress = [&](double part, SharedImage frame) {
        done = part;
        shown = frame ? frame : shown;
    };
    fixture.job.onEnd = [&](const ExportResult&) { ++ends; };
    for (const char* name : routes)
        for (const bool cancels : {false, true}) {
            done = ends = 0;
            const ExportResult result = ResultOverOlderFile(fixture, name, [&](const CString& path) {
                EXPECT_TRUE(fixture.job.Run({.outputPath = path}));
                // One round cancels after the first progress, the other stops right after the
                // start. Together they cover a job in the middle of its work and one that may
                // hardly have begun.
                if (cancels) WaitWithMessages([&] { return done > 0; }, INFINITE);
                // The job is paused before it is stopped, because a paused job must still react to
                // both ways of ending it.
                fixture.job.Pause();
                if (cancels) {
                    fixture.job.Progress()->isCancelled = true;
                } else {
                    fixture.job.Stop();
                }
                return true;
            });
            EXPECT_EQ(result.outcome, ExportResult::Stopped) << name;
            // onEnd must come once for each job, neither twice nor not at all.
            EXPECT_EQ(ends, 1);
        }
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->Width(), 320);

    fixture.project.Revert();
    fixture.Append(recording, 0, 1000);
    ASSERT_TRUE(fixture.job.Run({.outputPath = fixture.OutputPath("whole.mp4")}));
    fixture.job.Pause();
    // The project loses its clip while the job is paused. The film must still be whole, so the job
    // has to work from the content it had at the start.
    fixture.project.Revert();
    fixture.job.Resume();
    EXPECT_EQ(fixture.job.Wait().outcome, ExportResult::Done);
    EXPECT_EQ(FrameNumbers(fixture.OutputPath("whole.mp4")), Numbers({{0, 25}}));
}

TEST(RenderExport, ReplacesNoFileWhileTheUserIsAskedWhetherToStop)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 1000);
    for (const char* name : routes) {
        const ExportResult result = ResultOverOlderFile(fixture, name, [&](const CString& path) {
            EXPECT_TRUE(fixture.job.Run({.outputPath = path}));
            JobProgress& progress = *fixture.job.Progress();
            // While this is set, the user hasn't answered yet. The job may go on rendering but
            // must not put the film in the older file's place.
            progress.isAsking = true;
            EXPECT_TRUE(WaitUntil([&] { return progress.percent >= 99; }));
            // The film is nearly complete now. The pause gives a job that ignores the question
            // enough time to replace the file, which the helper would notice.
            Sleep(300);
            // The cancellation must be set before the question ends. In the other order, the job
            // could find neither of them for a moment and replace the older file.
            progress.isCancelled = true;
            progress.isAsking = false;
            return true;
        });
        EXPECT_EQ(result.outcome, ExportResult::Stopped) << name;
    }
}

TEST(RenderExport, WindowsAsksBeforeItEndsTheSession)
{
    // Stands for the program's main window. It answers whether the session may end and counts the
    // WM_ENDSESSION messages that reach it.
    struct MainWindow : CWnd
    {
        MainWindow()
        {
            OnMessage(WM_ENDSESSION, &MainWindow::OnEndSession);
            Create({.style = WS_OVERLAPPEDWINDOW});
        }
        void OnEndSession()
        {
            Default();
            ++withdrawals;
        }
        bool MayEnd() { return Send(WM_QUERYENDSESSION) != FALSE; }
        int withdrawals = 0;
    } window;
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    // Without a job there is no objection. This makes sure that the refusal below comes from the
    // job.
    EXPECT_TRUE(window.MayEnd());
    std::atomic<bool> isHeld = true;
    // The work does nothing but wait, so the job runs for as long as the test needs it.
    ASSERT_TRUE(fixture.job.RunWork([&](const Production&) {
        while (isHeld) Sleep(1);
    }));
    // The objection may begin a little after the job has started, so the test waits for it.
    WaitUntil("the objection", [&] { return !window.MayEnd(); });
    bool mayEndAfterwards = false; // because the user may have chosen to shut down then
    // The question is asked inside onEnd, where the objection must already be gone.
    fixture.job.onEnd = [&](const ExportResult&) { mayEndAfterwards = window.MayEnd(); };
    isHeld = false;
    fixture.job.Wait();
    EXPECT_TRUE(mayEndAfterwards);
    WaitUntil("the end of the objection", [&] { return window.withdrawals > 0; });
}

TEST(RenderExport, AStoppedJobReportsTheTruthAndNobodyWaitsForIt)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    std::atomic<bool> isHeld = true;
    const auto hold = [&](const Production&) {
        while (isHeld) Sleep(1);
    };
    ASSERT_TRUE(fixture.job.RunWork(hold));
    // Stop only asks the job to end. The held work can't react, so the job must still be running
    // afterwards.
    fixture.job.Stop();
    EXPECT_TRUE(fixture.job.IsRunning());
    {
        // This job is destroyed while its work is still held. If the destructor waited, the test
        // would hang, as isHeld is cleared after this block. Its onEnd must not be called any
        // more.
        ExportJob abandoned(fixture.project, ProjectFixture::Libraries());
        abandoned.onEnd = [](const ExportResult&) { ADD_FAILURE(); };
        ASSERT_TRUE(abandoned.RunWork(hold));
    }
    isHeld = false;
    // The work finished in spite of the request, so the result must be Done and not Stopped.
    EXPECT_EQ(fixture.job.Wait().outcome, ExportResult::Done) << "it was complete before it could stop";

    // Nor does the job wait for the user's answer.
    std::atomic<int> answer = -1;
    // The question's handler stops the job and then stays until the work has an answer. If ask
    // waited for the handler to return, neither of them could go on.
    fixture.job.onQuestion = [&](const CString&) {
        fixture.job.Stop();
        return WaitUntil([&] { return answer >= 0; });
    };
    ASSERT_TRUE(fixture.job.RunWork([&](const Production& production) { answer = production.ask("Stop?"); }));
    fixture.job.Wait();
    // -1 means that no answer came. A stopped job gets false, which is stored as 0.
    EXPECT_EQ(answer, 0);

    // Between the last frame and the final name, a stop still keeps the older file.
    const CString path = fixture.OutputPath("film.mp4");
    EXPECT_TRUE(ReplaceWholeFile(path, "older"));
    fixture.job.RunWork([&](const Production& production) {
        int ends = 0;
        Production late = production;
        late.onProgress = [&](double done, const Picture* frame) {
            // Reports of 1 without a picture come at the end of the work, and the second of them
            // triggers the cancellation. The counter stands last in the condition, so that other
            // reports don't increase it.
            if (done == 1 && !frame && ++ends == 2) fixture.job.Progress()->isCancelled = true;
            return production.onProgress(done, frame);
        };
        late.RenderFilm({.outputPath = path});
    });
    // All pictures were written by then, but the stop still counts, and the older file keeps its
    // text.
    EXPECT_EQ(fixture.job.Wait().outcome, ExportResult::Stopped);
    EXPECT_EQ(ReadWholeFile(path), "older");
}
