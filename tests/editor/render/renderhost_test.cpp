/*
 * Checks what a preview shows and plays while a project is edited, moved through, paused or left
 * without its files or sound device. Sources are generated so that each frame carries a number,
 * and the tests compare the numbers that arrive at the screen with ones worked out from the play
 * position at 40 ms a frame; -1 stands for a picture without a number. A test builds its sources
 * and timeline first, then the screen whose host draws and plays them. Pictures, positions and
 * faults arrive while the test waits, so it reads them only after it has waited or asked for a
 * still picture.
 */
#include <random>

#include "common/files/fileaccess.h"
#include "editor/project/itempictures.h"
#include "editor/render/renderengine.h"
#include "framework/file.h"
#include "playback/quizpresentationwindow.h"
#include "tests/editor/render/screen.h"
#include "tests/editor/testeditor.h"
#include "tests/support/loopdevice.h"
#include "tests/support/mirroredfilm.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

TEST(RenderHost, StillPicturesFollowPositionAndContent)
{
    // The film plays its part from 2000 ms to 3000 ms, so position 0 shows frame 2000 / 40 = 50
    // and position 999 shows 2999 / 40 = 74. The recording starts at 1500 ms, which leaves a gap
    // of 500 ms without a picture.
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{}), 2000, 3000);
    fixture.Append(fixture.Source("own.wqz", TestRecording{.firstNumber = 1000}), 0, 1000, 1500);
    Screen screen(fixture);
    // Positions are rounded down to a frame of 40 ms: 1500 belongs to the frame that starts at
    // 1480, still in the gap, and 1520 is the first one inside the recording. 2500 is the end of
    // the project and still shows the last frame, but 2501 shows nothing. The step back to 40
    // covers a seek to an earlier time.
    for (const auto& [ms, number] : {std::pair{0, 50},
                                     {999, 74},
                                     {1000, -1},
                                     // The frame that is visible at this time started before the clip.
                                     {1500, -1},
                                     {1520, 1000},
                                     {2499, 1024},
                                     {40, 51},
                                     {2500, 1024},
                                     {2501, -1}}) {
        fixture.project.SetPlayPosition(ms);
        EXPECT_EQ(screen.Still(), number) << ms;
    }

    screen.numbers.clear();
    // These are 901 requests in quick succession. A newer one may replace one that still waits, so
    // fewer pictures arrive, but the last must be that of 900 ms: (2000 + 900) / 40 = 72.
    for (int ms = 0; ms <= 900; ++ms) {
        fixture.project.SetPlayPosition(ms);
        screen.Paint();
    }
    EXPECT_EQ(screen.Still(), 72);
    EXPECT_LT(screen.numbers.size(), 900u) << "only the newest request counts";

    // The position is still 900, so without the trimmed start the picture is 900 / 40 = 22. Only
    // the content has changed, which must be enough for a new picture.
    fixture.EditItem(ProjectFixture::Main, 0, [](auto& item) { item.trimInMs = 0; });
    EXPECT_EQ(screen.Still(), 22);
    // The host keeps the film open, so it has to let go before a file of the same name is written.
    // The new numbers from 500 on prove that nothing of the old file is shown again.
    screen.host.ReleaseSources();
    fixture.Source("film.mp4", TestClip{.firstNumber = 500});
    fixture.project.SetPlayPosition(0);
    EXPECT_EQ(screen.Still(), 500);
}

