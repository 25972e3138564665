// Decodes, cuts and joins damaged MP3 files with sanitizers.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <random>

#include "audio/mp3/mp3reader.h"
#include "spare/audio/mp3engine/mp3engine.h"
#include "spare/audio/mp3engine/mp3engineplayer.h"
#include "spare/audio/mp3splicing.h"
#include "media/engine/conversionengine.h"

namespace {

using Bytes = std::vector<uint8_t>;

// The process id keeps test programs that run at the same time apart. Within one process an ending
// always gives the same path, so a file must be finished with before the ending is used again.
CString TemporaryPath(const char* ending)
{
    return std::filesystem::temp_directory_path() / ("tone" + std::to_string(getpid()) + ending);
}

Bytes Make(const char* rate, const char* channels, const char* option, const char* value)
{
    // FFmpeg chooses the container by the ending of the output, so a file made with "-c:a", "mp2"
    // needs its own.
    const CString path = TemporaryPath(CString(value) == "mp2" ? ".mp2" : ".mp3");
    ConversionEngine engine;
    EXPECT_EQ(0, engine.Main({"-y", "-f", "lavfi", "-i", "sine", "-t", "0.5", "-ar", rate, "-ac", channels,
                              option, value, path}))
        << engine.Message();
    std::ifstream file(path, std::ios::binary);
    Bytes bytes(std::istreambuf_iterator<char>(file), {});
    std::filesystem::remove(path);
    // The tag contains zero bytes, so its length comes from sizeof. The - 1 leaves out the zero
    // that ends the literal.
    constexpr char volumeTag[] = "ID3\4\0\0\0\0\0\x16RVA2\0\0\0\x0c\0\0n\0\2\x0c\0\x10\1\1\1\xf4\0\0";
    bytes.insert(bytes.begin(), volumeTag, volumeTag + sizeof volumeTag - 1);
    return bytes;
}

// Counts samples per channel: 44100 values of a stereo file are 22050 samples. The loop ends at
// the first empty block, and a file that can't be opened counts as 0.
size_t DecodedSamples(const Bytes& file, double start = 0)
{
    Mp3Reader reader;
    size_t count = 0;
    if (reader.Open(file, start))
        while (const size_t more = reader.Read().size()) count += more / size_t(reader.Format().channels);
    return count;
}

// Changes some bytes, preferably those in headers, and may remove a part.
Bytes Damaged(const Bytes& whole, std::mt19937& random)
{
    // The layout refers to the bytes of `whole`, not of the copy. Its positions fit the copy too,
    // as long as bytes are changed but none removed, so the removal comes last.
    const Mp3Layout layout(whole);
    Bytes bytes = whole;
    for (unsigned count = random() % 8; count--;) {
        const size_t frame =
            layout.frames.empty()
                ? random() % whole.size()
                : size_t(layout.frames[random() % layout.frames.size()].data() - whole.data());
        // Chooses between the first 32 bytes, the 200 bytes after the head, the first 8 bytes of a
        // frame, and any byte.
        const size_t places[] = {random() % 32, layout.head.size() + random() % 200, frame + random() % 8,
                                 random() % bytes.size()};
        // Half of the changes flip a single bit, which leaves a header almost intact. The others
        // may flip any bits of the byte.
        bytes[places[random() % 4]] ^= uint8_t(random() % 2 ? random() : 1 << random() % 8);
    }
    const auto first = bytes.begin() + ptrdiff_t(random() % 2 ? random() % bytes.size() : 0);
    // Removes either the rest or a third of it. With 900 bytes and `first` at 300, the bytes 300
    // to 499 disappear. If `first` is the beginning and the rest goes, the file is empty, which
    // the readers must accept as well.
    if (random() % 2) bytes.erase(first, random() % 2 ? bytes.end() : first + (bytes.end() - first) / 3);
    // Has no unused capacity, so that the sanitizers detect reads after the end.
    return Bytes(bytes.begin(), bytes.end());
}

} // namespace

