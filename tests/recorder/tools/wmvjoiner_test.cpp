#include "recorder/tools/wmv/wmvjoiner.h"

#include "common/files/fileaccess.h"
#include "common/files/textfile.h"
#include "framework/file.h"
#include "tests/recorder/capture/capturefixture.h"
#include "recfile/stored/bytesource.h"
#include "recorder/tools/wmv/wmvheader.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

namespace {

struct WmvJoining : testing::Test
{
    CString Path(const CString& name) const { return recorder.folder.path + "\\" + name; }
    CString Write(const CString& name, TestClip film) const
    {
        film.seconds = 2;
        film.options = "-c:v wmv2 -q:v 2";
        EXPECT_TRUE(film.Write(Path(name)));
        return Path(name);
    }
    // Copies the file with a title, a marker at one second, and the streams in the given order.
    CString Titled(const CString& source, const CString& title, const char* order) const
    {
        EXPECT_TRUE(WriteTextToFile(Path("tags.txt"),
                                    ";FFMETADATA1\ntitle=" + title +
                                        "\n[CHAPTER]\nTIMEBASE=1/1000\nSTART=1000\nEND=1500\ntitle=" + title +
                                        "\n"));
        const CString path = Path(title + ".wmv");
        EXPECT_EQ(RunFFmpeg(Format(R"(-i "%s" -i "%s" -map_metadata 1 %s -c copy "%s")", source.c_str(),
                                   Path("tags.txt").c_str(), order, path.c_str())),
                  0);
        return path;
    }
    // Adds an object to the header that marks the file as protected.
    CString Protected(const CString& source) const
    {
        CString bytes = *ReadWholeFile(source);
        CString object("\x14\xE6\x8A\x29\x22\x26\x17\x4C\xB9\x35\xDA\xE0\x7E\xE9\x28\x9C\x1C");
        object.resize(0x1C);
        EXPECT_TRUE(ReplaceWholeFile(Path("locked.wmv"), bytes.insert(30, object)));
        return Path("locked.wmv");
    }

    // Changes the number of the sound format and the average rate in the header, but not the sound.
    CString WithSound(const CString& source, const CString& name, uint16_t format,
                      uint32_t bytesPerSecond) const
    {
        CString bytes = *ReadWholeFile(source);
        const CString header("\x61\x01\x02\0\x44\xAC\0\0", 8); // WMA 2, two channels, 44,100 Hz
        const size_t at = bytes.find(header);
        EXPECT_NE(at, CString::npos);
        std::memcpy(&bytes[at], &format, sizeof format);
        std::memcpy(&bytes[at + header.size()], &bytesPerSecond, sizeof bytesPerSecond);
        EXPECT_TRUE(ReplaceWholeFile(Path(name), bytes));
        return Path(name);
    }

    const TestRecorder recorder;
};

} // namespace

TEST_F(WmvJoining, AppendsPicturesSoundAndMarkersOverOneOfItsInputs)
{
    const CString first = Titled(Write("1.wmv", {}), "one", "-map 0:v -map 0:a");
    const CString second = Titled(Write("2.wmv", {.firstNumber = 50}), "two", "-map 0:a -map 0:v");
    // The film is slightly longer than two seconds, because the last block of sound is filled with silence.
    const double seconds = ProbeNumber(first, "v", "stream=duration");
    std::vector<double> clicks = ClickTimes(first), progress;
    ASSERT_EQ(clicks.size(), 2u);
    for (size_t i = 0; i < 4; ++i) clicks.push_back(clicks[i] + 1000 * seconds);
    ASSERT_TRUE(JoinWmvFiles(first, {first, second, Write("3.wmv", {.firstNumber = 100})}, [&](double part) {
        progress.push_back(part);
        return true;
    }));
    EXPECT_TRUE(std::ranges::is_sorted(progress) && progress.front() < 0.1 && progress.back() > 0.9);
    EXPECT_EQ(FrameNumbers(first), Counting(0, 149));
    EXPECT_TRUE(AreNear(ClickTimes(first), clicks, 10));
    EXPECT_EQ(Probe(first, "chapter=start_time:chapter_tags=title:format_tags=title"),
              Format("start_time=1.000000\nTAG:title=one\nstart_time=%f\nTAG:title=two\nTAG:title=one\n",
                     1 + seconds));
}

