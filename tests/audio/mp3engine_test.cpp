/*
 * Tests decoding, editing and playing MP3 files without encoding them again. Make produces files
 * of several kinds from the clicking tone, and the FFmpeg tool serves as the reference for the
 * decoded samples. Edits work on whole frames, so their clicks are compared with a tolerance of
 * one frame, while the decoder is compared sample by sample. Mp3Layout splits a file into head,
 * frames and tail, which lets the tests check that the tags survive and that only whole frames are
 * added.
 */
#include <cmath>

#include "spare/audio/mp3editing.h"
#include "audio/mp3/mp3player.h"
#include "audio/mp3/mp3reader.h"
#include "skin/skinhost.h"
#include "tests/audio/mp3test.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

namespace {

struct Kind
{
    int rate;
    const char* options;
    // Rates below 32000 Hz have half as many samples per frame: 1152 at 44100 Hz and 576 at 22050
    // Hz both last 26.1 milliseconds, while 48000 Hz gives 24.
    double FrameMilliseconds() const { return (rate < 32000 ? 576 : 1152) * 1000.0 / rate; }
};
constexpr Kind tagged{44100, "-b:a 128k -metadata title=Tone -write_id3v1 1"};
// The tests also pick entries by index: 1 must have no tag, and 2 must have another sample rate
// than `tagged`.
constexpr Kind kinds[] = {tagged,
                          {44100, "-b:a 128k -id3v2_version 0 -write_xing 0"},
                          {48000, "-q:a 4 -metadata title=Tone -write_id3v1 1"},
                          {22050, "-q:a 6 -ac 1 -id3v2_version 0"}};

struct Host : SkinHost
{
    void ShowHelp() override {}
};

struct Mp3Engine : Mp3Test
{
    const Host host; // for the window that is shown if a file is opened slowly

    CString Make(const CString& name, const Kind& kind, int milliseconds) const
    {
        const CString wav = Path(name + ".wav"), mp3 = Path(name + ".mp3");
        // The WAV data is appended, so a file left by an earlier call with this name has to go
        // first.
        ForceDeleteFile(wav);
        WaveAudio::AppendWavData(wav, ClickingTone({2, 16, kind.rate}, milliseconds));
        EXPECT_EQ(0, RunFFmpeg("-i " + wav + " " + kind.options + " " + mp3));
        return mp3;
    }
};

// Takes the file by value because the reader takes it over. The times are in seconds, and a length
// of 0 means up to the end.
std::vector<int16_t> Decode(std::vector<uint8_t> file, double start = 0, double length = 0)
{
    Mp3Reader reader;
    EXPECT_TRUE(reader.Open(std::move(file), start, length));
    std::vector<int16_t> all;
    for (std::vector<int16_t> more; !(more = reader.Read()).empty();)
        all.insert(all.end(), more.begin(), more.end());
    return all;
}

void ExpectWithinAFrame(const CString& path, const Kind& kind, const std::vector<double>& times)
{
    const std::vector<double> found = ClickTimes(path);
    // Stops here if a click is missing or repeated, since the loop below compares them pairwise.
    ASSERT_EQ(times.size(), found.size()) << path;
    for (size_t i = 0; i < times.size(); ++i)
        EXPECT_NEAR(times[i], found[i], kind.FrameMilliseconds()) << path;
}

} // namespace

TEST_F(Mp3Engine, DecodesAnyPartLikeTheFFmpegTool)
{
    for (const Kind& kind : kinds) {
        SCOPED_TRACE(kind.options);
        const CString path = Make("a", kind, 3000);
        const std::vector<uint8_t> file = LoadFileToBuffer(path);
        const std::vector<int16_t> tool = ToolSamples(path, "-err_detect explode"), whole = Decode(file);
        ASSERT_EQ(tool.size(), whole.size());
        EXPECT_GE(dither, LargestDifference(whole, tool));

        // The number of samples in a second for all channels together, as they are interleaved.
        const size_t second = size_t(kind.rate * Mp3Layout(file).First().Channels());
        // The part starts within a frame, so the decoder has to prepare with earlier frames and
        // drop what it doesn't need. A start of -1 asks for a second of silence before the sound.
        const std::vector<int16_t> part = Decode(file, 2.48, 0.2), late = Decode(file, -1, 2);
        ASSERT_EQ(second / 5, part.size());
        EXPECT_GE(dither, LargestDifference(part, std::span(tool).subspan(second * 248 / 100, part.size())));
        ASSERT_EQ(2 * second, late.size());
        // The count equals the length only if the whole first second is zero.
        EXPECT_EQ(ptrdiff_t(second), std::count(late.begin(), late.begin() + ptrdiff_t(second), 0));
        EXPECT_GE(dither, LargestDifference(std::span(late).subspan(second), std::span(tool).first(second)));
        // Past the end of the three seconds there is nothing, not even silence.
        EXPECT_TRUE(Decode(file, 4).empty());
    }
}

