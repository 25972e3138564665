// Measures the recorder at 1920 x 1080, with artificial pictures and with the real screen, which FFmpeg's
// tool records for comparison.
#include <windows.h>
#include <psapi.h>

#include "common/system/process.h"
#include "common/system/sharedblock.h"
#include "common/system/waiting.h"
#include "framework/font.h"
#include "recorder/resource.h"
#include "tests/bench/timing.h"
#include "tests/e2e/runningeditor.h"
#include "tests/recorder/capture/capturefixture.h"
#include "tests/support/media.h"

namespace {

const CRect Screen(0, 0, 1920, 1080);

// Counts the pages of this process that are in physical memory now, not all that it has reserved.
double Megabytes()
{
    PROCESS_MEMORY_COUNTERS memory{};
    K32GetProcessMemoryInfo(GetCurrentProcess(), &memory, sizeof memory);
    return memory.WorkingSetSize / 1048576.0;
}

// A page of text. It gets new letters for four seconds, and then scrolls for one second.
class Desk : public PictureSource
{
public:
    explicit Desk(std::vector<int64_t>& grabs) : grabs(grabs)
    {
        const CDC dc(page);
        const CFont font = MakeFont({.points = 11});
        const SelectGuard select(dc, font);
        dc.FillSolidRect(CRect({}, page.Size()), RGB(255, 255, 255));
        CString text;
        // Unsigned numbers wrap around, so the text looks random but is the same in every run. The
        // shift varies the length of the words, from up to eight digits without a shift to up to
        // three at a shift of 23.
        for (unsigned i = 1; i < 4000; ++i) text += Format("%x ", i * i * 2654435761u >> i % 24);
        dc.DrawText(text, {300, 0, 1700, int(page.Size().cy)}, DT_WORDBREAK);
    }
    Result Grab(const DibCanvas& picture) override
    {
        grabs.push_back(SteadyMicroseconds());
        const int frame = int(grabs.size());
        // Of 150 grabs, 120 only write and 30 scroll by 20 rows each, which is four seconds and
        // one second at 30 frames per second.
        if (frame % 150 >= 120) top = (top + 20) % Screen.Height();
        // Copies the whole picture, which also removes the letters of the previous grab. The rows
        // are taken as 1920 pixels wide, so the picture must have the size of the screen area.
        std::copy_n(page.Pixels().begin() + top * Screen.Width(), picture.Pixels().size(),
                    picture.Pixels().begin());
        // Draws on the copy, not on the page. The line grows by one letter per grab, from 1 to
        // 150, and then starts again.
        CDC(picture).DrawText(CString(frame % 150 + 1, 'x'), {320, 500, 1700, 520}, DT_SINGLELINE);
        return Grabbed;
    }
    CRect Area() const override { return Screen; }

private:
    // Belongs to the caller and must outlive the session that owns this source.
    std::vector<int64_t>& grabs;
    // Twice as high as the screen area. `top` is at most 1079, so a copy of 1080 rows ends within
    // the 2160.
    DibCanvas page{{1920, 2160}};
    int top = 0;
};

// Works on a copy of the settings and asks for a new path for the given format.
RecorderSettings SettingsFor(const TestRecorder& recorder, OutputFormat format, float rate)
{
    RecorderSettings settings = recorder.settings;
    settings.outputFormat = format;
    settings.frameRate = rate;
    settings.recordingPath = NewRecordingPath(settings.outputFolder, format);
    return settings;
}

// Stop doesn't wait for the file, so this waits until the session reports its end. The results are
// read only after that.
void Finish(RecordingSession& session)
{
    session.Stop();
    WaitForSingleObject(session.Finished(), INFINITE);
}

// Runs in the child process of the test below and never returns. Each format gets its own recorder
// and session, and the last number of each pair is its goal in processor cores.
void RecordUsualWork()
{
    constexpr int Seconds = 20, Rate = 30;
    for (const auto& [format, cores] : {std::pair(OutputFormat::Wqz, 1), {OutputFormat::Mp4, 2}}) {
        const TestRecorder recorder;
        std::vector<int64_t> grabs;
        RecordingSession session(SettingsFor(recorder, format, Rate), {std::make_unique<Desk>(grabs)});
        // Taken before the start, so the preparation counts as well. 18 processor seconds over the
        // 20 s of the recording would be 0.9 cores.
        const double processorBefore = ProcessorSeconds();
        const double start = SecondsOf([&] {
            session.Start();
            while (session.GetState() == RecordingSession::Preparing) Sleep(1);
        });
        double memory = 0;
        // Looks at the memory about ten times a second and keeps the highest value.
        for (; session.Milliseconds() < Seconds * 1000; Sleep(100)) memory = std::max(memory, Megabytes());
        // Read before Finish, so that saving the file doesn't count.
        const double used = (ProcessorSeconds() - processorBefore) / Seconds;
        const double stop = SecondsOf([&] { Finish(session); });

        std::vector<double> errors;
        // Compares each interval with the ideal 33.3 ms: one of 40 ms is an error of 6.7. The loop
        // begins at 2 and so leaves out the interval between the first two grabs.
        for (size_t i = 2; i < grabs.size(); ++i)
            errors.push_back(std::abs((grabs[i] - grabs[i - 1]) / 1000.0 - 1000.0 / Rate));
        std::ranges::sort(errors);
        // Of 598 sorted errors this takes index 568, so a few outliers don't decide.
        const double error = errors[errors.size() * 95 / 100];
        printf("%s: %d of %d frames repeated, 95 %% within %.1f ms, %.2f cores, %.0f MB, first frame after "
               "%.2f s, "
               "saved in %.2f s\n",
               InfoOf(format).extension, session.Result().missedFrames, session.Result().frames, error, used,
               memory, start, stop);
        CompareWithGoal("repeated frames", session.Result().missedFrames, 0);
        CompareWithGoal("milliseconds between frames", error, 5);
        CompareWithGoal("cores", used, cores);
        EXPECT_LT(memory, 400);
        CompareWithGoal("seconds to the first frame", start, InfoOf(format).isEncoded ? 1.5 : 0.5);
    }
    // _exit doesn't flush the output, so the printed results could be lost without this. The exit
    // code is 0 only if no check failed, and it is how the parent process learns of failures.
    fflush(stdout);
    _exit(testing::Test::HasFailure());
}

} // namespace

