// Tests the parts of the MP3 engine that need no files. They also run on Linux with sanitizers.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "audio/mp3/id3fields.h"
#include "audio/mp3/mp3frames.h"
#include "spare/audio/mp3engine/engineconsole.h"
#include "spare/audio/mp3engine/engineoptions.h"
#include "spare/audio/mp3engine/stream/halfrate.h"
#include "spare/audio/mp3engine/output/pcmconverters.h"
#include "spare/audio/mp3engine/output/resampler.h"

namespace {

using Bytes = std::vector<uint8_t>;

CString FaultOf(CStringArray arguments)
{
    arguments.insert(arguments.begin(), "engine");
    try {
        ParseEngineOptions(arguments);
    } catch (const EngineError& error) {
        return error.what();
    }
    return {};
}

CStringArray Shown(const std::function<void(EngineConsole&)>& show)
{
    CStringArray lines;
    EngineConsole console;
    console.write = [&](const CString& text) { lines.push_back(text); };
    show(console);
    return lines;
}

} // namespace

TEST(Mp3EngineOptions, ReadTheWholeCommandLine)
{
    const Mp3EngineOptions options = ParseEngineOptions({"engine",
                                                         "-v",
                                                         "a.mp3",
                                                         "-s",
                                                         "-1:00",
                                                         "--time=1:30.5",
                                                         "-o",
                                                         "avi:C:\\b.mp3",
                                                         "--display=rem",
                                                         "-G",
                                                         "-m",
                                                         "--fade-in",
                                                         "-r3",
                                                         "-R",
                                                         "44.1k",
                                                         "-b24",
                                                         "--ancillary-output",
                                                         "x",
                                                         "--",
                                                         "-c.mp3"});
    EXPECT_EQ((CStringArray{"a.mp3", "-c.mp3"}), options.files);
    EXPECT_EQ(-60 * EngineSecond, options.start);
    EXPECT_EQ(EngineSecond * 61 / 2, options.stop);
    EXPECT_EQ(5 * EngineSecond, options.fadeIn);
    EXPECT_EQ("C:\\b.mp3", options.outputPath);
    EXPECT_EQ("x", options.ancillaryPath);
    EXPECT_EQ(Mp3EngineOptions::Remaining, options.shownTime);
    EXPECT_EQ(Mp3EngineOptions::Mono, options.channels);
    EXPECT_TRUE(options.usesReplayGain && !options.prefersAudiophileGain && options.hasStart &&
                options.hasStop);
    EXPECT_EQ(6, options.amplification);
    EXPECT_EQ(std::tuple(1, 3, 44100, 24),
              std::tuple(options.verbosity, options.repeat, options.sampleRate, options.bitDepth));

    // The options of another call start with their defaults, but an explicit gain is kept.
    Mp3EngineOptions loud = ParseEngineOptions({"engine", "-a", "3dB", "-Gaudio", "-A", "17", "-r"});
    EXPECT_TRUE(loud.prefersAudiophileGain && loud.ignoresVolumeTags && loud.files.empty() && !loud.hasStart);
    EXPECT_EQ(-1, loud.repeat);
    EXPECT_EQ(18, loud.TotalDecibels());
    EXPECT_EQ(1, loud.amplification);
}

TEST(Mp3EngineOptions, ReadTimesOfSeveralTerms)
{
    const std::pair<const char*, EngineTime> times[]{{"1/75", EngineSecond / 75},
                                                     {" 1:00-0.5 ", EngineSecond * 119 / 2},
                                                     {"1:2:3", 3723 * EngineSecond},
                                                     {"3/4+.25", EngineSecond}};
    for (const auto& [text, time] : times)
        EXPECT_EQ(time, ParseTimeOption(text, false, "start time")) << text;
    for (const char* text :
         {"", "x", "1:30s", "1/0", "1 2", "+", "99999999999999999999", "1:99999999999", "--1"})
        EXPECT_THROW(ParseTimeOption(text, false, "start time"), EngineError) << text;
}

