// Reads recordings that are damaged at any byte with all functions that read them. FUZZ_ROUNDS makes the last
// test longer.
#include <gtest/gtest.h>

#include <atomic>
#include <random>

#include "spare/formats/rgbaoctreequantizer.h"
#include "formats/swfheader.h"
#include "recfile/stored/framecodec.h"
#include "recfile/quiz/quizitem.h"
#include "recfile/stored/exedirectory.h"
#include "recfile/stored/segments.h"
#include "recfile/stored/storedblocks.h"

// The sanitizer runtime provides this function, so the tests can be linked only together with it.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                         void (*)(const volatile void*));

namespace {

constexpr int Width = 21, Height = 9, FrameCount = 12;

using Damage = std::function<void(CString&)>;

CString CursorBitmap(int bits)
{
    // The numbers follow the "BM" of a bitmap file. Its pixels start at 62, after 14 bytes of file
    // header, 40 of bitmap header and 8 for two colors. The last number combines one plane in the
    // lower half with the bits per pixel in the upper half. Two rows of 12 bytes have room for 3
    // pixels with 32 bits.
    const int32_t header[] = {0, 0, 62, 40, 3, 2, 1 | bits << 16};
    CString file = "BM" + CString(BytesOf(header));
    file.resize(62 + 2 * 12, '\x5A');
    return file;
}

// Returns a recording that contains everything once. `damage` changes the data of the frames before they are
// compressed, so that no checksum detects it.
CString MakeRecording(const Damage& damage = [](CString&) {})
{
    RecordingHead head{.video = {.width = Width,
                                 .height = Height,
                                 .frameBytes = FrameStride(Width) * Height,
                                 .frameRate = 25,
                                 .cursorPresent = 1,
                                 .keysPresent = 1},
                       .audio = DescribeSound(8000, 1, PcmSound)};
    FrameEncoder encoder(Width, Height);
    std::vector<uint8_t> pixels(Width * Height * 4);
    CString index, records, buffer;
    for (int frame = 0; frame < FrameCount; ++frame) {
        // Every third picture, from the first on, leaves the pixels as they were. The others
        // change the last 9 bytes, and picture 5 changes 700 of the 756, so the encoder meets
        // equal, slightly changed and mostly new pictures.
        if (frame % 3) std::fill_n(pixels.end() - (frame == 5 ? 700 : 9), frame == 5 ? 700 : 9, frame);
        const PlainFrame plain = encoder.Encode(pixels.data(), Width * 4, 4);
        CString data = plain.data ? *plain.data : "";
        if (!data.empty()) damage(data);
        // Must run before the record is appended, because it notes where the record will start.
        // The offsets count from the start of the index, which takes 4 bytes per frame, so the
        // first one is 48.
        index += BytesOf(int32_t(FrameCount * 4 + records.size()));
        // Like in a film, one of the pictures has lost quality.
        const bool isFilm = frame == 6 && data.size() == size_t(head.video.frameBytes);
        // `damage` may have changed the size, so the size is compared above before the data is
        // packed as a whole picture.
        const CString packed(isFilm         ? PackWithLoss(data, Width, Height)
                             : data.empty() ? ""
                                            : PackFrameData(data, buffer));
        AppendFrameRecord(records, head.video, isFilm ? -1 : plain.key, packed, {});
    }
    SetFrameCount(head, FrameCount);
    head.header.videoCount = head.header.audioCount = 2;
    // Copies the video's description before `dataBytes` is set below, so the second video doesn't
    // claim the data of the first.
    const CString furtherVideo(BytesOf(head.video)), sound(20, 's');
    head.video.dataBytes = uint32_t(index.size() + records.size());
    PlaceSound(head.audio, head, 0, sound.size());
    const CString furtherAudio = CString(BytesOf(head.audio)) + sound;
    head.header.furtherVideoBytes = int32_t(furtherVideo.size());
    head.header.furtherAudioBytes = int32_t(furtherAudio.size());

    const CString quiz =
        StoreQuizItems({{.name = "n", .questions = {{.text = "q", .answers = {{"a", "f", "d"}}}}}});
    head.header.quizBytes = int32_t(quiz.size());
    const CString body = index + records + sound + furtherVideo + furtherAudio +
                         StoreBlocks({.playerPicture = "p",
                                      .captionPicture = "c",
                                      .quiz = quiz,
                                      .cursors = {{0, 1, 1, CursorBitmap(1), CursorBitmap(32)}},
                                      .keys = {"k"},
                                      .cursorEffects = {{}}});
    // The total is fixed before the quiz is appended once more, so this trailer lies after the
    // counted bytes.
    head.header.totalBytes = int32_t(sizeof head + body.size());
    CString file = CString(BytesOf(head)) + body;
    AppendCounted(file, quiz);
    return file;
}

CString MakeExe()
{
    // The recording starts at 2, after "MZ". The directory stores this position, the size and the
    // position after the recording.
    const CString recording = MakeRecording();
    return "MZ" + recording +
           StoreExeDirectory({{{"a", 2, uint32_t(recording.size())}}, 2 + std::ssize(recording)});
}

// Returns the number of parts that were found.
size_t ReadEverything(const CString& bytes)
{
    const auto place = FindRecording(MemorySource(bytes));
    if (!place) return 0;
    // Limits the source to the recording, so positions count from its head and reads can't reach
    // the data around it.
    const MemorySource file(std::string_view(bytes).substr(place->position, place->bytes));
    const auto head = ByteReader(file).Get<RecordingHead>();
    if (!IsUsableVideo(head.video)) return 0;
    size_t found = ListVideoSegments(file, head).size();
    for (const SoundSegment& sound : ListSoundSegments(file, head)) {
        EXPECT_TRUE(file.Holds(sound.position, sound.info.dataBytes));
        ++found;
    }
    const StoredBlocks blocks = ReadBlocks(file, head);
    for (const StoredCursor& cursor : blocks.cursors)
        for (const CString& bmp : {cursor.mask, cursor.color}) {
            found += !DecodeCursorBitmap(bmp).IsEmpty();
            // Drops the 14 bytes of the file header. A bitmap of 5 bytes gives an empty vector
            // instead of a start after its end.
            const std::vector<uint8_t> dib(bmp.begin() + std::min<size_t>(14, bmp.size()), bmp.end());
            RgbaOctreeQuantizer(16, 8).ProcessImage(dib);
        }
    for (const CString& quiz : {blocks.quiz, ReadQuizTrailer(file, head)}) found += bool(LoadQuizItems(quiz));

    FrameDecoder decoder;
    if (!decoder.Open(file, head.video)) return found;
    // Starts with the last frame, continues from the first one and then jumps back to 4, so frames
    // are decoded both in order and after jumps. An undamaged recording counts 14 pictures here.
    for (const int frame : {11, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 4, decoder.records.Count() - 1}) {
        decoder.records.ReadMarks(frame);
        const uint8_t* const picture = decoder.Show(frame);
        if (!picture) continue;
        // Has exactly the size of the picture, so that the sanitizers detect a write after the
        // last row.
        std::vector<uint8_t> rows(size_t(head.video.width) * head.video.height * 4);
        ExpandFrame(picture, head.video.width, head.video.height, rows.data(), head.video.width * 4);
        ++found;
    }
    return found;
}

class DamagedRecordings : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        // The hook sees the allocations of the whole process and must not allocate anything
        // itself. Plain functions are required, which can't capture, so `largest` is static.
        __sanitizer_install_malloc_and_free_hooks(
            [](const volatile void*, size_t size) { largest = std::max<size_t>(largest, size); },
            [](const volatile void*) {});
    }
    void SetUp() override { largest = 0; }
    void TearDown() override
    {
        // A damaged size must be checked before memory is reserved for it. The limit is 4 MiB, and
        // a value above 0 proves that the hook was called.
        EXPECT_TRUE(largest > 0 && largest < 4 << 20) << largest << " bytes for a file of 7000";
    }

    static inline std::atomic<size_t> largest;
};

