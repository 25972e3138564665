/*
 * Checks that MP3 sound keeps its samples and its timing when recordings are cut or joined. The
 * first test cuts a cut of generated noise and compares the result with the first recording,
 * sample by sample. The second joins twelve recordings of one second, some of them silent, and
 * looks for their clicks. Both work in the fixture's own folder, which path and In() point into.
 */
#include <random>

#include "audio/captureparams.h"
#include "recfile/recordingdocument.h"
#include "recfile/editing/recordingjoiner.h"
#include "tests/recfile/recordingtest.h"

namespace {

using PackedSound = RecordingTest;

// Noise between silent parts makes the encoder store as much data as possible in previous frames.
bool WriteNoise(const CString& path, int sampleRate)
{
    std::minstd_rand random;
    std::vector<int16_t> samples(4 * sampleRate * 2);
    // Counting the values of both channels, 9000 silent ones are followed by 18000 of noise
    // between -4000 and 3999. At 44100 Hz the silence lasts about 102 ms.
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = i / 9000 % 3 ? int(random() % 8000) - 4000 : 0;
    RecordingWriter writer;
    if (!writer.Open(RecordingParams(path, 32, 32, 25)) || !writer.BeginAudio(sampleRate, 2, Mp3Sound))
        return false;
    // 100 frames at 25 per second last four seconds, just as long as the samples.
    for (int frame = 0; frame < 100; ++frame) writer.AddRepeat();
    return writer.WriteAudio(samples.data(), samples.size() * 2) && writer.Close();
}

std::vector<int16_t> SoundOf(const CString& path, int milliseconds)
{
    RecordingDocument document;
    std::vector<int16_t> samples;
    EXPECT_TRUE(document.Open(path) && document.GetMixedAudio(0, milliseconds, samples));
    return samples;
}

} // namespace

TEST_F(PackedSound, ACutOfACutStillHasTheSamplesOfTheFirstRecording)
{
    for (const int rate : {44100, 22050}) {
        ASSERT_TRUE(WriteNoise(path, rate));
        const std::vector<int16_t> whole = SoundOf(path, 4000);
        for (const int start : {0, 40, 320, 600, 1240, 1720}) {
            SCOPED_TRACE(Format("%d Hz from %d", rate, start));
            const CString cut = In("cut.wqz");
            ASSERT_TRUE(CopyRecordingRangeByPath(cut, path, start, start + 2000));
            // The second cut reads and replaces the same file. It drops 80 ms more, so 1920 ms
            // remain, except for start 0, which keeps all 2000.
            ASSERT_TRUE(CopyRecordingRangeByPath(cut, cut, start ? 80 : 0, 2000));
            const std::vector<int16_t> part = SoundOf(cut, 1920);
            // Start 40 at 22050 Hz gives 120 * 22050 / 1000 = 2646 samples per channel, which is
            // index 5292 in the stereo data.
            const size_t offset = size_t(start ? start + 80 : 0) * rate / 1000 * 2;
            int worst = 0;
            for (size_t i = 0; i < part.size(); ++i)
                worst = std::max(worst, std::abs(part[i] - whole[offset + i]));
            EXPECT_LE(worst, 1);
        }
    }
}

TEST_F(PackedSound, StaysInSyncWhenManyRecordingsAreJoined)
{
    const CString sounding = In("a.wqz"), silent = In("b.wqz");
    ASSERT_TRUE(TestRecording({.seconds = 1, .codec = Mp3Sound}).Write(sounding));
    ASSERT_TRUE(TestRecording({.seconds = 1, .sampleRate = 0}).Write(silent));
    RecordingJoiner joiner;
    joiner.splicesMp3 = true;
    joiner.Begin(path);
    std::vector<double> wanted;
    for (int second = 0; second < 12; ++second) {
        ASSERT_TRUE(joiner.Add(second % 5 ? sounding : silent));
        // Seconds 0, 5 and 10 are silent, so nine clicks are wanted, the first of them at 1500 ms.
        if (second % 5) wanted.push_back(second * 1000 + 500);
    }
    ASSERT_TRUE(joiner.Finish());
    const std::vector<double> clicks = RecordedClicks(path);
    ASSERT_EQ(wanted.size(), clicks.size());
    for (size_t i = 0; i < wanted.size(); ++i) EXPECT_NEAR(wanted[i], clicks[i], i ? 15 : 2);
}