TEST(Mp3EngineOptions, EndTheCallWhenTheyAreInvalid)
{
    const std::pair<CStringArray, const char*> cases[]{
        {{"-t", "0:0:0.00"}, "playing time must be positive"},
        {{"-s", "soon"}, "invalid start time specification \"soon\""},
        {{"-R", "999"}, "hertz value must be in the range 1000 to 65535 Hz"},
        {{"-R", "44.1 kHz!"}, "invalid hertz specification \"44.1 kHz!\""},
        {{"-A", "19"}, "decibel value must be in the range -175 to +18 dB"},
        {{"-a", "loud"}, "invalid decibel specification \"loud\""},
        {{"-b", "0"}, "invalid bit depth \"0\""},
        {{"-r0"}, "invalid repeat count \"0\""},
        {{"-Gx"}, "invalid Replay Gain argument \"x\""},
        {{"--display-time", ""}, "invalid display time argument \"\""},
        {{"-o", "a", "-o", "b"}, "multiple output destinations not supported"},
        {{"--unknown"}, "unknown option, or one without its value"},
        {{"-A", "-175 db"}, ""},
        {{"-R", "44100 Hz"}, ""}};
    for (const auto& [arguments, fault] : cases) EXPECT_EQ(fault, FaultOf(arguments));
}

TEST(PcmConverters, ClipAndRoundWithinFullScale)
{
    AudioStatistics statistics;
    EXPECT_EQ(0x0fffffff, ClipSample(0x0fffffff, statistics));
    EXPECT_EQ(0u, statistics.clippedSamples);
    EXPECT_EQ(0x0fffffff, ClipSample(0x10000000, statistics));
    EXPECT_EQ(-FullScale, ClipSample(-FullScale - 5, statistics));
    EXPECT_EQ(2u, statistics.clippedSamples);
    EXPECT_EQ(5, statistics.peakClipping);
    EXPECT_EQ(FullScale, statistics.peakSample);
    EXPECT_EQ(0, RoundSample(0, 16, statistics));
    EXPECT_EQ(32767, RoundSample(0x0fffffff, 16, statistics));
    EXPECT_EQ(-32768, RoundSample(-0x10000000, 16, statistics));
}

TEST(PcmConverters, WriteEveryEncoding)
{
    const std::vector<int32_t> left{0x01234560}, right{-0x08000000};
    const std::pair<PcmEncoding, Bytes> cases[]{
        {PcmU8, {0x89, 0x40}},
        {PcmS8, {0x09, 0xc0}},
        {PcmS16Le, {0x1a, 0x09, 0, 0xc0}},
        {PcmS16Be, {0x09, 0x1a, 0xc0, 0}},
        {PcmS24Le, {0x2b, 0x1a, 0x09, 0, 0, 0xc0}},
        {PcmS24Be, {0x09, 0x1a, 0x2b, 0xc0, 0, 0}},
        {PcmS32Le, {0, 0x2b, 0x1a, 0x09, 0, 0, 0, 0xc0}},
        {PcmS32Be, {0x09, 0x1a, 0x2b, 0, 0xc0, 0, 0, 0}},
    };
    for (const auto& [encoding, expected] : cases) {
        AudioStatistics statistics;
        PcmConverter converter;
        EXPECT_EQ(expected, converter.Convert(encoding, {{left, right}, false}, statistics)) << encoding.bits;
    }
}

TEST(PcmConverters, KeepQuietSoundByDithering)
{
    // This is half a step of an 8-bit sample.
    const std::vector<int32_t> quiet(10000, 1 << 20);
    for (const bool dithers : {false, true}) {
        AudioStatistics statistics;
        double sum = 0;
        for (const uint8_t value : PcmConverter().Convert(PcmS8, {{quiet, {}}, dithers}, statistics))
            sum += int8_t(value);
        EXPECT_NEAR(dithers ? 0.5 : 1, sum / double(quiet.size()), 0.02);
    }
}

TEST(PcmConverters, MulawIsDecodedWithItsPrecision)
{
    EXPECT_EQ(0xff, MulawCode(0));
    for (int32_t sample = -FullScale; sample < FullScale; sample += 99991)
        ASSERT_NEAR(sample, MulawSample(MulawCode(sample)), (1 << 15) + std::abs(sample) / 30.0);
    for (int code = 0; code < 256; ++code)
        if (code != 0x7f) { // 0x7f is a second code for zero
            EXPECT_EQ(code, MulawCode(MulawSample(uint8_t(code))));
        }
}

