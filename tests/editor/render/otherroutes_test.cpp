// Tests the exports for which the editor has no command.
#include <gmock/gmock.h>

#include "spare/common/process.h"
#include "spare/editor/render/otherexports.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/system/process.h"
#include "editor/effects/pixels/bitmaps.h"
#include "spare/editor/render/calloutpreview.h"
#include "spare/editor/render/encodequeue.h"
#include "spare/editor/render/predecode.h"
#include "framework/file.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/media.h"
#include "tests/support/waiting.h"

using testing::HasSubstr;

TEST(OtherRoutes, AnAviHasTheFilmsPictures)
{
    // The clip is cut from 1000 to 2000 ms and has 25 pictures per second, so the film must begin
    // with picture 25 and end with 49. Both rounds write to the same path, so the second one also
    // has to replace the film of the first.
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 2}), 1000, 2000);
    const CString path = fixture.OutputPath("film.avi");
    // Without options the codec must be msvideo1. Options given by the caller take its place.
    const std::pair<CStringArray, CString> cases[]{{{}, "msvideo1"},
                                                   {{"-c:v", "mjpeg", "-q:v", "2"}, "mjpeg"}};
    for (const auto& [options, codec] : cases) {
        // 322 is neither the width of the project, 320, nor a multiple of 4, the block size of
        // msvideo1. So the export has to fit the pictures to the codec.
        const ExportSettings settings{.outputPath = path, .width = 322, .height = 240, .options = options};
        EXPECT_EQ(fixture.Result(RunToAvi(fixture.job, settings)).message, "");
        EXPECT_EQ(Probe(path, "stream=codec_name"), "codec_name=" + codec + "\n");
        EXPECT_EQ(FrameNumbers(path), Numbers({{25, 50}}));
    }
}

TEST(OtherRoutes, QueuedPicturesAreEncodedInTheirOrder)
{
    const ProjectFixture fixture;
    const CString path = fixture.OutputPath("queued.avi");
    // The unfinished round comes first, because a film left by the finished round would make its
    // check for a missing file fail.
    for (const bool finished : {false, true}) {
        EncodeQueue queue;
        queue.encoder.width = 320;
        queue.encoder.height = 240;
        ASSERT_TRUE(queue.Start(path)) << queue.encoder.Message();
        for (int number = 0; number < 40; ++number) {
            // Each picture carries its own number, which FrameNumbers reads back below. The last
            // argument of PixelImage is the length of a row in bytes: four per pixel, without
            // padding.
            std::vector<uint32_t> pixels = TestClipPicture(number, 320, 240);
            EXPECT_TRUE(queue.Add(ToBitmap(PixelImage(pixels.data(), 320, 240, 320 * 4))));
        }
        if (finished) {
            EXPECT_TRUE(queue.Finish());
        }
        // The queue still exists here. So the film may appear under its path only through Finish,
        // not while pictures are still being added.
        EXPECT_EQ(FileExists(path), finished);
    }
    // Expects 0 to 39 without a gap, a repetition or a swap, which also shows that the abandoned
    // first round left nothing behind in this film.
    EXPECT_EQ(FrameNumbers(path), Numbers({{0, 40}}));
}