TEST_F(DamagedRecordings, TruncatedOrWithAWrongNumber)
{
    const CString exe = MakeExe(), recording = MakeRecording();
    // Two video segments, two sounds, two cursor bitmaps, the quiz from two places and 14 shown
    // frames.
    ASSERT_EQ(2 + 2 + 2 + 2 + 14u, ReadEverything(exe));
    for (size_t size = 0; size < recording.size(); size += 5) ReadEverything(recording.substr(0, size));
    // Overwrites four bytes at each position, not only at multiples of four, so numbers are also
    // hit in part.
    for (size_t at = 0; at + 4 <= exe.size(); ++at) {
        const auto right = ByteReader(MemorySource(exe), at).Get<uint32_t>();
        // Skips the long ranges of unused bytes to save time.
        if (at >= 8 && exe.substr(at - 8, 20) == CString(20, '\0')) continue;
        // These are the limits of signed and unsigned numbers, zero, and a number that is too
        // large by one.
        for (const uint32_t wrong : {~0u, 0x7FFFFFFFu, 0x80000000u, 0u, right + 1})
            ReadEverything(CString(exe).replace(at, 4, BytesOf(wrong)));
    }
}

TEST_F(DamagedRecordings, WithAHeaderThatClaimsHugeFrames)
{
    CString file = MakeRecording();
    auto head = ByteReader(MemorySource(file)).Get<RecordingHead>();
    head.video.width = head.video.height = 9000;
    // The size fits the width and height, so the header agrees with itself. Only the missing data
    // can reveal that 243 MB would be wasted.
    head.video.frameBytes = 9000 * 9000 * 3;
    // The 8 parts other than frames are still found, and no picture is shown.
    EXPECT_EQ(8u, ReadEverything(file.replace(0, sizeof head, BytesOf(head))));
}

TEST_F(DamagedRecordings, AtRandom)
{
    std::mt19937 random;
    const Damage damage = [&](CString& bytes) {
        // Makes more changes in longer data: 7000 bytes get 1 to 25 of them. The data must not be
        // empty, since its size is used as a divisor.
        for (int left = 1 + random() % (2 + bytes.size() / 300); left > 0; --left) {
            const size_t at = random() % bytes.size();
            const char extremes[] = {0, 1, 4, 5, 0x7F, char(0x80), char(0xFF), char(bytes[at] + 1)};
            bytes[at] = random() % 2 ? extremes[random() % 8] : char(random());
        }
        // One time in eight the data gets a new length between 1 and twice its size, so it is
        // either cut or extended.
        if (random() % 8 == 0) bytes.resize(1 + random() % (2 * bytes.size()), char(random() % 5));
    };
    const CString exe = MakeExe();
    const char* const rounds = std::getenv("FUZZ_ROUNDS");
    // The variable replaces the 1000 rounds. The generator starts with its default seed, so a
    // longer run begins with the same damage.
    for (int left = rounds ? std::atoi(rounds) : 1000; left > 0; --left) {
        // Alternates between the signatures of uncompressed and compressed SWF files.
        CString file = exe, movie = left % 2 ? "FWS\6....\x70" : "CWS\6....\x78\1\1\x20";
        damage(file);
        ReadEverything(file);
        if (left % 4 == 0) ReadEverything(MakeRecording(damage));
        movie.append(20, char(random()));
        damage(movie);
        ParseSwfHeader(movie);
    }
}

} // namespace