TEST(RenderHost, ClosesAFilmWhoseClipsWereDeleted)
{
    ProjectFixture fixture;
    const auto film = fixture.Source("film.mp4", TestClip{}), other = fixture.Source("other.mp4", TestClip{});
    Screen screen(fixture);
    // Still pictures and playback both open the film, so the second round also plays it before its
    // clip goes.
    for (const bool wasPlayed : {false, true}) {
        fixture.project.Revert();
        fixture.Append(film, 0, 2000);
        fixture.Append(other, 0, 2000);
        fixture.project.SetPlayPosition(0);
        screen.Still();
        if (wasPlayed) {
            ASSERT_TRUE(screen.host.Start());
            WaitUntil([&] { return fixture.project.PlayPosition() >= 100; });
            screen.host.Pause();
        }
        // This makes sure that the film really is in use. Otherwise the wait for its release below
        // would prove nothing.
        EXPECT_FALSE(CanBeReplaced(film[0].sourcePath, 0));
        fixture.project.Preview([](ProjectContent& content) {
            // The first item of each track belongs to the film, which was appended first. The
            // clips of the other film stay.
            for (Track& track : content.sequence.tracks)
                if (!track.items.empty()) track.items.erase(track.items.begin());
        });
        // Nothing tells the host about the edit directly; painting is what makes it look at the
        // content again. The release may follow a little later, hence the wait.
        screen.Paint();
        EXPECT_TRUE(WaitUntil([&] { return CanBeReplaced(film[0].sourcePath, 0); })) << wasPlayed;
        if (!wasPlayed) continue;
        // The other film was appended from 2000 ms on. Playback that was paused before the edit
        // must be able to go on there.
        fixture.project.SetPlayPosition(2000);
        screen.host.Resume();
        EXPECT_TRUE(WaitUntil([&] { return fixture.project.PlayPosition() > 2000; }));
    }
}

TEST(RenderHost, PlaysFromThePositionToTheEnd)
{
    ProjectFixture fixture;
    Screen screen(fixture);
    // An empty project has nothing to play: the start is refused, and a stop without a start
    // reports neither a position nor a stop.
    EXPECT_FALSE(screen.host.Start());
    screen.host.Stop();
    EXPECT_TRUE(screen.positions.empty() && screen.stops == 0);

    const auto film = fixture.Source("film.mp4", TestClip{});
    for (const bool withSound : {true, false}) {
        fixture.project.Revert();
        // The first item alone leaves out the sound, so playback must keep its pace without it.
        const auto source = withSound ? film : std::vector{film.front()};
        fixture.Append(source, 2000, 3000);
        fixture.Append(source, 0, 600);
        // The clips last 1000 ms and 600 ms. From 600 on, 1000 ms remain, which cross the cut
        // between them.
        fixture.project.SetPlayPosition(600);
        screen.numbers.clear();
        screen.positions.clear();
        screen.stops = 0;
        const ULONGLONG begun = GetTickCount64();
        ASSERT_TRUE(screen.host.Start());
        screen.AwaitEnd();

        // The remaining 1000 ms must take about that long in real time. The tick count advances in
        // steps of some 10 to 16 ms, so the limit is a little lower.
        EXPECT_GE(GetTickCount64() - begun, 950u);
        EXPECT_EQ(screen.stops, 1);
        EXPECT_TRUE(std::ranges::is_sorted(screen.positions));
        // One position is reported ahead of the first picture, so picture i belongs to position i
        // + 1 below.
        ASSERT_EQ(screen.positions.size(), screen.numbers.size() + 1);
        for (size_t i = 0; i < screen.numbers.size(); ++i) {
            const int64_t ms = screen.positions[i + 1];
            // In the first clip, 600 ms gives (600 + 2000) / 40 = 65. In the second, 1000 ms gives
            // 0, as its source starts anew.
            EXPECT_EQ(screen.numbers[i], (ms < 1000 ? ms + 2000 : ms - 1000) / 40) << ms;
        }
        // The last 600 ms hold 15 frames, from 0 to 14, and playback must not leave out the last
        // of them.
        EXPECT_EQ(screen.numbers.back(), 14);
    }
}

