/*
 * Writes WAV files into the test's folder, changes them through WaveAudio, WavWriter and WavClip,
 * and checks the results by click positions, sizes or single bytes. ClickingTone() supplies sound
 * with clicks at 500 and 1500 ms, so a cut, a shift or a lost piece shows up as a moved or missing
 * click. The file functions return 1 for success and 0 for failure, and several tests also count
 * the files in the folder to see that a failure leaves nothing behind.
 */
#include <cmath>
#include <cstring>

#include "audio/wav/wavclip.h"
#include "audio/wav/wavwriter.h"
#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "framework/file.h"
#include "spare/common/fileaccess.h"
#include "tests/audio/sounds.h"
#include "tests/support/media.h"
#include "tests/support/waiting.h"

using Wav = SoundTest;

TEST_F(Wav, ClicksStayInPlaceWhenWrittenAppendedCutAndScaled)
{
    for (const PcmFormat format : {PcmFormat{2, 16, 44100}, {1, 8, 22050}, {2, 24, 48000}}) {
        const CString path = Path(Format("töne %d.wav", format.bitsPerSample)), cut = Path("cut.wav");
        AudioBlock block = ClickingTone(format, 1700);
        ASSERT_EQ(1, WaveAudio::AppendWavData(path, block));
        // The first append gets the channels interleaved in one buffer, the second one a buffer
        // for each channel. Both must give the same bytes in the file, with the second pair of
        // clicks 1700 ms later.
        WaveAudio::SplitChannels(block, block.channelData[0].data());
        ASSERT_EQ(1, WaveAudio::AppendWavData(path, block));
        ExpectClicks(path, {500, 1500, 2200, 3200});
        EXPECT_EQ(44 + 2 * int64_t(block.ByteCount()), GetFileSizeByName(path));

        ASSERT_EQ(1, WaveAudio::CopyWavRange(path, cut, 1.25, 99));
        ASSERT_EQ(1, WaveAudio::ScaleWavFile(cut, cut, 2.5f));
        // The file lasts 3.4 s, so the end at 99 is limited to that and 2.15 s remain. The cut at
        // 1250 ms moves the clicks from 1500, 2200 and 3200 to 250, 950 and 1950.
        ExpectClicks(cut, {250, 950, 1950});
        EXPECT_NEAR(2.15, ProbeNumber(cut, "a", "stream=duration"), 0.001);
        ASSERT_EQ(1, WaveAudio::ScaleWavFile(path, cut, 0.1f));
        ExpectClicks(cut, {});

        const CString raw = Path("samples.raw");
        AudioBlock extracted;
        ASSERT_EQ(1, WaveAudio::ExtractWavData(path, raw, extracted));
        EXPECT_EQ(2 * block.frameCount, extracted.frameCount);
        EXPECT_EQ(format, PcmFormat(extracted));
        EXPECT_EQ(ReadWholeFile(path)->substr(44), ReadWholeFile(raw));

        EXPECT_EQ(0, WaveAudio::CopyWavRange(path, Path("none.wav"), 3.4, 5));
        EXPECT_EQ(0, WaveAudio::AppendWavData(path, ClickingTone({1, 16, 8000}, 10)));
    }
    // Three tones, cut.wav and samples.raw. The copy that starts at the very end of the sound must
    // not create none.wav.
    EXPECT_EQ(5u, ListFilesInFolder(folder.path).size());
}

TEST_F(Wav, ALouderVoiceDoesntCrackle)
{
    const CString path = Path("a.wav");
    WavWriter writer;
    std::vector<int16_t> quiet;
    for (int i = 0; i < 44100; ++i) // with a loud syllable in every fifth of a second
        quiet.push_back(int16_t((i / 2205 % 4 ? 2000 : 15000) * std::sin(i * 2 * 3.14159265 * 441 / 44100)));
    ASSERT_TRUE(writer.Create(path, {1, 16, 44100}) && writer.Write(quiet.data(), quiet.size() * 2) &&
                writer.Close());
    ASSERT_EQ(1, WaveAudio::ScaleWavFile(path, path, 5));
    AudioBlock block;
    ASSERT_EQ(1, WaveAudio::LoadWavFile(path, block));
    ASSERT_EQ(quiet.size(), block.frameCount);
    std::vector<int16_t> loud(quiet.size());
    std::memcpy(loud.data(), block.channelData[0].data(), loud.size() * 2);
    // Five times 15000 is far above the range of 16 bits. Plain clipping would hold about 7850 of
    // the 11025 loud samples at the limit.
    EXPECT_LT(std::ranges::count_if(loud, [](int sample) { return std::abs(sample) >= 32760; }), 500);
    EXPECT_GT(std::ranges::max(loud), 32000);
    // These samples lie in a quiet part between two loud ones, where the full factor must apply
    // again: 5 * 2000 = 10000.
    EXPECT_NEAR(10000, *std::max_element(loud.begin() + 5000, loud.begin() + 6000), 20);
}

