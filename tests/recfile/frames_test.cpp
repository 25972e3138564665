#include <zlib.h>

#include "common/text/strings.h"
#include "spare/common/strings.h"
#include "spare/media/mediathumbnail.h"
#include "recfile/editing/recordingjoiner.h"
#include "recfile/stored/framecodec.h"
#include "recfile/recordinginfo.h"
#include "tests/recfile/recordingtest.h"
#include "tests/support/textscreen.h"

namespace {

using Frames = RecordingTest;
using Pixels = std::vector<uint32_t>;

// Decodes the frames according to the file format, without using our code.
std::vector<Pixels> ReadByTheLayout(const CString& file, std::vector<int>& keyFrames)
{
    const int width = IntAt(file, 1832), height = IntAt(file, 1836), frameBytes = IntAt(file, 1840);
    std::vector<Pixels> frames;
    CString picture;
    for (int number = 0; number < IntAt(file, 1884); ++number) {
        const size_t at = 1996 + IntAt(file, 1996 + 4 * number);
        const int key = IntAt(file, at + 1);
        if (key == -1) keyFrames.push_back(number);
        EXPECT_TRUE(key == -1 || key == keyFrames.back());
        if (file[at]) {
            CString data(3 * frameBytes, '\0');
            uLongf size = data.size();
            EXPECT_EQ(Z_OK, uncompress((Bytef*)data.data(), &size, (const Bytef*)&file[at + 9],
                                       IntAt(file, at + 5)));
            if (key == -1) picture = data.substr(0, size);
            for (size_t patch = 0; key != -1 && patch < size; patch += 12)
                data.copy(&picture[IntAt(data, patch)], IntAt(data, patch + 4), patch + 8);
        }
        Pixels& pixels = frames.emplace_back();
        for (int i = 0; i < width * height; ++i)
            pixels.push_back(IntAt(picture, i / width * (frameBytes / height) + i % width * 3) | 0xFF000000);
    }
    return frames;
}

TEST_F(Frames, AreReadExactlyInAnyOrderAndByASecondReader)
{
    TextScreen screen({333, 77});
    RecordingWriter writer;
    ASSERT_TRUE(writer.Open(RecordingParams(path, 333, 77, 30)));
    std::vector<Pixels> written;
    const auto marksOf = [](int frame) {
        return FrameMarks{{.shape = 1, .x = frame, .y = -frame, .click = 2}, frame % 9 - 1};
    };
    for (int frame = 0; frame < 720; ++frame) {
        if (frame < 320)
            screen.Noise({332, 76, 333, 77});
        else if (frame < 400 && frame % 2)
            screen.Type();
        else if (frame >= 450 && frame < 550)
            screen.Scroll();
        else if (frame >= 550 && frame < 650)
            screen.Noise({10, 10, 60, 40});
        else if (frame >= 650 && frame < 700)
            screen.Noise({0, 0, 333, 77});
        const auto [cursor, key] = marksOf(frame);
        ASSERT_TRUE(frame > 710 ? writer.AddRepeat(cursor, key)
                                : writer.AddFrame(screen.Pixels().data(), screen.Stride(), cursor, key));
        for (uint32_t& pixel : written.emplace_back(screen.Pixels().begin(), screen.Pixels().end()))
            pixel |= 0xFF000000;
    }
    ASSERT_TRUE(writer.Close());
    EXPECT_FALSE(writer.AddRepeat());

    std::vector<int> keyFrames;
    EXPECT_TRUE(written == ReadByTheLayout(Content(path), keyFrames));
    EXPECT_EQ(301, keyFrames.at(1)) << "after 300 changed frames";
    const auto keysIn = [&](int from, int to) {
        return std::ranges::count_if(keyFrames, [&](int key) { return key >= from && key < to; });
    };
    EXPECT_NEAR(8, keysIn(550, 650), 1) << "whenever the patches weigh two frames";
    EXPECT_EQ(50, keysIn(650, 720));

    std::vector<int> order = Counting(0, 720), shuffled = order;
    std::ranges::shuffle(shuffled, std::minstd_rand());
    order.insert(order.end(), shuffled.begin(), shuffled.end());
    for (int frame = 719; frame >= 0; --frame) order.push_back(frame);
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(path));
    for (const int frame : order) {
        const DecodedFrame decoded = reader.DecodeFrame(frame);
        ASSERT_TRUE(ToPixelPicture(decoded.bitmap.get()).pixels == written[frame]) << frame;
        ASSERT_EQ(marksOf(frame), decoded.marks);
    }
    EXPECT_FALSE(reader.DecodeFrame(720).bitmap);
}

