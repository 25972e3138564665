// Compares the recorder's tools with the minimum of work that their results need.
#include <gtest/gtest.h>

#include "audio/captureparams.h"
#include "common/files/fileaccess.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "media/damagesearch.h"
#include "media/mediaencoder.h"
#include "recfile/editing/recordingjoiner.h"
#include "recfile/recordingfile.h"
#include "recfile/recordingreader.h"
#include "recfile/stored/framecodec.h"
#include "recfile/stored/segments.h"
#include "recfile/sounddamage.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/tools/convertrecording.h"
#include "recorder/tools/cutting/merging.h"
#include "spare/common/fileaccess.h"
#include "tests/bench/timing.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/textscreen.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

namespace {

const CSize Size{1920, 1080};
constexpr int Rate = 15, SoundRate = 44100, SoundChannels = 2;

// Records typing, with scrolling in one of five seconds, and with MP3 sound like the recorder.
bool Record(const CString& path, int seconds)
{
    // Frames and sound go into the file in step: 15 frames, then the next second of sound. The
    // result is true only if the final Close succeeds too.
    TextScreen screen(Size);
    RecordingWriter writer;
    if (!writer.Open(RecordingParams(path, Size.cx, Size.cy, Rate)) ||
        !writer.BeginAudio(SoundRate, SoundChannels, Mp3Sound))
        return false;
    const std::vector<int16_t> sound = TestClipSound(SoundRate, SoundChannels, 1000);
    for (int frame = 0; frame < seconds * Rate; ++frame) {
        // The second in which the frame lies decides. Frame 59 is in second 3 and types, while
        // frames 60 to 74 are in second 4 and scroll. Frame 75 types again, because 5 % 5 is 0.
        frame / Rate % 5 == 4 ? screen.Scroll() : screen.Type();
        writer.AddFrame(screen.Pixels().data(), screen.Stride());
        // The sound buffer holds one second, so it is written with the first frame of each second.
        // The samples have 16 bits, hence two bytes for each.
        if (frame % Rate == 0) writer.WriteAudio(sound.data(), sound.size() * 2);
    }
    return writer.Close();
}

// Returns the ratio of the fastest of several alternating runs, so that other programs don't influence it.
double Ratio(const char* name, const CString& target, const std::function<bool()>& ours,
             const std::function<double()>& leastSeconds)
{
    double best = 1e9, least = 1e9;
    for (int run = 0; run < 5; ++run) {
        // The reference must run before the target is deleted. When joining and cutting are
        // measured, it reads the very file that the tool made in the run before. For the first
        // run, the caller must have made that file already.
        least = std::min(least, leastSeconds());
        ForceDeleteFile(target);
        // A tool that fails is reported here, but its time still counts for the ratio.
        best = std::min(best, SecondsOf([&] { EXPECT_TRUE(ours()); }));
    }
    printf("%s: %.3f s against %.3f s, ratio %.2f\n", name, best, least, best / least);
    return best / least;
}

// Searches all frames and sounds for damage, and flushes the file to the disk, like the tools.
double SecondsToCheckAndCopy(const CString& source, const CString& target)
{
    // The old copy is deleted before the clock starts, so that this doesn't count as work.
    ForceDeleteFile(target);
    return SecondsOf([&] {
        RecordingFile file;
        EXPECT_EQ(RecordingError::None, file.Open(source));
        for (const SoundSegment& sound : ListSoundSegments(file, file.head))
            EXPECT_FALSE(
                IsFilmDamaged(NameOfSound(file, source, sound), {}, 0, int64_t(sound.info.duration * 1000)));
        EXPECT_TRUE(AreFramesWhole(file, file.head.video, 0, file.head.video.frameCount, {}));
        EXPECT_TRUE(CopyFileTail(target, source, 0, 0));
        // FlushFileBuffers needs a handle with write access, so the finished copy is opened again.
        // Without the flush, part of the copy could still be in the cache of Windows when the
        // clock stops.
        FlushFileBuffers(OpenFileHandle(target, GENERIC_WRITE, 0, OPEN_EXISTING));
    });
}

// Makes the same film as a conversion, but from pictures and sound that are already in the memory, and in the
// formats of the encoders.
double SecondsToEncode(const std::deque<DibCanvas>& pictures, int rounds, const CString& target)
{
    FilmWriter film;
    film.mustOutliveCrash = false;
    // Opening is timed separately, because the pictures can be converted only with the open film,
    // and their conversion must not count.
    const double toStart =
        SecondsOf([&] { EXPECT_TRUE(film.Open(target, Size, Rate, SoundRate, SoundChannels)); });
    std::vector<FramePtr> ready;
    for (const DibCanvas& picture : pictures) ready.push_back(film.Convert(picture));
    const std::vector<int16_t> second = TestClipSound(SoundRate, SoundChannels, 1000);
    return toStart + SecondsOf([&] {
               // Sound is added on a thread of its own while this thread adds the pictures. For 4
               // rounds of 225 pictures at 15 per second, the loop adds 4 * 225 / 15 = 60 seconds.
               CThread sound([&](std::stop_token) {
                   for (size_t i = 0; i < rounds * ready.size() / Rate; ++i)
                       EXPECT_TRUE(film.AddSound(second));
               });
               for (int round = 0; round < rounds; ++round)
                   for (const FramePtr& picture : ready) EXPECT_TRUE(film.AddConverted(*picture));
               // The thread uses the film, so it must have ended before the film is closed.
               sound.Join();
               // Join is inside the measured time too, so that the work left after Close counts.
               EXPECT_TRUE(film.Close() && film.Join([](double) { return true; }));
           });
}

const ProgressCallback Always = [](double) { return true; };

} // namespace

