// Opens unusable files with every reader. Each must report an error.
#include "framework/file.h"
#include "framework/wide.h"
#include "media/engine/conversionengine.h"
#include "media/mediaprobes.h"
#include "media/mediareader.h"
#include "spare/media/mediathumbnail.h"
#include "tests/media/mediatest.h"

namespace {

// Adds files with any content to the folder of the media tests.
class BadFiles : public MediaTest
{
protected:
    CString Write(const CString& name, const CString& content)
    {
        const CString path = folder.path + "\\" + name;
        EXPECT_TRUE(ReplaceWholeFile(path, content));
        return path;
    }
};

// The readers are used on even though opening failed: each later call must report its own error
// and leave its results empty.
void ExpectNothing(const CString& path)
{
    SCOPED_TRACE(path);
    MediaReader pictures, sound;
    ImagePtr bitmap;
    std::vector<int16_t> samples;
    // Not 0, to show that the failed read resets it.
    int64_t milliseconds = 5;
    EXPECT_EQ(0, pictures.Open(path));
    EXPECT_EQ(-1, pictures.SeekTo(1000));
    EXPECT_GT(0, pictures.GetFrameBitmap(0, bitmap));
    EXPECT_FALSE(bitmap);
    EXPECT_EQ(0, sound.ExtractAudioToTempWav(path, 44100, 2));
    EXPECT_GT(0, sound.ReadAudio(0, 1000000, samples, milliseconds));
    EXPECT_TRUE(samples.empty());
    EXPECT_EQ(0, milliseconds);

    MediaInfo info;
    std::vector<AudioStreamInfo> audio;
    std::vector<VideoStreamInfo> video;
    // Both probes get the same lists, and neither may add a stream.
    ProbeMediaInfo(path, info, audio, video);
    ProbeAudioInfo(path, info, audio);
    EXPECT_TRUE(audio.empty() && video.empty());
    EXPECT_EQ(0, GetMediaDuration(path));
    EXPECT_FALSE(MakeMediaThumbnail(path, 0, 0));
}

// Reads until the end of the file. Any number of pictures and samples is valid, but the end must be reached.
void ReadToTheEnd(const CString& path)
{
    MediaReader pictures, sound;
    ImagePtr bitmap;
    if (pictures.Open(path)) {
        // The test films have 25 pictures, so a reader that gets to 1000 is repeating itself and
        // would never end.
        int count = 0;
        while (pictures.GetFrameBitmap(0, bitmap) >= 0 && bitmap) ASSERT_GT(1000, ++count);
        // Seeks back from the end, to the start and far beyond the end. The results don't matter,
        // but each call has to return.
        for (const double time : {500.0, 0.0, 1e9}) {
            pictures.SeekTo(time);
            pictures.GetFrameBitmap(0, bitmap);
        }
    }
    std::vector<int16_t> samples;
    int64_t milliseconds = 0;
    if (sound.ExtractAudioToTempWav(path, 8000, 1)) {
        int count = 0;
        while (sound.ReadAudio(1, 100000, samples, milliseconds) >= 0) ASSERT_GT(1000, ++count);
        sound.SeekTo(700);
        sound.ReadAudio(1, 100000, samples, milliseconds);
    }
    MediaInfo info;
    std::vector<AudioStreamInfo> audio;
    std::vector<VideoStreamInfo> video;
    ProbeMediaInfo(path, info, audio, video);
}

} // namespace

TEST_F(BadFiles, GiveNoPicturesOrSound)
{
    ExpectNothing(folder.path + "\\missing.mp4");
    ExpectNothing(folder.path);
    ExpectNothing("");
    // FFmpeg would take this as standard input and the next one as a generated picture. Both must
    // be treated as names of files that don't exist.
    ExpectNothing("pipe:0");
    ExpectNothing("lavfi:testsrc");
    ExpectNothing(Write("empty.mp4", ""));
    ExpectNothing(Write("text.avi", "This is no film.\r\n"));
    ExpectNothing(Write("list.mp4", "ffconcat version 1.0\nfile missing.mp4\n"));
    // A duration of 0 gives a proper container without any stream.
    ExpectNothing(Make("-f lavfi -i color -t 0", "no streams.mov"));

    const CString locked = Make("-f lavfi -i testsrc=d=1", "locked.mp4");
    // The film itself is valid. Only this handle, which shares nothing, makes it unreadable, so it
    // must stay open until the check is done.
    const CHandle owner(OpenFileHandle(locked, GENERIC_READ, 0, OPEN_EXISTING));
    ASSERT_TRUE(owner);
    ExpectNothing(locked);
}