TEST(SoundRates, ChangeWithoutClicksBetweenTheCalls)
{
    const auto tone = [](double rate, size_t i) {
        return float(std::sin(double(i) * 440 * 2 * std::numbers::pi / rate));
    };
    Resampler resampler;
    HalfRate half;
    ASSERT_FALSE(resampler.Init(48000, 0) || resampler.Init(48001, 8000));
    ASSERT_TRUE(resampler.Init(22050, 44100));
    std::vector<float> resampled, halved;
    for (size_t first = 0; first < 22050; first += 630) {
        std::vector<float> piece(630);
        for (size_t i = 0; i < piece.size(); ++i) piece[i] = tone(22050, first + i);
        for (const float sample : resampler(piece)) resampled.push_back(sample);
        for (const float sample : half(piece)) halved.push_back(sample);
    }
    EXPECT_NEAR(44100, double(resampled.size()), 2);
    EXPECT_EQ(11025u, halved.size());
    for (size_t i = 0; i < resampled.size(); ++i) ASSERT_NEAR(tone(44100, i), resampled[i], 0.01) << i;
    for (size_t i = 31; i < halved.size(); ++i) // the output is delayed by 31 samples of the input
        ASSERT_NEAR(std::sin((double(i) - 15.5) * 440 * 2 * std::numbers::pi / 11025), halved[i], 0.01) << i;
}

TEST(LameTag, ContainsLengthAndReplayGain)
{
    const auto make = [](const char* encoder, uint32_t radio) {
        Bytes frame = MakeMp3InfoFrame(*Mp3Frame::At(Bytes{0xff, 0xfb, 0x90, 0}),
                                       {.frames = 1000, .bytes = 9999, .delay = 576, .padding = 100});
        std::copy_n(encoder, 9, &frame[156]);
        frame[171] = uint8_t(radio >> 8);
        frame[172] = uint8_t(radio);
        const uint16_t crc = Mp3InfoCrc(std::span(frame).first(190));
        frame[190] = uint8_t(crc >> 8);
        frame[191] = uint8_t(crc);
        return frame;
    };
    constexpr uint32_t threeDecibels = 1 << 13 | 3 << 10 | 30, lowered = 1 << 13 | 3 << 10 | 0x200 | 25;
    const std::tuple<const char*, uint32_t, double> cases[]{{"LAME3.97 ", threeDecibels, -3},
                                                            {"LAME3.90.", threeDecibels, 3},
                                                            {"LAME3.95.", lowered, -8.5},
                                                            {"LAME3.100", lowered, -8.5}};
    for (const auto& [encoder, radio, decibels] : cases) {
        const Bytes frame = make(encoder, radio);
        LameTag tag;
        ASSERT_TRUE(TagParse(tag, frame, {frame, 36 * 8}));
        EXPECT_TRUE(tag.hasXing && tag.hasLame && !tag.isVbr);
        EXPECT_EQ(std::tuple(1000u, 9999u, 576u, 100u),
                  std::tuple(tag.frames, tag.bytes, tag.startDelay, tag.endPadding));
        EXPECT_EQ(encoder, tag.encoder);
        EXPECT_TRUE(tag.radio.IsSet() && !tag.audiophile.IsSet());
        EXPECT_NEAR(decibels, tag.radio.Decibels(), 0.001) << encoder;
        // If the frame has a checksum, the ancillary data starts in the middle of the word "Info".
        EXPECT_TRUE(TagParse(tag, frame, {frame, 38 * 8}) && tag.hasLame);
    }
    Bytes damaged = make("LAME3UUUU", threeDecibels);
    ++damaged[180];
    LameTag tag;
    EXPECT_TRUE(TagParse(tag, damaged, {damaged, 36 * 8}));
    EXPECT_TRUE(tag.hasXing && !tag.hasLame && !tag.radio.IsSet());
    EXPECT_EQ("LAME3", tag.encoder);
    EXPECT_FALSE(TagParse(tag, damaged, {damaged, 40 * 8}));
    for (size_t size = 36; size < 192; ++size) {
        const std::span<const uint8_t> cut = std::span(damaged).first(size);
        EXPECT_EQ(size >= 40, TagParse(tag, cut, {cut, 36 * 8}));
        EXPECT_FALSE(tag.hasLame);
    }
}

TEST(LameTag, IsCheckedInFilesOfEveryKind)
{
    const std::pair<uint8_t, uint8_t> kinds[]{{0xfb, 0}, {0xfb, 0xc0}, {0xf3, 0}, {0xf3, 0xc0}};
    for (const auto& [version, mode] : kinds) {
        Bytes frame = MakeMp3InfoFrame(*Mp3Frame::At(Bytes{0xff, version, 0x90, mode}), {.delay = 576});
        frame.resize(200);
        const auto mark =
            size_t(std::ranges::search(frame, std::string_view("Info")).begin() - frame.begin());
        LameTag tag;
        EXPECT_TRUE(TagParse(tag, frame, {frame, mark * 8}) && tag.hasLame) << mark;
        // Other encoders calculate the checksum like this.
        const size_t place = mark + 154;
        frame[place] = frame[place + 1] = 0;
        const uint16_t crc = Mp3InfoCrc(std::span(frame).first(190));
        frame[place] = uint8_t(crc >> 8);
        frame[place + 1] = uint8_t(crc);
        EXPECT_TRUE(TagParse(tag, frame, {frame, mark * 8}) && tag.hasLame) << mark;
        ++frame[place];
        EXPECT_TRUE(TagParse(tag, frame, {frame, mark * 8}) && !tag.hasLame) << mark;
    }
}