TEST(RenderHost, PauseSeekAndAnotherHost)
{
    ProjectFixture fixture;
    const auto film = fixture.Source("film.mp4", TestClip{});
    // Thirty clips of 4000 ms make 120 seconds, so playback cannot reach the end while the test
    // runs.
    for (int i = 0; i < 30; ++i) fixture.Append(film, 0, 4000);
    Screen screen(fixture);
    screen.host.Start();
    WaitUntil([&] { return fixture.project.PlayPosition() >= 100; });
    screen.host.Pause();
    const int64_t paused = fixture.project.PlayPosition();
    // Messages are handled for a while, so that a position that still moved after the pause would
    // be noticed.
    HandleMessages(200);
    EXPECT_EQ(fixture.project.PlayPosition(), paused);
    // Every clip starts at frame 0 of the film, so only the time within the clip counts: at 4120
    // ms it would be 120 / 40 = 3.
    EXPECT_EQ(screen.Still(), paused % 4000 / 40);
    screen.host.Resume();
    WaitUntil([&] { return fixture.project.PlayPosition() > paused; });

    screen.host.Pause();
    // A seek during a pause shows its still picture, 63000 % 4000 / 40 = 75, and Resume must start
    // from there instead of from the place of the pause.
    fixture.project.SetPlayPosition(63000);
    EXPECT_EQ(screen.Still(), 75);
    screen.positions.clear();
    screen.host.Resume();
    WaitUntil([&] { return screen.positions.size() > 2; });
    EXPECT_EQ(screen.positions.front(), 63000);
    EXPECT_GT(screen.positions.back(), 63000);

    fixture.project.SetPlayPosition(20000); // like a click on the timeline
    WaitUntil([&] { return fixture.project.PlayPosition() != 20000; });
    // Playback has gone on from the new place: a position left over from before the seek would be
    // at least 63000. The seek also must not count as a stop.
    EXPECT_LT(fixture.project.PlayPosition(), 63000);
    EXPECT_EQ(screen.stops, 0);

    // Two hosts do not play at once. The start of the second ends the playback of the first, which
    // reports this as its one stop.
    RenderHost other(fixture.project, ProjectFixture::Libraries());
    other.Start();
    EXPECT_FALSE(screen.host.IsStarted());
    EXPECT_EQ(screen.stops, 1);
}

TEST(RenderHost, TheScreenStaysOnWhileAProjectPlays)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("film.mp4", TestClip{}), 0, 4000);
    Screen screen(fixture);
    // In Windows, each thread has a state of its own. In Wine, it is that of the process.
    const auto staysOn = [] {
        // The call returns the state before it. Without ES_CONTINUOUS it does not change the
        // lasting requests, so asking in this way leaves the host's request as it is.
        return (SetThreadExecutionState(ES_SYSTEM_REQUIRED) & ES_DISPLAY_REQUIRED) != 0;
    };
    // ES_CONTINUOUS alone clears the requests that an earlier test may have left, so the first
    // wait cannot succeed too early.
    SetThreadExecutionState(ES_CONTINUOUS);
    screen.host.Start();
    WaitUntil("the request", staysOn);
    screen.host.Pause();
    WaitUntil("its end", [&] { return !staysOn(); });
    screen.host.Resume();
    WaitUntil("another request", staysOn);
    screen.host.Stop();
    WaitUntil("the last end", [&] { return !staysOn(); });
}

// The user drags a slider, so there is an edit before every picture.
TEST(RenderHost, APlayingProjectFollowsASeriesOfEdits)
{
    ProjectFixture fixture;
    const auto film = fixture.Source("film.mp4", TestClip{});
    for (int i = 0; i < 30; ++i) fixture.Append(film, 0, 4000);
    Screen screen(fixture);
    int step = 0;
    // Each edit switches between two values, contrast 0 and 1 or volume 99 and 100, so every call
    // really changes the content.
    const std::function<void(TimelineItem&)> edits[]{
        [&](TimelineItem& item) { item.pictureProps.contrast = ++step % 2; },
        [&](TimelineItem& item) { item.audioLevels.volume = 100 - ++step % 2; }};
    for (const auto& edit : edits) {
        screen.host.Start();
        const size_t before = screen.numbers.size();
        // The condition itself makes the edit, so there is one before each check. More than five
        // new pictures must arrive all the same, which fails if every edit throws away the picture
        // in progress.
        WaitUntil([&] {
            // The comparison gives 0 for the first edit and 1 for the second, so the contrast goes
            // to the main track and the volume to the track after it.
            fixture.EditItem(ProjectFixture::Main + (&edit != edits), 0, edit);
            screen.host.FollowEdits();
            return screen.numbers.size() > before + 5;
        });
    }
    // The last change of the sound may still restart the playback.
    const size_t settled = screen.numbers.size();
    // Ten more pictures without an edit show that playback runs steadily before the delay of a
    // single edit is measured.
    WaitUntil([&] { return screen.numbers.size() > settled + 10; });
    screen.numbers.clear();
    fixture.EditItem(ProjectFixture::Main, 0,
                     [](TimelineItem& item) { item.pictureProps.transparency = 100; });
    screen.host.FollowEdits();
    WaitUntil([&] { return std::ranges::count(screen.numbers, -1) > 0; });
    // The distance is the number of older pictures before the first transparent one: {31, 32, -1}
    // gives 2 and passes, {31, 32, 33, -1} gives 3 and fails.
    EXPECT_LE(std::ranges::find(screen.numbers, -1) - screen.numbers.begin(), 2)
        << "Only two older pictures can be on their way.";
    EXPECT_TRUE(screen.host.IsPlaying());
}