TEST_F(WmvJoining, KeepsTheBannerTheCopyrightAddressAndTheIdOfTheCd)
{
    using namespace std::string_literals;
    // An image of the type 1 with the bytes "PN", its address "b", and the copyright address "c".
    const CString branding =
        "\xFA\xB3\x11\x22\x23\xBD\xD2\x11\xB4\xB7\0\xA0\xC9\x55\xFC\x6E\x2C\0\0\0\0\0\0\0"
        "\1\0\0\0\2\0\0\0PN\1\0\0\0b\1\0\0\0c"s;
    // The bytes "CD" are the value of "ID".
    const CString id = "\6\0I\0D\0\0\0\1\0\2\0CD"s;
    const CString attributes =
        "\x40\xA4\xD0\xD2\7\xE3\xD2\x11\x97\xF0\0\xA0\xC9\x5E\xA8\x50\x28\0\0\0\0\0\0\0"
        "\1\0"s +
        id;
    const CString header =
        CString(16, '\0') + CString(BytesOf(30 + branding.size() + attributes.size())) + CString(6, '\0');
    EXPECT_TRUE(ReplaceWholeFile(Path("header"), header + branding + attributes));
    const CString first = Write("1.wmv", {}), joined = Path("joined.wmv");
    ASSERT_TRUE(CompleteWmvHeader(first, {}, Path("header")));
    ASSERT_TRUE(
        JoinWmvFiles(joined, {first, Write("2.wmv", {.firstNumber = 50})}, [](double) { return true; }));
    const CString bytes = *ReadWholeFile(joined);
    EXPECT_NE(bytes.find(branding), CString::npos);
    EXPECT_NE(bytes.find(id), CString::npos);
    EXPECT_EQ(FrameNumbers(joined), Counting(0, 99));
}

TEST_F(WmvJoining, ScriptCommandsKeepTheirPlacesInTheFilm)
{
    using namespace std::string_literals;
    const CString first = Write("1.wmv", {}), second = Write("2.wmv", {.firstNumber = 50}),
                  joined = Path("joined.wmv"), url = "U\0R\0L\0"s, text = "T\0"s;
    // This object contains a command "b" of the type "T" at 3600 ms. The preroll of FFmpeg's files is 3100 ms
    // of that.
    const CString object = "\x30\x1A\xFB\x1E\x62\x0B\xD0\x11\xA3\x9B\0\xA0\xC9\x03\x48\xF6\x3A\0\0\0\0\0\0\0"
                           "\xE3\xCB\x1A\x4B\x0B\x10\xD0\x11\xA3\x9B\0\xA0\xC9\x03\x48\xF6"
                           "\1\0\1\0\1\0T\0\x10\x0E\0\0\0\0\1\0b\0"s;
    ASSERT_TRUE(CompleteWmvHeader(first, {{100, url, "a\0"s}, {1900, text, ""}}));
    ASSERT_TRUE(CompleteWmvHeader(second, {{500, text, "b\0"s}}));
    EXPECT_NE(CString::npos, ReadWholeFile(second)->find(object));
    const int64_t length = std::lround(1000 * ProbeNumber(first, "v", "stream=duration"));
    ASSERT_TRUE(JoinWmvFiles(joined, {first, second}, [](double) { return true; }));
    const std::vector<WmvScript> all{{100, url, "a\0"s}, {1900, text, ""}, {length + 500, text, "b\0"s}};
    EXPECT_EQ(all, ReadWmvScripts(joined));
    EXPECT_EQ(Counting(0, 99), FrameNumbers(joined));
    EXPECT_NEAR(2 * length, 1000 * ProbeNumber(joined, "v", "stream=duration"), 50);
}

TEST_F(WmvJoining, RefusesWhatDoesNotFitAndLeavesTheOlderFile)
{
    const CString first = Write("first.wmv", {}), target = Path("joined.wmv");
    EXPECT_TRUE(WriteTextToFile(target, "old"));
    const auto differing = [](const char* what, const char* name) {
        return Format("%s\n%s differs from the first film. You can join such films on the editor's timeline.",
                      what, name);
    };
    const char *const count = "The files have different numbers of streams.",
                      *const type = "The media types of the streams don't match.";
    const std::pair<CString, CString> cases[] = {
        {Write("silent.wmv", {.sampleRate = 0}), differing(count, "silent.wmv")},
        {Write("wide.wmv", {.width = 480}), differing(type, "wide.wmv")},
        {Write("mono.wmv", {.channels = 1}), differing(type, "mono.wmv")},
        {WithSound(first, "rate.wmv", 0x161, 20'000), differing(type, "rate.wmv")},
        {Protected(first), "Protected attributes set for input file locked.wmv."},
        {target, "Could not open file joined.wmv."}};
    const CString before = NamesIn(recorder.folder.path);
    for (const auto& [second, obstacle] : cases) {
        EXPECT_EQ(WmvJoinObstacle({first, second}), obstacle);
        EXPECT_FALSE(JoinWmvFiles(target, {first, second}, [](double) { return true; }));
    }
    EXPECT_EQ(WmvJoinObstacle({first, first}), "");
    // In newer formats, the rate is only the average of a variable one.
    EXPECT_EQ(WmvJoinObstacle(
                  {WithSound(first, "one.wmv", 0x163, 16'000), WithSound(first, "two.wmv", 0x163, 20'000)}),
              "");
    for (const char* name : {"one.wmv", "two.wmv"}) ForceDeleteFile(Path(name));
    EXPECT_FALSE(JoinWmvFiles(target, {first, first}, [](double part) { return part < 0.7; }));
    EXPECT_EQ(ReadTextFile(target), "old");
    EXPECT_EQ(NamesIn(recorder.folder.path), before);
}