TEST_F(Mp3Engine, FollowsTheVolumeOfTheTag)
{
    const std::vector<uint8_t> plain = LoadFileToBuffer(Make("a", kinds[1], 1000));
    // The tag contains a title, an amplification of 6 dB for one loudspeaker, and a reduction of 6 dB for
    // all.
    constexpr char tag[] = "ID3\4\0\0\0\0\0\x22"
                           "TIT2\0\0\0\2\0\0\0x"
                           "RVA2\0\0\0\x0c\0\0n\0\2\x0c\0\x10\1\1\1\xf4\0\0";
    std::vector<uint8_t> file = plain;
    // The literal ends with a zero that sizeof counts but that isn't part of the tag.
    file.insert(file.begin(), tag, tag + sizeof tag - 1);
    const std::vector<int16_t> quiet = Decode(file), loud = Decode(plain);
    ASSERT_EQ(loud.size(), quiet.size());
    // The factor is about 0.501. It applies to both channels, so the amplification for a single
    // loudspeaker must have been ignored.
    EXPECT_GE(2 * dither, LargestDifference(quiet, loud, std::pow(10, -6.0 / 20)));
}

TEST_F(Mp3Engine, EditsKeepTheClicksWithinAFrame)
{
    for (const Kind& kind : kinds) {
        SCOPED_TRACE(kind.options);
        const CString a = Make("a", kind, 3000), b = Make("b", kind, 1210);
        const std::vector<uint8_t> original = LoadFileToBuffer(a);
        // If the file doesn't say how much silence its encoder has added, that silence is part of its sound.
        const double late = ClickTimes(a).at(0) - 500, aLength = DecodedLength(a), bLength = DecodedLength(b);
        // Shifts the expected times by the encoder's silence if it is audible in this kind of
        // file.
        const auto at = [&](std::vector<double> times) {
            for (double& time : times) time += late;
            return times;
        };

        // From 1200 to 2800 milliseconds the clicks at 1500 and 2500 remain, now at 300 and 1300.
        const std::vector<uint8_t> cut = ReadMp3Range(a, 1.2, 2.8);
        ExpectWithinAFrame(Save("cut.mp3", cut), kind, at({300, 1300}));
        ASSERT_EQ(1, InsertMp3DataAt(cut, Save("data.mp3", original), 0.9));
        // The cut is 1600 long and goes in at 900. Its clicks land at 1200 and 2200, and the old
        // ones at 1500 and 2500 move to 3100 and 4100.
        ExpectWithinAFrame(Path("data.mp3"), kind, at({500, 1200, 2200, 3100, 4100}));
        ASSERT_EQ(1, InsertMp3FileAt(b, Save("file.mp3", original), 2));
        // b has a single click at 500, which lands at 2500. The last click of the original moves
        // back by the length of b.
        ExpectWithinAFrame(Path("file.mp3"), kind, at({500, 1500, 2500, 2500 + bLength}));

        const CString joined = Save("joined.mp3", {});
        // Appending to an empty file has to copy the source exactly, including its tags.
        ASSERT_EQ(1, AppendMp3File(a, joined));
        EXPECT_EQ(original, LoadFileToBuffer(joined));
        // The product is 1 only if both calls return 1. The second one appends to a file that has
        // already been joined.
        ASSERT_EQ(1, AppendMp3File(b, joined) * AppendMp3File(b, joined));
        ExpectWithinAFrame(joined, kind, at({500, 1500, 2500, aLength + 500, aLength + bLength + 500}));
        EXPECT_NEAR(aLength + 2 * bLength, DecodedLength(joined), kind.FrameMilliseconds());
        // The duration in the file's header includes the encoder's silence.
        EXPECT_NEAR(aLength + 2 * bLength, 1000 * ProbeNumber(joined, "a", "stream=duration"), 100);

        const std::vector<uint8_t> result = LoadFileToBuffer(joined);
        // The tags around the sound stay those of the first file, and none of b's may end up
        // between the frames.
        EXPECT_TRUE(std::ranges::equal(Mp3Layout(original).head, Mp3Layout(result).head));
        EXPECT_TRUE(std::ranges::equal(Mp3Layout(original).tail, Mp3Layout(result).tail));
    }
}

