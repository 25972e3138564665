/*
 * Measures how fast the timeline opens, edits, repaints and drags with a large project. The
 * content is built in memory and loaded into a shown window, and opening and editing are timed
 * first. Then the window is repainted and a clip is dragged at each zoom level. The window gets
 * its messages directly, and UpdateWindow makes it paint at once, so the painting falls within the
 * measured time.
 */
#include <gtest/gtest.h>

#include "tests/bench/timing.h"
#include "tests/editor/project/samplecontent.h"
#include "tests/editor/timeline/showntimeline.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"

namespace {

// Returns 500 clips on 8 tracks. At the normal zoom level all are visible, each with its thumbnail or its
// name.
ProjectContent LargeContent(const CString& film)
{
    using enum TrackType;
    ProjectContent content{Sequence::WithTracks({Video, Video, Video, Video, Audio, Audio, Audio, Audio})};
    for (int i = 0; i < 500; ++i) {
        Track& track = content.sequence.tracks[i % 8];
        const ItemKind kind = track.trackType == Video ? ItemKind::Video : ItemKind::Audio;
        // Appends to the end of the track, so clips never overlap. Rounds of eight alternate
        // between 1000 and 2800 ms, which gives each track short and long clips in turn.
        track.items.push_back(Clip(kind, track.GetTrackLength(), i % 16 < 8 ? 1000 : 2800, film));
    }
    for (int i = 0; i < 30; ++i) content.markers.push_back({i * 4000, "Marker"});
    return content;
}

// Returns milliseconds. Uses one of the faster of many runs, so that other programs don't influence it.
template<class Step>
double UsualTime(Step step)
{
    std::vector<double> times;
    for (int i = 0; i < 21; ++i) times.push_back(1000 * SecondsOf([&] { step(i); }));
    std::ranges::sort(times);
    // Of the 21 sorted times this is index 5, the sixth fastest.
    return times[times.size() / 4];
}

TEST(TimelineSpeed, RepaintsWithin16MillisecondsAtEveryZoomAndOpensWithinASecond)
{
    ShownTimeline shown({1900, 420});
    TimelineWindow& timeline = shown.timeline;
    const CString film = shown.folder.path + "\\A tour of the editor.mp4",
                  path = shown.folder.path + "\\Large.umproj";
    ASSERT_TRUE(TestClip{}.Write(film));
    shown.project.New(path);
    shown.Load(LargeContent(film));

    const double opening = 1000 * SecondsOf([&] {
                               ASSERT_TRUE(shown.project.Open(path).opened);
                               UpdateWindow(timeline);
                           });
    // Cuts at 10, 20 and so on up to 210 ms, all within the first clip of 1000 ms, so each run
    // makes a new cut.
    const double edit = UsualTime([&](int i) { shown.project.SplitAt(0, {10 + 10 * i}); });
    // Brings back the 500 uncut clips for the measurements below.
    shown.Load(LargeContent(film));
    printf("opening %.0f ms, an edit with its saving %.1f ms\n", opening, edit);
    CompareWithGoal("milliseconds to open", opening, 1000);
    PumpMessages(500);
    TakePicture(timeline, "timeline-large");

    for (int level = TimelineLayout::LowestZoom; level <= TimelineLayout::HighestZoom; ++level) {
        timeline.Send(UWM_SLIDER_POSITION, 0, level);
        const double repaint = UsualTime([&](int) {
            timeline.Invalidate();
            UpdateWindow(timeline);
        });

        const int x = timeline.Layout().XOf(0), y = timeline.Layout().Row(0).Center().y;
        timeline.Send(WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(x, y));
        // Makes sure that the press has hit a clip, as otherwise the moves below would drag
        // nothing.
        ASSERT_TRUE(shown.project.GetCurrentItem());
        const double drag = UsualTime([&](int i) {
            // Each move goes 70 pixels further, so no two runs have the same position.
            timeline.Send(WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(x + 20 + 70 * i, y));
            UpdateWindow(timeline);
        });
        ReleaseCapture();
        printf("zoom level %2d: repaint %.1f ms, drag %.1f ms\n", level, repaint, drag);
        CompareWithGoal("milliseconds to repaint", repaint, 16);
        CompareWithGoal("milliseconds for a move", drag, 16);
    }
}

} // namespace
