// A recording, the film that a webcam has made beside it on a track above, and a logo above both. The face
// must always belong to the picture below it, and the voice must be heard once.
#include <gtest/gtest.h>

#include <random>

#include "editor/effects/libraries.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/filmsounds.h"
#include "editor/project/resource.h"
#include "editor/resource.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/timelinecommands.h"
#include "framework/resources.h"
#include "tests/editor/project/randomedits.h"
#include "tests/editor/testeditor.h"

namespace {

// Builds one small project per test, runs timeline commands on it as a user would, and compares
// the resulting time spans, volumes and messages with fixed values. The constructor lays three
// recordings end to end on the lowest track, their webcam films above them, a logo over the whole
// length, and the sounds of both on two audio tracks. Tests change this start through
// project.Change where they need another, then edit through commands and read the result back from
// the current sequence. CheckSync is the general check that face, picture and voice still belong
// together; the last test repeats it after random edits.
class WebcamFilm : public testing::Test, protected TestEditor
{
protected:
    // The values are indices into sequence.tracks, so their order must match the list given to
    // WithTracks. They hold only while no track is added or removed below them: a new track at
    // index 3 turns ScreenSound into the number of that new track.
    enum Tracks
    {
        Screen,
        Webcam,
        Logo,
        ScreenSound,
        WebcamSound
    };

    WebcamFilm()
    {
        using enum TrackType;
        project.Change([](ProjectContent& content) {
            content.sequence = Sequence::WithTracks({Video, Video, Video, Audio, Audio});
            // Gives "0.mp4", "1.mp4" and "2.mp4" at 0, 20000 and 40000, so recording i covers the
            // 20 seconds from i * 20000 and the project ends at 60000.
            for (int i = 0; i < 3; ++i) Put(content, Format("%d.mp4", i), i * 20000);
            TimelineItem& logo = content.sequence.tracks[Logo].items.emplace_back(
                Clip(ItemKind::Picture, 0, 60000, "logo.png"));
            // Placements are left, top, width and height in percent of the frame, so this picture
            // takes only a corner and leaves the recording visible.
            logo.pictureProps.placement = {0, 0, 10, 10};
        });
    }

    // Derives the name from the recording's, for example "2.mp4" gives "2_webcam.mp4". The tests
    // rely on this pairing to tell which face belongs to which picture.
    static CString WebcamOf(const CString& recording)
    {
        return recording.substr(0, recording.rfind('.')) + "_webcam.mp4";
    }
    // Adds a recording and its webcam film as four clips of the same start and length, picture and
    // sound of both. They are appended, so several calls must go in rising time to keep the items
    // of a track in order.
    static void Put(ProjectContent& content, const CString& recording, int64_t ms)
    {
        const CString webcam = WebcamOf(recording);
        std::vector<Track>& tracks = content.sequence.tracks;
        tracks[Screen].items.push_back(Clip(ItemKind::Video, ms, 20000, recording));
        tracks[ScreenSound].items.push_back(Clip(ItemKind::Audio, ms, 20000, recording));
        tracks[Webcam].items.push_back(Clip(ItemKind::Video, ms, 20000, webcam));
        tracks[Webcam].items.back().pictureProps.placement = {75, 75, 20, 20};
        tracks[WebcamSound].items.push_back(Clip(ItemKind::Audio, ms, 20000, webcam));
    }

    // Answers yes to whatever is asked, so that an edit runs on without a user, and keeps the
    // text, so that a test can also prove that nothing was asked.
    int DoMessageBox(const CString& text, UINT) override
    {
        messages.push_back(text);
        return IDYES;
    }

    const Sequence& Timeline() const { return project.GetCurrentSequence(); }
    Spans SpansOn(int track) const { return SpansOf(Timeline().tracks[track]); }
    // Selects the recording at fromMs before it sets the marks, as they limit the selected clip.
    // Both times should lie in the same clip of the Screen track, counted in the timeline as it is
    // now and not as it was before earlier edits.
    void Mark(int64_t fromMs, int64_t toMs)
    {
        project.Select({ElementKind::Item, Timeline().tracks[Screen].FindItemIndexAt(fromMs), Screen});
        commands.MoveMarkIn(fromMs);
        commands.MoveMarkOut(toMs);
    }
    void DeletePart(int64_t fromMs, int64_t toMs)
    {
        Mark(fromMs, toMs);
        commands.Delete();
    }

    // Grabs the clip exactly at its start, so the drop time becomes its new start. The last item
    // is looked up anew on each call, because splitting or importing changes which one that is.
    void MoveLastWebcam(int64_t ms)
    {
        const int last = Timeline().tracks[Webcam].ItemCount() - 1;
        const int64_t from = Timeline().tracks[Webcam].items[last].startMs;
        commands.Drop({.element = {ElementKind::Item, last, Webcam}, .grabTimeMs = from, .timeMs = ms});
    }
    // Reads the track by its fixed index, so it is of use only while no track has been added or
    // removed below WebcamSound.
    std::vector<int> WebcamVolumes() const
    {
        std::vector<int> volumes;
        for (const TimelineItem& sound : Timeline().tracks[WebcamSound].items)
            volumes.push_back(sound.audioLevels.volume);
        return volumes;
    }