TEST_F(Frames, ScrolledTextIsAKeyFrameUnlessTheScreenIsBusy)
{
    for (const bool isBusy : {false, true}) {
        TextScreen screen({640, 480});
        FrameEncoder encoder(640, 960);
        std::minstd_rand random;
        Pixels pixels(640 * 960);
        if (isBusy) std::ranges::generate(pixels, random);
        const auto encode = [&] {
            std::ranges::copy(screen.Pixels(), pixels.begin());
            return encoder.Encode(reinterpret_cast<const uint8_t*>(pixels.data()), 640 * 4, 4).key;
        };
        encode();
        screen.Type();
        EXPECT_EQ(0, encode());
        screen.Scroll();
        EXPECT_EQ(isBusy ? 0 : -1, encode());
    }
}

// Returns the difference of the two pictures per colour, on average.
double Difference(const Pixels& one, const Pixels& other)
{
    double sum = 0;
    for (size_t i = 0; i < one.size(); ++i)
        for (const int shift : {0, 8, 16})
            sum += std::abs(int(one[i] >> shift & 255) - int(other[i] >> shift & 255));
    return sum / 3.0 / double(one.size());
}

TEST_F(Frames, OfAFilmTakeAFifthAndStayAlikeAlsoAfterCutting)
{
    const CSize Size(640, 360);
    constexpr int Count = 20;
    TextScreen screen(Size);
    std::minstd_rand random;
    std::vector<Pixels> film; // smooth and moving, with the noise of a camera
    for (int frame = 0; frame < Count; ++frame) {
        screen.Film(CRect({}, Size));
        for (uint32_t pixel : screen.Pixels()) {
            uint32_t noisy = 0xFF000000;
            for (const int shift : {0, 8, 16})
                noisy |= uint32_t(std::clamp(int(pixel >> shift & 255) + int(random() % 7) - 3, 0, 255))
                         << shift;
            (frame < int(film.size()) ? film.back() : film.emplace_back()).push_back(noisy);
        }
    }
    const auto write = [&](const CString& target, bool takesFilm, float rate = 25) {
        RecordingWriter writer;
        writer.takesFilm = takesFilm;
        EXPECT_TRUE(writer.Open(RecordingParams(target, Size.cx, Size.cy, rate)));
        for (const Pixels& picture : film) EXPECT_TRUE(writer.AddFrame(picture.data(), Size.cx * 4));
        EXPECT_TRUE(writer.Close());
        return Content(target).size();
    };
    const size_t exact = write(In("exact.wqz"), false), small = write(path, true);
    EXPECT_LT(small, exact / 5);
    EXPECT_EQ(0, IntAt(Content(In("exact.wqz")), 1844));
    EXPECT_EQ(FilmCompression, IntAt(Content(path), 1844));

    const CString cut = In("cut.wqz");
    ASSERT_TRUE(CopyRecordingRangeByPath(cut, path, 200, 600));
    EXPECT_EQ(FilmCompression, IntAt(Content(cut), 1844));
    for (const auto& [file, first] : {std::pair(path, 0), {cut, 5}}) {
        RecordingReader reader;
        ASSERT_TRUE(reader.Open(file));
        for (int frame = 0; frame < reader.video.frameCount; ++frame)
            EXPECT_LT(Difference(ToPixelPicture(reader.DecodeFrame(frame).bitmap.get()).pixels,
                                 film[first + frame]),
                      3);
    }

    // A recording that isn't a film is packed again because of its rate, but loses nothing behind a film.
    write(In("screen.wqz"), false, 20);
    Pixels last[2];
    for (const CString& first : {In("exact.wqz"), path}) {
        RecordingJoiner joiner;
        joiner.Begin(cut);
        ASSERT_TRUE(joiner.Add(first) && joiner.Add(In("screen.wqz")) && joiner.Finish());
        RecordingReader reader;
        ASSERT_TRUE(reader.Open(cut));
        last[first == path] = ToPixelPicture(reader.DecodeFrame(Count + 5).bitmap.get()).pixels;
    }
    EXPECT_TRUE(last[0] == last[1]);
}

TEST_F(Frames, OfAScreenLoseNothingInAFilm)
{
    CString files[2];
    for (const bool takesFilm : {false, true}) {
        TextScreen screen({640, 480});
        RecordingWriter writer;
        writer.takesFilm = takesFilm;
        ASSERT_TRUE(writer.Open(RecordingParams(path, 640, 480, 25)));
        for (int frame = 0; frame < 30; ++frame) {
            frame % 3 ? screen.Type() : screen.Scroll();
            ASSERT_TRUE(writer.AddFrame(screen.Pixels().data(), screen.Stride()));
        }
        ASSERT_TRUE(writer.Close());
        files[takesFilm] = Content(path);
    }
    EXPECT_TRUE(files[0] == files[1]);
}

