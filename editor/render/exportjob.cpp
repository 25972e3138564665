/*
 * Runs one production at a time on a worker thread and brings its progress, questions and end back
 * to the window's thread. The public functions pass a work function or a refusal to State::Start,
 * which creates an ExportRun that the job and the worker share. On the worker, Produce turns the
 * exceptions of the work into a result. The worker doesn't call the job's callbacks itself but
 * posts functions to a message window, and these do nothing if their run is no longer the current
 * one.
 */
#include "editor/render/exportjob.h"

#include "common/system/awake.h"
#include "common/system/waiting.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/project/resource.h"
#include "editor/project/timelineproject.h"
#include "editor/render/export/productions.h"
#include "editor/render/sound/soundmixer.h"
#include "framework/thread.h"
#include "framework/wnd.h"
#include "framework/writefault.h"

namespace {

constexpr ULONGLONG ReportIntervalMs = 250;
constexpr int SmallFrameSide = 480;
constexpr int SoundBitrate = 192; // kbit/s, as in the output wizard
constexpr const char* NothingToProduce = "There is nothing on the timeline.";

// Returns the frame as players show it. The pixels of some formats aren't square.
SharedImage SmallCopy(const Picture& frame)
{
    const int width = frame.WidthInSquarePixels(), height = frame.Height();
    // Only shrinks: 1920 x 1080 gives 0.25 and thus 480 x 270, while 320 x 240 keeps its size. The
    // 1 in the list prevents a division by zero.
    const double scale = std::min(1.0, double(SmallFrameSide) / std::max({width, height, 1}));
    return std::make_shared<const PixelImage>(
        Scaled(*frame.Pixels(), std::max(1, int(width * scale)), std::max(1, int(height * scale))));
}

// What a job and its worker thread share. The thread may still be ending when the job no longer exists.
struct ExportRun
{
    bool IsStopped(const std::stop_token& stop) const
    {
        // There are two ways to stop: the token, which ExportJob::Stop uses, and the flag in the
        // progress object, which its other holders can set.
        return stop.stop_requested() || progress->isCancelled;
    }

    // Called after each frame. Returns whether to continue.
    bool Report(double done, const Picture* frame, const std::stop_token& stop)
    {
        while (paused && !IsStopped(stop)) Sleep(10);
        // The percentage never falls, and it stays at 99 until the worker in Start sets 100 after
        // success.
        progress->percent = std::max(int(progress->percent), std::min(int(done * 100), 99));
        const ULONGLONG now = GetTickCount64();
        // A call with a picture is measured from the last picture, and one without from the last
        // report of either kind. So frequent reports without pictures can't hold back the next
        // picture.
        if (now - (frame ? shownAt : reportedAt) >= ReportIntervalMs) {
            reportedAt = now;
            if (frame) shownAt = now;
            show(done, frame ? SmallCopy(*frame) : nullptr);
        }
        return !IsStopped(stop);
    }

    // Returns when the user has answered whether to stop.
    void AwaitAnswer(const std::stop_token& stop) const
    {
        while (progress->isAsking && !stop.stop_requested()) Sleep(10);
    }

    // Waits for the user's answer or a stop. The answer may come after the job has ended.
    bool Ask(const CString& question, const std::stop_token& stop) const
    {
        // 0 means that there is no answer yet. The value is shared with `give`, because the
        // window's thread may still call that after a stop has made this function return.
        const auto answer = std::make_shared<std::atomic<int>>(0);
        const auto give = [answer](int button) {
            *answer = button;
            answer->notify_one();
        };
        showQuestion(question, [give](bool isYes) { give(isYes ? IDYES : IDNO); });
        // If the stop was requested before, the constructor calls `give` at once, so the wait
        // below ends in that case, too. IDCANCEL counts as "No".
        const std::stop_callback stopped(stop, [give] { give(IDCANCEL); });
        answer->wait(0);
        return *answer == IDYES;
    }

    std::function<void(double done, SharedImage frame)> show;
    std::function<void(const CString& question, const std::function<void(bool)>& answer)> showQuestion;
    const std::shared_ptr<JobProgress> progress = std::make_shared<JobProgress>();
    std::atomic<bool> paused = false;

private:
    // Only Report uses these, on the worker thread, so they need no lock.
    ULONGLONG reportedAt = 0, shownAt = 0;
};

ExportResult Produce(const ExportJob::Work& work, const Production& production)
{
    const WriteFaultScope ownWriteFaults;
    try {
        work(production);
        return {ExportResult::Done};
    } catch (const ExportStopped&) {
        return {ExportResult::Stopped};
    } catch (const ExportFailure& failure) {
        if (production.stop.stop_requested()) return {ExportResult::Stopped}; // which made a source fail
        return {ExportResult::Failed, failure.message};
    } catch (const std::bad_alloc&) {
        return {ExportResult::Failed, "There is not enough memory."};
    }
}

} // namespace

class ExportJob::State
{
public:
    State(ExportJob& job, const TimelineProject& project, const DrawingLibraries& libraries)
        : project(project), job(job), libraries(libraries)
    {
        messageWindow.Create({.style = 0, .parent = HWND_MESSAGE});
    }
    ~State() { worker.Release(); }