    // Checks that each picture of the screen has that of the webcam above it, and that both are heard.
    void CheckSync()
    {
        // Samples every 40 ms, starting at 5 so that the times do not fall on the round clip
        // borders used by the tests.
        for (int64_t ms = 5; ms < project.GetDuration(); ms += 40) {
            const TimelineItem *screen = Timeline().tracks[Screen].FindItemAt(ms),
                               *webcam = Timeline().tracks[Webcam].FindItemAt(ms);
            const bool isRecording = screen && screen->itemKind == ItemKind::Video;
            // Works in both directions: a recording without a face fails, and so does a face above
            // a still picture or a gap. An ASSERT leaves only this method, so a caller that loops
            // must look at HasFailure itself.
            ASSERT_EQ(isRecording, webcam != nullptr) << ms;
            if (!webcam) continue;
            ASSERT_EQ(webcam->sourcePath, WebcamOf(screen->sourcePath)) << ms;
            // The same file is not enough. After a cut both clips must also show the same moment
            // of their films, or the lips would run ahead of the picture.
            ASSERT_EQ(webcam->SourceTimeAt(ms), screen->SourceTimeAt(ms)) << ms;
        }
        for (const Track& track : Timeline().tracks)
            for (const TimelineItem& sound : track.items) EXPECT_FALSE(IsOutOfSync(Timeline(), sound));
        for (const int track : {Screen, Webcam})
            for (const TimelineItem& clip : Timeline().tracks[track].items) {
                // Adds up the sounds that belong to the clip, as cutting may have split them. The
                // sum must be the clip's full length: less means a silent part, more means a part
                // that is heard twice. A still picture must have none.
                int64_t heardMs = 0;
                for (const TimelineItem& sound : SoundsOf(Timeline(), track, clip)) heardMs += sound.lengthMs;
                EXPECT_EQ(heardMs, clip.itemKind == ItemKind::Video ? clip.lengthMs : 0) << clip.startMs;
            }
    }

