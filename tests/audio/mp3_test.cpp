/*
 * Encodes known signals with Mp3Writer and checks them with two independent decoders, the FFmpeg
 * tool and the system's reader. Most tests use a tone with a click in the middle of every second:
 * the number and times of the clicks show lost, repeated or shifted sound. The fixture holds one
 * writer and one path, and Write leaves the file open, so a test decides itself when to call
 * Close. The folder of the writer, and its channels and bits if they differ from the defaults, are
 * set before Open.
 */
#include <cmath>

#include "spare/audio/mp3buffer.h"
#include "audio/mp3/mp3writer.h"
#include "audio/mp3/systemmp3reader.h"
#include "audio/mp3/systemmp3sound.h"
#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "framework/file.h"
#include "media/engine/libraries.h"
#include "tests/audio/sounds.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

namespace {

struct Mp3 : SoundTest
{
    // Writes the samples in pieces that end in the middle of a sample.
    void Write(const PcmFormat& format, int bitRate, int milliseconds)
    {
        writer.folder = MediaFolder();
        writer.channels = format.channels;
        writer.bits = format.bitsPerSample;
        ASSERT_TRUE(writer.Open(path, bitRate, format.sampleRate));
        const std::vector<uint8_t> bytes = ClickingTone(format, milliseconds).channelData[0];
        // The sizes are 1, 7, 49, 343 and so on, below 20011. As that number is prime, the size
        // never becomes 0 and the loop always advances. `at` is increased by the old size before
        // the next one is computed.
        for (size_t at = 0, size = 1; at < bytes.size(); at += size, size = size * 7 % 20011)
            ASSERT_TRUE(writer.WritePcm(&bytes[at], std::min(size, bytes.size() - at)));
    }

