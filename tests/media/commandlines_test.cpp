// Runs the command lines that the programs pass to the engine.
#include <gtest/gtest.h>

#include <filesystem>

#include "common/text/strings.h"
#include "framework/wide.h"
#include "tests/media/films.h"
#include "tests/support/media.h"

namespace {

class CommandLines : public FilmTest
{
protected:
    // With this current folder, the command lines contain only file names.
    void SetUp() override { std::filesystem::current_path(WidePath(folder.path)); }
    void TearDown() override { std::filesystem::current_path(before); }

    const std::filesystem::path before = std::filesystem::current_path();
};

TEST_F(CommandLines, OfTheProgramsWork)
{
    std::filesystem::copy_file(WidePath(films->film), L"sample.mp4");
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i sine=r=48000 -t 2 -ac 2 music.wav"));
    const struct
    {
        const char* line; // the last word is the output file, which later command lines may read
        const char* streams;
        double seconds;
    } cases[] = {
        // One second is converted to find out the properties of the encoder. H.264 rounds to even sizes.
        {"-y -i sample.mp4 -q:a 0 -q:v 0 -ss 00:00:00.000 -t 00:00:01.000 -s 449x337 -r 15.00 -ar 22050 -ac "
         "1 trial.mp4",
         "h264 448x336 15, aac 22050 1", 1},
        {"-y -i sample.mp4 -q:a 0 -q:v 0 -ss 00:00:00.000 -t 00:00:01.000 -f psp -s 320x240 -r 29.97 -ar "
         "48000 -ac 2 portable.mp4",
         "h264 320x240 30, aac 48000 2", 1},
        {"-y -i sample.mp4 -q:v 0 -ss 00:00:00.000 -t 00:00:01.000 -s 352x288 -r 12.50 -an silent.mp4",
         "h264 352x288 13", 1},
        // Extracts sound with the length of a film.
        {"-i music.wav -ss 0.000 -t 0:0:1.50 sound.mp3", "mp3 48000 2", 1.5},
        // Rendered sound and pictures become one file.
        {"-i music.wav -i sample.mp4 -q:a 0 -q:v 0 joined.mp4", "h264 320x240 50, aac 48000 2", 2},
        {"-i music.wav -i sample.mp4 -q:a 0 -q:v 0 joined.avi", "mpeg4 320x240 50, mp3 48000 2", 2},
        {"-i music.wav -i sample.mp4 -q:a 0 -q:v 0 joined.wmv", "msmpeg4v3 320x240 50, wmav2 48000 2", 2},
        {"-i music.wav -i sample.mp4 -q:a 0 -q:v 0 joined.flv", "mp3 48000 2, flv1 320x240 50", 2},
        {"-i music.wav -i silent.mp4 -q:a 0 -q:v 0 -ac 1 joined.3gp", "h263 352x288 13, amr_nb 8000 1", 2},
        {"-i music.wav -i sample.mp4 -f dvd disc.mpg", "dvd_nav_packet, mpeg2video 320x240 50, mp2 48000 2",
         2},
        {"-y -i silent.mp4 -i music.wav -vcodec copy copied.avi", "h264 352x288 13, mp3 48000 2", 2},
        {"-y -i silent.mp4 -i music.wav -vcodec copy -ar 44100 copied.flv", "h264 352x288 13, mp3 44100 2",
         2},
        {"-y -i silent.mp4 -i music.wav -vcodec copy -ar 8000 -ac 1 copied.3gp",
         "h264 352x288 13, amr_nb 8000 1", 2},
        {"-y -i silent.mp4 -vcodec copy copied.mp4", "h264 352x288 13", 1},
        // Replaces the sound of a film, cuts a part out, joins several films, extracts the pictures or the
        // sound, and rotates the pictures.
        {"-i joined.3gp -i sound.mp3 dubbed.3gp", "h263 352x288 13, amr_nb 8000 1", 1.5},
        {"-i silent.mp4 -i sound.mp3 dubbed.wmv", "msmpeg4v3 352x288 13, wmav2 48000 2", 1.5},
        {"-y -i joined.avi -ss 0:0:0.50 -t 0:0:1.00 part.avi", "mpeg4 320x240 25, mp3 48000 2", 1},
        {"-y -i joined.wmv -ss 0:0:0.50 -t 0:0:1.00 joined.wmv", "msmpeg4v3 320x240 25, wmav2 48000 2", 1},
        {"-y -i joined.avi -i part.avi -filter_complex concat=n=2:v=1:a=1 -q:v 0 merged.avi",
         "mpeg4 320x240 75, mp3 48000 2", 3},
        {"-y -i joined.avi -vcodec copy -an pictures.avi", "mpeg4 320x240 50", 2},
        {"-y -i joined.avi -acodec copy -vn sound.mp3", "mp3 48000 2", 2},
        {"-y -i copied.mp4 -vf transpose=1 turned.mp4", "h264 288x352 13", 1},
    };
    for (const auto& [line, streams, seconds] : cases) {
        SCOPED_TRACE(line);
        const CStringArray arguments = SplitString(line, " ");
        EXPECT_EQ(0, engine.Main(arguments)) << engine.Message();
        EXPECT_EQ(streams, Describe(arguments.back()));
        EXPECT_NEAR(seconds, ProbeNumber(arguments.back(), "", "format=duration"), 0.2);
    }
}

} // namespace