    CStringArray messages;
    DrawingLibraries libraries;
    TimelineProject project;
    // Declared after project and libraries because it is constructed from both, and members are
    // initialised in the order of their declaration.
    TimelineCommands commands{project, libraries};
    // The fixed seed gives the same series of numbers in each run, so a failing step can be
    // repeated.
    std::mt19937 random{7};
};

TEST_F(WebcamFilm, IsCutAndMovedWithItsRecording)
{
    DeletePart(5000, 8000);
    // The 3 seconds are gone from the middle of the first film, which becomes two parts: 0 to
    // 5000, and 5000 to 17000 instead of 8000 to 20000. All that follows starts 3000 earlier.
    EXPECT_EQ(SpansOn(Webcam), (Spans{{0, 5000}, {5000, 17000}, {17000, 37000}, {37000, 57000}}));
    EXPECT_EQ(SpansOn(Logo), (Spans{{0, 57000}}));
    CheckSync();
    commands.Import("chapter.png", Screen, 17000, {Clip(ItemKind::Picture, 0, 4000, "chapter.png")});
    // The chapter is inserted inside the logo's time, so the logo grows by its 4 seconds, from
    // 57000 to 61000. The webcam gets a gap there instead, which CheckSync confirms.
    EXPECT_EQ(SpansOn(Logo), (Spans{{0, 61000}}));
    CheckSync();
    project.Undo();
    commands.Import("title.png", Screen, 0, {Clip(ItemKind::Picture, 0, 4000, "title.png")});
    EXPECT_EQ(SpansOn(Webcam)[0], (TimeSpan{4000, 9000}));
    // At the very start nothing of the logo lies before the title, so it is moved by 4000 and
    // keeps its length.
    EXPECT_EQ(SpansOn(Logo), (Spans{{4000, 61000}}));
    CheckSync();
    project.Undo();
    // Lies within the second recording, which covers 17000 to 37000 after the deletion above.
    Mark(21000, 26000);
    commands.Copy();
    project.SelectTrack(Screen);
    project.SetPlayPosition(5000);
    commands.Paste();
    // The 5 copied seconds of the recording bring their face along, and the logo grows from 57000
    // to 62000.
    EXPECT_EQ(SpansOn(Webcam)[1], (TimeSpan{5000, 10000}));
    EXPECT_EQ(SpansOn(Logo), (Spans{{0, 62000}}));
    CheckSync();
    // The logo is still there while the title lasts longer.
    project.Undo();
    // Turns the last recording into an end title from 37000 to 42000 without a face, and lets the
    // logo end together with it.
    project.Change([](ProjectContent& content) {
        content.sequence.tracks[Screen].items.back() = Clip(ItemKind::Picture, 37000, 5000, "end.png");
        content.sequence.tracks[Webcam].items.pop_back();
        content.sequence.tracks[Logo].items[0].lengthMs = 42000;
    });
    // Item 3 is the end title, as the deletion has split the first recording into two clips. Its
    // end is dragged 8 seconds to the right, and the logo has to follow to 50000.
    commands.Drop({.kind = TimelineDrag::MoveEnd,
                   .element = {ElementKind::Item, 3, Screen},
                   .grabTimeMs = 42000,
                   .timeMs = 50000});
    EXPECT_EQ(SpansOn(Logo), (Spans{{0, 50000}}));
}

TEST_F(WebcamFilm, StaysIfItsTrackIsLockedOrOnlyItsNeighbourIsDeleted)
{
    const Spans before = SpansOn(Webcam);
    project.Select({ElementKind::Item, 0, Webcam});
    commands.Delete();
    // Deleting a face by itself closes no gap: the other two films keep their times, because the
    // recordings below have not moved.
    EXPECT_EQ(SpansOn(Webcam), Spans(before.begin() + 1, before.end()));
    EXPECT_EQ(SpansOn(Logo), (Spans{{0, 60000}}));
    project.Undo();
    project.Change([](ProjectContent& content) { content.sequence.tracks[Webcam].locked = true; });
    DeletePart(5000, 8000);
    EXPECT_EQ(SpansOn(Webcam), before);
    // Exactly one message, which names the locked track. Names count from one, so index 1 is
    // Track2.
    EXPECT_EQ(messages, CStringArray{LoadText(IDS_LOCKED_TRACKS_STAY) + "\nTrack2"});
}

// The recording has the same voice, so the webcam was silenced beside it.
TEST_F(WebcamFilm, IsHeardExactlyWhereItsRecordingIsNot)
{
    project.Change([](ProjectContent& content) {
        for (TimelineItem& sound : content.sequence.tracks[WebcamSound].items) sound.audioLevels.volume = 0;
    });
    // The state to which each case returns. Cases take a different number of undo steps, so the
    // loop below undoes until the content equals this again, and fails if the history runs out
    // first.
    const ProjectContent silent = project.Content();
    const auto deleteTrack = [&](int track) {
        project.SelectTrack(track);
        commands.DeleteCurrentTrack();
    };
    // Moved to 41000, the last film still shares 19 of its 20 seconds with its recording and stays
    // silent. At 60000 it shares none and must be heard, since the voice would otherwise be
    // missing there.
    const struct
    {
        const char* name;
        std::function<void()> edit;
        std::vector<int> volumes; // of the webcam
    } cases[]{
        {"it moves a little", [&] { MoveLastWebcam(41000); }, {0, 0, 0}},
        {"it moves away", [&] { MoveLastWebcam(60000); }, {0, 0, 100}},
        {"it moves away and comes back", [&] { MoveLastWebcam(60000), MoveLastWebcam(41000); }, {0, 0, 0}},
        {"the recording's voice is deleted",
         [&] {
             project.Select({ElementKind::Item, 0, ScreenSound});
             commands.Delete();
         },
         {100, 0, 0}},
        {"the track of the voice is deleted", [&] { deleteTrack(ScreenSound); }, {100, 100, 100}}};
    for (const auto& [name, edit, volumes] : cases) {
        edit();
        // The webcam's sound is the last track in each case, but its index falls from 4 to 3 when
        // the track of the recording's voice is deleted. That rules out WebcamVolumes here.
        const int track = Timeline().TrackCount() - 1;
        std::vector<int> found;
        for (const TimelineItem& sound : Timeline().tracks[track].items)
            found.push_back(sound.audioLevels.volume);
        EXPECT_EQ(found, volumes) << name;
        while (project.Content() != silent) ASSERT_TRUE(project.Undo());
    }
    EXPECT_EQ(messages, CStringArray{});
}

TEST_F(WebcamFilm, SpeaksTogetherWithItsRecordingOnlyIfTheUserWantsBoth)
{
    const auto clips = [&](const CString& path) {
        return std::vector{Clip(ItemKind::Video, 0, 20000, path), Clip(ItemKind::Audio, 0, 20000, path)};
    };
    commands.Import("new.mp4", Screen, 60000, clips("new.mp4"));
    commands.Import("new_webcam.mp4", Webcam, 60000, clips("new_webcam.mp4"));
    // Only the imported film is silenced, as its recording is already there with the same voice.
    // The other three keep the 100 they were given without an import.
    EXPECT_EQ(WebcamVolumes(), (std::vector{100, 100, 100, 0}));
    project.Change([](ProjectContent& content) {
        // Stands for a user who turns the silenced voice up again on purpose.
        content.sequence.tracks[WebcamSound].items[3].audioLevels.volume = 80;
    });
    MoveLastWebcam(62000);
    // From 62000 on, 18 of the 20 seconds still lie beside the recording. The film was beside it
    // before as well, so the move is no reason to touch the chosen volume.
    EXPECT_EQ(WebcamVolumes(), (std::vector{100, 100, 100, 80}));
    MoveLastWebcam(75000);
    EXPECT_EQ(WebcamVolumes(), (std::vector{100, 100, 100, 80})) << "most of it plays alone";
    MoveLastWebcam(61000);
    // Before this move only 5 of 20 seconds, 75000 to 80000, lay beside the recording; now 19 do.
    // Coming back silences the film again, even though its volume was the user's.
    EXPECT_EQ(WebcamVolumes(), (std::vector{100, 100, 100, 0}));
    EXPECT_EQ(messages, CStringArray{});
}

// A part of a film has the same identity as the other parts.
TEST_F(WebcamFilm, EachPartIsHeardExactlyWhereItsRecordingIsNot)
{
    project.Change([](ProjectContent& content) {
        for (TimelineItem& sound : content.sequence.tracks[WebcamSound].items) sound.audioLevels.volume = 0;
    });
    // Returns a pointer into the content it is given, so it is valid only as long as that content
    // lives and its items are not moved. If several sounds of this film cover the time, the last
    // one wins; if none does, the result is null.
    const auto soundAt = [&](ProjectContent& content, int64_t ms) {
        TimelineItem* found = nullptr;
        for (Track& track : content.sequence.tracks)
            for (TimelineItem& item : track.items)
                if (track.trackType == TrackType::Audio && item.Covers(ms) &&
                    item.sourcePath == WebcamOf("2.mp4"))
                    found = &item;
        return found;
    };
    // Works on its own copy because soundAt needs a content that can be changed. The result -1
    // tells a missing sound from a silent one, which has 0.
    const auto volumeAt = [&](int64_t ms) {
        ProjectContent content = project.Content();
        const TimelineItem* const sound = soundAt(content, ms);
        return sound ? sound->audioLevels.volume : -1;
    };
    project.Select({ElementKind::Item, 2, Webcam});
    commands.Copy();
    project.SetPlayPosition(65000);
    commands.Paste();
    EXPECT_EQ(volumeAt(70000), 100) << "a copy elsewhere";
    project.Undo();

    project.SetPlayPosition(50000);
    // Leaves two parts of the same film, 40000 to 50000 and 50000 to 60000. Only the second is
    // moved away, so the two must get different volumes although they come from one file.
    commands.SplitAtPlayHead();
    MoveLastWebcam(70000);
    EXPECT_EQ(volumeAt(45000), 0);
    EXPECT_EQ(volumeAt(75000), 100);
    project.Change([&](ProjectContent& content) { soundAt(content, 75000)->audioLevels.volume = 0; });
    DeletePart(5000, 8000);
    // The deletion concerns another recording and does not bring the part back or take it away, so
    // it must not switch the sound on again.
    EXPECT_EQ(volumeAt(75000), 0) << "the user has switched it off";
    project.Undo();
    project.Undo();
    MoveLastWebcam(50000);
    EXPECT_EQ(volumeAt(55000), 0) << "back at its recording";
}

// The face would be late for the rest of the project.
TEST_F(WebcamFilm, IsNotPushedAwayByANewClip)
{
    const Spans faces = SpansOn(Webcam);
    const size_t tracks = Timeline().tracks.size();
    const TimelineItem sticker = Clip(ItemKind::Picture, 0, 5000, "sticker.png");
    // The last member is the index where the sticker must end up. ScreenSound stands here for the
    // number 3: a new track is put above the logo, and the sound tracks move up by one.
    const struct
    {
        const char* name;
        std::function<void()> add;
        int track;
    } cases[]{{"on a new track, as the logo fills the one above",
               [&] { commands.Import("sticker.png", Webcam, 25000, {sticker}); }, ScreenSound},
              {"above the logo, which may hide something",
               [&] { commands.Import("sticker.png", Logo, 25000, {sticker}); }, ScreenSound},
              {"on the track above",
               [&] {
                   // Ends the logo at 10000, so its track is free at 25000 and no new one is
                   // needed.
                   project.Change([](ProjectContent& content) {
                       content.sequence.tracks[Logo].items[0].lengthMs = 10000;
                   });
                   commands.Import("sticker.png", Webcam, 25000, {sticker});
               },
               Logo},
              {"pasted",
               [&] {
                   project.Change([](ProjectContent& content) {
                       // Makes the logo 5 seconds long, so that its copy covers 25000 to 30000
                       // like the sticker in the other cases.
                       content.sequence.tracks[Logo].items[0].lengthMs = 5000;
                   });
                   project.Select({ElementKind::Item, 0, Logo});
                   commands.Copy();
                   project.SelectTrack(Webcam);
                   project.SetPlayPosition(25000);
                   commands.Paste();
               },
               Logo}};
    for (const auto& [name, add, track] : cases) {
        SCOPED_TRACE(name);
        const ProjectContent before = project.Content();
        add();
        EXPECT_EQ(SpansOn(Webcam), faces);
        EXPECT_EQ(SpansOn(Logo).front().startMs, 0);
        EXPECT_EQ(SpansOn(track).back(), (TimeSpan{25000, 30000}));
        // The selection must follow the clip to the track where it landed, not stay on the one
        // that was asked for, or the next command would hit something else.
        EXPECT_EQ(project.Selection().track, track);
        project.Undo();
        // One undo must remove the new track together with its clip. The loop after it takes back
        // what the case itself had prepared.
        EXPECT_EQ(Timeline().tracks.size(), tracks);
        while (project.Content() != before) ASSERT_TRUE(project.Undo());
    }
    // After a gap there is room on its own track.
    commands.Import("sticker.png", Webcam, 60000, {sticker});
    EXPECT_EQ(SpansOn(Webcam).back(), (TimeSpan{60000, 65000}));
    // Photos that are added one after another at the play-head follow each other.
    for (const int64_t ms : {65000, 70000}) {
        // Asks for 60000 each time, where the sticker already is. The photos therefore go to 65000
        // and 70000, each behind the one before it.
        commands.Import("photo.png", Webcam, 60000, {sticker});
        EXPECT_EQ(SpansOn(Webcam).back(), (TimeSpan{ms, ms + 5000}));
    }
}

// Otherwise, each would hide the one before it.
TEST_F(WebcamFilm, PicturesForTheSamePlaceFollowEachOther)
{
    using enum TrackType;
    // Track 0 is filled for 90 seconds, so the pictures on track 1 always have something below
    // them and the project does not end early.
    ProjectContent start{Sequence::WithTracks({Video, Video, Audio})};
    start.sequence.tracks[0].items = {Clip(ItemKind::Video, 0, 90000)};
    const auto add = [&](const CString& name) {
        commands.Import(name, 1, 10000, {Clip(ItemKind::Picture, 0, 5000, name)});
    };
    const auto paste = [&](int track = 1) {
        project.SelectTrack(track);
        project.SetPlayPosition(10000);
        commands.Paste();
    };
    // Each result lists the pictures track by track, so "b 2 15" means that b is on track 2 and
    // starts at 15 seconds.
    const struct
    {
        const char* name;
        int64_t otherMs; // where another picture is on the same track
        std::function<void()> edit;
        CString after; // the track and the second of each picture
    } cases[]{
        {"another one was selected", 60000,
         [&] {
             add("a");
             // Item 1 is the other picture at 60 seconds, as a comes before it. The place of b
             // must not depend on what is selected.
             project.Select({ElementKind::Item, 1, 1});
             add("b");
         },
         "a 1 10, b 1 15, other 1 60, "},
        {"the second one was undone", 60000,
         [&] {
             add("a");
             add("b");
             project.Undo();
             add("c");
         },
         "a 1 10, c 1 15, other 1 60, "},
        {"all were undone", 60000,
         [&] {
             add("a");
             project.Undo();
             add("b");
         },
         "b 1 10, other 1 60, "},
        {"there is no room behind the first one", 17000,
         [&] {
             // The gap ends at 17 seconds. a fits from 10 to 15, but b would need 15 to 20, so it
             // goes to a track above at the same time, and c follows it there.
             add("a");
             add("b");
             add("c");
         },
         "a 1 10, other 1 17, b 2 15, c 2 20, "},
        {"there was no room for the first one, and the user was quick", 8000,
         [&] {
             // The other picture covers 8 to 13 seconds, so a has to go to track 2 at once. b and
             // c still ask for track 1 and must find their way behind a.
             add("a");
             add("b");
             add("c");
         },
         "other 1 8, a 2 10, b 2 15, c 2 20, "},
        {"copies", 60000,
         [&] {
             project.Select({ElementKind::Item, 0, 1});
             commands.Copy();
             paste();
             paste();
             paste();
         },
         "other 1 10, other 1 15, other 1 20, other 1 60, "},
        {"a copy for another track", 60000,
         [&] {
             // The second paste names a different track, so it starts at 10 seconds again rather
             // than behind the first copy.
             project.Change([](ProjectContent& content) { content.sequence.AddTrack(2, Video); });
             project.Select({ElementKind::Item, 0, 1});
             commands.Copy();
             paste();
             paste(2);
         },
         "other 1 10, other 1 60, other 2 10, "},
        {"the first one was cut, and is already there", 60000,
         [&] {
             // Cutting frees the place, so the picture returns to 10 seconds and is not put behind
             // a clip that is no longer there.
             add("a");
             commands.Cut();
             paste();
         },
         "a 1 10, other 1 60, "},
    };
    for (const auto& [name, otherMs, edit, after] : cases) {
        // Replaces the whole content for each case. The undo steps inside a case reach back only
        // over its own edits, and nothing from the case before may influence where a picture goes.
        start.sequence.tracks[1].items = {Clip(ItemKind::Picture, otherMs, 5000, "other")};
        project.Change([&](ProjectContent& content) { content = start; });
        edit();
        CString pictures;
        // Starts at track 1 to leave out the background, and includes tracks that the edit has
        // added.
        for (int track = 1; track < Timeline().TrackCount(); ++track)
            for (const TimelineItem& item : Timeline().tracks[track].items)
                pictures += Format("%s %d %d, ", item.sourcePath.c_str(), track, int(item.startMs / 1000));
        EXPECT_EQ(pictures, after) << name;
    }
}

// The next one may hide something.
TEST_F(WebcamFilm, ALongerPictureEndsBeforeTheNextOne)
{
    project.Change([&](ProjectContent& content) {
        content.sequence.tracks[Logo].items = {Clip(ItemKind::Picture, 10000, 5000),
                                               Clip(ItemKind::Picture, 18000, 5000)};
    });
    commands.Drop({.kind = TimelineDrag::MoveEnd,
                   .element = {ElementKind::Item, 0, Logo},
                   .grabTimeMs = 15000,
                   .timeMs = 20000});
    // The end stops at 18000 instead of 20000, and the second picture keeps its time.
    EXPECT_EQ(SpansOn(Logo), (Spans{{10000, 18000}, {18000, 23000}}));
}

TEST_F(WebcamFilm, AnArrowIsNotShownOnAnInsertedFilm)
{
    project.Change([](ProjectContent& content) {
        content = {Sequence::WithTracks({TrackType::Video, TrackType::Video})};
        for (const int64_t ms : {0, 5000})
            content.sequence.tracks[Screen].items.push_back(
                Clip(ItemKind::Picture, ms, 5000, Format("%d.png", int(ms))));
        // The arrow lies across the border of the two pictures, with 2.5 seconds on each.
        content.sequence.tracks[1].items = {Clip(ItemKind::Picture, 2500, 5000, "arrow.png")};
        content.sequence.tracks[1].items[0].pictureProps.placement = {10, 10, 10, 10};
    });
    commands.Import("new.mp4", Screen, 5000, {Clip(ItemKind::Video, 0, 60000, "new.mp4")});
    // The film takes 5000 to 65000. The arrow is split there, and its second half moves along with
    // the picture it points at, from 5000 to 65000.
    EXPECT_EQ(SpansOn(1), (Spans{{2500, 5000}, {65000, 67500}}));
}

// The greeting shall fill the frame, so it moves to the recording's track.
TEST_F(WebcamFilm, FollowsAlthoughOneOfItsPartsWasMovedIntoTheRecording)
{
    project.Select({ElementKind::Item, 0, Webcam});
    // Only the end mark is moved, so the first 5 seconds of the face are cut and the rest stays at
    // 5000 to 20000.
    commands.MoveMarkOut(5000);
    commands.Cut();
    project.SelectTrack(Screen);
    project.SetPlayPosition(0);
    commands.Paste();
    EXPECT_EQ(SpansOn(Screen), (Spans{{0, 5000}, {5000, 25000}, {25000, 45000}, {45000, 65000}}));
    // The inserted greeting pushes the recordings by 5 seconds, and the rest of the face must go
    // with them, from 5000 to 10000.
    EXPECT_EQ(SpansOn(Webcam), (Spans{{10000, 25000}, {25000, 45000}, {45000, 65000}}));
    EXPECT_EQ(project.Selection(), (Element{ElementKind::Item, 0, Screen}));
    // The small placement in the corner must not come along, or the rest of the frame would be
    // empty below the greeting.
    EXPECT_EQ(PlacementOf(Timeline(), Screen, Timeline().tracks[Screen].items[0]),
              (FloatRect{0, 0, 100, 100}));
    for (const Track& track : Timeline().tracks)
        for (const TimelineItem& sound : track.items) EXPECT_FALSE(IsOutOfSync(Timeline(), sound));

    // And the reverse.
    project.Select({ElementKind::Item, 0, Screen});
    commands.Cut();
    project.SelectTrack(Webcam);
    project.SetPlayPosition(70000);
    commands.Paste();
    // Cutting the greeting closes its gap, so the faces go back by 5 seconds. The pasted part
    // lands at 70000, behind them all, and pushes nothing.
    EXPECT_EQ(SpansOn(Webcam), (Spans{{5000, 20000}, {20000, 40000}, {40000, 60000}, {70000, 75000}}));
    EXPECT_EQ(project.Selection(), (Element{ElementKind::Item, 3, Webcam}));
}

// The same logo is above each recording.
TEST_F(WebcamFilm, PasteMovesTheClipThatWasCutAboveTheMainTrack)
{
    project.Change([](ProjectContent& content) {
        std::vector<TimelineItem>& logos = content.sequence.tracks[Logo].items;
        logos.clear();
        for (int i = 0; i < 3; ++i) {
            logos.push_back(Clip(ItemKind::Picture, i * 20000, 4000, "logo.png"));
            // The hue is the only thing that tells the three logos apart, so it shows at the end
            // which one was pasted.
            logos.back().pictureProps = {.hue = i, .placement = {0, 0, 10, 10}};
        }
    });
    project.Select({ElementKind::Item, 1, Logo});
    commands.Cut();
    project.Select({ElementKind::Item, 0, Screen});
    // Changes the timeline between cut and paste. The first logo goes with its recording and the
    // third moves from 40000 to 20000, so the paste must find its clip without relying on old
    // times or indices.
    commands.Delete();
    project.SelectTrack(Logo);
    project.SetPlayPosition(10000);
    commands.Paste();
    EXPECT_EQ(SpansOn(Logo), (Spans{{10000, 14000}, {20000, 24000}}));
    EXPECT_EQ(Timeline().tracks[Logo].items[0].pictureProps.hue, 1);
}

TEST_F(WebcamFilm, IsThereOnceIfItsRecordingIsMovedFromTheBackgroundToItsEnd)
{
    for (const bool isLocked : {false, true}) {
        project.Change([&](ProjectContent& content) {
            for (Track& track : content.sequence.tracks) track.items.clear();
            Put(content, "0.mp4", 0);
            std::vector<Track>& tracks = content.sequence.tracks;
            // Moves both films up one track in a single statement: the recording goes from Screen
            // to Webcam, and the face that was there goes to Logo. Screen is left empty for the
            // background.
            tracks[Logo].items = std::exchange(tracks[Webcam].items, std::exchange(tracks[Screen].items, {}));
            tracks[Screen].items = {Clip(ItemKind::Picture, 0, 60000, "background.png")};
            tracks[WebcamSound].locked = isLocked;
        });
        project.Select({ElementKind::Item, 0, Webcam});
        commands.Cut();
        project.SelectTrack(Screen);
        project.SetPlayPosition(60000);
        commands.Paste();
        // Collects the face and its voice from all tracks, so a second copy left behind anywhere
        // would show up in the text.
        CString webcams;
        for (const Track& track : Timeline().tracks)
            for (const TimelineItem& item : track.items)
                if (item.sourcePath == WebcamOf("0.mp4"))
                    webcams += Format("%s %d, ", item.itemKind == ItemKind::Video ? "film" : "sound",
                                      int(item.startMs / 1000));
        // A locked sound track must not be changed, so the voice then stays at 0 while the film
        // moves to 60. In both runs each appears once.
        EXPECT_EQ(webcams, isLocked ? "film 60, sound 0, " : "film 60, sound 60, ");
    }
}

TEST_F(WebcamFilm, IsDeletedWithTheOnlyRecordingAlthoughATitleIsLeft)
{
    project.Change([&](ProjectContent& content) {
        for (Track& track : content.sequence.tracks) track.items.clear();
        Put(content, "0.mp4", 5000);
        // A large face in the middle, unlike the small one in the corner, must still count as
        // belonging to the recording.
        content.sequence.tracks[Webcam].items[0].pictureProps.placement = {20, 20, 60, 60};
        // The title comes before the recording, which already starts at 5000, so it is inserted in
        // order rather than appended. The recording becomes item 1.
        content.sequence.tracks[Screen].InsertAndPush(Clip(ItemKind::Picture, 0, 5000, "title.png"));
    });
    project.Select({ElementKind::Item, 1, Screen});
    commands.Delete();
    EXPECT_EQ(SpansOn(Screen), (Spans{{0, 5000}}));
    for (const int track : {Webcam, ScreenSound, WebcamSound}) EXPECT_EQ(SpansOn(track), Spans());
}

TEST_F(WebcamFilm, ARecordingThatIsMovedToTheBackgroundLeavesTheCursorOfTheOthers)
{
    project.Change([&](ProjectContent& content) {
        std::vector<Track>& tracks = content.sequence.tracks;
        for (Track& track : tracks) track.items.clear();
        tracks[Screen].items = {Clip(ItemKind::Picture, 0, 60000, "background.png")};
        tracks[Webcam].items = {Clip(ItemKind::Video, 0, 20000, "0.mp4"),
                                Clip(ItemKind::Video, 20000, 20000, "1.mp4")};
        content.cursorEffects.resize(1);
        // Lies over the first recording, which is not moved. Only the second one, from 20000 on,
        // is cut.
        content.cursorEffects[0].startMs = 5000;
    });
    project.Select({ElementKind::Item, 1, Webcam});
    commands.Cut();
    project.SelectTrack(Screen);
    project.SetPlayPosition(60000);
    commands.Paste();
    const CursorEffectItem* const effect = project.Content().CursorEffectAt(5000);
    // The effect may be gone, so the pointer is tested before its time is read.
    EXPECT_TRUE(effect && effect->startMs == 5000);
}

TEST_F(WebcamFilm, ANewSizeOfTheFrameIsNoReasonToWarnAboutALockedTrack)
{
    project.Change([](ProjectContent& content) {
        content.sequence = Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Audio});
        content.sequence.tracks[Screen].items = {Clip(ItemKind::Picture, 0, 5000, "title.png")};
        // A frame of 4:3, while the film imported below is 2.4 times as wide as high. The logo on
        // the locked track thus meets a frame of another shape.
        content.sequence.videoFormat = {.width = 1024, .height = 768, .frameRate = 15};
        content.sequence.tracks[Webcam].items = {Clip(ItemKind::Picture, 0, 5000, "logo.png")};
        content.sequence.tracks[Webcam].items[0].pictureProps.placement = {0, 0, 10, 10};
        content.sequence.tracks[Webcam].locked = true;
    });
    TimelineItem clip = Clip(ItemKind::Video, 0, 5000, "wide.mp4");
    clip.videoInfo = {.width = 1920, .height = 800, .frameRate = 25};
    commands.Import("wide.mp4", Screen, 5000, {clip});
    // Makes sure that the frame really took the size of the film. Without that change, the missing
    // message would prove nothing.
    ASSERT_EQ(Timeline().videoFormat.width, 1920);
    EXPECT_EQ(messages, CStringArray{});
}