TEST(RenderHost, AnyCallAtAnyMoment)
{
    ProjectFixture fixture;
    const auto film = fixture.Source("film.mp4", TestClip{}),
               recording = fixture.Source("own.wqz", TestRecording{});
    // The fixed seed gives the same sequence of calls in each run, though their timing still
    // varies. There are no expectations: the test fails by a crash or by never ending.
    std::minstd_rand random(7);
    // Each round gets a new screen and host, while the project keeps what earlier rounds appended
    // unless a call reverts it.
    for (int round = 0; round < 4; ++round) {
        Screen screen(fixture);
        const std::function<void()> calls[]{
            [&] { screen.host.Start(); },
            [&] { screen.host.Stop(); },
            [&] { screen.host.Pause(); },
            [&] { screen.host.Resume(); },
            [&] { screen.Paint(); },
            [&] { fixture.project.SetPlayPosition(random() % 2000); },
            [&] { fixture.Append(random() % 2 ? film : recording, 500, 900); },
            [&] {
                if (random() % 3 == 0) fixture.project.Revert();
            },
            [&] {
                // The pause lets work in the background advance by differing amounts, and the
                // messages then deliver what it has reported.
                Sleep(random() % 30);
                HandleMessages(1);
            }};
        for (int i = 0; i < 80; ++i) calls[random() % std::size(calls)]();
        // The screen is destroyed right after this start, so the host must also cope with its end
        // while it plays.
        screen.host.Start();
    }
}

TEST(RenderHost, AMissingSourceIsReportedOnceAndPlaybackContinues)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("gone.mp4", TestClip{.seconds = 1}), 0, 300);
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 200);
    // The file goes only after its clip was built and appended, so the project still refers to it.
    ForceDeleteFile(fixture.SourcePath("gone.mp4"));
    Screen screen(fixture);
    screen.host.Start();
    // The end of playback and the report can arrive in either order, so both are awaited.
    WaitUntil([&] { return !screen.host.IsStarted() && !screen.faults.empty(); });
    EXPECT_EQ(screen.faults,
              CStringArray{"The source \"" + fixture.SourcePath("gone.mp4") + "\" is missing."});
    // The recording after the missing film is still played to its end: 200 ms are the frames 0 to
    // 4.
    EXPECT_EQ(screen.numbers.back(), 4);
}

