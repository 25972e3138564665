/*
 * Encodes a six-channel film with the FFmpeg tool and checks the level, the clipping and the
 * length of what FilmSoundReader returns as stereo.
 */
#include "audio/filmsoundreader.h"

#include <gtest/gtest.h>

#include "tests/support/folder.h"
#include "tests/support/media.h"

// The front speakers alone are as loud as in stereo. All speakers together would be too loud.
TEST(FilmSoundReader, PlaysSurroundSoundAtItsFullLevelWithoutCuttingItOff)
{
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    const TestFolder folder;
    // 0.5 of full scale is 16384, so silent other speakers must leave the front ones unchanged.
    // With 2.0 they reach full scale, and the mix has to be limited.
    for (const auto& [others, loudest] : {std::pair(0.0, 16'384), {2.0, INT16_MAX}}) {
        const CString path = folder.path + "\\cinema.mkv";
        ASSERT_EQ(0, RunFFmpeg(Format("-f lavfi -i \"aevalsrc='0.5*sin(2*PI*300*t)':s=48000:d=3,"
                                      "pan=5.1|c0=c0|c1=c0|c2=%g*c0|c4=%g*c0|c5=%g*c0\" -c:a ac3 \"%s\"",
                                      others, others, others, path.c_str())));
        FilmSoundReader sound;
        ASSERT_TRUE(sound.Open(path));
        for (const int64_t start : {0, 1500}) {
            size_t count = 0;
            for (int64_t at = start;; at += 100) {
                const std::vector<int16_t> samples = sound.Read(at, 100);
                if (samples.empty()) break;
                count += samples.size() / 2;
                if (at == start + 500) {
                    EXPECT_NEAR(std::ranges::max(samples), loudest, 600);
                    // Cut-off peaks would put many samples on the same maximum.
                    EXPECT_LT(std::ranges::count(samples, std::ranges::max(samples)), 200);
                }
            }
            // From 1500, about 1500 * 44.1 = 66150 stereo pairs remain.
            EXPECT_NEAR(double(count), double(3000 - start) * 44.1, 2000);
        }
    }
}