TEST(DamagedMp3, IsDecodedCutAndJoined)
{
    // The fixed seed repeats the same damage in each run, so that a failure can be reproduced.
    std::mt19937 random(1);
    for (const Bytes& whole : {Make("44100", "2", "-b:a", "128k"), Make("48000", "1", "-q:a", "5"),
                               Make("24000", "2", "-b:a", "8k"), Make("8000", "1", "-q:a", "9")}) {
        // The tone lasts half a second, so 44100 Hz must give exactly 22050 samples. Silence that
        // the encoder adds at the ends must not be counted.
        ASSERT_EQ(size_t(Mp3Layout(whole).First().SampleRate() / 2), DecodedSamples(whole));
        for (int round = 0; round < 250; ++round) {
            const Bytes file = Damaged(whole, random);
            // Goes from -0.1 to 0.699 seconds, so that some positions lie before the start or
            // after the end of the tone.
            const double time = double(random() % 800) / 1000 - 0.1;
            // The number of samples depends on the damage and is ignored. What counts is that
            // decoding ends without a report of the sanitizers.
            DecodedSamples(file, time);
            const Bytes cut = CutMp3(file, time, time + 0.2);
            for (const Bytes& joined :
                 {SpliceMp3(file, whole, time), SpliceMp3(whole, file, time), SpliceMp3(file, cut, -1)})
                if (!joined.empty()) {
                    // A join may be refused with an empty result, but a result with bytes must
                    // contain a frame.
                    EXPECT_FALSE(Mp3Layout(joined).frames.empty());
                }
        }
    }
}

TEST(DamagedMp3, KeepsItsTimeWithBrokenFramesAndOtherData)
{
    Bytes file = Make("44100", "2", "-b:a", "128k");
    const Mp3Layout layout(file);
    const auto frame = [&](size_t index) {
        // The frames point into the buffer of `file`, so this works only until the insertion below
        // moves the bytes.
        return file.begin() + (layout.frames[index].data() - file.data());
    };
    // Keeps the four bytes of the frame's header, so that its length and duration remain known
    // while its content is useless.
    std::fill(frame(5) + 4, frame(6), 0xff);
    file.insert(frame(10), 3000, 0xff);
    // This is the count of the undamaged half second: the broken frame still takes its time, and
    // the inserted bytes take none.
    EXPECT_EQ(22050u, DecodedSamples(file));
}

// Uses every option and mode. The rest of the file must be played without an error of memory.
TEST(DamagedMp3, IsPlayedWithEveryOption)
{
    using Player = Mp3EnginePlayer;
    std::mt19937 random(1);
    Bytes free = Make("48000", "2", "-b:a", "128k"); // without padding, all frames have the same size
    // Clears the bit rate in the third byte of each header. The value 0 means a free format, where
    // a decoder must find the size of a frame by the distance to the next header.
    for (const Mp3Layout layout(free); const Mp3Layout::Bytes frame : layout.frames)
        free[size_t(frame.data() - free.data()) + 2] &= 0x0f;
    const CString path = TemporaryPath(".damaged"), output = TemporaryPath(".tags");
    const CStringArray choices[]{{"-G", "-m", "--fade-in=0.2"},
                                 {"--downsample", "-R", "32k", "-s", "-0.1"},
                                 {"-T", "-v"},
                                 {"-s", "0.2", "-t", "0.1", "--ancillary-output", "/dev/null"},
                                 {"-i", "-2", "-d", "-r2"}};
    for (const Bytes& whole : {Make("44100", "2", "-b:a", "128k"), Make("22050", "1", "-q:a", "5"),
                               Make("44100", "2", "-c:a", "mp2"), free}) {
        for (int round = 0; round < 100; ++round) {
            // Round 0 plays the undamaged file, and it is the one round whose result must be 0.
            const Bytes file = round ? Damaged(whole, random) : whole;
            // The temporary stream is closed at the end of this statement, so the file is complete
            // before a player opens it.
            std::ofstream(path, std::ios::binary)
                .write(reinterpret_cast<const char*>(file.data()), std::ssize(file));
            CStringArray arguments = choices[size_t(round) % std::size(choices)];
            arguments.insert(arguments.begin(), "engine");
            arguments.insert(arguments.end(), {"-o", "file:" + output});
            for (const Player::Mode mode :
                 {Player::Play, Player::FindOffset, Player::CopyTags, Player::ScanHeaders, Player::Probe}) {
                Player player(ParseEngineOptions(arguments), mode);
                player.console.write = [](const CString&) {};
                CString name = round % 2 ? "wave:" : "aiff:";
                if (mode == Player::Play) player.output = SelectOutputModule(name);
                if (mode == Player::CopyTags) player.tagCopy = OpenForWriting(output);
                const int result = player.PlayPlaylist({path});
                if (!round) {
                    EXPECT_EQ(0, result);
                }
                EXPECT_LE(player.ByteOffset(), std::ssize(file));
                // The limit is far above the half second of the tone. It fails if damage makes the
                // played time run away.
                EXPECT_LE(player.PlayedTime(), 3 * EngineSecond);
            }
        }
    }
    std::filesystem::remove(path);
    std::filesystem::remove(output);
}
