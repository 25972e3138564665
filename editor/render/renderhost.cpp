#include "editor/render/renderhost.h"

#include <mmsystem.h>

#include <tuple>
#include <utility>

#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/filestamp.h"
#include "editor/project/timelineproject.h"
#include "editor/render/frames/stillframes.h"
#include "editor/render/renderengine.h"
#include "editor/resource.h"
#include "framework/resources.h"
#include "playback/quizpresentationwindow.h"

namespace {

void Paint(HDC dc, const CRect& rect, const PixelImage* frame)
{
    if (!frame || !frame->IsValid()) {
        PatBlt(dc, rect.left, rect.top, rect.Width(), rect.Height(), BLACKNESS);
        return;
    }
    if (rect.Width() == frame->Width() && rect.Height() == frame->Height())
        return ShowImage(dc, rect.left, rect.top, *frame);
    // This scaled picture is only shown until one in the new size is ready.
    const BITMAPINFO rows{
        {sizeof(BITMAPINFOHEADER), LONG(frame->Stride() / sizeof(Pixel)), -frame->Height(), 1, 32}};
    const int mode = SetStretchBltMode(dc, COLORONCOLOR);
    StretchDIBits(dc, rect.left, rect.top, rect.Width(), rect.Height(), 0, 0, frame->Width(), frame->Height(),
                  frame->Row(0), &rows, DIB_RGB_COLORS, SRCCOPY);
    SetStretchBltMode(dc, mode);
}

// Windows loads the sound drivers at the first call, which would delay the first sound.
void LoadSoundDrivers()
{
    static const bool isDone = [] {
        CThread([](std::stop_token) { waveOutGetNumDevs(); }).Release();
        return true;
    }();
    std::ignore = isDone;
}

// Receives what the threads post, and the timer.
struct MessageWindow : CWnd
{
    MessageWindow() { OnMessage(WM_TIMER, &MessageWindow::OnTimer); }
    void OnTimer()
    {
        KillTimer(*this, Timer);
        onTimer();
    }

    static constexpr UINT_PTR Timer = 1;
    std::function<void()> onTimer;
};

} // namespace

class RenderHost::State
{
public:
    State(RenderHost& host, TimelineProject& project, const DrawingLibraries& libraries)
        : host(host), project(project), libraries(libraries),
          stills(libraries, [this, post = messageWindow.Poster()](StillRequest request, SharedImage made,
                                                                  CStringArray faults) {
              post([=, this] { OnStill(request, made, faults); });
          })
    {
        LoadSoundDrivers();
        messageWindow.Create({.style = 0, .parent = HWND_MESSAGE});
        messageWindow.onTimer = [this] {
            awaitsFrame = false;
            patienceMs *= 2;
            FollowEdits();
        };
    }
    ~State()
    {
        if (engine) engine->Stop();
        if (started == this) started = nullptr;
    }

    void DrawFrame(HDC dc, const CRect& rect)
    {
        if (rect.Width() <= 0 || rect.Height() <= 0) return;
        Paint(dc, rect, frame.get());
        size = rect.Size();
        if (engine) engine->Resize(size);
        if (IsPlaying()) return;
        const StillRequest wanted{project.Snapshot(), project.PlayPosition(), size};
        if (wanted == requested) return;
        // A project that has to start again must not keep its files open meanwhile.
        if (engine && !CanGoOn()) {
            engine.reset();
            played.reset();
        }
        stills.Request(requested = wanted);
    }

    void Refresh()
    {
        ForgetFileStamps(); // A project that has been started goes on with the new files.
        if (engine && (!paused || CanGoOn())) return;
        requested = shown = {};
        if (host.onFrame) host.onFrame();
    }

    bool IsFrameCurrent() const { return requested.content && shown == requested; }

    void ReleaseSources()
    {
        stills.CloseSources();
        requested = shown;
    }

