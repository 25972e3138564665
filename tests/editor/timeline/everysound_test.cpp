// Makes many random edits with the timeline's commands in a project with voice-overs, music and silent copies
// of its clips on a second track. After every edit, each voice-over must start with its picture, and each
// clip must have its own sound. This must also be true if there is a background picture below the clips.
#include <gtest/gtest.h>

#include <random>

#include "editor/effects/libraries.h"
#include "editor/project/content/filmsounds.h"
#include "editor/timeline/timelinecommands.h"
#include "tests/editor/project/randomedits.h"
#include "tests/editor/testeditor.h"

namespace {

// Above this duration, EditMainTrack() deletes a part instead of adding a film or pasting a copy.
// It is checked before the edit, so one edit can still go beyond it.
constexpr int64_t LongestMs = 90000;

class EverySound : public testing::TestWithParam<bool>, protected TestEditor
{
protected:
    // A place in a source. Each clip that is added has a source of its own.
    using Picture = std::pair<CString, int64_t>;

    // Questions with Yes, No and Cancel are expected. Another box, such as an error message, fails
    // the test with its text.
    int DoMessageBox(const CString& text, UINT type) override
    {
        if (type != MB_YESNOCANCEL) ADD_FAILURE() << text;
        return IDNO; // The voice-overs are short and must not be divided like speech.
    }

    const Sequence& Timeline() const { return project.GetCurrentSequence(); }
    // Both ends of the film are possible. The added 1 also keeps the divisor above zero in an
    // empty project.
    int64_t AnyTime() { return random() % (project.GetDuration() + 1); }

    // A film gets a sound with the path and length of its clip, from 3000 to 7999 ms. A title gets
    // none, which CheckSoundsOfClips() expects.
    void AddFilm(int64_t ms, bool isTitle = false)
    {
        const CString path = Format("%d.mp4", ++added);
        const int64_t length = 3000 + random() % 5000;
        std::vector<TimelineItem> items{Clip(isTitle ? ItemKind::Picture : ItemKind::Video, 0, length, path)};
        if (!isTitle) items.push_back(Clip(ItemKind::Audio, 0, length, path));
        commands.Import(path, mainTrack, ms, items);
    }
    void AddVoice(int64_t ms)
    {
        const CString path = Format("%d.wav", ++added);
        commands.Import(path, mainTrack, ms, {Clip(ItemKind::Audio, 0, 500 + random() % 6000, path)});
    }

    // All sounds, or only the voice-overs and music, by their sources and times.
    std::vector<TimelineItem> Sounds(const char* extension = "") const
    {
        std::vector<TimelineItem> sounds;
        for (const Track& track : Timeline().tracks)
            for (const TimelineItem& item : track.items)
                if (item.itemKind == ItemKind::Audio && item.sourcePath.ends_with(extension))
                    sounds.push_back(item);
        // Sorted by source and time, two lists can be compared even if a sound has changed its
        // track.
        std::ranges::sort(sounds, {}, [](auto& sound) { return std::pair(sound.sourcePath, sound.startMs); });
        return sounds;
    }
    // The source and the time in it identify a picture even after its clip has been moved or
    // divided. In a gap there is no picture.
    std::optional<Picture> PictureAt(int64_t ms) const
    {
        const TimelineItem* clip = Timeline().tracks[mainTrack].FindItemAt(ms);
        return clip ? std::optional(Picture(clip->sourcePath, clip->SourceTimeAt(ms))) : std::nullopt;
    }

    // The track must not be empty, since its count is the divisor. Callers read the returned item
    // before their next edit.
    const TimelineItem& SelectAnyClip(int track)
    {
        project.Select({ElementKind::Item, int(random() % Timeline().tracks[track].ItemCount()), track});
        return *project.GetCurrentItem();
    }
    // Needs a selected clip. The start falls in its first half and the end in its second, so they
    // can't cross: in a clip from 10000 to 14000 they are at most and at least 12000.
    TimeSpan MarkAnyPart()
    {
        const TimelineItem clip = *project.GetCurrentItem();
        commands.MoveMarkIn(clip.startMs + random() % (clip.lengthMs / 2 + 1));
        commands.MoveMarkOut(clip.EndMs() - random() % (clip.lengthMs / 2 + 1));
        return *commands.SelectedPart();
    }

