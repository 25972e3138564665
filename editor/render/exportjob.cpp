#include "editor/render/exportjob.h"

#include "common/system/awake.h"
#include "common/system/progress.h"
#include "common/system/waiting.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/project/timelineproject.h"
#include "editor/render/export/productions.h"
#include "editor/render/sound/soundmixer.h"
#include "framework/thread.h"
#include "framework/wnd.h"
#include "framework/writefault.h"

namespace {

constexpr ULONGLONG ReportIntervalMs = 250;
constexpr int SmallFrameSide = 480;
constexpr const char* NothingToProduce = "There is nothing on the timeline.";

SharedImage SmallCopy(const Picture& frame)
{
    const double scale = std::min(1.0, double(SmallFrameSide) / std::max({frame.Width(), frame.Height(), 1}));
    return std::make_shared<const PixelImage>(Scaled(*frame.Pixels(), std::max(1, int(frame.Width() * scale)),
                                                     std::max(1, int(frame.Height() * scale))));
}

} // namespace

class ExportJob::State
{
public:
    using Work = std::function<void(const Production&)>;

    State(ExportJob& job, const TimelineProject& project, const DrawingLibraries& libraries)
        : project(project), job(job), libraries(libraries)
    {
        messageWindow.Create({.style = 0, .parent = HWND_MESSAGE});
    }

    // `refusal` explains why the project isn't suitable, or is null.
    bool Start(const char* refusal, Work work)
    {
        if (running) refusal = "Another production is still running.";
        if (refusal) {
            result = {ExportResult::Failed, refusal};
            return false;
        }
        ProgressCancelled = ProgressPercent = 0;
        paused = false;
        running = true;
        worker = CThread([this, run = ++runs, work,
                          items = PrepareRenderItems(project.Content(), 0)](std::stop_token stop) {
            const LongJob longJob(StayAwake::Work, "A film is being produced.");
            outcome = Produce(work, items, run, stop);
            if (outcome.outcome == ExportResult::Done) ProgressPercent = 100;
            messageWindow.Post([this, run] { End(run); });
        });
        return true;
    }

    void Finish()
    {
        if (!running) return;
        worker.RequestStop();
        Collect();
    }

    void Wait()
    {
        if (!running) return;
        const int run = runs;
        WaitWithMessages([&] { return !IsCurrent(run); }, INFINITE);
    }

    const TimelineProject& project;
    bool running = false;
    std::atomic<bool> paused = false;
    ExportResult result;

private:
    bool IsCurrent(int run) const { return running && run == runs; }

    ExportResult Produce(const Work& work, const RenderItems& items, int run, const std::stop_token& stop)
    {
        ULONGLONG reportedAt = 0, shownAt = 0;
        const auto onProgress = [&](double done, const Picture* frame) {
            const auto isStopped = [&] { return stop.stop_requested() || ProgressCancelled; };
            while (paused && !isStopped()) Sleep(10);
            ProgressPercent = std::max(int(ProgressPercent), std::min(int(done * 100), 99));
            const ULONGLONG now = GetTickCount64();
            if (now - (frame ? shownAt : reportedAt) >= ReportIntervalMs) {
                reportedAt = now;
                if (frame) shownAt = now;
                messageWindow.Post([this, run, done, copy = frame ? SmallCopy(*frame) : nullptr] {
                    if (IsCurrent(run) && job.onProgress) job.onProgress(done, copy);
                });
            }
            return !isStopped();
        };
        LastWriteError = 0; // of earlier work
        try {
            work({items, libraries, onProgress});
            return {ExportResult::Done};
        } catch (const ExportStopped&) {
            return {ExportResult::Stopped};
        } catch (const ExportFailure& failure) {
            return {ExportResult::Failed, failure.message};
        } catch (const std::bad_alloc&) {
            return {ExportResult::Failed, "There is not enough memory."};
        }
    }

    void Collect()
    {
        worker.Join();
        running = false;
        result = outcome;
    }

    void End(int run)
    {
        if (!IsCurrent(run)) return;
        Collect();
        // Uses copies, because the call may destroy the job.
        if (const auto onEnd = job.onEnd) onEnd(ExportResult(result));
    }

    ExportJob& job;
    const DrawingLibraries& libraries;
    int runs = 0;
    ExportResult outcome; // set by the worker thread
    CWnd messageWindow;
    CThread worker;
};

ExportJob::ExportJob(const TimelineProject& project, const DrawingLibraries& libraries)
    : state(std::make_unique<State>(*this, project, libraries))
{
}

ExportJob::~ExportJob() = default;

bool ExportJob::Run(const ExportSettings& settings)
{
    return RunWork([settings](const Production& production) { production.RenderFilm(settings); });
}

bool ExportJob::RunWork(std::function<void(const Production&)> work)
{
    return state->Start(state->project.GetDuration() > 0 ? nullptr : NothingToProduce, std::move(work));
}

bool ExportJob::StartAudioExport(const CString& path)
{
    return state->Start(HasClips(state->project.GetCurrentSequence(), TrackType::Audio)
                            ? nullptr
                            : "The project has no sound.",
                        [path](const Production& production) {
                            production.RenderFilm({.outputPath = path, .noVideo = true});
                        });
}

bool ExportJob::JoinRecordings(const CString& path)
{
    const char* refusal =
        state->project.GetDuration() > 0
            ? "Only recordings on the first track can be joined quickly. Choose \"Create fully\"."
            : NothingToProduce;
    return state->Start(CanJoinRecordings(state->project.GetCurrentSequence()) ? nullptr : refusal,
                        [path](const Production& production) { production.JoinRecordings(path); });
}

bool ExportJob::SaveFrameAsBitmap(const CString& path)
{
    return RunWork([path, ms = state->project.playPositionMs](const Production& production) {
        production.SaveFrame(path, ms);
    });
}

bool ExportJob::IsRunning() const
{
    return state->running;
}

void ExportJob::Pause()
{
    state->paused = true;
}

void ExportJob::Resume()
{
    state->paused = false;
}

void ExportJob::Finish()
{
    state->Finish();
}

const ExportResult& ExportJob::Wait()
{
    state->Wait();
    return state->result;
}

const ExportResult& ExportJob::Result() const
{
    return state->result;
}