    bool Start()
    {
        if (started && started != this) started->Stop();
        const int64_t duration = project.GetDuration();
        if (duration == 0) {
            Stop();
            return false;
        }
        const int64_t from =
            project.PlayPosition() < duration ? std::max<int64_t>(project.PlayPosition(), 0) : 0;
        RenderItems items = PrepareRenderItems(project.Snapshot(), from);

        Retire();
        LayerReader::Sources sources = stills.TakeSources();
        ReleaseSources(); // Large films need a lot of memory, so none stays open twice.
        played = items.content;
        quizzes = played->quizItems;
        std::erase_if(quizzes, [from](const QuizItem& quiz) { return quiz.startMs < from; });
        std::ranges::stable_sort(quizzes, {}, &QuizItem::startMs);
        if (size.cx <= 0) size = FrameSizeOf(played->sequence);
        engine = MakeBackground<RenderEngine>(
            std::move(items), libraries, from, size,
            [this, post = messageWindow.Poster()] { post([this] { OnNews(); }); }, std::move(sources),
            host.openDevice);
        started = this;
        awaitsFrame = true;
        isIncomplete = false;
        KillTimer(messageWindow, MessageWindow::Timer);
        Report(from);
        return true;
    }

    void Stop()
    {
        if (!IsStarted()) return;
        Retire();
        project.NotifyViews(UWM_RENDER_POSITION, RenderStopped);
    }

    void SetPaused(bool pause)
    {
        if (!IsStarted()) return;
        const bool wasPaused = std::exchange(paused, pause);
        // The user may have connected a sound device.
        if (wasPaused && !pause && (!CanGoOn() || engine->LacksDevice())) return Restart();
        if (engine) engine->SetPaused(paused || asking);
        if (!pause) messageWindow.Post([this] { OnNews(); }); // handles what arrived before the pause
    }

    // A restart shows nothing for a moment. So during a series of edits, the next one waits until the last
    // one has shown a frame, unless its source doesn't respond.
    void FollowEdits()
    {
        if (!IsPlaying() || project.Snapshot() == played) return;
        if (HasSameClips(*played, project.Content()) && played->quizItems == project.Content().quizItems)
            engine->SetContent(played = project.Snapshot());
        else if (!awaitsFrame || project.GetDuration() == 0)
            Restart();
        else
            SetTimer(messageWindow, MessageWindow::Timer, patienceMs, nullptr);
    }

    bool IsStarted() const { return engine || paused; }
    bool IsPlaying() const { return engine && !paused; }

    void SetQuizPlace(HWND parent, const CRect& rect)
    {
        quizParent = parent;
        quizRect = rect;
        if (!quizWindow || !parent) return;
        if (GetParent(*quizWindow) != parent) SetParent(*quizWindow, parent);
        quizWindow->Move(rect);
    }

    void ShowQuizAt()
    {
        if (IsPlaying() || (asking && project.PlayPosition() == reportedMs)) return;
        asking = false;
        const int64_t ms = project.PlayPosition(),
                      frameMs = int64_t(1000 / project.GetCurrentSequence().FrameRate());
        const std::vector<QuizItem>& all = project.Content().quizItems;
        const auto due = std::ranges::find_if(
            all, [&](auto& quiz) { return quiz.startMs <= ms && ms < quiz.startMs + frameMs; });
        if (due == all.end() || !ShowQuiz(*due)) HideQuiz();
    }

private:
    // Returns whether a paused project can go on, because its position and content are still the same.
    bool CanGoOn() const { return project.PlayPosition() == reportedMs && project.Snapshot() == played; }

    void OnStill(const StillRequest& request, SharedImage made, const CStringArray& faults)
    {
        // While the user drags the play position, shows late pictures, because they are better than none.
        // After playback, ignores them.
        if (IsPlaying() || IsFrameCurrent()) {
            if (requested == request) requested = shown;
            return;
        }
        if (request.content == project.Snapshot()) {
            const bool wasIncomplete = std::exchange(isIncomplete, !faults.empty());
            NameFaults(wasIncomplete && !isIncomplete ? CStringArray{""} : faults);
        }
        Show(std::move(made), request);
    }

    void NameFaults(const CStringArray& faults)
    {
        for (const CString& fault : faults)
            messageWindow.Post([this, fault] {
                if (host.onSourceFault) host.onSourceFault(fault);
            });
    }

    void Show(SharedImage picture, const StillRequest& what)
    {
        frame = std::move(picture);
        shown = what;
        if (host.onFrame) host.onFrame();
    }

