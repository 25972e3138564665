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

// A window with a project of short parts from a whole recording. Every clip has its sound, a caption, a
// callout and a webcam picture.
struct Lesson
{
    Lesson(int clips, int recordedSeconds) : seconds(clips * ClipSeconds)
    {
        const std::vector<TimelineItem> recording = LongRecording(fixture, "long.wqz", recordedSeconds, Rate);
        const std::vector<TimelineItem> camera = fixture.Source("camera.mp4", TestClip{.seconds = 1});
        fixture.project.New(fixture.SourcePath("Lesson.umproj"));
        ProjectContent content{Sequence::WithTracks(
            {TrackType::Video, TrackType::Audio, TrackType::Text, TrackType::Callout, TrackType::Video})};
        content.sequence.videoFormat = {.width = 320, .height = 240, .frameRate = Rate};
        for (int ms = 0; ms < seconds * 1000; ms += ClipSeconds * 1000) {
            const int64_t sourceMs = int64_t(ms) * recordedSeconds / seconds;
            for (const TimelineItem& whole : recording) {
                TimelineItem part = whole.Part(sourceMs, sourceMs + ClipSeconds * 1000);
                part.startMs = ms;
                content.sequence.tracks[part.itemKind == ItemKind::Audio].items.push_back(part);
            }
            TimelineItem face = camera.front();
            face.startMs = ms;
            face.pictureProps.placement = {65, 65, 30, 30};
            content.sequence.tracks[Camera].items.push_back(face);
            content.captions.push_back({ms, 2000, {.text = "What the speaker says"}});
            content.callouts.push_back(
                {.startMs = ms, .durationMs = 2000, .text = "Click here", .rect = {10, 10, 20, 20}});
        }
        fixture.project.Change([&](ProjectContent& edited) { edited = content; });
        frame.Create({.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, .rect{0, 0, 1200, 420}});
        timeline.Create(frame);
        timeline.Move(frame.ClientRect());
        EXPECT_TRUE(fixture.project.FinishSaving());
        PumpMessages(500); // for the thumbnails
    }

    // All return the milliseconds until the timeline and the preview show the result, and use the fastest of
    // several runs.

    double ToPlay()
    {
        return Fastest(7, [this](int) {
            const int64_t from = seconds * 500;
            fixture.project.SetPlayPosition(from);
            screen.Still();
            const double time = SecondsOf([&] {
                screen.host.Start();
                WaitUntil([&] { return fixture.project.PlayPosition() > from; });
            });
            screen.host.Stop();
            return time;
        });
    }

    double ToEdit()
    {
        return Fastest(21, [this](int run) {
            return SecondsOf([&] {
                fixture.project.SplitAt(0, {60'200 + 400 * run});
                UpdateWindow(timeline);
                screen.Still();
            });
        });
    }

    double ToDragAClip()
    {
        const int x = timeline.Layout().XOf(0), y = timeline.Layout().Row(0).Center().y;
        timeline.Send(WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(x + 2, y));
        EXPECT_TRUE(fixture.project.GetCurrentItem());
        const double time = Fastest(21, [&](int run) {
            return SecondsOf([&] {
                timeline.Send(WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(x + 20 + 30 * run, y));
                UpdateWindow(timeline);
            });
        });
        ReleaseCapture();
        return time;
    }

    double ToDragAPicture()
    {
        fixture.project.SetPlayPosition(0);
        const double time = Fastest(21, [this](int run) {
            return SecondsOf([&] {
                fixture.project.Preview([&](ProjectContent& content) {
                    PlaceOverlay(content, 0, {ElementKind::Item, 0, Camera}, {float(run), 10, 30, 30});
                });
                UpdateWindow(timeline);
                screen.Still();
            });
        });
        fixture.project.Revert();
        return time;
    }

    // For a second of the film.
    double ToCreateQuickly()
    {
        return Fastest(2,
                       [this](int) {
                           return SecondsOf([&] {
                               const ExportResult result =
                                   fixture.Result(fixture.job.JoinRecordings(fixture.OutputPath("film.wqn")));
                               EXPECT_EQ(result.outcome, ExportResult::Done) << result.message;
                           });
                       }) /
               seconds;
    }

private:
    static constexpr int Camera = 4; // track

    template<class Run>
    static double Fastest(int runs, const Run& run)
    {
        double fastest = 1e9;
        for (int i = 0; i < runs; ++i) fastest = std::min(fastest, 1000 * run(i));
        return fastest;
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
    const TestEditor app;
    Lesson small(100, 5 * 60), large(1000, 3 * 3600);
    const std::pair<const char*, double (Lesson::*)()> actions[]{
        {"\"Play\"", &Lesson::ToPlay},
        {"a move of a clip", &Lesson::ToDragAClip},
        {"an edit", &Lesson::ToEdit},
        {"a move of a picture", &Lesson::ToDragAPicture},
        {"a second of \"Create quickly\"", &Lesson::ToCreateQuickly}};
    for (const auto& [name, measure] : actions) {
        const double few = (small.*measure)(), many = (large.*measure)();
        std::printf("%s: %.2f ms with 100 clips, %.2f ms with 1000, ratio %.2f\n", name, few, many,
                    many / few);
        EXPECT_LE(many, few * 1.5) << name;
    }
}