TEST_F(Frames, AreAtThePositionsOfTheFormat)
{
    RecordingWriter writer;
    writer.frameLimit = 2;
    CaptureParams params = RecordingParams(path, 4, 2, 30);
    params.keysPresent = false;
    ASSERT_TRUE(writer.Open(params));
    Pixels pixels(8, 0xFFFFFF);
    writer.AddFrame(pixels.data(), 16);
    pixels[6] = 0xFF0000;
    writer.AddFrame(pixels.data(), 16, {.x = 1, .y = 1, .click = CursorState::LeftClick});
    EXPECT_FALSE(writer.AddRepeat());
    EXPECT_EQ(RecordingError::TooLong, writer.lastError);
    ASSERT_TRUE(writer.Close());

    const CString file = Content(path);
    ASSERT_EQ(4488u, file.size());
    const std::pair<int, int> values[] = {
        {0, -1},    {572, 66},  {748, 1},   {756, 0},  {788, 4488}, {792, 0},  {1832, 4},  {1836, 2},
        {1840, 24}, {1868, 88}, {1880, 66}, {1884, 2}, {1888, 1},   {1996, 8}, {2000, 45}, {2084 + 108, 9}};
    for (const auto& [position, value] : values) EXPECT_EQ(value, IntAt(file, position)) << position;
    EXPECT_EQ("VestrelRecording", file.substr(548, 16));
    EXPECT_EQ("VRF1", file.substr(1028, 4));
    EXPECT_EQ(CString(68, '\0'), file.substr(1928, 68));
    EXPECT_EQ("01FFFFFFFF0C0000007801FBFF1F3B00002AFB17E9FF000000000000000000000000000000"
              "010000000012000000780113606060600"
              "1E2FFFF19180007E50213FF000000010000000100000001000000",
              HexEncode(file.substr(2004, 80)));
    EXPECT_EQ(CString(2168 + 88 + 12, '\0'), file.substr(2220));
}

TEST(RecordingTime, FindsEachFrameInItsFirstAndLastMillisecond)
{
    for (const float rate : {7.5f, 25.f, 29.97f, 30.f})
        for (int frame = 0; frame < 262144; ++frame) {
            ASSERT_EQ(frame, ConvertRecordingTime(ConvertRecordingTime(frame, false, rate), true, rate))
                << rate;
            ASSERT_EQ(frame,
                      ConvertRecordingTime(ConvertRecordingTime(frame + 1, false, rate) - 1, true, rate))
                << rate;
        }
}

TEST_F(Frames, OfBitmapsAreDrawnOnBlack)
{
    RecordingWriter writer;
    EXPECT_FALSE(writer.Open(RecordingParams(In("missing\\a.wqz"), 40, 30, 30)));
    EXPECT_FALSE(writer.Open(RecordingParams(path, 40, 0, 30)));
    EXPECT_FALSE(writer.Open(RecordingParams(path, 40, 30, 0)));
    EXPECT_FALSE(writer.Open(RecordingParams(path, 16384, 16384, 30)));
    ASSERT_TRUE(writer.Open(RecordingParams(path, 200, 40, 30)));
    EXPECT_EQ(-1, writer.AddFrame(nullptr));
    EXPECT_EQ(1, writer.AddFrame(ToImage({200, 40, Pixels(8000, 0x80FF4000)}).get()));
    Pixels large = TestClipPicture(77, 1000, 200);
    for (uint32_t& pixel : large) pixel |= 0xFF000000;
    EXPECT_EQ(1, writer.AddFrame(ToImage({1000, 200, large}).get()));
    ASSERT_TRUE(writer.Close());

    RecordingReader reader;
    ASSERT_TRUE(reader.Open(path));
    EXPECT_EQ(Pixels(8000, 0xFF802000), ToPixelPicture(reader.RenderFrame().get()).pixels);
    EXPECT_FALSE(reader.Seek(5000));
    EXPECT_EQ(77, FrameNumber(reader.RenderFrame().get()));
}

TEST_F(Frames, CanBeProbedAndGrabbedLikeOtherMedia)
{
    ASSERT_TRUE(
        TestRecording({.seconds = 2, .sampleRate = 22050, .channels = 1, .codec = Mp3Sound}).Write(path));
    MediaInfo info;
    std::vector<AudioStreamInfo> audio;
    std::vector<VideoStreamInfo> video;
    ASSERT_TRUE(ProbeRecordingInfo(path, info, audio, video));
    EXPECT_EQ(2000, info.lengthMs);
    EXPECT_EQ("wqz", info.formatName);
    ASSERT_EQ(1u, video.size());
    EXPECT_EQ(50, video[0].frameCount);
    ASSERT_EQ(1u, audio.size()) << "the empty segment is no clip";
    EXPECT_EQ(2, audio[0].streamIndex);
    EXPECT_EQ(22050, audio[0].sampleRate);
    EXPECT_FLOAT_EQ(2, audio[0].duration);
    EXPECT_EQ(30, FrameNumber(GrabFrameAt(path, nullptr, 0, 1239).get()));
    EXPECT_TRUE(MakeMediaThumbnail(path, 0, 0));

    EXPECT_TRUE(ReplaceWholeFile(path, "RIFF" + CString(5000, 'x')));
    EXPECT_FALSE(ProbeRecordingInfo(path, info, audio, video));
    EXPECT_EQ(0, GetRecordingDuration(path));
    EXPECT_FALSE(GrabFrameAt(path, nullptr, 0, 0));
}

} // namespace