    // Edits the clips with pictures. Returns the time span that was removed.
    TimeSpan EditMainTrack()
    {
        const bool isLong = project.GetDuration() > LongestMs;
        project.SetPlayPosition(AnyTime());
        const int64_t startMs = SelectAnyClip(mainTrack).startMs;
        // Number 5 has no case and goes on to the deletion below, as do 0 and 3 in a long film.
        // The other edits return an empty span, because they must keep the voice-overs, even those
        // above a part that is cut and pasted.
        switch (random() % 6) {
        case 0:
            if (!isLong) return AddFilm(AnyTime(), random() % 2), TimeSpan{};
            break;
        case 1:
            commands.Drop({.element = project.Selection(),
                           .grabTimeMs = startMs,
                           .timeMs = AnyTime(),
                           .track = mainTrack});
            return {};
        case 2:
            MarkAnyPart();
            commands.Cut();
            // The cut has shortened the film, so the place for pasting is chosen from its new
            // duration.
            project.SetPlayPosition(AnyTime());
            commands.Paste();
            return {};
        case 3:
            if (isLong) break;
            MarkAnyPart();
            commands.Copy();
            commands.Paste();
            return {};
        case 4:
            // A clip may be shorter than 100 ms, and behind the last one there is nothing to
            // split.
            project.SetPlayPosition(startMs + 100);
            if (project.ClipAtPlayHead()) commands.SplitAtPlayHead();
            return {};
        }
        const TimeSpan removed = MarkAnyPart();
        commands.Delete();
        return removed;
    }

    void CheckVoices(const std::vector<std::pair<TimelineItem, std::optional<Picture>>>& before,
                     const TimeSpan& removed)
    {
        const std::vector<TimelineItem> voices = Sounds(".wav");
        for (const auto& [voice, picture] : before) {
            // A voice-over without a picture has nothing to follow, and one that started in the
            // removed part may be gone. Both times are from before the edit, and the end is
            // excluded: if 2000 to 3000 was removed, a voice-over from 2500 is skipped and one
            // from 3000 is checked.
            if (!picture || (removed.startMs <= voice.startMs && voice.startMs < removed.endMs)) continue;
            // If a voice-over is there more than once, this finds the earliest, as the list is
            // sorted by time within a source.
            const auto now = std::ranges::find(voices, voice.sourcePath, &TimelineItem::sourcePath);
            ASSERT_NE(now, voices.end()) << voice.sourcePath;
            EXPECT_EQ(PictureAt(now->startMs), picture) << voice.sourcePath;
            EXPECT_EQ(now->lengthMs, voice.lengthMs) << voice.sourcePath;
        }
    }
    void CheckSoundsOfClips()
    {
        for (const TimelineItem& clip : Timeline().tracks[mainTrack].items) {
            int64_t heardMs = 0;
            // A clip's sound may be in several pieces, so their lengths are added: 2000 and 3000
            // ms fill a clip of 5000.
            for (const TimelineItem& sound : SoundsOf(Timeline(), mainTrack, clip)) heardMs += sound.lengthMs;
            EXPECT_EQ(heardMs, clip.itemKind == ItemKind::Video ? clip.lengthMs : 0) << clip.startMs;
        }
    }