// Runs in a new process, so that the memory of other benchmarks isn't counted.
TEST(RecorderBench, KeepsUpWithUsualWork)
{
    EXPECT_EXIT(RecordUsualWork(), testing::ExitedWithCode(0), "") << "It may take 400 MB.";
}

// Both record a changing screen at 60 frames per second with the same encoder settings.
TEST(RecorderBench, GrabsTheRealScreenLikeTheTool)
{
    constexpr int Seconds = 8;
    const TestRecorder recorder;
    CWnd counter;
    counter.Create({.className = L"Static", .style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 400, 200}});
    // The work runs in a thread of its own, while this one handles the messages of its window and
    // changes the text at least every 10 ms or so. Without that the screen could stand still and
    // there would be little to record.
    const auto count = [&](const std::function<void()>& work) {
        const CThread worker([&](std::stop_token) { work(); });
        while (!WaitForHandleWithMessages(worker.Handle(), 10))
            counter.SetText(std::to_string(SteadyMicroseconds()));
    };
    const auto ours = [&](OutputFormat format) {
        RecorderSettings settings = SettingsFor(recorder, format, 60);
        // The tool records no sound either.
        settings.recordSound = false;
        RecordingSession session(settings, {std::make_unique<ScreenSource>(Screen)});
        count([&] {
            session.Start();
            while (session.Milliseconds() < Seconds * 1000) Sleep(10);
            Finish(session);
        });
        // Repeated frames don't count: 480 frames with 60 repeated ones in 8 s are 52.5 a second.
        return double(session.Result().frames - session.Result().missedFrames) / Seconds;
    };
    const double own = ours(OutputFormat::Wqz), mp4 = ours(OutputFormat::Mp4);
    const CString film = recorder.folder.path + "\\tool.mp4";
    // With passthrough the tool doesn't repeat frames to reach its rate, so its count is
    // comparable with ours.
    count([&] {
        RunFFmpeg(Format(
            "-f gdigrab -framerate 60 -t %d -i desktop -fps_mode passthrough -c:v libx264 -preset superfast "
            "-bf 0 -threads 4 -crf 20 -pix_fmt yuv420p \"%s\"",
            Seconds, film.c_str()));
    });
    const double tool = ProbeNumber(film, "v", "stream=nb_frames") / Seconds;
    printf("Frames a second: %.1f in our format, %.1f as MP4, %.1f by the tool; ratio %.2f\n", own, mp4, tool,
           mp4 / tool);
    // If the tool failed with 0 frames, the ratio below would be infinite and pass. This check
    // catches that.
    EXPECT_GT(tool, 0);
    EXPECT_GT(mp4 / tool, 0.9);
}

