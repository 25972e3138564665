// Tests the MP3 engine with whole files.
#include <fcntl.h>
#include <io.h>
#include <cmath>

#include "audio/mp3/mp3layout.h"
#include "spare/audio/mp3bufferplayer.h"
#include "spare/audio/mp3editing.h"
#include "spare/audio/mp3engine/mp3engine.h"
#include "spare/audio/mp3engine/mp3engineplayer.h"
#include "spare/audio/mp3engine/stream/framecontent.h"
#include "framework/wide.h"
#include "tests/audio/mp3test.h"

namespace {

using Bytes = std::vector<uint8_t>;
using Samples = std::vector<int16_t>;

// Each test makes its input with FFmpeg or builds it byte by byte, sends it through the option
// parser, an output module and the player, and compares the saved samples with FFmpeg's decoding
// or with another run of the engine. The helpers use EXPECT macros because they return values,
// which the ASSERT macros don't permit.
struct Mp3EngineCalls : Mp3Test
{
    // Writes two seconds of sound, which is loud in the left channel and quiet in the right one.
    CString Make(const CString& name, const CString& options = "-write_xing 0") const
    {
        // The amplitudes 0.6 and 0.15 let a test tell the channels apart by their loudness. The
        // caller's options follow the default bit rate, so a second `-b:a` replaces it. Passing
        // any options also drops `-write_xing 0`, unless they repeat it.
        EXPECT_EQ(0, RunFFmpeg("-f lavfi -i aevalsrc=0.6*sin(2764*t)|0.15*sin(2764*t):s=44100:d=2 -b:a 128k "
                               "-id3v2_version 0 " +
                               options + " " + Path(name)));
        return Path(name);
    }

    // Plays into a file, whose format is that of its extension.
    int Play(const CString& name, CStringArray arguments,
             const std::function<void(Mp3EnginePlayer&)>& prepare = {}) const
    {
        // The first argument stands for the program name. The caller's arguments come last, so
        // they may contain options as well as files.
        arguments.insert(arguments.begin(), {"engine", "-q", "-o", "file:" + Path(name)});
        const Mp3EngineOptions options = ParseEngineOptions(arguments);
        Mp3EnginePlayer player(options);
        // SelectOutputModule can shorten the path it is given, so it gets a copy. `prepare` runs
        // after the output is set and before anything is played, which lets a test replace
        // callbacks of the finished player.
        CString path = name;
        player.output = SelectOutputModule(path);
        if (prepare) prepare(player);
        return player.PlayPlaylist(options.files);
    }

    // Each call writes the same file again, so a test has to keep the returned samples and not the
    // file if it compares two runs.
    Samples Played(const CStringArray& arguments) const
    {
        EXPECT_EQ(0, Play("played.raw", arguments));
        return SavedSamples("played.raw");
    }
};

// Returns the root mean square. In interleaved stereo, `first` selects the channel and `step` is
// 2. Only one of `step` values is added up, so the sum is scaled: of 8 samples, 4 are added, and
// power * 2 / 8 is their mean. Without samples the result is not a number, which fails the
// comparisons of the tests.
double Loudness(const Samples& samples, size_t first = 0, size_t step = 1)
{
    double power = 0;
    for (size_t i = first; i < samples.size(); i += step) power += double(samples[i]) * samples[i];
    return std::sqrt(power * double(step) / double(samples.size()));
}

// Writes the checksum of a frame. It covers the header and this number of bits after the checksum.
void SetCrc(Bytes& frame, size_t covered)
{
    // This is the 16-bit CRC of MPEG audio, with the start value 0xffff and the polynomial 0x8005.
    uint32_t crc = 0xffff;
    // Starts at the third byte of the header, as the first two aren't covered, and jumps from bit
    // 32 to 48 to leave out the checksum itself. With 128 covered bits, it reads the bits 16 to 31
    // and 48 to 175.
    for (size_t bit = 16; bit < 48 + covered; ++bit) {
        if (bit == 32) bit = 48;
        const uint32_t next = frame[bit / 8] >> (7 - bit % 8) & 1;
        // The polynomial is applied if the bit shifted out differs from the next bit of the frame.
        crc = (crc << 1 ^ ((crc >> 15 ^ next) & 1 ? 0x8005 : 0)) & 0xffff;
    }
    frame[4] = uint8_t(crc >> 8);
    frame[5] = uint8_t(crc);
}

// Returns a frame of layer 1 with one channel, 48 kHz, 192 kbit/s and a checksum.
Bytes Layer1Frame(int index)
{
    // A frame of layer 1 has 12 * 192000 / 48000 = 48 slots of 4 bytes, which are 192 bytes. They
    // must start as zeros because `put` only sets bits.
    Bytes bytes(192);
    size_t position = 0;
    // Appends the lowest `count` bits of the value, the highest of them first. `count` is already
    // reduced when the body uses it, so it is the shift of the current bit.
    const auto put = [&](uint32_t value, int count) {
        for (; count--; ++position)
            bytes[position / 8] |= uint8_t((value >> count & 1) << (7 - position % 8));
    };
    put(0xfffe64c0, 32);
    // Leaves room for the checksum, which SetCrc can only fill in when the bits after it are
    // written.
    put(0, 16);
    // Each of the 32 subbands has a 4-bit allocation, which makes the 128 bits that the checksum
    // covers. The value 7 gives subband 1 samples of 8 bits, and 0 means that a subband has no
    // data.
    for (int subband = 0; subband < 32; ++subband) put(subband == 1 ? 7 : 0, 4);
    // Only one subband has samples, so there is only one scale factor. Index 6 stands for 2 *
    // 2^(-6/3) = 0.5.
    put(6, 6);
    // The values stay between 38 and 218, so they fit into 8 bits and avoid the code of all ones,
    // which is not allowed. Counting the samples over all frames continues the sine without a jump
    // between frames.
    for (int sample = 0; sample < 12; ++sample)
        put(uint32_t(128 + 90 * std::sin(0.3 * (12 * index + sample))), 8);
    SetCrc(bytes, 128);
    return bytes;
}

// Builds 60 frames of 384 samples each. For the listed frames only the stored checksum is changed,
// so their sound stays intact and can still be decoded when checksums are ignored.
Bytes Layer1File(const std::vector<int>& damaged)
{
    Bytes file;
    for (int index = 0; index < 60; ++index) {
        Bytes frame = Layer1Frame(index);
        if (std::ranges::count(damaged, index)) frame[4] ^= 1;
        file.insert(file.end(), frame.begin(), frame.end());
    }
    return file;
}

} // namespace

