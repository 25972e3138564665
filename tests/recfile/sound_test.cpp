/*
 * Checks the sound of recordings: reading it in ranges and other formats, replacing it, adding
 * music and saving it. Most tests write a recording with clicks at half seconds, change or read
 * it, and compare the times at which clicks are found. A RecordingDocument reads the sound, while
 * the editing functions work on the path of a closed file.
 */
#include <cmath>

#include "recfile/recordingdocument.h"
#include "framework/wide.h"
#include "recfile/editing/recordingedit.h"
#include "tests/recfile/recordingtest.h"
#include "tests/support/media.h"

namespace {

using RecordingSound = RecordingTest;

// Reads ranges that don't end at a whole sample.
std::vector<int16_t> ReadInRanges(RecordingDocument& document, int stream, int endMs)
{
    // 33 ms are 1455.3 samples at 44100 Hz. If the length of each range were rounded by itself,
    // the error would add up over the ranges; the total size and the click times would show it.
    std::vector<int16_t> all, range;
    for (int time = 0; time < endMs; time += 33) {
        EXPECT_TRUE(document.GetAudio(stream, time, std::min(33, endMs - time), range));
        all.insert(all.end(), range.begin(), range.end());
    }
    return all;
}

TEST_F(RecordingSound, HasTheRightTimeInAnyFormatAndSilenceAfterIt)
{
    struct Case
    {
        // The first three describe the stored sound, the last two what the document is asked to
        // deliver.
        int codec, rate, channels, outputRate, outputChannels;
    };
    for (const Case one : {Case{PcmSound, 44100, 2, 44100, 2},
                           {PcmSound, 22050, 1, 48000, 2},
                           {Mp3Sound, 44100, 1, 44100, 1},
                           {Mp3Sound, 22050, 2, 44100, 2}}) {
        SCOPED_TRACE(Format("%d %d", one.codec, one.rate));
        ASSERT_TRUE(TestRecording({.seconds = 6,
                                   .rate = 2,
                                   .sampleRate = one.rate,
                                   .channels = one.channels,
                                   .codec = one.codec})
                        .Write(path));
        {
            // The block closes the document before the files are counted, and that count has to
            // find just the recording.
            RecordingDocument document;
            ASSERT_TRUE(document.Open(path));
            document.outputRate = one.outputRate;
            document.outputChannels = one.outputChannels;
            // There is no stream 99, and the sound is still expected. The range also goes one
            // second beyond the six of the recording, and that second has to be filled up.
            const std::vector<int16_t> all = ReadInRanges(document, 99, 7000);
            ASSERT_EQ(7u * one.outputRate * one.outputChannels, all.size());
            ExpectClicks({500, 1500, 2500, 3500, 4500, 5500},
                         ClickTimes(all, one.outputRate, one.outputChannels));
            std::vector<int16_t> range;
            // The click at 4500 ms lies 200 ms after the start of this range.
            document.GetAudio(0, 4300, 1000, range);
            ExpectClicks({200}, ClickTimes(range, one.outputRate, one.outputChannels));
            // A range completely after the end succeeds with silence of the full length instead of
            // an empty result.
            document.GetAudio(0, 9000, 1000, range);
            EXPECT_EQ(std::vector<int16_t>(one.outputRate * one.outputChannels), range);
        }
        EXPECT_EQ(1u, Files().size());
    }
}

TEST_F(RecordingSound, ThatIsUnreadableIsNotReadAsSilence)
{
    for (const int codec : {Mp3Sound, PcmSound}) {
        ASSERT_TRUE(TestRecording({.seconds = 60, .rate = 0.5, .codec = codec}).Write(path));
        RecordingDocument document;
        ASSERT_TRUE(document.Open(path));
        std::vector<int16_t> range;
        // This first read succeeds, so the failures below come from the file and not from the
        // format.
        EXPECT_TRUE(document.GetAudio(0, 0, 100, range));
        // Empties the file while the document has it open. The temporary handle is closed at once.
        ASSERT_TRUE(OpenFileHandle(path, GENERIC_WRITE, FILE_SHARE_READ, TRUNCATE_EXISTING));
        // Times within the recording that can't be read must fail. Zeros would look like a silent
        // passage.
        EXPECT_FALSE(document.GetAudio(0, 40000, 500, range)) << codec;
        EXPECT_FALSE(document.GetMixedAudio(50000, 500, range)) << codec;
    }
}

// A recording of three hours has a hundred megabytes of sound, and the editor opens it at each "Play".
TEST_F(RecordingSound, IsReadWithoutACopy)
{
    ASSERT_TRUE(TestRecording({.seconds = 60, .rate = 0.5, .codec = Mp3Sound}).Write(path));
    wchar_t temp[MAX_PATH + 1];
    GetTempPathW(MAX_PATH + 1, temp);
    // A copy in the temporary folder would raise this number while the document is still open.
    const size_t filesBefore = ListFilesInFolder(Narrow(temp)).size();
    RecordingDocument document;
    ASSERT_TRUE(document.Open(path));
    std::vector<int16_t> range;
    ASSERT_TRUE(document.GetAudio(0, 30000, 1000, range));
    EXPECT_EQ(ListFilesInFolder(Narrow(temp)).size(), filesBefore);
    ExpectClicks({500}, ClickTimes(range, 44100, 2));
}

TEST_F(RecordingSound, HasNoGapBetweenRanges)
{
    std::vector<int16_t> tone(44100 * 2);
    // At 1000 Hz and this height, neighbouring samples differ by up to 10000 * 2 * 3.14 * 1000 /
    // 44100, about 1425. A range shifted by one sample thus exceeds the 1200 that MP3 sound may
    // deviate.
    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] = int16_t(10000 * std::sin(i * 2 * 3.14159265 * 1000 / 44100));
    for (const int codec : {PcmSound, Mp3Sound}) {
        RecordingWriter writer;
        // One frame at 0.5 per second lasts two seconds, as long as the tone.
        ASSERT_TRUE(writer.Open(RecordingParams(path, 8, 8, 0.5)) && writer.AddRepeat());
        ASSERT_TRUE(writer.BeginAudio(44100, 1, codec) && writer.WriteAudio(tone.data(), tone.size() * 2) &&
                    writer.Close());
        RecordingDocument document;
        ASSERT_TRUE(document.Open(path));
        const std::vector<int16_t> heard = ReadInRanges(document, 0, 2000);
        // The edges are left out because a packed tone needs some time to begin and to end. PCM
        // sound has to be equal sample by sample.
        for (size_t i = 2000; i < tone.size() - 2000; ++i)
            ASSERT_NEAR(tone[i], heard.at(i), codec == PcmSound ? 0 : 1200) << i;
    }
}