TEST_F(Wav, ASavedHeaderWithAppendedSamplesCanBePlayed)
{
    const AudioBlock block = ClickingTone({2, 16, 44100}, 2000);
    ASSERT_EQ(1, WaveAudio::SaveWavFile(Path("a.wav"), block));
    // Only a header: the samples of two seconds would take 352800 bytes. They are appended below
    // as plain bytes.
    EXPECT_EQ(48, GetFileSizeByName(Path("a.wav")));
    EXPECT_TRUE(AppendBufferToFile(Path("a.wav"), block.channelData[0].data(), block.ByteCount()));
    ExpectClicks(Path("a.wav"), {500, 1500});
    EXPECT_EQ(0, WaveAudio::SaveWavFile(Path("no folder\\a.wav"), block));
}

TEST_F(Wav, FilesOfOtherProgramsAreSplitIntoTheirChannels)
{
    // The files contain an information chunk and the long form of the format chunk.
    const CString source = "-f lavfi -i aevalsrc=0.25|-0.5:d=0.1:s=8000 ";
    for (const auto& [codec, bytes] : {std::pair{"pcm_s16le", 2u}, {"pcm_s24le", 3u}}) {
        ASSERT_EQ(0, RunFFmpeg(source + "-c:a " + codec + " " + Path("a.wav")));
        AudioBlock block;
        ASSERT_EQ(1, WaveAudio::LoadWavFileSplit(Path("a.wav"), block));
        EXPECT_EQ(800u, block.frameCount);
        ASSERT_EQ(2u, block.channelData.size());
        EXPECT_EQ(800 * bytes, block.channelData[1].size());
        // The last byte of a little-endian sample is its highest. In 16 bits, 0.25 is 0x2000 and
        // -0.5 is 0xc000, and with 24 bits the top bytes are the same.
        EXPECT_EQ(0x20, block.channelData[0].back());
        EXPECT_EQ(0xc0, block.channelData[1].back());
    }
}

TEST_F(Wav, DamagedFilesFail)
{
    const CString path = Path("a.wav"), target = Path("b.wav");
    AudioBlock block;
    EXPECT_EQ(0, WaveAudio::LoadWavFile(path, block));
    ASSERT_EQ(1, WaveAudio::AppendWavData(path, ClickingTone({2, 16, 8000}, 100)));
    const CString good = *ReadWholeFile(path);
    const auto with = [&](size_t at, char byte) { return CString(good).replace(at, 1, 1, byte); };
    // An empty file, one that ends within the format chunk, wrong RIFF and WAVE marks, another
    // sample encoding, no channels, no bits, no data chunk, and a last sample that lacks a byte.
    for (const CString& bad : {CString(), good.substr(0, 30), with(0, 'X'), with(8, 'X'), with(20, 3),
                               with(22, 0), with(34, 0), with(36, 'x'), good.substr(0, good.size() - 1)}) {
        EXPECT_TRUE(ReplaceWholeFile(path, bad));
        EXPECT_EQ(0, WaveAudio::LoadWavFileSplit(path, block));
        EXPECT_EQ(0, WaveAudio::ScaleWavFile(path, target, 2));
        EXPECT_EQ(0, WaveAudio::CopyWavRange(path, target, 0, 1));
        EXPECT_EQ(0, WaveAudio::ExtractWavData(path, target, block));
    }
    EXPECT_EQ(1u, ListFilesInFolder(folder.path).size());

    WavClip clip;
    EXPECT_EQ(1, clip.Load(path)) << "what is left of a file that was cut off";
    // 3199 of the 3200 bytes are left, which makes 799 whole frames of 4 bytes. Load() accepts the
    // same file that the functions above refuse.
    EXPECT_EQ(799u * 4, clip.data.size());
    // Byte 43 is the highest one of the data chunk's length, which now claims about 2 GB.
    EXPECT_TRUE(ReplaceWholeFile(path, with(43, 0x7f)));
    EXPECT_EQ(1, WaveAudio::LoadWavFile(path, block));
    EXPECT_EQ(800u, block.frameCount) << "and not what the file claims";
}

TEST_F(Wav, ClipsMixPlayAndSave)
{
    const PcmFormat format{1, 16, 22050};
    WavClip one, other;
    one.format = other.format = format;
    one.data = ClickingTone(format, 1000).channelData[0];
    // Takes 1500 ms from 200 ms on, so the clicks move to 300 and 1300.
    other.data = ClickingTone(format, 2000).Interleaved(22050 / 5, 22050 * 3 / 2);
    // Has to come before MixClips(), which puts its result into one. MixBuffers() keeps the longer
    // length and so the click at 1300, while MixClips() keeps the 1000 ms of one.
    const std::vector<uint8_t> longest = WaveAudio::MixBuffers({one.data, other.data}, 16);
    ASSERT_EQ(1, MixClips(one, other));
    ASSERT_EQ(1, one.Save(Path("a.wav")));
    ExpectClicks(Path("a.wav"), {300, 500});
    other.data = longest;
    ASSERT_EQ(1, other.Save(Path("b.wav")));
    ExpectClicks(Path("b.wav"), {300, 500, 1300});

    other.format.sampleRate = 8000;
    EXPECT_EQ(0, MixClips(one, other));
    EXPECT_EQ(1, one.Play());
    one.Pause();
    EXPECT_EQ(1, one.Play());
    WaitUntil([&] { return one.IsStopped(); });
}