TEST_F(Mp3EngineCalls, WriteFilesThatFFmpegReads)
{
    const CString mp3 = Make("a.mp3");
    const Samples expected = ToolSamples(mp3);
    // `codec` is what FFmpeg must find in a file with a header, and `format` tells it how to read
    // one without. The depth that comes out can differ from the requested one: 99 becomes 32 bits,
    // and 12 becomes 16 bits in AIFF but 8 bits in a raw file. One step of 8-bit sound is 256 in
    // 16-bit samples, hence the wide tolerance of 1024 for the coarse formats.
    const struct
    {
        const char *name, *bits, *codec, *format;
        int tolerance;
    } cases[]{{"a.wav", "0", "pcm_s16le", "", dither},     {"b.wav", "8", "pcm_u8", "", 1024},
              {"c.wav", "24", "pcm_s24le", "", dither},    {"d.wav", "99", "pcm_s32le", "", dither},
              {"a.aif", "16", "pcm_s16be", "", dither},    {"b.aiff", "24", "pcm_s24be", "", dither},
              {"c.aif", "12", "pcm_s16be", "", dither},    {"a.au", "16", "pcm_mulaw", "", 1024},
              {"a.raw", "12", "", "-f u8 -ac 2", 1024},    {"b.pcm", "16", "", "-f s16le -ac 2", dither},
              {"a.cda", "8", "", "-f s16be -ac 2", dither}};
    for (const auto& [name, bits, codec, format, tolerance] : cases) {
        SCOPED_TRACE(name);
        // "0" is only a mark of this table: no `-b` is passed, so the default depth is tested.
        const CStringArray depth = CString(bits) == "0" ? CStringArray{mp3} : CStringArray{"-b", bits, mp3};
        ASSERT_EQ(0, Play(name, depth));
        if (!*format) {
            const CString probed = Probe(Path(name), "stream=codec_name,sample_rate");
            EXPECT_TRUE(probed.find(codec) != CString::npos && probed.find("44100") != CString::npos)
                << probed;
        }
        Samples found = ToolSamples(Path(name), format);
        // A CD sector has 2352 bytes, or 1176 samples of 16 bits, and the output is filled up to
        // whole sectors. The filling is cut off before the comparison.
        if (CString(name) == "a.cda") {
            EXPECT_EQ(0u, found.size() % (2352 / 2));
            found.resize(expected.size());
        }
        EXPECT_GE(tolerance, LargestDifference(expected, found));
    }
    ASSERT_EQ(0, Play("a.hex", {"-b", "16", "-d", "-1", mp3}));
    const CString text = *ReadWholeFile(Path("a.hex"));
    EXPECT_TRUE(text.starts_with("# 1 channel, 44100 Hz, 16-bit samples\n"));
    // The first line has 38 characters. Each sample takes 5, four hexadecimal digits and a
    // separator, and only one of the two channels is written.
    EXPECT_EQ(38 + 5 * expected.size() / 2, text.size());
    // Sample 10000 of the left channel is number 20000 of the interleaved ones. The cast restores
    // the sign: "fff0" is read as 65520 and becomes -16.
    EXPECT_NEAR(expected[20000], int16_t(std::stoi(text.substr(38 + 5 * 10000, 4), nullptr, 16)), 1);

    // A known type before the colon is accepted in capitals too and removed from the path, while
    // the colon of the drive stays. An unknown type fails even if the extension is known, and
    // leaves the path as it was.
    CString typed = "AIFF:C:\\out", unknown = "x:song.wav", none = "song";
    EXPECT_TRUE(SelectOutputModule(typed));
    EXPECT_EQ("C:\\out", typed);
    EXPECT_FALSE(SelectOutputModule(unknown) || SelectOutputModule(none));
    EXPECT_EQ("x:song.wav", unknown);
    EXPECT_EQ(-1, Play("no folder\\a.wav", {mp3}));
}