// The camera stops a moment after the recording.
TEST_F(WebcamFilm, DoesNotFlashUpOverTheNextRecording)
{
    project.Change([](ProjectContent& content) {
        Track& webcam = content.sequence.tracks[Webcam];
        webcam.items.resize(1);
        // The film is 200 ms longer than its recording, so it reaches over the start of the next
        // one at 20000.
        webcam.items[0].lengthMs = webcam.items[0].sourceRangeMs = 20200;
    });
    commands.Import("title.png", Screen, 20000, {Clip(ItemKind::Picture, 0, 4000, "title.png")});
    // The 200 ms must be dropped. Pushed behind the title, they would appear for a moment at
    // 24000.
    EXPECT_EQ(SpansOn(Webcam), (Spans{{0, 20000}}));
    project.Undo();
    project.Select({ElementKind::Item, 0, Screen});
    commands.Delete();
    EXPECT_EQ(SpansOn(Webcam), Spans{});
}

TEST_F(WebcamFilm, ContinuesOnTheSlidesThatAreAddedBelowIt)
{
    project.Change([](ProjectContent& content) {
        std::vector<Track>& tracks = content.sequence.tracks;
        // Keeps the first clip on tracks that have several and empties the one that has a single
        // clip, which is the logo's.
        for (Track& track : tracks) track.items.resize(track.items.size() > 1 ? 1 : 0);
        for (const int track : {Webcam, WebcamSound})
            tracks[track].items[0].lengthMs = tracks[track].items[0].sourceRangeMs = 60000;
        tracks[ScreenSound].items.clear();
        tracks[Screen].items[0] = Clip(ItemKind::Picture, 0, 5000, "first.png");
        content.quizItems = {{.startMs = 2000}, {.startMs = 4000}};
    });
    const auto quizTimes = [this] {
        return std::pair(project.Content().quizItems[0].startMs, project.Content().quizItems[1].startMs);
    };
    for (int i = 1; i < 4; ++i) {
        // Each slide is added exactly where the last one ends, at 5000, 10000 and 15000. The face
        // already runs over these times, so it must be neither split nor pushed.
        commands.Import("next.png", Screen, 5000 * i, {Clip(ItemKind::Picture, 0, 5000, "next.png")});
        for (const int track : {Webcam, WebcamSound}) EXPECT_EQ(SpansOn(track), (Spans{{0, 60000}}));
    }
    for (int i = 1; i < 4; ++i) project.Undo();
    // A project without clips is about to get others.
    project.Select({ElementKind::Item, 0, Screen});
    commands.Delete();
    // The slide was the only clip on its track. The quiz items at 2000 and 4000 lay on it, yet
    // must keep their times.
    EXPECT_EQ(quizTimes(), std::pair(int64_t(2000), int64_t(4000)));
}

