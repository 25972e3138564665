/*
 * Compares sound that is decoded through MediaReader and SoundAccess with what FFmpeg's tool
 * decodes from the same file. A test makes a file of noise, gets the whole sound from Reference
 * and then looks with DifferenceAt whether a block read from some time matches the reference at
 * that time. The result is relative to the loudness, so losses of a codec stay small while a wrong
 * position gives a large value. One test covers many formats through a parameter list, the other
 * one serves long files from memory and counts the bytes that a seek reads.
 */
#include "media/mediareader.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>

#include "framework/file.h"
#include "media/engine/input/soundaccess.h"
#include "tests/media/mediatest.h"

namespace {

using Samples = std::vector<int16_t>;

constexpr int rate = 44100, channels = 2;

// Noise never repeats, so sound from a wrong position is detected.
const CString noise = "-f lavfi -i anoisesrc=d=12:r=44100:a=0.4:c=brown:seed=7 ";

// Returns the whole sound, decoded by FFmpeg's tool.
Samples Reference(const CString& path, const TestFolder& folder)
{
    const CString raw = folder.path + "\\reference.raw";
    // Mono is copied to both channels without reducing its volume.
    const char* toBoth = ProbeNumber(path, "a", "stream=channels") == 1 ? "-af pan=stereo|c0=c0|c1=c0" : "";
    // The raw format has no header, so the bytes of the file are exactly the interleaved samples.
    EXPECT_EQ(0, RunFFmpeg(Format("-i \"%s\" -vn %s -ar %d -ac %d -f s16le ", path.c_str(), toBoth, rate,
                                  channels) +
                           raw));
    const CString bytes = ReadWholeFile(raw).value_or("");
    Samples samples(bytes.size() / 2);
    // Copying the bytes avoids reading 16-bit values through a pointer that may not be aligned for
    // them.
    std::copy_n(bytes.data(), samples.size() * 2, reinterpret_cast<char*>(samples.data()));
    return samples;
}

// Returns 0 for equal sounds, and more than 0.1 for different ones or a shifted one.
double Difference(std::span<const int16_t> one, std::span<const int16_t> other)
{
    // The size starts at 1 so that silence or an empty range doesn't divide by zero. For example,
    // {100, -100} against {98, -100} gives 2 / 201, about 0.01. Only the common length is
    // compared, so callers have to check the lengths themselves.
    double difference = 0, size = 1;
    for (size_t i = 0; i < std::min(one.size(), other.size()); ++i) {
        difference += std::abs(one[i] - other[i]);
        size += std::abs(one[i]);
    }
    return difference / size;
}

// The times in a file may be rounded, so this also tries as many samples earlier and later.
double DifferenceAt(std::span<const int16_t> reference, int64_t start, int rounding,
                    std::span<const int16_t> samples)
{
    // The start counts samples of one channel, and the product with the channels is the index in
    // the interleaved data. With start 100 and rounding 50, the places 50 to 150 are tried. The
    // reference must reach at least to the last place tried, because subspan doesn't check it.
    double best = 9;
    for (int64_t first = std::max<int64_t>(start - rounding, 0); first <= start + rounding; ++first)
        best = std::min(best, Difference(reference.subspan(size_t(first * channels)), samples));
    return best;
}

// One file format to test. The extension of the name selects the container, the options follow the
// noise input on the command line, and the tolerance is the limit for the result of Difference.
struct Clip
{
    const char* name;
    const char* options;
    double tolerance = 0.001;
    int rounding = 0; // error of the times in the file, in samples
    int silence = 0;  // number of samples at the start that the codec loses and FFmpeg's tool omits
};

class Sound : public MediaTest, public testing::WithParamInterface<Clip>
{
};

} // namespace

TEST_P(Sound, IsReadWithoutGapsFromAnyTime)
{
    const Clip& clip = GetParam();
    const CString path = Make(noise + clip.options, clip.name);
    Samples reference = Reference(path, folder);
    // Zeros take the place of the samples that the tool leaves out, so that an index in the
    // reference matches the time in the file again. For 4057 lost samples, 8114 values are
    // inserted, about 92 milliseconds.
    reference.insert(reference.begin(), size_t(clip.silence * channels), 0);
    const auto differenceAt = [&](int time, const Samples& samples) {
        return DifferenceAt(reference, std::llround(time * rate / 1000.0), clip.rounding, samples);
    };
    MediaReader reader;
    ASSERT_EQ(1, reader.ExtractAudioToTempWav(path, rate, channels));

    Samples all, block;
    int64_t milliseconds = 0;
    // The length is in microseconds, and 33333 of them are not a whole number of samples at 44100
    // Hz, so rounding errors between blocks would add up to gaps or repetitions. The limit on the
    // size ends the loop if the reader never reports the end.
    while (reader.ReadAudio(0, 33333, block, milliseconds) >= 0 && all.size() < reference.size() * 2)
        all.insert(all.end(), block.begin(), block.end());
    EXPECT_NEAR(double(reference.size()), double(all.size()), rate * channels * 0.03);
    EXPECT_GT(clip.tolerance, differenceAt(0, all)) << "in blocks";

    // The times go backwards and forwards, by tiny and by large steps, and return to the very
    // start after other places were read.
    for (const int time : {5000, 4990, 1, 11000, 40, 7777, 0}) {
        reader.SeekTo(time);
        ASSERT_LE(0, reader.ReadAudio(0, 200000, block, milliseconds)) << time;
        EXPECT_EQ(200, milliseconds);
        // 200 milliseconds are a fifth of a second: 8820 samples in each of two channels, so 17640
        // values.
        EXPECT_EQ(size_t(rate / 5 * channels), block.size()) << time;
        EXPECT_GT(clip.tolerance, differenceAt(time, block)) << "from " << time;
    }
}