TEST(RenderEngine, TheDeviceGetsTheSoundFromThePlayPosition)
{
    // Collects the sound and claims that everything written has been played already, so the engine
    // does not wait for real time to pass.
    struct Listener : OutputDevice
    {
        Listener(std::vector<int16_t>& heard) : heard(heard) {}
        bool Write(std::vector<uint8_t> bytes) override
        {
            const auto* first = reinterpret_cast<const int16_t*>(bytes.data());
            // Samples have 16 bits, so there are half as many as bytes. Two of them, left and
            // right, make one frame, hence the other division by 2 in PlayedFrames.
            heard.insert(heard.end(), first, first + bytes.size() / 2);
            return true;
        }
        bool SetPaused(bool) override { return true; }
        std::optional<int64_t> PlayedFrames() override { return heard.size() / 2; }
        // The engine owns the device, so the samples live outside of it. The test declares them
        // before the engine, which makes them outlast it.
        std::vector<int16_t>& heard;
    };
    ProjectFixture fixture;
    fixture.Append(fixture.Source("a.mp4", TestClip{.sampleRate = 48000}), 0, 2000);
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 300, 800, 2400);
    std::vector<int16_t> heard;
    // The sound starts at 1200 ms of the project, so a time in the heard samples is the project
    // time minus 1200.
    RenderEngine engine(
        PrepareRenderItems(fixture.project.Content(), 1200), ProjectFixture::Libraries(), 1200, {160, 120},
        [] {}, {}, [&](const PcmFormat&) { return std::make_unique<Listener>(heard); });
    WaitUntil([&] { return engine.IsOver(); });
    // The film's click at 1500 ms is heard after 300 ms. The recording starts at 2400 with its own
    // 300 ms, so its click at 500 ms falls on 2600 and is heard after 1400. The times are counted
    // at 44100 Hz, so the film's 48000 Hz must have been converted.
    ExpectClicks(ClickTimes(heard, 44100, 2), {300, 1400});
}

TEST(RenderEngine, ALostSoundDeviceIsReportedOnceAndPlaybackContinues)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("a.mp4", TestClip{.seconds = 1}), 0, 400);
    // Only the loss of a device is a fault. Where none could be opened from the start, playback
    // runs silently to its end without a report.
    for (const bool hadDevice : {true, false}) {
        RenderEngine engine(
            PrepareRenderItems(fixture.project.Content(), 0), ProjectFixture::Libraries(), 0, {160, 120},
            [] {}, {},
            [&](const PcmFormat&) { return hadDevice ? std::make_unique<UnpluggedDevice>() : nullptr; });
        WaitUntil([&] { return engine.IsOver(); });
        const RenderEngine::News news = engine.TakeNews();
        EXPECT_TRUE(news.ended);
        EXPECT_EQ(news.faults.size(), hadDevice ? 1u : 0u);
    }
}

// The computer slept during a pause, or the user takes off the headset and puts it on again.
TEST(RenderHost, IsHeardAfterAPauseInWhichADeviceWasConnected)
{
    ProjectFixture fixture;
    const auto film = fixture.Source("film.mp4", TestClip{});
    for (int i = 0; i < 30; ++i) fixture.Append(film, 0, 4000);
    std::atomic<int> opened = 0;
    Screen screen(fixture);
    // The first device fails during playback, and the fault that arrives shows that it is gone
    // before the pause.
    screen.host.openDevice = [](const PcmFormat&) { return std::make_unique<UnpluggedDevice>(); };
    screen.host.Start();
    WaitUntil([&] { return !screen.faults.empty(); });
    screen.host.Pause();
    const int64_t paused = fixture.project.PlayPosition();
    // The device is exchanged during the pause, so only a Resume that opens a device again can
    // reach this function.
    screen.host.openDevice = [&](const PcmFormat& format) {
        ++opened;
        return OpenLoop(format);
    };
    screen.host.Resume();
    ASSERT_TRUE(WaitUntil([&] { return opened == 1; }));
    EXPECT_GE(fixture.project.PlayPosition(), paused);
    // A device that works is used on.
    for (int i = 0; i < 2; ++i) {
        // Playback has to advance before each pause, so that the device has really been in use
        // when it is kept.
        const int64_t before = fixture.project.PlayPosition();
        WaitUntil([&] { return fixture.project.PlayPosition() > before; });
        screen.host.Pause();
        screen.host.Resume();
    }
    const int64_t before = fixture.project.PlayPosition();
    WaitUntil([&] { return fixture.project.PlayPosition() > before; });
    EXPECT_EQ(opened, 1);
}