    void ExpectSystemReaderFinds(const std::vector<double>& clicks, double tolerance = 2) const
    {
        SystemMp3Reader reader;
        ASSERT_TRUE(reader.Open(path));
        std::vector<int16_t> samples;
        // An empty piece marks the end. The bytes are 16-bit samples with the low byte first.
        for (std::vector<uint8_t> bytes; !(bytes = reader.Read()).empty();)
            for (size_t i = 0; i < bytes.size(); i += 2)
                samples.push_back(int16_t(bytes[i] | bytes[i + 1] << 8));
        const auto found = ClickTimes(samples, reader.Format().sampleRate, reader.Format().channels);
        ASSERT_EQ(clicks.size(), found.size());
        for (size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(clicks[i], found[i], tolerance);
    }

    // The name has a letter outside ASCII and no extension, so the format must be recognized by
    // the content.
    const CString path = Path("klänge");
    Mp3Writer writer;
};

} // namespace

TEST_F(Mp3, KeepsClicksAndLengthInEveryFormat)
{
    const std::pair<PcmFormat, int> cases[] = {{{2, 16, 44100}, 128}, {{1, 16, 44100}, 128},
                                               {{1, 8, 11025}, 128},  {{2, 16, 48000}, 32},
                                               {{2, 16, 96000}, 320}, {{1, 16, 8000}, 128}};
    for (const auto& [format, bitRate] : cases) {
        SCOPED_TRACE(Format("%d channels, %d Hz, %d kbit/s", format.channels, format.sampleRate, bitRate));
        // The last click is only 10 milliseconds before the end and would be lost if Close didn't
        // write the rest of the sound.
        Write(format, bitRate, 2510);
        ASSERT_TRUE(writer.Close());
        EXPECT_EQ(GetFileSizeByName(path), writer.BytesWritten());
        ExpectClicks(path, {500, 1500, 2500});
        // So exact a length is possible only if the silence that MP3 encoding adds isn't counted
        // as sound.
        EXPECT_NEAR(2510, DecodedLength(path), 1);
        ExpectSystemReaderFinds({500, 1500, 2500});
    }
}

TEST_F(Mp3, KeepsItsVolume)
{
    const std::pair<int, int> cases[] = {{44100, 128}, {44100, 32},  {44100, 160}, {48000, 192},
                                         {44100, 224}, {44100, 320}, {22050, 256}, {8000, 128}};
    for (const auto& [rate, bitRate] : cases) {
        // The left channel is nearly as loud as possible, and the right one is quiet.
        const double peaks[] = {32000, 8000};
        std::vector<int16_t> samples(2 * size_t(rate));
        // Even indexes are the left channel and odd ones the right; i / 2 is the time in samples.
        // 3000 radians per second are about 477 Hz, which even the lowest rate can hold.
        for (size_t i = 0; i < samples.size(); ++i)
            samples[i] = int16_t(peaks[i % 2] * std::sin(double(i / 2) * 3000 / rate));
        // Channels and bits are not set here, so this relies on the writer's defaults of 16-bit
        // stereo.
        writer.folder = MediaFolder();
        ASSERT_TRUE(writer.Open(path, bitRate, rate) && writer.WritePcm(samples.data(), 2 * samples.size()) &&
                    writer.Close());
        ASSERT_EQ(0, RunFFmpeg("-i " + path + " -f s16le " + Path("raw")));
        samples.resize(size_t(GetFileSizeByName(Path("raw")) / 2));
        ReadFileAt(Path("raw"), samples.data(), 2 * samples.size());
        double power[2]{};
        for (size_t i = 0; i < samples.size(); ++i) power[i % 2] += double(samples[i]) * samples[i];
        // A sine with the peak p has the mean power p * p / 2. Each channel has half of the n
        // samples, so its sum is n * p * p / 4, and the root of 4 * sum / n gives p again. The
        // result may differ by 0.6 percent.
        for (const int channel : {0, 1})
            EXPECT_NEAR(1, std::sqrt(4 * power[channel] / double(samples.size())) / peaks[channel], 0.006)
                << rate << " Hz, " << bitRate << " kbit/s";
    }
}

TEST_F(Mp3, IsReadableBeforeItIsClosedAndCanBeContinued)
{
    Write({2, 16, 44100}, 128, 2000);
    ExpectClicks(path, {500, 1500});
    // Up to 100 milliseconds may still be waiting in the encoder.
    EXPECT_NEAR(1950, DecodedLength(path), 50);
    ASSERT_TRUE(writer.Close());
    const AudioBlock more = ClickingTone({2, 16, 44100}, 1000);
    // Writing after Close continues the same file without another Open.
    ASSERT_TRUE(writer.WritePcm(more.channelData[0].data(), more.ByteCount()));
    ASSERT_TRUE(writer.Close());
    EXPECT_EQ(3u, ClickTimes(path).size());
    // The joint may add up to 80 milliseconds, but nothing may be missing from the 3000.
    EXPECT_NEAR(3040, DecodedLength(path), 40);
}

TEST_F(Mp3, FailuresAreReported)
{
    const int16_t samples[2]{};
    writer.folder = MediaFolder();
    EXPECT_FALSE(writer.WritePcm(samples, sizeof samples));
    EXPECT_FALSE(writer.Open(Path("no folder\\a.mp3"), 128, 44100));
    EXPECT_FALSE(writer.WritePcm(samples, sizeof samples));
    EXPECT_FALSE(writer.Close());
    EXPECT_FALSE(writer.Open(path, 128, 0));
    // Neither of the failed calls of Open may leave a file behind.
    EXPECT_TRUE(IsFolderEmpty(folder.path));

    // Wine maps Z: to the root of the Unix file system. There, /dev/full can be opened, but every
    // write fails as if the disk were full.
    ASSERT_TRUE(writer.Open("Z:\\dev\\full", 128, 44100));
    const AudioBlock sound = ClickingTone({2, 16, 44100}, 1000);
    EXPECT_FALSE(writer.WritePcm(sound.channelData[0].data(), sound.ByteCount()));
    EXPECT_FALSE(writer.Close());
}

TEST_F(Mp3, IsDecodedFromMemory)
{
    ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    Write({2, 16, 44100}, 128, 3000);
    ASSERT_TRUE(writer.Close());
    std::vector<int16_t> samples;
    int64_t milliseconds = 0;
    ASSERT_EQ(0,
              DecodeMp3Buffer(LoadFileToBuffer(path), folder.path, 22050, 1, 2000000, samples, milliseconds));
    EXPECT_EQ(2000, milliseconds);
    const std::vector<double> clicks = ClickTimes(samples, 22050, 1);
    ASSERT_EQ(2u, clicks.size());
    EXPECT_NEAR(1500, clicks[1], 2);
    EXPECT_EQ(-1, DecodeMp3Buffer(std::vector<uint8_t>(999, 7), folder.path, 22050, 1, 2000000, samples,
                                  milliseconds));
    // Only the MP3 file itself is left, so neither the successful nor the failed call has left a
    // temporary file in the folder.
    EXPECT_EQ(1u, ListFilesInFolder(folder.path).size());
}

TEST_F(Mp3, AJumpDoesntReadTheWholeSoundAgain)
{
    WaveAudio::AppendWavData(Path("a.wav"), ClickingTone({1, 16, 44100}, 120000));
    ASSERT_EQ(0, RunFFmpeg("-i " + Path("a.wav") + " -q:a 4 -f mp3 " + path));
    int64_t bytesRead = 0;
    // The sound gets its data only through this function, which makes the number of bytes it reads
    // measurable.
    const EmbeddedFile file{"sound.mp3", GetFileSizeByName(path),
                            [&](int64_t at, void* buffer, size_t count) {
                                bytesRead += int64_t(count);
                                return ReadFileAt(path, buffer, count, at) == count;
                            }};
    constexpr int64_t second = 44100;
    SystemMp3Sound sound(file, second, 1);
    // Jumps forwards and backwards in seconds. The first read is exempt from the limit because it
    // may have to search the file up to its position.
    for (const int64_t position : {100, 110, 90, 105, 3}) {
        SCOPED_TRACE(position);
        bytesRead = 0;
        const std::vector<int16_t> found = sound.Read(position * second, second);
        if (position != 100) {
            EXPECT_LT(bytesRead, file.size / 4);
        }
        // Each whole second has its click in the middle, so a wrong position would move it away
        // from 500.
        const std::vector<double> clicks = ClickTimes(found, second, 1);
        ASSERT_EQ(1u, clicks.size());
        EXPECT_NEAR(500, clicks[0], 2);
    }
}

TEST_F(Mp3, OfOtherProgramsIsReadWithTagsVariableRateAndDamage)
{
    WaveAudio::AppendWavData(Path("a.wav"), ClickingTone({1, 16, 44100}, 20000));
    ASSERT_EQ(
        0, RunFFmpeg("-i " + Path("a.wav") + " -q:a 4 -metadata title=Tone -write_id3v1 1 -f mp3 " + path));
    std::vector<double> clicks;
    while (clicks.size() < 20) clicks.push_back(500 + 1000.0 * double(clicks.size()));
    ExpectSystemReaderFinds(clicks);

    CString bytes = *ReadWholeFile(path);
    // The length is passed because the text contains zeros. In an ID3 tag each byte of the size
    // carries 7 bits, so the 6 in the third byte from the end stands for 6 << 14 bytes, which
    // follow the header.
    const CString largeTag = CString("ID3\4\0\0\0\6\0\0", 10) + CString(6 << 14, '\0'), zeros(3000, '\0');
    EXPECT_TRUE(ReplaceWholeFile(path, largeTag + bytes));
    ExpectSystemReaderFinds(clicks);
    EXPECT_TRUE(ReplaceWholeFile(path, largeTag + zeros + bytes));
    ExpectSystemReaderFinds(clicks);
    // Puts 70000 bytes of garbage after the first quarter. The reader has to find the next frame
    // behind them, and the tolerance allows for a shift of about two frames.
    EXPECT_TRUE(ReplaceWholeFile(path, bytes.insert(bytes.size() / 4, 70000, 'x')));
    ExpectSystemReaderFinds(clicks, 60);
    EXPECT_FALSE(SystemMp3Reader().Open(Path("a.wav")));
    EXPECT_TRUE(ReplaceWholeFile(path, largeTag.substr(0, 1000)));
    EXPECT_FALSE(SystemMp3Reader().Open(path)) << "it ends within its tag";
}