// Unpacked, the lesson would need more than the 2 GB that a recording can have.
TEST_F(RecordingSound, OfALongLessonGetsMusic)
{
    // Stereo sound of 16 bits at 44100 Hz takes 176400 bytes a second, so 14,000 seconds would be
    // about 2.47 GB.
    ASSERT_TRUE(TestRecording({.seconds = 14'000, .rate = 0.001f, .sampleRate = 0}).Write(path));
    ASSERT_EQ(0, RunFFmpeg(Format("-f lavfi -i anullsrc=r=44100:cl=stereo:d=60 -b:a 32k \"%s\"",
                                  In("minute.mp3").c_str())));
    const CString minute = *ReadWholeFile(In("minute.mp3"));
    CString lesson;
    // MP3 data is a sequence of frames, so files put one after the other can be played as one.
    // This gives 233 minutes without encoding them all.
    for (int i = 0; i < 14'000 / 60; ++i) lesson += minute;
    ASSERT_TRUE(ReplaceWholeFile(In("lesson.mp3"), lesson));
    ASSERT_TRUE(ReplaceAudioSegment(path, In("lesson.mp3")));
    ASSERT_TRUE(TestClip({.seconds = 2, .options = "-vn"}).Write(In("music.mp3")));
    const auto heard = [&] {
        RecordingDocument document;
        std::vector<int16_t> samples;
        EXPECT_TRUE(document.Open(path) && document.GetMixedAudio(0, 2000, samples));
        return ClickTimes(samples, 44100, 2);
    };
    ASSERT_TRUE(SetBackgroundMusic(path, In("music.mp3")));
    ExpectClicks({500, 1500}, heard());
    // At 32 kbit/s the lesson has about 56 MB. A larger file would mean that it was stored
    // unpacked or at a much higher rate.
    EXPECT_LT(Content(path).size(), 100u << 20);
    ASSERT_TRUE(ReplaceAudioSegment(path, In("lesson.mp3"))) << "the music stays";
    ExpectClicks({500, 1500}, heard());
}

TEST_F(RecordingSound, WithoutFramesIsSavedAsAFile)
{
    RecordingWriter writer;
    writer.tempFolder = folder.path;
    const std::vector<int16_t> sound = TestClipSound(44100, 2, 2000);
    // Open was not called, so there is no recording, and the sound goes to a file of its own in
    // tempFolder.
    ASSERT_TRUE(writer.BeginAudio(44100, 2, Mp3Sound) && writer.WriteAudio(sound.data(), sound.size() * 2));
    writer.EndAudio();
    // After EndAudio the file is complete and takes no more samples.
    EXPECT_FALSE(writer.WriteAudio(sound.data(), 4));
    ExpectClicks({500, 1500}, ClickTimes(writer.audioFilePath));
    // Deletes the sound file too, so its clicks have to be read before.
    writer.Abort();
    EXPECT_EQ(CStringArray(), Files());
}

TEST_F(RecordingSound, IsReplacedAndGetsMusicInAnyOrder)
{
    const auto clickAt = [&](const char* name, double seconds) {
        // Makes three seconds with a tone of 20 ms; 6283 is about 2 * pi * 1000, hence 1000 Hz.
        // The commas are escaped because FFmpeg separates filters by them.
        RunFFmpeg(Format("-f lavfi -i \"aevalsrc=0.9*between(t\\,%f\\,%f)*sin(6283*t):s=32000:d=3\" \"%s\"",
                         seconds, seconds + 0.02, In(name).c_str()));
        return In(name);
    };
    const CString wav = clickAt("a.wav", 0.2), mp3 = clickAt("b.mp3", 0.8), music = clickAt("c.mp3", 1.1);
    // Each step works on the file that the former one left, so the order matters. The recording
    // has clicks at 500 and 1500 ms and the music one at 1100, which stays when the other sound is
    // replaced. The two calls of the last step have to fail and leave the sound as it was.
    const std::vector<std::pair<std::function<bool()>, std::vector<double>>> steps = {
        {[&] { return SetBackgroundMusic(path, music); }, {500, 1100, 1500}},
        {[&] { return ReplaceAudioSegment(path, wav); }, {200, 1100}},
        {[&] { return ReplaceAudioSegment(path, mp3); }, {800, 1100}},
        {[&] { return SaveRecordingSound(path, In("own.wav")); }, {800, 1100}},
        {[&] { return RemoveBackgroundMusic(path); }, {800}},
        {[&] { return TestRecording{.seconds = 2}.Write(path) && ReplaceAudioSegment(path, mp3); }, {800}},
        {[&] { return RemoveBackgroundMusic(path); }, {800}}, // there is none
        {[&] { return ReplaceAudioSegment(path, wav); }, {200}},
        {[&] { return !ReplaceAudioSegment(path, In("missing.mp3")) && !SetBackgroundMusic(path, path); },
         {200}},
    };
    ASSERT_TRUE(TestRecording({.seconds = 2, .codec = Mp3Sound}).Write(path));
    for (const auto& [step, clicks] : steps) {
        ASSERT_TRUE(step()) << clicks[0];
        ExpectClicks(clicks, RecordedClicks(path));
    }
    // This was saved while the recording had music, but the click at 1100 ms is missing: the saved
    // file has only the recording's own sound.
    ExpectClicks({800}, ClickTimes(In("own.wav")));
    // Changing the sound must not touch the pictures: two seconds still have the numbers 0 to 49.
    EXPECT_EQ(Counting(0, 50), RecordedNumbers(path));
    RecordingDocument document;
    ASSERT_TRUE(document.Open(path));
    // The new sound lasts three seconds and has to be cut to the two of the pictures.
    EXPECT_FLOAT_EQ(2, document.Streams().at(0).duration) << "it ends with the pictures";

    ASSERT_TRUE(TestRecording({.seconds = 1, .sampleRate = 0}).Write(In("silent.wqz")));
    // A recording without sound can have music alone, and it is silent again once that is removed.
    ASSERT_TRUE(SetBackgroundMusic(In("silent.wqz"), mp3));
    ExpectClicks({800}, RecordedClicks(In("silent.wqz")));
    ASSERT_TRUE(RemoveBackgroundMusic(In("silent.wqz")));
    ExpectClicks({}, RecordedClicks(In("silent.wqz")));
    // Without sound there is nothing to save, and no empty file may be left behind.
    EXPECT_FALSE(SaveRecordingSound(In("silent.wqz"), In("none.wav")));
    EXPECT_FALSE(FileExists(In("none.wav")));
}

} // namespace