TEST(OtherRoutes, TheCompanionGetsSettingsPicturesAndSound)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 2}), 0, 2000);
    // Exports under the given name and returns the message of the job. It waits for the companion
    // to exit, because the checks below read files that have to be complete by then, and the next
    // run starts the same program again.
    const auto run = [&](const char* name) {
        const ExportResult result =
            fixture.Result(RunWithCompanion(fixture.job, {.formatMode = FormatMode::Catalogue,
                                                          .uploadPassword = "secret",
                                                          .outputPath = fixture.OutputPath(name),
                                                          .sampleRate = 22050,
                                                          .channels = 1}));
        EXPECT_TRUE(WaitForProcessExit("Quindelo.exe", 30'000));
        return result.message;
    };
    // The companion isn't in the program folder yet, so this run has to fail with a message that
    // names the file.
    EXPECT_THAT(run("film"), HasSubstr("Quindelo.exe\" is missing"));
    // From here on the writable folder serves as the program folder, so the copy made by the next
    // statement is found. This has to come after the constructor of the fixture, which sets the
    // folders and loads FFmpeg from the real one.
    Places().programFolder = fixture.writable.path;
    EXPECT_TRUE(ReplaceWholeFile(fixture.SourcePath("Quindelo.exe"),
                                 *ReadWholeFile(GetModuleFolder() + "\\companion.exe")));
    // Only the output name differs between the two runs, and it decides how the test program
    // behaves: with "dies" the export must report a companion that doesn't answer, with "film" it
    // must succeed.
    EXPECT_THAT(run("dies"), HasSubstr("does not answer"));
    ASSERT_EQ(run("film"), "");

    const CString settings = *ReadWholeFile(fixture.OutputPath("film.settings")),
                  sound = *ReadWholeFile(fixture.OutputPath("film.pcm"));
    // The companion gets its settings as a binary record with fields at fixed byte offsets: the
    // picture size at 300 and 304, the sample rate at 572 and the number of channels at 576.
    // Moving a field would break the companion without any error from the compiler.
    for (const auto& [offset, value] : {std::pair(300, 320), {304, 240}, {572, 22050}, {576, 1}})
        EXPECT_EQ(*reinterpret_cast<const int32_t*>(&settings[offset]), value);
    EXPECT_EQ(settings[3], 3) << "a format of the catalogue";
    EXPECT_EQ(settings.find("secret"), CString::npos);
    // Two seconds at 25 pictures per second give the numbers 0 to 49, each followed by a space,
    // even the last one.
    CString numbers;
    for (int number = 0; number < 50; ++number) numbers += Format("%d ", number);
    EXPECT_EQ(ReadWholeFile(fixture.OutputPath("film.numbers")), numbers);
    // Two seconds of 22050 mono samples with two bytes each are 88200 bytes. The division by two
    // below turns this length into a count of samples.
    ASSERT_EQ(sound.size(), 2u * 22050 * 2);
    const auto samples = reinterpret_cast<const int16_t*>(sound.data());
    ExpectClicks(ClickTimes({samples, samples + sound.size() / 2}, 22050, 1), {500, 1500});
}

TEST(OtherRoutes, TheSoundIsExportedToTheWorkFolder)
{
    ProjectFixture fixture;
    // An empty project has nothing to export, so no path is returned.
    EXPECT_EQ(StartAudioExportToWorkFolder(fixture.job), "") << "no sound";
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 2}), 0, 2000);
    const CString path = StartAudioExportToWorkFolder(fixture.job);
    // The path is returned while the job may still be writing. Only after this wait is the file
    // complete enough to be probed.
    EXPECT_EQ(fixture.job.Wait().message, "");
    EXPECT_TRUE(path.starts_with(Places().TempFolder() + "\\AVDC\\")) << path;
    EXPECT_EQ(Probe(path, "stream=codec_name"), "codec_name=mp3\n");
    // MP3 encoding can put a little silence before the sound, so the clicks may be 30 ms off
    // instead of the usual 5.
    ExpectClicks(ClickTimes(path), {500, 1500}, 30);
}