TEST_F(Mp3EngineCalls, DecodeEveryLayerAndTheFreeBitRate)
{
    CStringArray files{Make("a.mp2", "-c:a mp2 -b:a 256k"), Make("b.mp2", "-c:a mp2 -ar 24000 -b:a 64k"),
                       Save("a.mp1", Layer1File({}))};
    for (const CString& path : files) {
        SCOPED_TRACE(path);
        // With these options, FFmpeg rejects frames with a wrong checksum, so this also checks
        // what SetCrc wrote.
        const Samples tool = ToolSamples(path, "-err_detect crccheck+explode -f mp3");
        // Without this, two silent results would count as a match.
        EXPECT_GT(Loudness(tool), 1000);
        EXPECT_GE(dither, LargestDifference(tool, Played({path})));
    }
    // Without padding, all frames have the same size, so their headers don't need to contain it.
    const CString plain = Make("a.mp3", "-ar 48000 -write_xing 0");
    // At 48 kHz and 128 kbit/s, each frame has exactly 144 * 128000 / 48000 = 384 bytes. The upper
    // four bits of the third byte are the index of the bit rate, and 0 there means a free one. The
    // spans of the layout point into `free`, so their distance from its start is the place to
    // change.
    Bytes free = LoadFileToBuffer(plain);
    for (const Mp3Layout layout(free); const Mp3Layout::Bytes frame : layout.frames)
        free[size_t(frame.data() - free.data()) + 2] &= 0x0f;
    EXPECT_GE(1, LargestDifference(Played({"-d", plain}), Played({"-d", Save("free.mp3", free)})));
}

// The encoder fills each frame with sound except for the last few bits, which are zeros.
TEST_F(Mp3EngineCalls, FindTheEndOfTheSoundInFramesOfLayer2)
{
    for (const char* kind :
         {"-ar 44100 -ac 2 -b:a 256k", "-ar 48000 -ac 2 -b:a 256k", "-ar 44100 -ac 1 -b:a 48k",
          "-ar 32000 -ac 1 -b:a 48k", "-ar 24000 -ac 2 -b:a 64k"}) {
        SCOPED_TRACE(kind);
        ASSERT_EQ(0, RunFFmpeg(CString("-f lavfi -i anoisesrc=a=0.5:d=0.5 -c:a mp2 ") + kind + " " +
                               Path("a.mp2")));
        const Bytes file = LoadFileToBuffer(Path("a.mp2"));
        size_t frames = 0;
        // Goes from header to header. The assertions inside end the test if a frame is missing or
        // exceeds the file, so `at` can't run past the end.
        for (size_t at = 0; at < file.size(); ++frames) {
            const auto header = Mp3Frame::OfAnyLayerAt(std::span(file).subspan(at));
            ASSERT_TRUE(header && at + header->Bytes() <= file.size());
            const auto frame = std::span(file).subspan(at, header->Bytes());
            // `soundBits` is counted from the end of the 32-bit header. If it were too small, the
            // rest would contain bits of the noise, which are unlikely to be all zeros. The
            // position is compared with the frame size before the remaining bits are counted.
            BitReader rest{frame, 32 + FrameContent(*header, frame).soundBits};
            ASSERT_LE(rest.position, 8 * frame.size());
            ASSERT_GT(100u, rest.Left());
            while (rest.Left()) ASSERT_EQ(0u, rest.Read(1));
            at += frame.size();
        }
        // Half a second at 24 kHz is 12000 / 1152 = 10.4 frames, so even the shortest of these
        // files has more than 10.
        EXPECT_LT(10u, frames);
        ForceDeleteFile(Path("a.mp2"));
    }
}

TEST_F(Mp3EngineCalls, SilenceTheSecondOfTwoDamagedFrames)
{
    // Samples per frame of layer 1 with one channel: 12 for each of 32 subbands.
    constexpr size_t frame = 384;
    const CString path = Save("a.mp1", Layer1File({10, 20, 21}));
    const Samples whole = Played({"-d", Save("b.mp1", Layer1File({}))}), damaged = Played({"-d", path});
    ASSERT_EQ(whole.size(), damaged.size());
    for (size_t index = 0; index < 60; ++index) {
        const auto first = ptrdiff_t(index * frame);
        const Samples found(damaged.begin() + first, damaged.begin() + first + frame);
        // The frames 10 and 20 follow an intact one and must still have sound. Only frame 21,
        // which follows another damaged one, is silent.
        EXPECT_EQ(index == 21, Loudness(found) == 0) << index;
    }
    // With `-i`, wrong checksums are ignored. As nothing else is damaged, the samples equal those
    // of the intact file.
    EXPECT_EQ(whole, Played({"-d", "-i", path}));

    // In layer 3, the checksum covers the side information. It fits into a frame of the next higher bit rate.
    const Bytes plain = LoadFileToBuffer(Make("a.mp3", "-reservoir 0 -write_xing 0"));
    Bytes right, wrong;
    for (const Mp3Layout layout(plain); const Mp3Layout::Bytes old : layout.frames) {
        Bytes checked(old.begin(), old.end());
        // A cleared lowest bit of the second byte announces a checksum. Adding 0x10 to the third
        // byte raises the index of the bit rate by one, from 128 to 160 kbit/s.
        checked[1] &= 0xfe;
        checked[2] += 0x10;
        checked.insert(checked.begin() + 4, 2, 0);
        // The size is taken from the changed header, so this has to follow the changes above. The
        // frame grows by about 104 bytes, and the zeros added at its end are not part of the
        // sound.
        checked.resize(Mp3Frame::At(checked)->Bytes());
        // The side information of a stereo frame has 32 bytes at this sample rate.
        SetCrc(checked, 32 * 8);
        right.insert(right.end(), checked.begin(), checked.end());
        checked[5] ^= 1;
        wrong.insert(wrong.end(), checked.begin(), checked.end());
    }
    const Samples tool = ToolSamples(Save("right.mp3", right), "-err_detect crccheck+explode");
    EXPECT_GE(dither, LargestDifference(tool, Played({Path("right.mp3")})));
    const Samples silent = Played({"-d", Save("wrong.mp3", wrong)});
    EXPECT_EQ(tool.size(), silent.size());
    // Leaves out the first frame, which has 1152 samples for each of two channels. It is the first
    // damaged one, so it needn't be silent, but all later ones follow a damaged frame.
    EXPECT_EQ(0, Loudness({silent.begin() + 2 * 1152, silent.end()}));
}

