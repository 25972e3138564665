// Measures writing and reading recordings: the speed, the memory, the size, and what is lost if the program
// is killed.
#include <gtest/gtest.h>

#include <windows.h>
#include <psapi.h>

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/system/process.h"
#include "framework/thread.h"
#include "recfile/recordinginfo.h"
#include "recfile/recordingreader.h"
#include "recfile/recordingwriter.h"
#include "spare/common/fileaccess.h"
#include "tests/bench/timing.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"
#include "tests/support/textscreen.h"
#include "tests/support/testrecording.h"

namespace {

// Returns the working set in units of a million bytes. The counters start at zero, so a failed
// call gives 0.
double MegabytesInUse()
{
    PROCESS_MEMORY_COUNTERS memory{};
    GetProcessMemoryInfo(GetCurrentProcess(), &memory, sizeof memory);
    return double(memory.WorkingSetSize) / 1e6;
}

// Shows ten seconds at 30 frames per second: typing, fast scrolling and a pause. Returns false if nothing has
// changed.
bool Work(TextScreen& screen, int frame)
{
    const int moment = frame % 300;
    // Out of 300 frames, it types at 0, 4 and so on up to 148, scrolls from 150 to 179 and rests
    // from 180 on. So 68 frames change and 232 repeat the last picture.
    const bool types = moment < 150 && moment % 4 == 0, scrolls = moment >= 150 && moment < 180;
    if (types) screen.Type();
    if (scrolls) screen.Scroll();
    return types || scrolls;
}

class RecordingBench : public testing::Test
{
protected:
    const TestFolder folder;
    const CString path = folder.path + "\\a.wqz";
    RecordingWriter writer;
};

TEST_F(RecordingBench, KeepsUpWithScrollingAndAFilmOnFourCores)
{
    DWORD_PTR own, all;
    GetProcessAffinityMask(GetCurrentProcess(), &own, &all);
    // Leaves at most processors 0 to 3, so a mask of 0xFF becomes 0x0F. The mask holds for the
    // whole process and is put back below for the tests that follow.
    SetProcessAffinityMask(GetCurrentProcess(), own & 15);
    writer.programFolder = MediaFolder();
    TextScreen screen({1920, 1080});
    const double before = MegabytesInUse();
    double most = 0;
    ASSERT_TRUE(writer.BeginAudio(44100, 2, Mp3Sound) && writer.Open(RecordingParams(path, 1920, 1080, 30)));
    // The time includes drawing the screen, because capturing it would take as long.
    const double seconds = SecondsOf([&] {
        CThread sound([&](std::stop_token) {
            std::minstd_rand random;
            // A piece is 4410 stereo samples, or 17640 bytes, and lasts the 100 ms slept after it.
            // The loop ends by the writer's frame count, not by the stop token, so the sound goes
            // on until the last frame is in.
            for (std::vector<int16_t> piece(4410 * 2); writer.FrameCount() < 600; Sleep(100)) {
                for (int16_t& sample : piece) sample = int16_t(random() % 2000);
                writer.WriteAudio(piece.data(), piece.size() * 2);
            }
        });
        for (int frame = 0; frame < 600; ++frame) {
            screen.Scroll();
            screen.Film({1240, 0, 1920, 382});
            writer.AddFrame(screen.Pixels().data(), screen.Stride());
            if (frame % 30 == 0) most = std::max(most, MegabytesInUse() - before);
        }
    });
    ASSERT_TRUE(writer.Close());
    SetProcessAffinityMask(GetCurrentProcess(), own);
    printf("1920 x 1080: %.0f frames a second, %.0f MB more memory\n", 600 / seconds, most);
    // At 30 frames per second, 600 frames last 20 seconds, so the goal means recording in real
    // time.
    CompareWithGoal("seconds for 600 frames", seconds, 20);
    EXPECT_LT(most, 300);
}

TEST_F(RecordingBench, FindsAnyFrameOfTwentyMinutes)
{
    constexpr int frames = 20 * 60 * 30;
    TextScreen screen({1920, 1080});
    ASSERT_TRUE(writer.Open(RecordingParams(path, 1920, 1080, 30)));
    const CursorState cursor{.shape = int8_t(writer.AddCursorPicture(LoadCursorW(nullptr, IDC_ARROW))),
                             .x = 99};
    // Work draws as well as answers, so it has to run for unchanged frames too. Those go in
    // without pixels but still count as frames, which keeps the numbers read below in step with
    // this loop.
    for (int frame = 0; frame < frames; ++frame)
        ASSERT_TRUE(Work(screen, frame) ? writer.AddFrame(screen.Pixels().data(), screen.Stride(), cursor)
                                        : writer.AddRepeat(cursor));
    ASSERT_TRUE(writer.Close());

    RecordingReader reader;
    const double opening = 1000 * SecondsOf([&] { EXPECT_TRUE(reader.Open(path)); });
    const auto average = [&](int count, auto frameOf) {
        // Turns the total into milliseconds per frame: 200 frames in 4 seconds give 1000 / 200 * 4
        // = 20.
        return 1000.0 / count * SecondsOf([&] {
                   for (int i = 0; i < count; ++i) EXPECT_TRUE(reader.DecodeFrame(frameOf(i)).bitmap);
               });
    };
    // The default seed picks the same 200 frames in each run, which keeps results comparable.
    std::minstd_rand random;
    const double any = average(200, [&](int) { return int(random() % frames); });
    const double next = average(600, [](int i) { return 9000 + i; });
    // Scrolling starts 150 frames into a cycle of 300, as at 9150. So `i` from 0 to 29 gives 9150
    // to 9179, and 30 jumps to 9450, the next scroll.
    const double scrolling = average(120, [](int i) { return 9150 + i / 30 * 300 + i % 30; });
    printf("%.0f MB. Opening %.1f ms, any frame %.1f ms, the next one %.1f ms, while it scrolls %.1f ms\n",
           double(GetFileSizeByName(path)) / 1e6, opening, any, next, scrolling);
    CompareWithGoal("milliseconds to open", opening, 20);
    CompareWithGoal("milliseconds for any frame", any, 60);
    CompareWithGoal("milliseconds for the next frame", next, 15);
}

TEST_F(RecordingBench, IsNotMuchLargerThanALosslessFilm)
{
    constexpr int frames = 900;
    const CString raw = folder.path + "\\a.raw", film = folder.path + "\\a.avi";
    TextScreen screen({1280, 720});
    ASSERT_TRUE(writer.Open(RecordingParams(path, 1280, 720, 30)));
    for (int frame = 0; frame < frames; ++frame) {
        // The other encoder only gets the changed frames, which is an advantage for it.
        if (Work(screen, frame)) {
            // Raw video has no header, so the size and pixel format given to FFmpeg below must
            // match these pixels: 1280 x 720 at 4 bytes, without padding between the rows.
            EXPECT_TRUE(AppendBufferToFile(raw, screen.Pixels().data(), screen.Pixels().size_bytes()));
        }
        // Passes all 900 frames, and unlike the test above it doesn't tell the writer which ones
        // are unchanged.
        writer.AddFrame(screen.Pixels().data(), screen.Stride());
    }
    ASSERT_TRUE(writer.Close());
    ASSERT_EQ(
        0, RunFFmpeg("-f rawvideo -pix_fmt bgr0 -s 1280x720 -i \"" + raw + "\" -c:v zmbv \"" + film + "\""));
    const double ours = double(GetFileSizeByName(path)), theirs = double(GetFileSizeByName(film));
    printf("%.2f MB, zmbv %.2f MB, ratio %.2f\n", ours / 1e6, theirs / 1e6, ours / theirs);
    EXPECT_LT(ours / theirs, 2.1);
}

TEST_F(RecordingBench, LosesAtMostASecondWhenItIsEnded)
{
    int most = 0;
    // The runs wait for 30, 32 and so on up to 44 frames, so the program is ended at different
    // points of its work.
    for (int run = 0; run < 8; ++run) {
        const CString target = folder.path + Format("\\%d.wqz", run);
        const CHandle program = RunCommandLine(GetModuleFolder() + "\\endlessrecorder.exe", {target, "1"});
        int taken = 0;
        while (!ReadFileAt(target + ".count", &taken, sizeof taken) || taken < 30 + 2 * run) Sleep(10);
        TerminateProcess(program, 1);
        // TerminateProcess may return before the process is gone. After this wait the count can't
        // change any more, so the next reading is final.
        WaitForSingleObject(program, INFINITE);
        ReadFileAt(target + ".count", &taken, sizeof taken);
        RecoverUnfinishedRecordings(folder.path);
        // A frame counts as 40 ms. If 50 frames were taken and 1400 ms can be recovered, 2000 -
        // 1400 = 600 ms were lost.
        most = std::max(most, taken * 40 - GetRecordingDuration(target));
    }
    printf("At most %d ms were lost\n", most);
    EXPECT_LE(most, 1000);
}

} // namespace