TEST(OtherRoutes, TheFirstPicturesAreDecodedInAdvance)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{.seconds = 2}), 1000, 2000);
    // Each source fills a video track and the audio track after it. So clips 0 and 1 below are the
    // picture and sound of the recording, 2 and 3 those of the film.
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 2}), 400, 2000, 0, ProjectFixture::Overlay);
    const RenderItems items = PrepareRenderItems(fixture.project.Content(), 0);
    const std::vector<PreDecodedClip> clips =
        PreDecode(items, {Places().programFolder, Places().TempFolder()});
    ASSERT_EQ(clips.size(), 4u);
    const auto numbers = [&](int clip) {
        std::vector<int> numbers;
        for (const ImagePtr& picture : clips[clip].pictures)
            numbers.push_back(FrameNumber(static_cast<Gdiplus::Bitmap*>(picture.get())));
        return numbers;
    };
    // The recording starts at 1000 ms, which is picture 25, and the overlay at 400 ms, which is
    // picture 10. Only the first ten and six pictures are decoded, not the whole clips.
    EXPECT_EQ(numbers(0), Numbers({{25, 35}}));
    EXPECT_EQ(numbers(2), Numbers({{10, 16}}));
    EXPECT_TRUE(clips[1].soundPath.ends_with(".mp3") && clips[1].soundPath != clips[3].soundPath);
    // The result still exists here, so decoding in advance must not leave files in the work folder
    // even while its clips are in use.
    EXPECT_TRUE(IsFolderEmpty(Places().TempFolder() + "\\AVDC"));
}

TEST(OtherRoutes, CalloutsAreShownAlone)
{
    ProjectContent content;
    content.sequence = Sequence::WithTracks({TrackType::Video});
    // The callouts follow each other without a gap: 0 to 200, 200 to 400 and 400 to 600 ms. Only
    // the second is red, so the colour tells which one was drawn.
    for (int i = 0; i < 3; ++i) {
        CalloutItem callout{
            .startMs = i * 200, .durationMs = 200, .shapeKey = "BB6B64E4_A71A_4CC6_B78C_8462F47C7697"};
        callout.style = {.noBorder = 1, .fillColor = ToColorRef(i == 1 ? 0xFFFF0000 : 0xFF0000FF)};
        callout.rect = {0, 0, 100, 100};
        content.callouts.push_back(callout);
    }
    const DrawingLibraries& libraries = ProjectFixture::Libraries();
    // Returns 0 for a missing frame, which is neither the red nor the blue of the callouts.
    const auto colorOf = [](const SharedPicture& frame) { return frame ? frame->Pixels()->At(10, 10) : 0; };
    PreviewKind kind = PreviewKind::Picture;
    // Only the last extension counts, and its case doesn't matter. The entry before "a.gif" leaves
    // another kind behind, so Picture has to be set by the call and can't be left over from the
    // start.
    for (const auto& [name, expected] : {std::pair{"a.b.mp3", PreviewKind::Sound},
                                         {"a.wqz", PreviewKind::Recording},
                                         {"a.PNG", PreviewKind::Recording},
                                         {"a.gif", PreviewKind::Picture}}) {
        EXPECT_EQ(ClassifyMediaAndDraw(name, kind, content, libraries, 250, {20, 20}), nullptr);
        EXPECT_EQ(kind, expected) << name;
    }
    // A callout file is drawn instead of only classified. At 250 ms the second callout is visible,
    // so the pixel is red.
    EXPECT_EQ(colorOf(ClassifyMediaAndDraw("a.cot", kind, content, libraries, 250, {20, 20})), 0xFFFF0000);

    std::vector<Pixel> shown;
    // The list has no lock. It's read only after the end has been signalled, when no more frames
    // are added. Both variables are declared before the preview, so they outlive it.
    std::atomic<bool> hasEnded = false;
    CalloutPreview preview;
    preview.StartCalloutThread(
        content, libraries, {1, 2}, {20, 20},
        [&](const SharedPicture& frame) { shown.push_back(colorOf(frame)); }, [&] { hasEnded = true; });
    EXPECT_TRUE(WaitUntil([&] { return hasEnded.load(); }));
    // Without this check, an empty list would pass the next one, as zero of zero frames are red.
    EXPECT_FALSE(shown.empty());
    EXPECT_EQ(std::ranges::count(shown, 0xFFFF0000), std::ssize(shown)) << "only the second callout";
}