TEST_F(Mp3EngineCalls, CallTheFunctionsOfTheDriverAtEveryStep)
{
    const Bytes file = Layer1File({20, 21});
    Bytes buffer;
    size_t given = 0, counted = 0;
    int skipped = 0;
    std::vector<bool> isSilent;
    // Passes the file in pieces that end at any place.
    const auto input = [&](MpegStream& stream) {
        if (given == file.size()) return Flow::Stop;
        // 500 is no multiple of the frame size 192, so most pieces end within a frame. The driver
        // has to keep the beginning of such a frame until the next piece arrives.
        const size_t next = std::min(given + 500, file.size());
        // The unread rest lies in the old buffer, so it is copied into a new one before the
        // assignment replaces the old contents. The stream goes on reading from `buffer`, which is
        // why it is declared outside of the callback.
        buffer = Bytes(stream.Rest().begin(), stream.Rest().end());
        buffer.insert(buffer.end(), file.begin() + ptrdiff_t(given), file.begin() + ptrdiff_t(next));
        given = next;
        stream.SetBuffer(buffer, given == file.size());
        return Flow::Continue;
    };
    const auto output = [&](MpegFrame& frame) {
        isSilent.push_back(std::ranges::all_of(frame.channels[0], [](float sample) { return sample == 0; }));
        return Flow::Continue;
    };
    // Starts the file again for each run. `prepare` comes last, so it can replace even the input
    // and output set here.
    const auto run = [&](const std::function<void(DecoderDriver&)>& prepare) {
        given = 0;
        isSilent.clear();
        DecoderDriver driver;
        driver.input = input;
        driver.output = output;
        prepare(driver);
        return driver.Run();
    };
    EXPECT_EQ(0, run([](DecoderDriver&) {}));
    ASSERT_EQ(60u, isSilent.size());
    EXPECT_EQ(1, std::ranges::count(isSilent, true));
    EXPECT_TRUE(isSilent[21]);

    // With `skip` set, it is called for each of the 60 frames, and none reaches the output.
    EXPECT_EQ(0, run([&](DecoderDriver& driver) { driver.skip = [&](const MpegStream&) { ++skipped; }; }));
    EXPECT_EQ(std::pair(60, size_t(0)), std::pair(skipped, isSilent.size()));
    int frame = 0;
    EXPECT_EQ(0, run([&](DecoderDriver& driver) {
                  // Ignores the first 33 frames. `countBytes` must receive just their bytes, 33 *
                  // 192 = 6336, and not those of the decoded frames.
                  driver.header = [&](Mp3Frame) { return frame++ < 33 ? Flow::Ignore : Flow::Continue; };
                  driver.countBytes = [&](size_t bytes) { counted += bytes; };
              }));
    EXPECT_EQ(33u * 192, counted);
    // A filter that breaks off makes the run fail, as does an input that answers with Ignore.
    EXPECT_EQ(-1, run([](DecoderDriver& driver) { driver.filter = [](MpegFrame&) { return Flow::Break; }; }));
    EXPECT_EQ(-1,
              run([](DecoderDriver& driver) { driver.input = [](MpegStream&) { return Flow::Ignore; }; }));

    // One driver is called repeatedly and must keep its state between the calls. The loop ends as
    // soon as the last piece is passed, so the call that receives it also has to output all
    // remaining frames.
    DecoderDriver resumed;
    resumed.input = input;
    resumed.output = output;
    given = 0;
    isSilent.clear();
    while (given < file.size()) ASSERT_EQ(0, resumed.RunResumable());
    EXPECT_EQ(60u, isSilent.size());
}

