// Compares a project after months of work with a small one. What a user does costs the same in both, because
// it only depends on the change.
#include "editor/preview/overlayplaces.h"
#include "editor/timeline/timelinewindow.h"
#include "tests/bench/films.h"
#include "tests/bench/timing.h"
#include "tests/editor/render/screen.h"
#include "tests/editor/testeditor.h"
#include "tests/support/input.h"

namespace {

constexpr int ClipSeconds = 2, Rate = 5;

struct AgreeingUser : TestEditor
{
    int DoMessageBox(const CString&, UINT type) override
    {
        return (type & MB_TYPEMASK) == MB_YESNO ? IDYES : IDOK;
    }
};

// A window with a project of short parts from a whole recording. Every clip has its sound, a caption, a
// callout and a webcam picture, and there is another one on a locked track.
struct Lesson
{
    // The windows are below each other, because a covered one paints nothing.
    Lesson(int clips, int recordedSeconds, int top) : seconds(clips * ClipSeconds)
    {
        const std::vector<TimelineItem> recording = LongRecording(fixture, "long.wqz", recordedSeconds, Rate);
        const std::vector<TimelineItem> camera = fixture.Source("camera.mp4", TestClip{.seconds = 1});
        fixture.project.New(fixture.SourcePath("Lesson.umproj"));
        ProjectContent content{
            Sequence::WithTracks({TrackType::Video, TrackType::Audio, TrackType::Text, TrackType::Callout,
                                  TrackType::Video, TrackType::Video})};
        content.sequence.tracks[Locked].locked = true;
        content.sequence.videoFormat = {.width = 320, .height = 240, .frameRate = Rate};
        for (int ms = 0; ms < seconds * 1000; ms += ClipSeconds * 1000) {
            const int64_t sourceMs = int64_t(ms) * recordedSeconds / seconds;
            for (const TimelineItem& whole : recording) {
                TimelineItem part = whole.Part(sourceMs, sourceMs + ClipSeconds * 1000);
                part.identity = {};
                part.startMs = ms;
                content.sequence.tracks[part.itemKind == ItemKind::Audio].items.push_back(part);
            }
            TimelineItem face = camera.front();
            face.startMs = ms;
            face.pictureProps.placement = {65, 65, 30, 30};
            content.sequence.tracks[Camera].items.push_back(face);
            face.pictureProps.placement = {5, 65, 30, 30};
            face.identity = {};
            content.sequence.tracks[Locked].items.push_back(face);
            content.captions.push_back({ms, 2000, {.text = "What the speaker says"}});
            content.callouts.push_back(
                {.startMs = ms, .durationMs = 2000, .text = "Click here", .rect = {10, 10, 20, 20}});
        }
        fixture.project.Change([&](ProjectContent& edited) { edited = content; });
        frame.Create({.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, .rect{0, top, 1200, top + 420}});
        timeline.Create(frame);
        timeline.Move(frame.ClientRect());
        EXPECT_TRUE(fixture.project.FinishSaving());
        PumpMessages(500); // for the thumbnails
    }

    // Each function does something once, checks that it was done, and returns the seconds until the timeline
    // and the preview show the result. `run` counts the calls.

    double Play(int)
    {
        const int64_t from = seconds * 500;
        fixture.project.SetPlayPosition(from);
        screen.Still();
        const double time = SecondsOf([&] {
            screen.host.Start();
            WaitUntil([&] { return fixture.project.PlayPosition() > from; });
        });
        screen.host.Stop();
        return time;
    }