TEST(ToolsBench, ConvertingTakesLittleLongerThanTheEncodersAlone)
{
    constexpr int rounds = 4;
    const TestRecorder recorder;
    const CString part = recorder.folder.path + "\\part.wqz", source = recorder.folder.path + "\\a.wqz",
                  target = recorder.folder.path + "\\a.mp4";
    RecordingReader reader;
    // The source is the same 15 seconds four times. Therefore it's enough to keep the pictures of
    // one part in memory and to repeat them for the reference.
    ASSERT_TRUE(Record(part, 15) && JoinRecordings(source, CStringArray(rounds, part), Always) &&
                reader.Open(part));
    // A deque grows without moving the pictures that it already contains.
    std::deque<DibCanvas> pictures;
    // Seek fails after the last frame, which ends the loop.
    for (int frame = 0; reader.Seek(frame, true); ++frame)
        reader.DrawFrame(pictures.emplace_back(Size), CRect({}, Size));
    // If the encoders alone need 10 seconds, the conversion may take 11.5.
    EXPECT_LE(Ratio(
                  "to MP4", target, [&] { return ConvertRecording(source, target, Always); },
                  [&] { return SecondsToEncode(pictures, rounds, target); }),
              1.15);
}

TEST(ToolsBench, CuttingAndJoiningTakeAtMostTwiceAsLongAsCheckingAndCopying)
{
    const TestRecorder recorder;
    const CString folder = recorder.folder.path, part = folder + "\\part.wqz", whole = folder + "\\whole.wqz",
                  cut = folder + "\\cut.wqz", copy = folder + "\\copy";
    const CStringArray parts(40, part);
    ASSERT_TRUE(Record(part, 30) && JoinRecordings(whole, parts, Always));
    // Both files must exist before the measurements, because the first reference run reads them.
    ASSERT_TRUE(CopyRecordingRangeByPath(cut, whole, 61'000, 783'000));
    printf("%lld MB, cut to %lld MB\n", GetFileSizeByName(whole) >> 20, GetFileSizeByName(cut) >> 20);
    EXPECT_LE(Ratio(
                  "joining", whole, [&] { return JoinRecordings(whole, parts, Always); },
                  [&] { return SecondsToCheckAndCopy(whole, copy); }),
              2);
    // The source is the file that the last joining run left behind.
    EXPECT_LE(Ratio(
                  "cutting", cut, [&] { return CopyRecordingRangeByPath(cut, whole, 61'000, 783'000); },
                  [&] { return SecondsToCheckAndCopy(cut, copy); }),
              2);
}
