/*
 * Checks that damage in a source is noticed and that unusual but whole files raise no alarm. The
 * tests make small films, change or cut their bytes, and then ask at different levels: the engine
 * after a conversion, the input after reading to its end, the AVI index for a single packet, or
 * the search that decodes a file. The engine's answer belongs to its latest run, so it has to be
 * read before the next one. The two helpers rewrite Ogg and AVI files so that their structure
 * stays valid and nothing but the empty packets is unusual.
 */
#include <gmock/gmock.h>

#include "framework/file.h"
#include "media/damagesearch.h"
#include "media/engine/conversionengine.h"
#include "media/engine/input/aviindex.h"
#include "media/engine/input/mediainput.h"
#include "media/engine/input/soundaccess.h"
#include "tests/media/mediatest.h"
#include "tests/support/testclip.h"

using namespace testing;

namespace {

using DamagedSource = MediaTest;

// Adds an empty packet after every seventh one, except on the pages with the headers.
CString WithEmptyPackets(std::string_view ogg)
{
    // An Ogg page has a header of 27 bytes, whose last byte is the number of lengths. The lengths
    // follow, one byte each, and then the data. The text must consist of whole pages.
    CString result;
    for (int number = 0; !ogg.empty(); ++number) {
        const std::string_view lengths = ogg.substr(27, uint8_t(ogg[26]));
        CString more;
        size_t size = 0;
        for (size_t i = 0; i < lengths.size(); ++i) {
            size += uint8_t(lengths[i]);
            more += lengths[i];
            // A length of 255 means that the packet goes on, so a zero after it would end that
            // packet instead of adding an empty one. The number of lengths must fit into a byte: a
            // page with 219 gets 31 more, which makes 250.
            if (number > 1 && i % 7 == 3 && lengths[i] != '\xFF' && lengths.size() < 220) more += '\0';
        }
        // The four bytes of the checksum are zero while it is calculated, as the format demands.
        // The data can be copied unchanged, since empty packets add none.
        CString page = CString(ogg.substr(0, 22)) + CString(4, '\0') + char(more.size()) + more;
        page += ogg.substr(27 + lengths.size(), size);
        ogg.remove_prefix(27 + lengths.size() + size);
        // The checksum must be renewed, or readers would reject the changed page. This CRC takes
        // the highest bit first, starts with 0 and isn't inverted at the end.
        uint32_t sum = 0;
        for (const uint8_t byte : page) {
            sum ^= uint32_t(byte) << 24;
            for (int bit = 0; bit < 8; ++bit) sum = sum << 1 ^ (sum >> 31 ? 0x04C11DB7 : 0);
        }
        // Stored with the lowest byte first, which is the order in memory on Windows.
        result += page.replace(22, 4, reinterpret_cast<const char*>(&sum), 4);
    }
    return result;
}

// Replaces all pictures of an AVI file after the first ones by empty packets, which repeat the last picture.
CString WithStillEnd(CString avi, int pictures)
{
    const auto number = [&](size_t at) { return *reinterpret_cast<uint32_t*>(&avi[at]); };
    const auto set = [&](size_t at, uint32_t value) { memcpy(&avi[at], &value, sizeof value); };
    // Works for chunks and for entries of the index, because both begin with the same four
    // characters.
    const auto isPicture = [&](size_t at) { return avi.compare(at, 4, "00dc") == 0; };
    size_t at = avi.find("movi") + 4;
    for (int count = 0; avi.compare(at, 4, "idx1") != 0;) {
        // Chunks are padded to an even length, and the padding isn't part of the stored size.
        const uint32_t size = number(at + 4) + number(at + 4) % 2;
        if (isPicture(at) && ++count > pictures) {
            set(at + 4, 0);
            // The old data becomes a chunk that readers skip, so the file keeps its length and the
            // offsets in the index stay right. A picture of 5,001 bytes takes 5,002: its size
            // becomes 0, and the filler has a header of 8 and 4,994 bytes. A picture must have at
            // least 8 bytes for this.
            avi.replace(at + 8, 4, "JUNK");
            set(at + 12, size - 8);
        }
        at += 8 + size;
    }
    const size_t end = at + 8 + number(at + 4);
    // Counts from the start again, so that the index marks the same pictures as empty as the
    // chunks do. An entry has 16 bytes, with the size in the last four.
    int count = 0;
    for (at += 8; at < end; at += 16)
        if (isPicture(at) && ++count > pictures) set(at + 12, 0);
    return avi;
}

// Screen recorders write such films.
TEST_F(DamagedSource, IsNotAFilmWithRepeatedPictures)
{
    ConversionEngine engine;
    for (const auto& [codec, name] : {std::pair("mjpeg", "film.mp4"),
                                      {"mjpeg", "film.avi"},
                                      {"huffyuv", "film.mp4"},
                                      {"ffv1", "film.mp4"}}) {
        SCOPED_TRACE(codec + CString(name));
        const CString film =
            Make(Format("-f lavfi -i testsrc2=s=160x120:r=10:d=4 -c:v %s", codec), "screen.avi");
        // Of the 40 pictures, 15 stay and 25 become empty, so the last 2.5 seconds stand still.
        // The target must still last 4 seconds.
        ASSERT_TRUE(ReplaceWholeFile(film, WithStillEnd(*ReadWholeFile(film), 15)));
        const CString target = folder.path + "\\" + name;
        ASSERT_EQ(0, engine.Main({"-y", "-i", film, target}));
        EXPECT_FALSE(engine.SourceWasDamaged());
        EXPECT_NEAR(4, ProbeNumber(target, "", "format=duration"), 0.15);
    }
}

// Some programs write a piece of sound after each picture. It may be shorter than a frame of the sound.
TEST_F(DamagedSource, IsNotSoundInSmallPieces)
{
    // A frame of 417 bytes spans two or three pieces of 266, so the next frame often doesn't begin
    // in the next piece. Frame 1 begins in piece 1 and frame 2 in piece 3 (834 / 266), although
    // nothing is missing.
    constexpr int pieceBytes = 266, frameBytes = 417, distance = 1000;
    const OutputContextPtr film(avformat_alloc_context());
    AVStream* const sound = avformat_new_stream(film.get(), nullptr);
    sound->codecpar->codec_type = AVMEDIA_TYPE_AUDIO;
    for (int piece = 0; piece < 100; ++piece)
        av_add_index_entry(sound, piece * distance, piece, pieceBytes, 0, AVINDEX_KEYFRAME);
    AviIndex index;
    const auto hasSkippedBefore = [&](int frame) {
        const PacketPtr packet = NewPacket();
        // The place of the piece in which the frame begins, behind the 8 bytes of the chunk
        // header. The division must round down before the multiplication.
        packet->pos = frame * frameBytes / pieceBytes * distance + 8;
        packet->size = frameBytes;
        return index.SkippedBefore(*sound, *packet);
    };
    // The index compares a packet with those before it, so the frames have to be asked for in
    // order.
    for (int frame = 0; frame < 30; ++frame) EXPECT_FALSE(hasSkippedBefore(frame)) << frame;
    // The frames 30 to 32 are left out, which is 1,251 bytes or more than four pieces.
    EXPECT_TRUE(hasSkippedBefore(33));
}

// WMV files only state the duration of the whole film.
TEST_F(DamagedSource, IsNotAWmvWithShorterSound)
{
    // In both cases the sound ends before the 60 seconds that the file states. The sound of 20
    // seconds is complete, while the other film has lost its last 4 percent. Only the latter may
    // be reported.
    for (const bool isCutShort : {false, true}) {
        const CString film = Make(
            Format("-f lavfi -i testsrc2=s=160x120:d=60 -f lavfi -i sine=d=%d -q:v 2", isCutShort ? 60 : 20),
            "film.wmv");
        const CString bytes = *ReadWholeFile(film);
        if (isCutShort) {
            ASSERT_TRUE(ReplaceWholeFile(film, bytes.substr(0, bytes.size() * 96 / 100)));
        }
        MediaInput input;
        ASSERT_EQ(0, input.Open(film));
        ASSERT_EQ(0, input.ChooseStream(input.BestStream(AVMEDIA_TYPE_AUDIO)));
        const FramePtr frame = NewFrame();
        // Reads up to the end or an error, since the question below is about where the sound
        // stopped.
        while (input.ReadFrame(*frame) >= 0) {
        }
        EXPECT_EQ(isCutShort, input.IsCutShortBefore(59'900'000));
    }
}

// The lengths of such files are only estimated, so nothing else shows that their sound isn't over.
TEST_F(DamagedSource, IsAFileWhoseDriveIsGone)
{
    for (const char* name : {"sound.mp3", "sound.wma", "sound.aac"}) {
        // Without the Xing header, the MP3 file doesn't state its length.
        const CString bytes = *ReadWholeFile(Make("-f lavfi -i sine=d=60 -write_xing 0", name));
        for (const bool isLost : {false, true}) {
            SCOPED_TRACE(Format("%s %d", name, isLost));
            bool isGone = false;
            // Stands for the drive and fails as soon as the flag is set. It copies without
            // checking the range, so it relies on requests that stay within the size given to
            // Open.
            const auto read = [&](int64_t position, void* buffer, size_t count) {
                if (!isGone) memcpy(buffer, &bytes[size_t(position)], count);
                return !isGone;
            };
            MediaInput input;
            ASSERT_EQ(0, input.Open({name, int64_t(bytes.size()), read}));
            ASSERT_EQ(0, input.ChooseStream(input.BestStream(AVMEDIA_TYPE_AUDIO)));
            const FramePtr frame = NewFrame();
            // The first frame is read while the drive is still there, so that the loss happens
            // during reading and not while opening.
            ASSERT_EQ(0, input.ReadFrame(*frame));
            isGone = isLost;
            while (input.ReadFrame(*frame) >= 0) {
            }
            EXPECT_EQ(isLost, input.IsCutShortBefore(59'000'000));
        }
    }
}

// Otherwise, a short cut of a long film would take minutes and gigabytes. The damage shows how far it was
// read.
TEST_F(DamagedSource, IsNotReadBeyondACut)
{
    const CString film = Make("-f lavfi -i testsrc2=s=160x120:d=60 -f lavfi -i sine=d=3 -q:v 2", "film.avi");
    CString bytes = *ReadWholeFile(film);
    // The damage lies at about 40 seconds, far behind the cut from 8 to 10. The sound is over
    // after 3 seconds, so a search for more of it would run through the rest of the film and meet
    // the damage.
    ASSERT_TRUE(ReplaceWholeFile(film, bytes.replace(bytes.size() / 3 * 2, 20'000, 20'000, '\x55')));
    ConversionEngine engine;
    ASSERT_EQ(0, engine.Main({"-y", "-ss", "8", "-i", film, "-t", "2", folder.path + "\\part.mp4"}));
    EXPECT_FALSE(engine.SourceWasDamaged());
    EXPECT_NEAR(2, ProbeNumber(folder.path + "\\part.mp4", "", "format=duration"), 0.1);
}

TEST_F(DamagedSource, SoundWithEmptyPacketsKeepsItsTime)
{
    for (const char* codec : {"vorbis", "opus"}) {
        SCOPED_TRACE(codec);
        const CString ogg = folder.path + "\\sound.ogg", converted = folder.path + "\\sound.m4a";
        // The option -strict -2 permits encoders that FFmpeg regards as experimental.
        ASSERT_TRUE(
            (TestClip{.sampleRate = 48000, .options = Format("-vn -strict -2 -c:a %s", codec)}.Write(ogg)));
        ASSERT_TRUE(ReplaceWholeFile(ogg, WithEmptyPackets(*ReadWholeFile(ogg))));
        SoundAccess sound;
        std::vector<int16_t> samples;
        ASSERT_EQ(0, sound.OpenInput(ogg, 48000, 1));
        ASSERT_EQ(0, sound.DecodeAudioRange(-1, 200'000'000, samples));
        ConversionEngine engine;
        ASSERT_EQ(0, engine.Main({"-y", "-i", ogg, converted}));
        EXPECT_FALSE(engine.SourceWasDamaged()) << "nothing is lost";
        EXPECT_NEAR(4, samples.size() / 48000.0, 0.2);
        EXPECT_NEAR(4, ProbeNumber(converted, "", "format=duration"), 0.2);
        // Both ways of reading are checked, the direct access to samples and the conversion.
        for (const std::vector<double>& clicks : {ClickTimes(samples, 48000, 1), ClickTimes(converted)}) {
            // The start time of such a file is not exact.
            const double first = clicks.empty() ? 0 : clicks.front();
            // The clicks are compared with the first one, so a shifted start is allowed but a
            // growing delay isn't. Without clicks, the lists differ in length and the check fails.
            EXPECT_THAT(clicks, Pointwise(DoubleNear(5), {first, first + 1000, first + 2000, first + 3000}));
        }
    }
}

TEST_F(DamagedSource, IsReportedForEveryDamagedPart)
{
    ConversionEngine engine;
    for (const char* name : {"film.avi", "film.wmv"}) {
        const CString film = Make("-f lavfi -i testsrc2=d=8 -f lavfi -i sine=d=8 -q:v 2", name);
        const CString target = folder.path + "\\target.mp4", whole = *ReadWholeFile(film);
        // The first damage is inside one picture, which only the decoder for AVI detects. The second one
        // covers several pictures.
        for (const size_t bytes : {200, 20'000}) {
            if (bytes == 200 && CString(name) == "film.wmv") continue; // see IsFilmDamaged
            SCOPED_TRACE(name + Format(" %d", int(bytes)));
            // Each round damages a new copy, so the damage doesn't add up. The middle of the file
            // is at about 4 seconds, outside the part from 6 to 7 but inside the one from 3 to 5.
            ASSERT_TRUE(
                ReplaceWholeFile(film, CString(whole).replace(whole.size() / 2, bytes, bytes, '\x55')));
            ASSERT_EQ(0, engine.Main({"-y", "-i", film, target}));
            EXPECT_TRUE(engine.SourceWasDamaged());
            ASSERT_EQ(0, engine.Main({"-y", "-ss", "6", "-i", film, "-t", "1", target}));
            EXPECT_FALSE(engine.SourceWasDamaged()) << "that part is whole";
            ASSERT_EQ(0, engine.Main({"-y", "-ss", "3", "-i", film, "-t", "2", target}));
            EXPECT_TRUE(engine.SourceWasDamaged());
        }
    }
}

TEST_F(DamagedSource, IsFoundByDecodingIt)
{
    const CString film = "-f lavfi -i testsrc2=d=8 -f lavfi -i sine=d=8 ",
                  noise = "-f lavfi -i anoisesrc=d=70 ";
    // Single changed bytes often give a valid picture or sound.
    const struct
    {
        const char* name;
        CString arguments;
        // Out of ten places, the first number is for 200 damaged bytes and the second for a single
        // one. With 0, nothing is demanded.
        int least, leastOfBytes; // how much of the damage must be found
    } cases[] = {{"new.wmv", film + "-q:v 2", 8, 3},
                 {"old.wmv", film + "-c:v msmpeg4 -c:a wmav1 -q:v 2", 7, 3},
                 {"film.avi", film + "-c:v mpeg4 -q:v 2 -c:a libmp3lame", 8, 6},
                 {"film.mp4", film + "-preset ultrafast", 7, 4},
                 {"film.flv", film + "-q:v 2 -ar 44100", 8, 6},
                 {"constant.mp3", noise + "-b:a 128k", 3, 0},
                 {"variable.mp3", noise + "-q:a 4 -ar 22050", 3, 0}};
    for (const auto& [name, arguments, least, leastOfBytes] : cases) {
        SCOPED_TRACE(name);
        const CString path = Make(arguments, name), whole = *ReadWholeFile(path);
        EXPECT_FALSE(IsFilmDamaged(path));
        // The edges of a part must not look like damage either.
        EXPECT_FALSE(IsFilmDamaged(path, {}, 3300, 5700)) << "a part";
        for (const int bytes : {200, 1}) {
            int found = 0;
            // The places go from 1/12 to 10/12 of the file, which spares its beginning and end.
            for (int i = 1; i <= 10; ++i) {
                CString damaged = whole;
                // The pattern differs from byte to byte. A single byte is combined with 77, so it
                // is sure to change.
                for (int byte = 0; byte < bytes; ++byte)
                    damaged[whole.size() * i / 12 + byte] ^= char(byte * 89 + 77);
                ASSERT_TRUE(ReplaceWholeFile(path, damaged));
                found += IsFilmDamaged(path);
            }
            EXPECT_GE(found, bytes == 1 ? leastOfBytes : least) << bytes;
        }
    }
}

TEST_F(DamagedSource, IsReportedToCallersOfTheEngine)
{
    ConversionEngine engine;
    for (const char* name : {"film.mp4", "film.mkv", "film.flv"}) {
        SCOPED_TRACE(name);
        // With faststart, the index of the MP4 file is at the front, so its first half can still
        // be opened below.
        const CString film = Make("-f lavfi -i testsrc2=d=6 -f lavfi -i sine=d=5 -movflags faststart", name);
        const CString target = folder.path + "\\target.avi", whole = *ReadWholeFile(film);
        ASSERT_EQ(0, engine.Main({"-y", "-i", film, target}));
        EXPECT_FALSE(engine.SourceWasDamaged());
        ASSERT_EQ(0, engine.Main({"-y", "-ss", "2", "-i", film, "-vn", target}));
        EXPECT_FALSE(engine.SourceWasDamaged()) << "the sound is shorter than the film";
        ASSERT_TRUE(ReplaceWholeFile(film, whole.substr(0, whole.size() / 2)));
        // Copied streams aren't decoded, so the loss has to show without the help of a decoder.
        ASSERT_EQ(0, engine.Main({"-y", "-i", film, "-c", "copy", folder.path + "\\copy.mkv"}));
        EXPECT_TRUE(engine.SourceWasDamaged());
    }
}

} // namespace