TEST_F(WebcamFilm, StaysWithItsRecordingThroughRandomEdits)
{
    // Reads the duration at the moment of the call, so a time chosen after a cut fits the shorter
    // project. The duration must not be zero, as it is the divisor.
    const auto anyTime = [&] { return project.FrameTimeAt(random() % project.GetDuration()); };
    // CheckSync can only end itself when something fails, so the loop stops here and leaves the
    // first broken step as the last one reported.
    for (int step = 0; step < 300 && !HasFailure(); ++step) {
        SCOPED_TRACE(step);
        const ProjectContent before = project.Content();
        // Refers to the copy taken above and not to the project, so it stays valid while the edits
        // change the timeline.
        const std::vector<TimelineItem>& clips = before.sequence.tracks[Screen].items;
        const int index = int(random() % clips.size());
        const TimelineItem clip = clips[index];
        const int64_t middle = clip.startMs + clip.lengthMs / 2;
        switch (random() % 5) {
        case 0:
            // Deletes from a random point in the first half up to the middle. The added 1 lets the
            // middle itself be chosen and keeps the divisor from being zero for a very short clip.
            DeletePart(project.FrameTimeAt(clip.startMs + random() % (clip.lengthMs / 2 + 1)), middle);
            break;
        case 1:
            commands.Import("title.png", Screen, anyTime(), {Clip(ItemKind::Picture, 0, 2000, "title.png")});
            break;
        case 2:
            commands.Drop({.element = {ElementKind::Item, index, Screen},
                           .grabTimeMs = clip.startMs,
                           .timeMs = anyTime()});
            break;
        case 3:
            Mark(clip.startMs, middle);
            commands.Cut();
            // Chosen after the cut on purpose, as the project is shorter by then and an earlier
            // time could lie behind its end.
            project.SetPlayPosition(anyTime());
            commands.Paste();
            break;
        case 4:
            // Moves the end by -1000 to 1999 ms. The cast comes before the subtraction because
            // random() is unsigned: 500 - 1000 would wrap round to a huge number.
            commands.Drop({.kind = TimelineDrag::MoveEnd,
                           .element = {ElementKind::Item, index, Screen},
                           .grabTimeMs = clip.EndMs(),
                           .timeMs = clip.EndMs() + int64_t(random() % 3000) - 1000});
        }
        ASSERT_EQ(FaultOf(project.Content()), "");
        CheckSync();
        // After steps 19, 39 and so on, the content from before the edit is put back as a change
        // of its own, so the following edits also start from a replaced content.
        if (step % 20 == 19) project.Change([&](ProjectContent& content) { content = before; });
        // Takes back the latest change when less than 20 seconds are left, so that deletions do
        // not use up the project before the 300 steps are done.
        if (project.GetDuration() < 20000) project.Undo();
    }
}

} // namespace