using LongSound = MediaTest;

// Each "Play" opens the sound again.
TEST_F(LongSound, IsNotReadAgainToFindAPlace)
{
    constexpr int64_t second = 1'000'000;
    // A key frame at every 25th picture means one in 5 seconds. The last option makes the FLV file
    // list the positions of its key frames.
    const char* const film = "-f lavfi -i testsrc=d=300:r=5:s=160x120 -c:v libx264 -preset ultrafast -g 25 "
                             "-c:a aac -aac_pns 0 -flvflags add_keyframe_index";
    // The flag is true for the two films, which hold a list of positions. There every seek must be
    // cheap, but the times may be off by up to 50 samples.
    for (const auto& [name, options, isListed] : {std::tuple("long.mp3", "", false),
                                                  {"long.aac", "-aac_pns 0", false},
                                                  {"film.mkv", film, true},
                                                  {"film.flv", film, true}}) {
        SCOPED_TRACE(name);
        const CString path =
            Make(CString("-f lavfi -i anoisesrc=d=300:r=44100:a=0.4:c=brown:seed=7 ") + options, name);
        const Samples whole = Reference(path, folder);
        const CString bytes = ReadWholeFile(path).value();
        size_t read = 0;
        const EmbeddedFile file{name, int64_t(bytes.size()),
                                [&](int64_t position, void* buffer, size_t count) {
                                    read += count;
                                    std::memcpy(buffer, bytes.data() + position, count);
                                    return true;
                                }};
        // The first place is the farthest one. Without a list, finding it may need much reading,
        // but the two earlier places must then be cheap, although each round uses a new
        // SoundAccess. What was learned about the file therefore has to outlive the object.
        for (const int64_t from : {250, 240, 130}) {
            SoundAccess sound;
            ASSERT_EQ(sound.OpenInput(file, rate, channels), 0);
            // Opening the file isn't counted, only the search and the decoding of one second.
            read = 0;
            Samples part;
            sound.SeekDecode(from * second);
            ASSERT_EQ(sound.DecodeAudioRange(-1, second, part), 0);
            EXPECT_EQ(part.size(), size_t(rate * channels));
            EXPECT_LT(DifferenceAt(whole, from * rate, isListed ? 50 : 0, part), 0.02);
            if (isListed || from < 250) {
                EXPECT_LT(read, bytes.size() / 10) << "from " << from;
            }
        }
    }
}

// Matroska and FLV store times in milliseconds, which are about 44 samples each, hence a rounding
// of 50. Noise substitution of the AAC encoder is off, because a decoder would fill in random
// noise of its own that can't be compared.
INSTANTIATE_TEST_SUITE_P(
    Reader, Sound,
    testing::Values(
        Clip{"plain.wav", ""}, Clip{"24 bits 48k.wav", "-ar 48000 -c:a pcm_s24le", 0.1},
        Clip{"mono 8 bits.wav", "-ac 1 -ar 22050 -c:a pcm_u8", 0.02}, Clip{"aac.m4a", "-aac_pns 0", 0.02},
        Clip{"aac with pictures.mp4", "-f lavfi -i testsrc=d=12:r=10 -aac_pns 0 -c:v libx264 -g 60", 0.02},
        Clip{"film.mkv", "-f lavfi -i testsrc=d=12:r=10 -c:a aac -aac_pns 0 -c:v libx264 -g 15", 0.02, 50},
        Clip{"late pictures.mkv",
             "-itsoffset 4 -f lavfi -i testsrc=d=5:r=10 -c:a aac -aac_pns 0 -c:v libx264 -g 15", 0.02, 50},
        Clip{"constant.mp3", "-b:a 128k", 0.02}, Clip{"variable.mp3", "-q:a 4 -write_xing 1", 0.02},
        Clip{"free.flac", ""}, Clip{"in flash.flv", "-c:a libmp3lame", 0.02, 50},
        Clip{"old.wma", "", 0.02, 50, 4057}, Clip{"surround.mkv", "-ac 6 -c:a ac3", 0.05, 50},
        Clip{"stream.ts", "-c:a mp2", 0.02}),
    NameOfClip<Clip>);