TEST(Id3Fields, ContainTheVolumeInEveryVersion)
{
    constexpr char plain[] = "ID3\4\0\0\0\0\0\x10RVA2\0\0\0\6\0\0x\0\1\xf4\0\0",
                   moreHead[] = "ID3\3\0\x40\0\0\0\x1a\0\0\0\6\0\0\0\0\0\0"
                                "RVA2\0\0\0\6\0\0x\0\1\xf4\0\0",
                   stuffed[] = "ID3\3\0\x80\0\0\0\x11RVA2\0\0\0\6\0\0x\0\1\xff\0\0\0";
    const auto volume = [](const auto& text) {
        return Id3VolumeAdjustment({reinterpret_cast<const uint8_t*>(text), sizeof text - 1});
    };
    EXPECT_EQ(-6, volume(plain));
    EXPECT_EQ(-6, volume(moreHead));
    EXPECT_EQ(-0.5, volume(stuffed));
}

TEST(Id3Tag, IsReadInEveryVersionAndEncoding)
{
    const auto parse = [](const auto& text) {
        return Id3Tag::Parse({reinterpret_cast<const uint8_t*>(text), sizeof text - 1});
    };
    constexpr char second[] = "ID3\2\0\0\0\0\0\x40TT2\0\0\3\0\xc4xTCO\0\0\5\0(17)TRK\0\0\2\0"
                              "7",
                   third[] = "ID3\3\0\0\0\0\0\x40TIT2\0\0\0\x07\0\0\1\xff\xfe\x3d\xd8\x00\xde"
                             "COMM\0\0\0\x0b\0\0\0engnote\0noCOMM\0\0\0\x07\0\0\0eng\0yes",
                   fourth[] = "ID3\4\0\0\0\0\0\x40TIT2\0\0\0\5\0\0\3a\0bcTLEN\0\0\0\6\0\1\0\0\0\2\0"
                              "9TPE1\0\0\0\4\0\x0c\0abcTALB\0\0\0\x7f\0\0\0abc";
    EXPECT_EQ("Äx", parse(second).Text("TIT2"));
    EXPECT_EQ("Rock", parse(second).Genre());
    EXPECT_EQ("7", parse(second).Text("TRCK"));
    EXPECT_EQ("\xf0\x9f\x98\x80", parse(third).Text("TIT2"));
    EXPECT_EQ("ye", parse(third).Comment());
    EXPECT_EQ("a / bc", parse(fourth).Text("TIT2"));
    EXPECT_EQ("9", parse(fourth).Text("TLEN"));
    EXPECT_TRUE(parse(fourth).Text("TPE1").empty() && parse(fourth).Text("TALB").empty());

    Bytes first(128);
    std::ranges::copy(std::string_view("TAGTitle"), first.begin());
    first[127] = 8;
    EXPECT_EQ("Title", Id3Tag::ParseVersion1(first).Text("TIT2"));
    EXPECT_EQ("Jazz", Id3Tag::ParseVersion1(first).Genre());
}

TEST(EngineConsole, ShowsDamagedTexts)
{
    const CString damaged(130, '\x80'), indent(17, ' ');
    EXPECT_EQ((CStringArray{"          Title: " + damaged.substr(70) + "\n" + indent + damaged.substr(70) +
                            "\n" + indent + damaged.substr(120) + "\n"}),
              Shown([&](EngineConsole& console) { console.ShowField("Title", damaged); }));
}

TEST(EngineConsole, BreaksLongTextsAndRewritesItsStatus)
{
    const CString sixty(60, 'a'), indent(17, ' ');
    EXPECT_EQ((CStringArray{"          Title: " + sixty + "\n" + indent + "bb\n" + indent + "c\n"}),
              Shown([&](EngineConsole& console) { console.ShowField("Title", sixty + " bb\nc"); }));
    EXPECT_EQ((CStringArray{"long\r", "at  \r", "\n", "              A: b\n"}),
              Shown([](EngineConsole& console) {
                  console.ShowStatus("long");
                  console.ShowStatus("at");
                  console.ShowField("A", "b");
              }));
}