    // Views may stop or start the host during any notice.
    void OnNews()
    {
        if (!IsPlaying() || asking) return;
        if (project.PlayPosition() != reportedMs) return Restart();
        const int run = runs;
        const RenderEngine::News news = engine->TakeNews();
        if (news.frame) {
            Show(news.frame,
                 requested = {news.content, news.ms, {news.frame->Width(), news.frame->Height()}});
            if (run == runs) Report(news.ms);
            if (run == runs && std::exchange(awaitsFrame, false)) {
                patienceMs = UsualPatienceMs;
                FollowEdits();
            }
        }
        // Like the player, asks the quizzes after the end of the project at its end.
        if (run == runs && !AskQuizUntil(news.ended ? INT64_MAX : reportedMs) && news.ended) Stop();
        NameFaults(news.faults);
    }

    void Report(int64_t ms) { project.SetPlayedPosition(reportedMs = ms); }

    // Starts at the play position.
    void Restart()
    {
        if (project.PlayPosition() < project.GetDuration()) {
            Start();
        } else {
            Stop();
        }
    }

    void Retire()
    {
        if (engine) engine->Stop();
        engine.reset();
        if (started == this) started = nullptr;
        paused = asking = false;
        ++runs;
        HideQuiz();
    }

    bool AskQuizUntil(int64_t ms)
    {
        while (!asking && !quizzes.empty() && quizzes.front().startMs <= ms) {
            asking = ShowQuiz(quizzes.front());
            quizzes.erase(quizzes.begin());
        }
        if (asking) engine->SetPaused(true);
        return asking;
    }

    bool ShowQuiz(const QuizItem& quiz)
    {
        if (!quizParent) return false;
        if (!quizWindow || !quizWindow->Exists()) {
            quizWindow = std::make_unique<QuizPresentationWindow>();
            quizWindow->onCommit = [this] {
                SetFocus(quizParent);
                if (std::exchange(asking, false)) SetPaused(paused);
            };
            if (!quizWindow->Create(quizParent,
                                    {LoadText(IDS_PREVIOUS), LoadText(IDS_NEXT), LoadText(IDS_COMMIT)}))
                return false;
        }
        quizWindow->Move(quizRect);
        quizWindow->ShowQuestion(quiz, IsPlaying());
        return true;
    }

    void HideQuiz()
    {
        if (!quizWindow) return;
        if (IsChild(*quizWindow, GetFocus())) SetFocus(quizParent);
        quizWindow->Show(false);
    }

    static inline State* started = nullptr; // only one playback at a time

    RenderHost& host;
    TimelineProject& project;
    const DrawingLibraries& libraries;
    MessageWindow messageWindow; // declared before the threads that post to it

    CSize size;
    SharedImage frame;
    StillRequest requested, shown;
    bool isIncomplete = false; // the last still picture, because a source is missing
    StillFrames stills;

    BackgroundPtr<RenderEngine> engine;
    std::shared_ptr<const ProjectContent> played;
    int runs = 0;
    int64_t reportedMs = 0;
    bool paused = false, asking = false;
    bool awaitsFrame = false; // since the start
    static constexpr UINT UsualPatienceMs = 1000;
    UINT patienceMs = UsualPatienceMs; // grows, because a slow computer needs more time for the first frame

    std::vector<QuizItem> quizzes; // the remaining ones in chronological order
    HWND quizParent = nullptr;
    CRect quizRect;
    std::unique_ptr<QuizPresentationWindow> quizWindow;
};

RenderHost::RenderHost(TimelineProject& project, const DrawingLibraries& libraries)
    : state(std::make_unique<State>(*this, project, libraries))
{
}

RenderHost::~RenderHost() = default;

void RenderHost::DrawFrame(HDC dc, const CRect& rect)
{
    state->DrawFrame(dc, rect);
}

void RenderHost::Refresh()
{
    state->Refresh();
}

bool RenderHost::IsFrameCurrent() const
{
    return state->IsFrameCurrent();
}

void RenderHost::ReleaseSources()
{
    state->ReleaseSources();
}

bool RenderHost::Start()
{
    return state->Start();
}

void RenderHost::Stop()
{
    state->Stop();
}

void RenderHost::Pause()
{
    state->SetPaused(true);
}

void RenderHost::Resume()
{
    state->SetPaused(false);
}

void RenderHost::FollowEdits()
{
    state->FollowEdits();
}

bool RenderHost::IsStarted() const
{
    return state->IsStarted();
}

bool RenderHost::IsPlaying() const
{
    return state->IsPlaying();
}

void RenderHost::SetQuizPlace(HWND parent, const CRect& rect)
{
    state->SetQuizPlace(parent, rect);
}

void RenderHost::ShowQuizAt()
{
    state->ShowQuizAt();
}