    double Edit(int run)
    {
        Rest();
        const size_t clips = Clips(0).size();
        const double time = SecondsOf([&] {
            fixture.project.SplitAt(0, {60'200 + 400 * run});
            Show();
        });
        EXPECT_EQ(Clips(0).size(), clips + 1);
        return time;
    }

    double DragAClip(int run) { return MoveAClip(run).first; }
    double DropAClip(int run) { return MoveAClip(run).second; }

    double DragAPicture(int run)
    {
        Rest();
        const FloatRect place{float(run), 10, 30, 30};
        const double time = SecondsOf([&] {
            fixture.project.Preview([&](ProjectContent& content) {
                PlaceOverlay(content, 0, {ElementKind::Item, 0, Camera}, place);
            });
            Show();
        });
        EXPECT_EQ(Clips(Camera)[0].pictureProps.placement, place);
        return time;
    }

    // Returns the time for a second of the film.
    double CreateQuickly(int)
    {
        const CString path = fixture.OutputPath("film.wqn");
        const double time = SecondsOf([&] {
            const ExportResult result = fixture.Result(fixture.job.JoinRecordings(path));
            EXPECT_EQ(result.outcome, ExportResult::Done) << result.message;
        });
        EXPECT_NEAR(BuildItemsFromMedia(path).at(0).lengthMs, seconds * 1000, 1000);
        return time / seconds;
    }

private:
    // Moves the first clip by one or two places with the mouse, and undoes it. Returns the times for the drag
    // and for the drop.
    std::pair<double, double> MoveAClip(int run)
    {
        Rest();
        const int64_t length = Clips(0)[0].lengthMs;
        const int y = timeline.Layout().Row(0).Center().y, from = timeline.Layout().XOf(length / 2),
                  to = timeline.Layout().XOf(length * (run % 2 + 1) + length / 2);
        const TimelineItem dragged = Clips(0)[0];
        const auto send = [&](UINT message, int x) { timeline.Send(message, MK_LBUTTON, MAKELPARAM(x, y)); };
        send(WM_LBUTTONDOWN, from);
        send(WM_LBUTTONUP, from);
        send(WM_LBUTTONDOWN, from);
        const double time = SecondsOf([&] {
            send(WM_MOUSEMOVE, to);
            UpdateWindow(timeline);
        });
        const double dropTime = SecondsOf([&] {
            send(WM_LBUTTONUP, to);
            Show();
        });
        EXPECT_EQ(Clips(0)[run % 2 + 1].trimInMs, dragged.trimInMs);
        EXPECT_TRUE(fixture.project.Undo());
        return {time, dropTime};
    }

    static constexpr int Camera = 4, Locked = 5; // tracks

    const std::vector<TimelineItem>& Clips(int track)
    {
        return fixture.project.Content().sequence.tracks[track].items;
    }
    // Goes to the start, where the edits are. Nobody makes ten edits per second, so the last one has been
    // saved.
    void Rest()
    {
        EXPECT_TRUE(fixture.project.FinishSaving());
        fixture.project.SetPlayPosition(0);
    }
    void Show()
    {
        UpdateWindow(timeline);
        screen.Still();
    }

    const int seconds;
    ProjectFixture fixture;
    CWnd frame;
    TimelineWindow timeline{fixture.project, ProjectFixture::Libraries()};
    Screen screen{fixture};
};

} // namespace

TEST(ProjectBench, AThousandClipsCostNoMoreThanAFew)
{
    const AgreeingUser app;
    Lesson small(100, 5 * 60, 0), large(1000, 3 * 3600, 440);
    const struct
    {
        const char* name;
        double (Lesson::*run)(int);
        int runs;
        double mostTimes = 1.5; // how many times as long as with 100 clips it may take
    } actions[]{{"\"Play\"", &Lesson::Play, 7},
                {"a move of a clip", &Lesson::DragAClip, 20},
                {"its drop", &Lesson::DropAClip, 30, 2.2}, // needs much new memory
                {"an edit", &Lesson::Edit, 20},
                {"a move of a picture", &Lesson::DragAPicture, 20},
                {"a second of \"Create quickly\"", &Lesson::CreateQuickly, 2}};
    for (const auto& [name, run, runs, mostTimes] : actions) {
        // Takes turns and uses the fastest runs, because other programs may be busy at times.
        double few = 1e9, many = 1e9;
        for (int i = 0; i < runs; ++i) {
            few = std::min(few, 1000 * (small.*run)(i));
            many = std::min(many, 1000 * (large.*run)(i));
        }
        std::printf("%s: %.2f ms with 100 clips, %.2f ms with 1000, ratio %.2f\n", name, few, many,
                    many / few);
        EXPECT_LE(many, few * mostTimes) << name;
    }
}
