// Checks what players need beyond the right codecs.
#include "editor/render/export/exportwriter.h"

#include "common/files/fileaccess.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/media.h"

TEST(RenderPlayableFiles, TheHeaderOfAWavFileHoldsTheLengthOfEverySound)
{
    ProjectFixture fixture;
    const auto clip = fixture.Source("film.mp4", TestClip{.seconds = 1});
    const CString path = fixture.OutputPath("sound.wav");
    for (const auto& [hours, channels, start] : {std::tuple(6, 2, "RIFF"), {7, 1, "RIFF"}, {7, 2, "RF64"}}) {
        fixture.project.Revert();
        fixture.Append(clip, 0, 1000, hours * int64_t(3'600'000));
        const ProjectContent content = fixture.project.Content();
        const auto writer = OpenMediaWriter({.outputPath = path,
                                             .frameRate = 25,
                                             .width = 320,
                                             .height = 240,
                                             .sampleRate = 44100,
                                             .channels = channels,
                                             .noVideo = true},
                                            content);
        writer->AddSound(std::vector<int16_t>(44100 * channels));
        writer->Finish();
        const std::vector<uint8_t> bytes = LoadFileToBuffer(path);
        EXPECT_EQ(CString(bytes.begin(), bytes.begin() + 4), start) << hours;
        EXPECT_EQ(Probe(path, "format=duration"), "duration=1.000000\n");
    }
}

// Each pack of the stream starts with these four bytes and the version of its container.
TEST(RenderPlayableFiles, AnMpegFileHasTheContainerOfItsVideo)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{.seconds = 1}), 0, 1000);
    for (const auto& [encoder, mask, version] :
         {std::tuple("mpeg1video", 0xF0, 0x20), {"mpeg2video", 0xC0, 0x40}}) {
        const std::vector<uint8_t> bytes =
            LoadFileToBuffer(fixture.Produce("film.mpg", {.videoEncoder = encoder}));
        ASSERT_GT(bytes.size(), 5u);
        EXPECT_EQ(bytes[3], 0xBA);
        EXPECT_EQ(bytes[4] & mask, version) << encoder;
    }
}