TEST(RenderHost, AStillPictureReportsItsMissingSource)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 200);
    fixture.Append(fixture.Source("gone.mp4", TestClip{.seconds = 1}), 0, 300);
    ForceDeleteFile(fixture.SourcePath("gone.mp4"));
    Screen screen(fixture);
    const CStringArray named{"The source \"" + fixture.SourcePath("gone.mp4") + "\" is missing."}, nothing,
        end{""}; // the next complete picture ends the message
    // The recording covers 0 to 200 ms and the missing film 200 to 500 ms. The message ends once,
    // at 100, and the next complete picture at 0 reports nothing more. At 400 the same source is
    // named again, since its message had ended.
    const std::pair<int, CStringArray> stills[]{
        {0, nothing}, {250, named}, {100, end}, {0, nothing}, {400, named}};
    for (const auto& [ms, faults] : stills) {
        fixture.project.SetPlayPosition(ms);
        screen.Still();
        HandleMessages(1);
        // Taking the faults out leaves the list empty, so every step sees only its own.
        EXPECT_EQ(std::exchange(screen.faults, {}), faults) << ms;
    }
}

TEST(RenderHost, AStillPictureFollowsTheFileOfACallout)
{
    ProjectFixture fixture;
    const auto recording = fixture.Source("own.wqz", TestRecording{.firstNumber = 100});
    for (int i = 0; i < 30; ++i) fixture.Append(recording, 0, 400);
    const CString logo = fixture.SourcePath("logo.png");
    // The callout covers the whole picture for the whole project. As long as its file is missing,
    // the recording's own number 100 shows through.
    fixture.project.Preview([&](ProjectContent& content) {
        content.callouts = {{.durationMs = content.GetDuration(),
                             .shapeKey = CString(pictureCalloutKey),
                             .imagePath = logo,
                             .rect = {0, 0, 100, 100}}};
    });
    Screen screen(fixture);
    EXPECT_EQ(screen.Still(), 100);
    HandleMessages(1);
    EXPECT_EQ(screen.faults, CStringArray{"The source \"" + logo + "\" is missing."});
    // The path in the project stays the same, so only Refresh tells the host that the file has
    // changed. The options limit the clip to one frame, as a PNG is a single picture.
    const auto edit = [&](int number) {
        const TestClip drawn{.firstNumber = number, .sampleRate = 0, .options = "-frames:v 1 -update 1"};
        EXPECT_TRUE(drawn.Write(logo));
        screen.host.Refresh();
    };
    // The 7 appears where the file was missing, the 8 where an older picture was already loaded.
    for (const int number : {7, 8}) {
        edit(number);
        EXPECT_EQ(screen.Still(), number);
    }

    screen.numbers.clear();
    screen.host.Start();
    // At least one picture has to arrive before the pause. This also keeps back() below from
    // reading an empty list.
    WaitUntil([&] { return !screen.numbers.empty(); });
    screen.host.Pause();
    edit(9);
    screen.host.Resume();
    EXPECT_TRUE(WaitUntil([&] { return screen.numbers.back() == 9; }));
    screen.host.Pause();
    // After playback, still pictures must neither fall back to the 8 from before it nor miss the
    // next change.
    fixture.project.SetPlayPosition(0);
    EXPECT_EQ(screen.Still(), 9);
    edit(10);
    EXPECT_EQ(screen.Still(), 10);
}

// Their blurs fit the film as it was shown then.
TEST(RenderHost, OnlyNewClipsOfAMirroredFilmAreMirrored)
{
    // All 20 bits are set, 1048575. Taking a number away from it flips the bits of that number, so
    // frame 1 reads as 1048574 when mirrored.
    constexpr int upsideDown = (1 << 20) - 1; // inverts the number
    ProjectFixture fixture;
    const CString selfie = fixture.SourcePath("selfie.mp4");
    // The additional parentheses are needed: the preprocessor would take the comma inside the
    // braces for one between macro arguments.
    ASSERT_TRUE((TestClip{.seconds = 1, .sampleRate = 0}.Write(selfie) && MirrorFilm(selfie)));
    const auto film = BuildItemsFromMedia(selfie);
    for (int i = 0; i < 2; ++i) fixture.Append(film, 0, 400);
    // The first clip now looks like one from before mirroring was known. Both clips still use the
    // same file, so the difference has to come from the clip.
    fixture.EditItem(ProjectFixture::Main, 0, [](TimelineItem& older) { older.videoInfo.isMirrored = 0; });
    Screen screen(fixture);
    for (const auto& [ms, number] : {std::pair{0, 0}, {400, upsideDown}, {40, 1}, {440, upsideDown - 1}}) {
        fixture.project.SetPlayPosition(ms);
        EXPECT_EQ(screen.Still(), number) << ms;
    }
    ItemThumbnails thumbnails([] {});
    const auto thumbnailOf = [&](int index) {
        const TimelineItem& clip = *fixture.project.GetCurrentSequence().GetItem(ProjectFixture::Main, index);
        const auto picture = thumbnails.Get(clip, 60);
        // A thumbnail that is not ready yet counts as -1, so the waits below simply ask again.
        return picture ? FrameNumber(picture->pixels.data(), picture->width, picture->height) : -1;
    };
    EXPECT_TRUE(WaitUntil([&] { return thumbnailOf(0) == 0; }));
    EXPECT_TRUE(WaitUntil([&] { return thumbnailOf(1) == upsideDown; }));
}