TEST_F(Mp3EngineCalls, FollowTheOptions)
{
    const CString path = Make("a.mp3");
    const Samples plain = Played({path});
    const double left = Loudness(plain, 0, 2), right = Loudness(plain, 1, 2);
    const size_t frames = plain.size() / 2;
    // The amplitudes differ by a factor of 4. The limit is a little lower to leave room for losses
    // of the encoder.
    ASSERT_GT(left, 3.5 * right);
    // The expected values follow from the volume and the time. -6.02 dB halves the amplitude, and
    // -20 and 13.98 dB add up to the same. Both channels have the same phase, so mixing them gives
    // the mean of their loudness. A start at -1 puts a second of silence before a second of sound,
    // which halves the mean power and divides the loudness by the root of 2.
    const struct
    {
        CStringArray options;
        double left, right; // `right` is 0 for mono
        // Number of sample frames relative to the plain file of two seconds. Starting at 0.5
        // leaves 1.5 seconds, or 0.75.
        double length = 1;
    } cases[]{{{"-1"}, left, 0},
              {{"-2"}, right, 0},
              {{"-m"}, (left + right) / 2, 0},
              {{"-a", "-6.02"}, left / 2, right / 2},
              {{"-A", "-20", "-a", "13.98"}, left / 2, right / 2},
              {{"-R", "22050"}, left, right, 0.5},
              {{"--downsample"}, left, right, 0.5},
              {{"-R", "44500"}, left, right}, // such a small difference of the sample rates is ignored
              {{"-r2"}, left, right, 2},
              {{"-s", "0.5"}, left, right, 0.75},
              {{"-s", "0.5", "-t", "1"}, left, right, 0.5},
              {{"-s", "-1", "-t", "2"}, left / std::sqrt(2), right / std::sqrt(2)}};
    for (const auto& [options, newLeft, newRight, length] : cases) {
        CStringArray arguments = options;
        arguments.push_back(path);
        const Samples found = Played(arguments);
        const size_t channels = newRight ? 2 : 1;
        SCOPED_TRACE(options[0] + " " + options.back());
        EXPECT_NEAR(length * double(frames), double(found.size() / channels), 2 * 1152);
        EXPECT_NEAR(newLeft, Loudness(found, 0, channels), 0.03 * left);
        if (newRight) {
            EXPECT_NEAR(newRight, Loudness(found, 1, channels), 0.03 * left);
        }
    }
    const Samples fading = Played({"--fade-in=1", path});
    EXPECT_NEAR(0, fading[0], dither);
    // The volume rises linearly during the first second, so after 11025 of 44100 samples a quarter
    // of the original value is expected.
    for (const size_t i : {11025u, 22050u, 33075u})
        EXPECT_NEAR(plain[2 * i] * double(i) / 44100, fading[2 * i], 50);
}

TEST_F(Mp3EngineCalls, FollowTheVolumesOfTheTags)
{
    const Bytes plain = LoadFileToBuffer(Make("a.mp3"));
    const auto tagged = [&](const CString& name, Bytes tag) {
        tag.insert(tag.end(), plain.begin(), plain.end());
        return Save(name, tag);
    };
    // Reduces the volume by 6 dB.
    constexpr char volume[] = "ID3\4\0\0\0\0\0\x10RVA2\0\0\0\6\0\0x\0\1\xf4\0\0";
    // The tag contains zeros, so its length comes from the array, without the zero that ends the
    // literal. Its volume 0xf400 is -3072 in steps of 1/512 dB, which is -6 dB.
    const CString quiet = tagged("quiet.mp3", Bytes(volume, volume + sizeof volume - 1));
    Bytes info = MakeMp3InfoFrame(*Mp3Frame::At(plain), {});
    info[171] = 1 << 5 | 3 << 2; // amplifies by 6 dB, which is ignored for this version of the encoder
    // The volume is stored in tenths of a decibel, so 60 is 6 dB.
    info[172] = 60;
    // The checksum covers the 190 bytes before it, including the two just changed, so it has to be
    // calculated after them.
    const uint16_t crc = Mp3InfoCrc(std::span(info).first(190));
    info[190] = uint8_t(crc >> 8);
    info[191] = uint8_t(crc);
    const CString radio = tagged("radio.mp3", info);

    const double before = Loudness(Played({Path("a.mp3")}));
    // `-A 0` takes the place of the volume in the tag, so the quiet file is as loud as the plain
    // one. In the cases with `-G`, only the change by `-a` remains.
    const std::pair<CStringArray, double> cases[]{{{quiet}, 0.5},
                                                  {{"-A", "0", quiet}, 1},
                                                  {{radio}, 1},
                                                  {{"-G", "-A", "3", "-a", "-6.02", radio}, 0.5},
                                                  {{"-G", "-a", "-6.02", Path("a.mp3")}, 0.5}};
    for (const auto& [arguments, factor] : cases)
        EXPECT_NEAR(factor, Loudness(Played(arguments)) / before, 0.01) << arguments[0] << arguments.back();

    ASSERT_EQ(0, Play("a.raw", {"--ancillary-output", Path("ancillary"), radio}));
    EXPECT_TRUE(ReadWholeFile(Path("ancillary"))->starts_with("Info"));
}