    // `refusal` explains why the project isn't suitable, or is null.
    bool Start(const char* refusal, Work work)
    {
        if (running) refusal = "Another production is still running.";
        if (refusal) {
            // Leaves `run` and `worker` alone, so a production that is still running continues,
            // and its end replaces this result.
            result = {ExportResult::Failed, refusal};
            return false;
        }
        run = std::make_shared<ExportRun>();
        // `of` is a plain pointer because the run owns this function: a shared pointer to the run
        // in it would be a cycle that is never freed.
        run->show = [this, of = run.get(), post = messageWindow.Poster()](double done, SharedImage frame) {
            post([=, this] {
                if (IsCurrent(of) && job.onProgress) job.onProgress(done, frame);
            });
        };
        run->showQuestion = [this, of = run.get(), post = messageWindow.Poster()](const CString& question,
                                                                                  const auto& answer) {
            post([=, this] {
                if (!IsCurrent(of)) return;
                const auto ask = job.onQuestion; // a copy, because the job may be destroyed meanwhile
                // A cancelled run answers "No" without showing the question. After `ask` returns,
                // only the captured `answer` may be used, not the members.
                answer(!of->progress->isCancelled && ask && ask(question));
            });
        };
        running = true;
        worker.Release();
        // The captures are evaluated on the calling thread, so the items are prepared before Start
        // returns. The thread owns its run, but has only a reference to the libraries. It must not
        // use `this` except in posted functions, because the job may be gone.
        worker = CThread([this, run = run, work, &libraries = libraries, post = messageWindow.Poster(),
                          items = PrepareRenderItems(project.Content(), 0)](std::stop_token stop) {
            // Is over before the end is reported, because the user may want the computer to shut down then.
            std::optional<LongJob> longJob(std::in_place, StayAwake::Work, "A film is being produced.");
            CString losses;
            ExportResult outcome = Produce(
                work, {items, libraries,
                       [&](double done, const Picture* frame) { return run->Report(done, frame, stop); },
                       stop, [&](const CString& question) { return run->Ask(question, stop); },
                       [&] { run->AwaitAnswer(stop); },
                       [&](const CStringArray& paths) { losses = Listed(IDS_SOURCES_DAMAGED, paths); }});
            // Only a finished film reports its damaged sources here. A failure keeps the message
            // with its cause.
            if (outcome.outcome == ExportResult::Done) outcome.message = losses;
            if (outcome.outcome == ExportResult::Done) run->progress->percent = 100;
            longJob.reset();
            post([=, this] { End(run.get(), outcome); });
        });
        return true;
    }

    void Stop() { worker.RequestStop(); }

    void Wait()
    {
        if (!running) return;
        // Waits for this run and not for `running`, because onEnd may start another production,
        // which would make that true again.
        WaitWithMessages([this, of = run.get()] { return !IsCurrent(of); }, INFINITE);
    }

    const TimelineProject& project;
    bool running = false;
    // Exists before the first start, so that Pause, Resume and Progress need no check for null.
    std::shared_ptr<ExportRun> run = std::make_shared<ExportRun>(); // the last one
    ExportResult result;

private:
    bool IsCurrent(const ExportRun* of) const { return running && of == run.get(); }

    void End(const ExportRun* of, const ExportResult& outcome)
    {
        if (!IsCurrent(of)) return;
        // Is reset before onEnd is called, so that onEnd can start the next production.
        running = false;
        result = outcome;
        // Uses copies, because the call may destroy the job.
        if (const auto onEnd = job.onEnd) onEnd(ExportResult(result));
    }

    ExportJob& job;
    const DrawingLibraries& libraries;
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

bool ExportJob::RunWork(Work work)
{
    return state->Start(state->project.GetDuration() > 0 ? nullptr : NothingToProduce, std::move(work));
}

bool ExportJob::StartAudioExport(const CString& path)
{
    return state->Start(
        HasClips(state->project.GetCurrentSequence(), TrackType::Audio) ? nullptr
                                                                        : "The project has no sound.",
        [path](const Production& production) {
            production.RenderFilm({.outputPath = path, .audioBitrate = SoundBitrate, .noVideo = true});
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
    // Reads the play position now, because it may have moved by the time the worker saves the
    // frame.
    return RunWork([path, ms = state->project.PlayPosition()](const Production& production) {
        production.SaveFrame(path, ms);
    });
}

bool ExportJob::IsRunning() const
{
    return state->running;
}

void ExportJob::Pause()
{
    // Takes effect when the worker next calls Report, so the current frame is still completed. A
    // stop also ends the pause, and the next production starts unpaused.
    state->run->paused = true;
}

void ExportJob::Resume()
{
    state->run->paused = false;
}

void ExportJob::Stop()
{
    state->Stop();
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

std::shared_ptr<JobProgress> ExportJob::Progress() const
{
    // The caller may keep this object longer than the job, but must fetch it again after each
    // start, which creates a new one.
    return state->run->progress;
}