TEST(RenderHost, PlaybackWaitsForEveryQuizInTheOrderOfTime)
{
    const TestEditor editor;
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{}), 0, 600);
    // The number of questions tells the quizzes apart, as their text is the same.
    const auto quizAt = [](int64_t ms, size_t questions) {
        return QuizItem{.startMs = ms, .questions = {questions, {.text = "Why?", .answers = {{"So"}}}}};
    };
    fixture.project.Preview([&](ProjectContent& content) {
        // The project is 600 ms long, and the last two are asked at its end.
        content.quizItems = {quizAt(5000, 5), quizAt(599, 2), quizAt(601, 4), quizAt(10, 3), quizAt(210, 1)};
    });
    Screen screen(fixture);
    screen.host.SetQuizPlace(screen, screen.ClientRect());
    const auto shownQuiz = [&] {
        const auto window =
            dynamic_cast<QuizPresentationWindow*>(CWnd::FromHandle(GetWindow(screen, GW_CHILD)));
        return window && window->Style() & WS_VISIBLE ? window : nullptr;
    };

    // The quiz at 10 ms, with three questions, lies before this position and must be skipped.
    fixture.project.SetPlayPosition(100);
    screen.host.Start();
    for (const size_t questions : {1, 2, 4, 5}) {
        ASSERT_TRUE(WaitUntil(shownQuiz));
        // While a quiz is open, the playback counts as started but its position stands still. Only
        // the answer's commit lets it go on to the next quiz.
        const int64_t asked = fixture.project.PlayPosition();
        HandleMessages(200);
        EXPECT_TRUE(screen.host.IsStarted() && fixture.project.PlayPosition() == asked);
        QuizPresentationWindow& quiz = *shownQuiz();
        EXPECT_EQ(quiz.Responses().size(), questions);
        quiz.Send(WM_COMMAND, QuizPresentationWindow::CommitButton);
    }
    screen.AwaitEnd();

    // Without playback, the quiz at 210 is shown for the length of one frame, from 210 up to but
    // not including 250.
    for (const auto& [ms, shown] : {std::pair{209, false}, {210, true}, {249, true}, {250, false}}) {
        fixture.project.SetPlayPosition(ms);
        screen.host.ShowQuizAt();
        EXPECT_EQ(shownQuiz() != nullptr, shown) << ms;
    }

    // An edit or another size of the preview keeps the answers so far.
    const auto answer = [&] { return shownQuiz()->Item(QuizPresentationWindow::FirstAnswer); };
    // Only step 0 sets the answer. The later steps find it after a marker was added and the place
    // was set again.
    for (const int step : {0, 1, 2}) {
        fixture.project.SetPlayPosition(210);
        screen.host.ShowQuizAt();
        ASSERT_TRUE(shownQuiz());
        if (step == 0) SendMessageW(answer(), BM_SETCHECK, BST_CHECKED, 0);
        EXPECT_EQ(SendMessageW(answer(), BM_GETCHECK, 0, 0), BST_CHECKED) << step;
        fixture.project.Preview([](ProjectContent& content) { content.markers.emplace_back(); });
        screen.host.SetQuizPlace(screen, screen.ClientRect().Shrunk(10));
    }
}