TEST_F(Mp3EngineCalls, ReturnOffsetsLengthsAndTags)
{
    Bytes tag(1000);
    // The size in a tag has 7 bits per byte and leaves out the 10 bytes of the tag's header: 7 *
    // 128 + 94 = 990, which makes 1000 bytes in all. The length of the text is given because it
    // contains zeros.
    std::ranges::copy(std::string_view("ID3\4\0\0\0\0\x07\x5e", 10), tag.begin());
    const Bytes plain = LoadFileToBuffer(Make("a.mp3")), withInfo = LoadFileToBuffer(Make("b.mp3", ""));
    Bytes tagged = tag;
    tagged.insert(tagged.end(), plain.begin(), plain.end());
    const CString path = Save("tagged.mp3", tagged);
    const Mp3Layout layout(tagged);
    const auto frameAt = [&](size_t index) { return layout.frames[index].data() - tagged.data(); };
    const auto offset = [](const CString& start, const CString& file) {
        return Mp3EngineByteOffset({"progfile", "-q", "-s", start, "-t", "00:00:01", file});
    };
    EXPECT_EQ(0, offset("0", Path("a.mp3")));
    EXPECT_EQ(1000, offset("0", path));
    EXPECT_EQ(Mp3Layout(withInfo).frames[0].data() - withInfo.data(), offset("0", Path("b.mp3")));
    // The end time of a frame still belongs to it.
    EXPECT_EQ(frameAt(48), offset("1.27", path));
    // Frame 48 ends at 49 * 1152 / 44100 = 1.28 seconds exactly, so this time is the limit between
    // two frames.
    EXPECT_EQ(frameAt(48), offset("1.28", path));
    // A time after the end gives the size of the file, whereas a missing file or an unreadable
    // time gives -1.
    EXPECT_EQ(std::ssize(tagged), offset("10", path));
    EXPECT_EQ(-1, offset("0", Path("missing.mp3")));
    EXPECT_EQ(-1, offset("soon", path));
    const int descriptor = _wopen(Wide(path).c_str(), _O_RDONLY | _O_BINARY);
    // The file is read through the descriptor, so the name in the arguments doesn't matter. The
    // call also closes the descriptor, which is why closing it again fails below.
    EXPECT_EQ(frameAt(48), Mp3EngineByteOffsetFrom(descriptor, {"progfile", "-q", "-s", "1.27", "any"}));
    EXPECT_EQ(-1, _close(descriptor));
    EXPECT_EQ(-1, Mp3EngineByteOffsetFrom(-1, {"progfile", "-q", "-s", "1.27", path}));

    EXPECT_EQ(2, Mp3EngineProbe({"progfile", "-q", path}));
    EXPECT_EQ(0, Mp3EngineProbe({"progfile", "-q", Path("missing.mp3")}));
    EXPECT_EQ(0, Mp3EngineScanHeaders({"progfile", "-q", path}));
    ASSERT_EQ(0,
              Mp3EngineCopyTags({"progfile", "-q", "-s", "1", "-t", "1", path, "-o", "avi:" + Path("tags")}));
    // The time range in the arguments doesn't shorten the tag, and no sound is written after it.
    EXPECT_EQ(tag, LoadFileToBuffer(Path("tags")));
    EXPECT_EQ(4, Mp3EngineCopyTags({"progfile", "-q", path, "-o", "avi:" + Path("no folder\\tags")}));
}

TEST_F(Mp3EngineCalls, KeepOldFilesAfterAFailure)
{
    const CString path = Make("a.mp3"), old = Save("old", Bytes(50));
    const Bytes whole = LoadFileToBuffer(path);
    // The output is the input file under another spelling. This has to be noticed before the
    // output is opened, or the input would be emptied. The next calls check the same for the
    // ancillary output and for the sound.
    EXPECT_EQ(4, Mp3EngineCopyTags({"progfile", "-q", path, "-o", "avi:" + Path(".\\A.mp3")}));
    EXPECT_EQ(4, Mp3EngineCopyTags({"progfile", "-q", Path("missing.mp3"), "-o", "avi:" + old}));
    EXPECT_EQ(-1, Play("b.raw", {"--ancillary-output", Path("A.MP3"), path}));
    EXPECT_EQ(-1, Play("a.raw", {Save("a.raw", whole)}));
    EXPECT_EQ(whole, LoadFileToBuffer(path));
    EXPECT_EQ(whole, LoadFileToBuffer(Path("a.raw")));
    CreateDirectoryW(Wide(Path("folder")).c_str(), nullptr);
    Save("old.raw", Bytes(9));
    // A folder exists but can't be read as a file. In both cases the sizes checked below show that
    // neither output was opened for writing, as that would have cut the old contents.
    for (const char* unreadable : {"missing.mp3", "folder"})
        EXPECT_EQ(-1, Play("old.raw", {"--ancillary-output", Save("ancillary", Bytes(7)), Path(unreadable)}));
    EXPECT_EQ(7, GetFileSizeByName(Path("ancillary")));
    EXPECT_EQ(9, GetFileSizeByName(Path("old.raw")));
    EXPECT_EQ(50, GetFileSizeByName(old));
    // The output is created if at least one file can be played.
    EXPECT_EQ(-1, Play("new.raw", {"--ancillary-output", Path("ancillary"), Path("missing.mp3"), path}));
    EXPECT_LT(7, GetFileSizeByName(Path("new.raw")));

    // A tag that is longer than the file is ignored.
    Bytes cut(100);
    std::ranges::copy(std::string_view("ID3\4\0\0\0\0\x07\x5e", 10), cut.begin());
    // The tag claims 1000 bytes, but the file has 100. This counts as a success without tags, so
    // the old output is replaced by an empty file, unlike after the failures above.
    EXPECT_EQ(0, Mp3EngineCopyTags({"progfile", "-q", Save("cut.mp3", cut), "-o", "avi:" + old}));
    EXPECT_EQ(0, GetFileSizeByName(old));
}