// The fixture's clock is faster than the real one, so this takes less than a minute.
TEST(RecorderBench, TenMinutesLeaveSoundAndMemoryWhereTheyWere)
{
    CaptureFixture fixture;
    fixture.settings.frameRate = 4;
    fixture.Start();
    // At 4 frames per second this is one minute. The first value of the memory is taken after it,
    // so that what the start needs isn't seen as growth.
    fixture.Pass(4 * 60);
    const double early = Megabytes();
    fixture.Pass(4 * 540 - 1);
    const double late = Megabytes();
    const double stop = SecondsOf([&] { fixture.Finish(); });
    const double click = ClicksIn(fixture.settings.recordingPath).back();
    // Finds the picture nearest to the click and turns its number into a time. A click at 599,510
    // ms gives index 2398, and if that picture has the number 2398, its time is 599,500 ms and the
    // difference 10 ms.
    const double picture = NumbersIn(fixture.settings.recordingPath).at(std::lround(click / 250)) * 250;
    printf("%.0f MB after one minute, %.0f MB after ten; the last click is %.1f ms from its picture; saved "
           "in %.2f s\n",
           early, late, click - picture, stop);
    EXPECT_LT(late, early + 5);
    EXPECT_NEAR(click, picture, 40);
    // Makes sure that the click is from the last second, since sound that drifts shows it most at
    // the end.
    EXPECT_GT(click, 599'000);
    CompareWithGoal("seconds to save", stop, 2);
}

TEST(RecorderBench, IsReadyHalfASecondAfterItsStart)
{
    const Installation product;
    CWnd editor;
    SharedBlock block;
    ASSERT_TRUE(editor.Create({.style = WS_OVERLAPPEDWINDOW}) && block.Create());
    std::vector<double> times;
    for (int run = 0; run < 5; ++run) {
        block.SetEditorWindow(editor);
        CHandle process;
        HWND panel = nullptr;
        // Ends when the panel is visible and has answered a message. SendMessageW returns only
        // after the panel's thread has handled WM_NULL, so a window that is shown but still busy
        // doesn't count as ready.
        times.push_back(SecondsOf([&] {
            process = LaunchProgram(product.path + "\\Recorder\\Vestrel.exe");
            while (!IsWindowVisible(panel = FindWindowW(nullptr, L"" PRODUCT_NAME))) Sleep(2);
            SendMessageW(panel, WM_NULL, 0, 0);
        }));
        PostMessageW(panel, WM_CLOSE, 0, 0);
        // The old process must be gone before the next run, which would otherwise find its panel
        // at once.
        WaitForHandleWithMessages(process);
    }
    std::ranges::sort(times);
    // The median of the five sorted times, so one slow start doesn't matter.
    printf("Ready after %.2f s\n", times[2]);
    CompareWithGoal("seconds until it is ready", times[2], 0.5);
}
