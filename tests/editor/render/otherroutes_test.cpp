// Tests the exports for which the editor has no command.
#include <gmock/gmock.h>

#include "spare/editor/render/otherexports.h"
#include "common/files/paths.h"
#include "common/system/process.h"
#include "editor/effects/pixels/bitmaps.h"
#include "spare/editor/render/encodequeue.h"
#include "framework/file.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/media.h"

using testing::HasSubstr;

TEST(OtherRoutes, AnAviHasTheFilmsPictures)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 2}), 1000, 2000);
    const CString path = fixture.OutputPath("film.avi");
    EXPECT_EQ(fixture.Result(RunToAvi(fixture.job, {.outputPath = path})).message, "");
    EXPECT_EQ(Probe(path, "stream=codec_name"), "codec_name=mjpeg\n");
    EXPECT_EQ(FrameNumbers(path), Numbers({{25, 50}}));
}

TEST(OtherRoutes, QueuedPicturesAreEncodedInTheirOrder)
{
    const ProjectFixture fixture;
    const CString path = fixture.OutputPath("queued.avi");
    for (const bool finished : {false, true}) {
        EncodeQueue queue;
        queue.encoder.width = 320;
        queue.encoder.height = 240;
        ASSERT_TRUE(queue.Start(path)) << queue.encoder.Message();
        for (int number = 0; number < 40; ++number) {
            std::vector<uint32_t> pixels = TestClipPicture(number, 320, 240);
            EXPECT_TRUE(queue.Add(ToBitmap(PixelImage(pixels.data(), 320, 240, 320 * 4))));
        }
        if (finished) {
            EXPECT_TRUE(queue.Finish());
        }
        EXPECT_EQ(FileExists(path), finished);
    }
    EXPECT_EQ(FrameNumbers(path), Numbers({{0, 40}}));
}

TEST(OtherRoutes, TheCompanionGetsSettingsPicturesAndSound)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 2}), 0, 2000);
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
    EXPECT_THAT(run("film"), HasSubstr("Quindelo.exe\" is missing"));
    Places().programFolder = fixture.writable.path;
    EXPECT_TRUE(ReplaceWholeFile(fixture.SourcePath("Quindelo.exe"),
                                 *ReadWholeFile(GetModuleFolder() + "\\companion.exe")));
    EXPECT_THAT(run("dies"), HasSubstr("does not answer"));
    ASSERT_EQ(run("film"), "");

    const CString settings = *ReadWholeFile(fixture.OutputPath("film.settings")),
                  sound = *ReadWholeFile(fixture.OutputPath("film.pcm"));
    for (const auto& [offset, value] : {std::pair(300, 320), {304, 240}, {572, 22050}, {576, 1}})
        EXPECT_EQ(*reinterpret_cast<const int32_t*>(&settings[offset]), value);
    EXPECT_EQ(settings[3], 3) << "a format of the catalogue";
    EXPECT_EQ(settings.find("secret"), CString::npos);
    CString numbers;
    for (int number = 0; number < 50; ++number) numbers += Format("%d ", number);
    EXPECT_EQ(ReadWholeFile(fixture.OutputPath("film.numbers")), numbers);
    ASSERT_EQ(sound.size(), 2u * 22050 * 2);
    const auto samples = reinterpret_cast<const int16_t*>(sound.data());
    ExpectClicks(ClickTimes({samples, samples + sound.size() / 2}, 22050, 1), {500, 1500});
}