    const int mainTrack = GetParam() ? 1 : 0, copies = mainTrack + 1; // tracks
    int added = 0;
    DrawingLibraries libraries;
    TimelineProject project;
    TimelineCommands commands{project, libraries};
    // The fixed seed makes the same build repeat its edits, so a reported step can be reached
    // again.
    std::mt19937 random{5};
};

// The steps take turns: an edit of the clips, a new silent copy on the track above, and an edit of
// that copy. Lists from before a step are compared with the project after it.
TEST_P(EverySound, StaysWithItsPictureThroughRandomEdits)
{
    project.New({});
    project.Change([&](ProjectContent& content) {
        for (int track = 1; track <= copies; ++track) content.sequence.AddTrack(track, TrackType::Video);
    });
    for (int i = 0; i < 6; ++i) AddFilm(project.GetDuration(), i == 0);
    // The six clips last at least 18000 ms together, so the voice-overs at 20000 and 25000 may
    // have no picture. CheckVoices() skips them then.
    for (int i = 0; i < 6; ++i) AddVoice(i * 5000);
    if (mainTrack > 0)
        project.Change([](ProjectContent& content) {
            content.sequence.tracks[0].items = {Clip(ItemKind::Picture, 0, 60000, "Background.png")};
        });

    // A failed ASSERT in a helper leaves just the helper, so the loop has to look for failures
    // itself.
    for (int step = 0; step < 400 && !HasFailure(); ++step) {
        SCOPED_TRACE(step);
        const std::vector<TimelineItem> sounds = Sounds();
        std::vector<std::pair<TimelineItem, std::optional<Picture>>> voices;
        for (const TimelineItem& voice : Sounds(".wav")) voices.push_back({voice, PictureAt(voice.startMs)});
        const Track& copied = Timeline().tracks[copies];
        if (step % 3 == 0) {
            // The edit is an argument, so it is finished before CheckVoices() reads the project.
            CheckVoices(voices, EditMainTrack());
        } else if (step % 3 == 1 || copied.items.empty()) {
            // A silent copy, which is in sync with the original.
            project.Change([&](ProjectContent& content) {
                std::vector<Track>& tracks = content.sequence.tracks;
                // The copy keeps the start and source time of its original and replaces an earlier
                // copy. Its identity is cleared, as two items would share one otherwise.
                tracks[copies].items = {tracks[mainTrack].items[random() % tracks[mainTrack].items.size()]};
                tracks[copies].items[0].identity = {};
            });
        } else {
            const int64_t startMs = SelectAnyClip(copies).startMs;
            if (random() % 2) {
                MarkAnyPart();
                commands.Delete();
            } else {
                commands.Drop({.element = project.Selection(),
                               .grabTimeMs = startMs,
                               .timeMs = AnyTime(),
                               .track = copies});
            }
            EXPECT_EQ(Sounds(), sounds) << "a silent copy has moved other sounds";
        }
        CheckSoundsOfClips();
        ASSERT_EQ(FaultOf(project.Content()), "");

        // What is done to one sound, or refused, doesn't move the others.
        if (step % 10 == 5 && voices.size() < 8) {
            const std::vector<TimelineItem> others = Sounds();
            const int64_t ms = AnyTime();
            AddVoice(ms);
            std::vector<TimelineItem> now = Sounds();
            // The number in added tells the new voice-over from the others. It must be there once,
            // in one piece. After Undo() has shown that the import alone is taken back, Redo()
            // keeps it for the next steps.
            EXPECT_EQ(
                std::erase_if(now, [&](auto& sound) { return sound.sourcePath == Format("%d.wav", added); }),
                1u);
            EXPECT_EQ(now, others);
            project.Undo();
            EXPECT_EQ(Sounds(), others);
            project.Redo();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Timeline, EverySound, testing::Bool());

// The user has exchanged some pictures of a recording and kept its voice, which must stay in sync with all of
// them. The last words of a slower sound belong to its film, although they are heard after it.
TEST(FilmSound, FollowsOtherPicturesOnlyIfTheUserHasPutThemBelowIt)
{
    const TestEditor editor;
    const DrawingLibraries libraries;
    TimelineProject project;
    TimelineCommands commands{project, libraries};
    const auto deletePart = [&](int64_t fromMs, int64_t toMs) {
        const int index = project.GetCurrentSequence().tracks[0].FindItemIndexAt(fromMs);
        project.Select({ElementKind::Item, index, 0});
        EXPECT_TRUE(commands.MoveMarkIn(fromMs) && commands.MoveMarkOut(toMs));
        commands.Delete();
    };
    const auto addTitle = [&](int64_t ms) {
        commands.Import("title.png", 0, ms, {Clip(ItemKind::Picture, 0, 5000, "title.png")});
    };
    const TimelineItem lesson = Clip(ItemKind::Video, 0, 60000, "lesson.mp4");
    using Clips = std::vector<TimelineItem>;
    // In the first list the lesson's film returns at 30000 ms. In the second, the other pictures
    // stay until the voice ends. The third has a picture behind the film, from 60000 to 80000.
    const Clips exchanged{lesson.Part(0, 20000), Clip(ItemKind::Video, 20000, 10000),
                          lesson.Part(30000, 60000)},
        exchangedToItsEnd{lesson.Part(0, 20000), Clip(ItemKind::Video, 20000, 40000)},
        whole{lesson, Clip(ItemKind::Picture, 60000, 20000)};
    const struct
    {
        const char* name;
        const Clips& mainTrack;
        int speed; // of the voice
        std::function<void()> edit;
        // After the cut, the rest starts at 26000 in the source and ends at 25000 + 34000 = 59000.
        // The title of 5000 ms moves the rest from 20000 to 25000. At 80 percent, 60000 ms are
        // heard for 75000: the 15000 behind the film are not divided by the title, and they go
        // when the film is deleted.
        std::vector<std::array<int64_t, 3>> sounds; // start, end, and start in the source
    } cases[]{
        {"a cut", exchanged, 100, [&] { deletePart(25000, 26000); }, {{0, 25000, 0}, {25000, 59000, 26000}}},
        {"a cut before the end",
         exchangedToItsEnd,
         100,
         [&] { deletePart(25000, 26000); },
         {{0, 25000, 0}, {25000, 59000, 26000}}},
        {"a title", exchangedToItsEnd, 100, [&] { addTitle(20000); }, {{0, 20000, 0}, {25000, 65000, 20000}}},
        {"a title behind a slower sound's film", whole, 80, [&] { addTitle(60000); }, {{0, 75000, 0}}},
        {"a slower sound's film is deleted", whole, 80, [&] { deletePart(0, 60000); }, {}}};
    for (const auto& [name, mainTrack, speed, edit, expected] : cases) {
        project.Change([&, &mainTrack = mainTrack, speed = speed](ProjectContent& content) {
            content.sequence = Sequence::WithTracks({TrackType::Video, TrackType::Audio});
            std::vector<Track>& tracks = content.sequence.tracks;
            tracks[0].items = mainTrack;
            tracks[1].items = {Clip(ItemKind::Audio, 0, 60000, "lesson.mp4")};
            tracks[1].items[0].audioInfo.isSpeech = 1;
            tracks[1].SetAudioLevels(0, {.speed = speed});
        });
        edit();
        std::vector<std::array<int64_t, 3>> sounds;
        for (const Track& track : project.GetCurrentSequence().tracks)
            for (const TimelineItem& item : track.items)
                if (item.itemKind == ItemKind::Audio)
                    sounds.push_back({item.startMs, item.EndMs(), item.trimInMs});
        EXPECT_EQ(sounds, expected) << name;
    }
}

// A new track for the music moves those below it. The next film would then land on the music's track, which
// takes only its sound.
TEST(AddedMusic, LeavesTheSameTrackCurrent)
{
    const TestEditor editor;
    const DrawingLibraries libraries;
    TimelineProject project;
    TimelineCommands commands{project, libraries};
    project.Change([](ProjectContent& content) {
        content.sequence = Sequence::WithTracks({TrackType::Video, TrackType::Text});
        content.sequence.tracks[0].items = {Clip(ItemKind::Video, 0, 9000, "film.mp4")};
    });
    project.InsertCaptionItem({.durationMs = 2000});
    const Element caption = project.Selection();
    ASSERT_EQ(project.CurrentTrackIndex(), 1);
    // The text track at index 1 doesn't take the music. A sound track is inserted there, the text
    // moves on to index 2, and the current track must move with it.
    commands.Import("music.mp3", 1, 0, {Clip(ItemKind::Audio, 0, 5000, "music.mp3")});
    ASSERT_EQ(project.GetCurrentSequence().tracks[1].trackType, TrackType::Audio);
    EXPECT_EQ(project.CurrentTrackIndex(), 2);
    // The caption's element is the same as before, although its track has another index.
    EXPECT_EQ(project.Selection(), caption);
}

} // namespace