TEST_F(Mp3EngineCalls, EditBytesByTime)
{
    const CString path = Make("a.mp3", "-id3v2_version 3 -write_id3v1 1 -metadata title=Tone");
    const int64_t size = GetFileSizeByName(path);
    // A time of -1 stands for the end of the sound, which lies before the ID3v1 tag of 128 bytes.
    EXPECT_EQ(size - 128, Mp3ByteOffsetAt(path, -1));
    EXPECT_EQ(-1, Mp3ByteOffsetAt(Path("missing.mp3"), -1));
    // 128 kbit/s are 16000 bytes per second. The tolerance is about one frame, which has up to 418
    // bytes.
    EXPECT_NEAR(16000, double(Mp3BytesPerSecond(path)), 420);
    EXPECT_EQ(2, ProbeMp3File(path));
    const Bytes range = ReadMp3Range(path, 0.5, 1);
    EXPECT_EQ(range, ReadMp3RangeFrom(_wopen(Wide(path).c_str(), _O_RDONLY | _O_BINARY), 0.5, 1));
    EXPECT_TRUE(ReadMp3RangeFrom(-1, 0.5, 1).empty());

    EXPECT_EQ(std::ssize(range), CopyMp3FramesRange(path, 0.5, 1, Path("copy.mp3")));
    EXPECT_EQ("Tone", ProbeText(Path("copy.mp3"), "a", "format_tags=title"));
    // The range is given by its start and its end, so 0.5 and 1 make 500 milliseconds. This
    // differs from `-t`, which is a length. A frame lasts 26 milliseconds, so the tolerance allows
    // for one more or less.
    EXPECT_NEAR(500, DecodedLength(Path("copy.mp3")), 30);
    ASSERT_EQ(1, AppendMp3Data(range, path));
    EXPECT_NEAR(2500, DecodedLength(path), 30);
    EXPECT_EQ(0, CopyMp3FramesRange(Path("missing.mp3"), 0, 1, Path("none.mp3")));
    EXPECT_EQ(0, GetFileSizeByName(Path("none.mp3")));
}

TEST_F(Mp3EngineCalls, PlayOnTheSoundCardAndFromMemory)
{
    const CString path = Make("a.mp3");
    const auto secondsOf = [](const std::function<void()>& work) {
        const ULONGLONG start = GetTickCount64();
        work();
        return double(GetTickCount64() - start) / 1000;
    };
    // One of the two seconds is left after the start time. The lower limit shows that the call
    // returns only after the sound was played.
    EXPECT_LT(0.9, secondsOf([&] {
                  EXPECT_EQ(0, Mp3EngineRun({"progfile", "-q", "-s", "0:0:1.00", path}));
              }));
    EXPECT_EQ(0, Mp3EngineRunPlain({"progfile", "-q", "-s", "0:0:0.50", "-t", "0:0:0.20", path}));
    EXPECT_EQ(4, Mp3EngineRun({"progfile", "-q", Path("missing.mp3")}));
    EXPECT_EQ(4, Mp3EngineRun({"progfile", "-q", "-t", "0:0:0.00", path}));
    EXPECT_EQ(4, Mp3EngineRun({"progfile", "-q"}));

    // A key is pressed before any sound is played.
    Mp3EnginePlayer ended(ParseEngineOptions({"engine", "-q"}));
    ended.output = MakeWaveOutModule();
    DWORD priority = 0;
    // The priority can only be seen while the player runs, so the callback records it before it
    // ends the playing. Afterwards, the normal priority must be back.
    ended.readKey = [&](bool) {
        priority = GetPriorityClass(GetCurrentProcess());
        return 'q';
    };
    EXPECT_EQ(0, ended.PlayPlaylist({path}));
    EXPECT_EQ(DWORD(HIGH_PRIORITY_CLASS), priority);
    EXPECT_EQ(DWORD(NORMAL_PRIORITY_CLASS), GetPriorityClass(GetCurrentProcess()));

    const Bytes file = LoadFileToBuffer(path);
    Mp3BufferPlayer waiting;
    // The file lasts two seconds, so less than one second shows that these calls don't wait for
    // the sound. An empty buffer is accepted as well.
    EXPECT_GT(
        1, secondsOf([&] { EXPECT_TRUE(waiting.PlayBuffer(file, false) && waiting.PlayBuffer({}, false)); }));
    waiting.FreeEngine();
    // The player is created within the measured work, so the time includes its destruction. Pieces
    // of 5000 bytes cut through frames, and the second argument alternates between them.
    EXPECT_LT(1.9, secondsOf([&] {
                  Mp3BufferPlayer player;
                  for (size_t at = 0; at < file.size(); at += 5000)
                      ASSERT_TRUE(
                          player.PlayBuffer({file.begin() + ptrdiff_t(at),
                                             file.begin() + ptrdiff_t(std::min(at + 5000, file.size()))},
                                            at % 10000 == 0));
              }));
}