TEST_F(BadFiles, PlaylistsDoNotLeadToOtherFiles)
{
    // This file exists and is playable, so a reader that followed the playlists would find
    // pictures and sound.
    Make("-f lavfi -i testsrc=d=1 -f lavfi -i sine=d=1", "private.ts");
    for (const char* list : {"ffconcat version 1.0\nfile private.ts\n",
                             "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nprivate.ts\n#EXT-X-ENDLIST\n",
                             // Without an end tag, the playlist would be read again and again.
                             "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nprivate.ts\n"}) {
        const CString path = Write("holiday.mp4", list);
        ExpectNothing(path);
        // The converter opens its input separately and has to refuse the playlists as well.
        EXPECT_GT(0, ConversionEngine().Main({"-i", path, folder.path + "\\converted.mp4"}));
    }
}

TEST_F(BadFiles, WithoutALengthAreReadUntilStopped)
{
    // Raw AAC doesn't state its length, so the probe must read all 20 seconds to find it.
    const CString song = Make("-f lavfi -i sine=d=20", "song.aac");
    for (const bool stops : {false, true}) {
        std::stop_source owner;
        // The stop is requested before the probe starts, which must then report no stream and a
        // length of 0.
        if (stops) owner.request_stop();
        MediaInfo info;
        std::vector<AudioStreamInfo> audio;
        ProbeAudioInfo(song, info, audio, owner.get_token());
        EXPECT_EQ(stops ? 0u : 1u, audio.size());
        EXPECT_NEAR(stops ? 0 : 20000, info.lengthMs, 100);
    }
}

TEST_F(BadFiles, OfTheWrongKindAreReadByTheirContent)
{
    const CString film = Make("-f lavfi -i testsrc=d=1:r=10 -f mp4", "film.mp3");
    MediaReader reader;
    ImagePtr bitmap;
    ASSERT_EQ(1, reader.Open(film));
    EXPECT_EQ(0, reader.GetFrameBitmap(0, bitmap));
    EXPECT_TRUE(bitmap);
    // The bitmap still holds the picture from the call before, so the failed call has to clear it.
    EXPECT_GT(0, reader.GetFrameBitmap(7, bitmap)) << "no such stream";
    EXPECT_FALSE(bitmap);

    const CString song = Make("-f lavfi -i sine=d=1 -f mp3", "song.avi");
    MediaReader sound;
    EXPECT_EQ(1, sound.ExtractAudioToTempWav(song, 0, 0));
    // This reader is used again after a success; the new file without sound must still give 0.
    EXPECT_EQ(0, sound.ExtractAudioToTempWav(film, 0, 0)) << "no sound in it";
}

TEST_F(BadFiles, EndEarlyWhenTruncated)
{
    const CString source = "-f lavfi -i testsrc=d=1:r=25:s=64x48 -f lavfi -i sine=d=1 -g 5 ";
    for (const char* name : {"a.mp4", "a.mkv", "a.avi", "a.flv", "a.wmv", "a.mpg", "a.ts"}) {
        const CString whole = ReadWholeFile(Make(source, name)).value_or("");
        ASSERT_LT(1000u, whole.size()) << name;
        for (size_t part = 1; part < 24; ++part) {
            // The first seven cuts are 9, 36 and so on up to 441 bytes, to end within the header.
            // The others are 1/17 to 16/17 of the file, so it is never complete. The size check
            // above keeps the short cuts inside the file.
            const size_t length = part < 8 ? part * part * 9 : whole.size() * (part - 7) / 17;
            SCOPED_TRACE(Format("%s cut after %zu bytes", name, length));
            ReadToTheEnd(Write(CString("cut ") + name, whole.substr(0, length)));
        }
    }
}

TEST_F(BadFiles, AreReadAfterADamagedPart)
{
    const CString source = "-f lavfi -i testsrc=d=1:r=25:s=64x48 -f lavfi -i sine=d=1 -g 5 ";
    // A fixed start gives the same damage in every run, so a failure can be repeated from its
    // round number.
    unsigned state = 1;
    for (const char* name : {"a.mp4", "a.mkv", "a.avi", "a.flv", "a.wmv", "a.mpg"}) {
        const CString whole = ReadWholeFile(Make(source, name)).value_or("");
        ASSERT_LT(1000u, whole.size()) << name;
        for (int round = 0; round < 30; ++round) {
            CString damaged = whole;
            // Ten bytes are changed per round. Even rounds hit only the first 600 bytes, which
            // exist because of the size check above; odd rounds hit the whole file.
            for (int i = 0; i < 10; ++i) {
                state = state * 1103515245 + 12345;
                // Errors in the header have the most effect.
                const size_t place = (state >> 8) % (round % 2 ? damaged.size() : 600);
                // Every third round writes 0xFF, which makes sizes and counts huge; the others
                // write a pseudorandom byte. Round 0 puts 0xFF into the first 600 bytes, round 1
                // random bytes anywhere.
                damaged[place] = round % 3 ? char(state >> 24) : '\xff';
            }
            SCOPED_TRACE(Format("%s, round %d", name, round));
            ReadToTheEnd(Write(CString("damaged ") + name, damaged));
        }
    }
}
