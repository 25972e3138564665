// The ways of an export for which the editor has no command.
#include <gmock/gmock.h>

#include "common/files/paths.h"
#include "common/system/process.h"
#include "framework/file.h"
#include "tests/editor/render/studio.h"
#include "tests/support/media.h"

using testing::HasSubstr;

TEST(OtherRoutes, AnAviHasTheFilmsPictures)
{
    Studio studio;
    studio.Append(studio.Source("film.mp4", WitnessFilm{.seconds = 2}), 1000, 2000);
    const CString path = studio.OutputPath("film.avi");
    EXPECT_EQ(studio.Result(studio.job.RunToAvi({.outputPath = path})).message, "");
    EXPECT_EQ(Probe(path, "stream=codec_name"), "codec_name=mjpeg\n");
    EXPECT_EQ(WitnessNumbers(path), Numbers({{25, 50}}));
}

TEST(OtherRoutes, TheCompanionGetsSettingsPicturesAndSound)
{
    Studio studio;
    studio.Append(studio.Source("film.mp4", WitnessFilm{.seconds = 2}), 0, 2000);
    const auto run = [&](const char* name) {
        const ExportResult result =
            studio.Result(studio.job.RunWithCompanion({.uploadPassword = "secret",
                                                       .outputPath = studio.OutputPath(name),
                                                       .sampleRate = 22050,
                                                       .channels = 1}));
        EXPECT_TRUE(WaitForProcessExit("Quindelo.exe", 30'000));
        return result.message;
    };
    EXPECT_THAT(run("film"), HasSubstr("Quindelo.exe\" is missing"));
    Places().programFolder = studio.writable.path;
    ReplaceWholeFile(studio.SourcePath("Quindelo.exe"),
                     *ReadWholeFile(GetModuleFolder() + "\\companion.exe"));
    EXPECT_THAT(run("dies"), HasSubstr("does not answer"));
    ASSERT_EQ(run("film"), "");

    const CString settings = *ReadWholeFile(studio.OutputPath("film.settings")),
                  sound = *ReadWholeFile(studio.OutputPath("film.pcm"));
    for (const auto& [offset, value] : {std::pair(300, 320), {304, 240}, {572, 22050}, {576, 1}})
        EXPECT_EQ(*reinterpret_cast<const int32_t*>(&settings[offset]), value);
    EXPECT_EQ(settings.find("secret"), CString::npos);
    CString numbers;
    for (int number = 0; number < 50; ++number) numbers += Format("%d ", number);
    EXPECT_EQ(ReadWholeFile(studio.OutputPath("film.numbers")), numbers);
    ASSERT_EQ(sound.size(), 2u * 22050 * 2);
    const auto samples = reinterpret_cast<const int16_t*>(sound.data());
    ExpectClicks(WitnessClicks({samples, samples + sound.size() / 2}, 22050, 1), {500, 1500});
}