// Some data of a frame is stored in the previous frames, which a cut may remove.
TEST_F(Mp3Engine, AJoinLosesNoSoundAndAddsNoNoise)
{
    // At 256 kbit/s one more frame after the joint may differ from the original.
    for (const auto& [bitRate, lostFrames] : {std::pair{64, 0}, {128, 0}, {256, 1}}) {
        SCOPED_TRACE(bitRate);
        const CString options = Format("-b:a %dk -write_xing 0", bitRate);
        const CString path = Make("a", {44100, options.c_str()}, 2000);
        const std::vector<uint8_t> file = LoadFileToBuffer(path);
        // `joint` is the frame that contains the end of the first second.
        constexpr size_t joint = 38, frame = 2 * 1152;
        // Without borrowed data in this frame, the test would pass without testing the difficult
        // case.
        ASSERT_LT(0u, Mp3ReservoirBytes(Mp3Layout(file).frames.at(joint)));
        const std::vector<int16_t> before = ToolSamples(path, "-err_detect explode");
        // This part lies before the first click at 500, so it brings no loud sound of its own.
        const std::vector<uint8_t> cut = ReadMp3Range(path, 0.1, 0.3);
        ASSERT_EQ(1, InsertMp3DataAt(cut, path, 1));

        const std::vector<int16_t> after = ToolSamples(path, "-err_detect explode");
        ASSERT_EQ(before.size() + Mp3Layout(cut).frames.size() * frame, after.size());
        // The first frame after the joint fades in.
        const size_t rest = before.size() - (joint + 1 + size_t(lostFrames)) * frame;
        EXPECT_GE(1, LargestDifference(std::span(after).last(rest), std::span(before).last(rest)));
        // The range goes from about 966 to 1280 milliseconds. No click falls into it, so a loud
        // sample would be noise from the joint.
        EXPECT_GT(4000, std::ranges::max(std::span(after).subspan((joint - 1) * frame, 12 * frame)));
    }
}

TEST_F(Mp3Engine, AFailedEditDoesntChangeTheTarget)
{
    const CString target = Make("a", tagged, 1000), text = Save("text.mp3", std::vector<uint8_t>(99, 'x'));
    const std::vector<uint8_t> before = LoadFileToBuffer(target);
    // A missing file, a file without any frame, and one with 48000 instead of 44100 Hz.
    for (const CString& source : {Path("missing.mp3"), text, Make("faster", kinds[2], 500)})
        EXPECT_EQ(0, AppendMp3File(source, target)) << source;
    EXPECT_EQ(0, AppendMp3File(target, text));
    EXPECT_EQ(0, AppendMp3File(text, Path("new.mp3")));
    EXPECT_EQ(0, AppendMp3File(target, Path("no folder\\new.mp3")));
    // The end lies before the start, which gives an empty result.
    EXPECT_TRUE(ReadMp3Range(target, 0.8, 0.2).empty());
    EXPECT_EQ(before, LoadFileToBuffer(target));
    EXPECT_EQ(99, GetFileSizeByName(text));
}

TEST_F(Mp3Engine, ThePlayerPausesStopsAndPlaysAPart)
{
    // Long enough not to end by itself during the waits below.
    const CString path = Make("a", tagged, 60000);
    Mp3Player player;
    ASSERT_TRUE(player.Play(path));
    ASSERT_TRUE(WaitUntil([&] { return player.PlayedSeconds() > 0.1; }));
    player.Pause();
    const double paused = player.PlayedSeconds();
    Sleep(100);
    EXPECT_EQ(paused, player.PlayedSeconds());
    // A paused player still counts as playing.
    EXPECT_TRUE(player.IsPlaying());
    player.Resume();
    ASSERT_TRUE(WaitUntil([&] { return player.PlayedSeconds() > paused; }));

    // Starts another sound without a Stop in between.
    ASSERT_TRUE(player.Play(path, 30, 0.3));
    ASSERT_TRUE(WaitUntil([&] { return !player.IsPlaying(); }));
    // The time counts from the start of the part, not of the file, and can still be read after the
    // end.
    EXPECT_NEAR(0.3, player.PlayedSeconds(), 0.001);

    ASSERT_TRUE(player.Play(path));
    // Windows would refuse this if the player kept the file open while playing.
    EXPECT_TRUE(ForceDeleteFile(path));
    player.Stop();
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_FALSE(player.Play(path));
    // Make has left this file, so it exists but isn't an MP3 file.
    EXPECT_FALSE(player.Play(Path("a.wav")));
}