TEST_F(Mp3EngineCalls, AreControlledByKeys)
{
    const CString path = Make("a.mp3");
    // Two channels of 1152 samples make one frame.
    const int whole = int(Played({path}).size() / 2 / 1152);
    // Each key is pressed before the frame with this number or during a pause. The last members are the
    // numbers of frames that are played of each file.
    const struct
    {
        // The expected numbers show the effect of each key. '<' in the second file goes back to
        // the first, so both files are played once more. Pausing and continuing with 'p' loses
        // nothing, but 'p' after 's' starts the file again, so the 10 frames heard before are
        // added.
        std::vector<std::pair<int, char>> keys;
        int frames;
    } cases[]{{{}, 2 * whole},
              {{{10, 'f'}}, 10 + whole},
              {{{10, 'q'}}, 10},
              {{{20, 'b'}}, 20},
              {{{whole + 9, '<'}}, whole + 9 + 2 * whole},
              {{{10, 'p'}, {0, 'p'}}, 2 * whole},
              {{{10, 's'}, {0, 'p'}}, 10 + 2 * whole},
              {{{10, 'p'}, {0, 'q'}}, 10}};
    for (const auto& [keys, frames] : cases) {
        size_t next = 0;
        int frame = 0;
        // The player asks once before each frame, and with `waits` during a pause. Only the former
        // calls are counted, over both files, so whole + 9 lies in the second one. During a pause
        // the next key is returned at once, whatever its number. The keys must be in the order of
        // their frames, since only the next one is compared.
        const auto readKey = [&](bool waits) {
            const bool isPressed = next < keys.size() && (waits || frame == keys[next].first);
            frame += !waits;
            return isPressed ? keys[next++].second : -1;
        };
        EXPECT_EQ(0,
                  Play("keys.raw", {path, path}, [&](Mp3EnginePlayer& player) { player.readKey = readKey; }));
        EXPECT_EQ(frames, int(SavedSamples("keys.raw").size() / 2 / 1152))
            << (keys.empty() ? ' ' : keys[0].second);
    }
}

TEST_F(Mp3EngineCalls, RestartAfterAStopAndShowTheGain)
{
    const Bytes once = LoadFileToBuffer(Make("a.mp3"));
    Bytes thrice;
    for (int i = 0; i < 3; ++i) thrice.insert(thrice.end(), once.begin(), once.end());
    const CString path = Save("b.mp3", thrice);
    // `heard` frames are more than four seconds.
    const int whole = int(Played({path}).size() / 2 / 1152), heard = 200;
    constexpr char ctrlP = 16;
    int frame = 0;
    CString shown;
    EXPECT_EQ(0, Play("keys.raw", {"-v", "-a", "2", path, path}, [&](Mp3EnginePlayer& player) {
                  player.console.write = [&](const CString& text) { shown += text; };
                  // The stop comes in the second file after `heard` frames. Ctrl+P then goes back
                  // to the first file, and both are played in full: whole + heard + 2 * whole
                  // frames. The return type is given because the results mix characters and
                  // numbers.
                  player.readKey = [&](bool waits) -> int {
                      if (waits) return ctrlP;
                      if (++frame == 10) player.ShowMessage("lasts", true);
                      return frame == 5 ? '=' : frame == whole + heard ? 's' : -1;
                  };
              }));
    EXPECT_NEAR(3 * whole + heard, double(SavedSamples("keys.raw").size() / 2 / 1152), 1);
    EXPECT_NE(CString::npos, shown.find("+2.0 dB gain"));
    // The first and the last place differ only if the message was written at least twice.
    EXPECT_LT(shown.find("lasts"), shown.rfind("lasts")) << "it stays when the time changes";
}

TEST_F(Mp3EngineCalls, FindTheSameAncillaryDataInEveryPiece)
{
    const Bytes file = LoadFileToBuffer(Make("a.mp3"));
    // Passes the file in pieces of the given size and discards the sound. The ancillary data is
    // read while the player still exists, so Finish has to write all of it.
    const auto ancillaryOf = [&](size_t pieceBytes) {
        Mp3EnginePlayer player(ParseEngineOptions({"engine", "-q", "--ancillary-output", Path("ancillary")}));
        CString nowhere = "null:";
        player.output = SelectOutputModule(nowhere);
        EXPECT_EQ(0, player.Begin());
        for (size_t at = 0; at < file.size(); at += pieceBytes)
            EXPECT_EQ(0,
                      player.PlayPiece(std::span(file).subspan(at, std::min(pieceBytes, file.size() - at))));
        EXPECT_EQ(0, player.Finish());
        return LoadFileToBuffer(Path("ancillary"));
    };
    const Bytes whole = ancillaryOf(file.size());
    // Two empty results would also be equal, so the data must exist.
    EXPECT_FALSE(whole.empty());
    EXPECT_EQ(whole, ancillaryOf(1)) << "each frame first ends where the buffer ends";
}

TEST_F(Mp3EngineCalls, RefuseALowRateForEveryFileOfAList)
{
    const CString path = Make("a.mp3");
    CString shown;
    EXPECT_EQ(-1, Play("low.raw", {"-v", "-R", "7000", path, path}, [&](Mp3EnginePlayer& player) {
        player.console.write = [&](const CString& text) { shown += text; };
    }));
    EXPECT_TRUE(SavedSamples("low.raw").empty());
    const CString line = ">> " + path + "\n";
    // The line must appear at least twice, once for each file. This shows that the refusal of the
    // first file doesn't end the list. If the line were missing, both searches would give the same
    // result and the test would fail.
    EXPECT_NE(shown.find(line), shown.rfind(line)) << shown;
}

TEST_F(Mp3EngineCalls, SkipUnreadableFilesOfAList)
{
    const CString path = Make("a.mp3");
    const size_t size = Played({path}).size();
    // The missing file makes the result -1, but the other one is still played, twice because of
    // `-r2`. Options may follow the files.
    EXPECT_EQ(-1, Play("rest.raw", {Path("missing.mp3"), path, "-r2", "-z"}));
    EXPECT_EQ(2 * size, SavedSamples("rest.raw").size());
}
