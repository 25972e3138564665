// Makes many random edits with the timeline's commands in a film with voice-overs, music and silent copies of
// its clips on a second track. After every edit, each voice-over must start with its picture, and each film
// must have its own sound. This must also be true if there is a background picture below the film.
#include <gtest/gtest.h>

#include <random>

#include "editor/effects/libraries.h"
#include "editor/project/content/filmsounds.h"
#include "editor/timeline/timelinecommands.h"
#include "tests/editor/project/randomedits.h"
#include "tests/editor/testeditor.h"

namespace {

constexpr int64_t LongestMs = 90000;

class EverySound : public testing::TestWithParam<bool>, protected TestEditor
{
protected:
    // A place in a source. Each clip that is added has a source of its own.
    using Picture = std::pair<CString, int64_t>;

    int DoMessageBox(const CString& text, UINT type) override
    {
        if (type != MB_YESNOCANCEL) ADD_FAILURE() << text;
        return IDNO; // The voice-overs are short and must not be divided like speech.
    }

    const Sequence& Film() const { return project.GetCurrentSequence(); }
    int64_t AnyTime() { return random() % (project.GetDuration() + 1); }

    void AddFilm(int64_t ms, bool isTitle = false)
    {
        const CString path = Format("%d.mp4", ++added);
        const int64_t length = 3000 + random() % 5000;
        std::vector<TimelineItem> items{Clip(isTitle ? ItemKind::Picture : ItemKind::Video, 0, length, path)};
        if (!isTitle) items.push_back(Clip(ItemKind::Audio, 0, length, path));
        commands.Import(path, films, ms, items);
    }
    void AddVoice(int64_t ms)
    {
        const CString path = Format("%d.wav", ++added);
        commands.Import(path, films, ms, {Clip(ItemKind::Audio, 0, 500 + random() % 6000, path)});
    }

    // All sounds, or only the voice-overs and music, by their sources and times.
    std::vector<TimelineItem> Sounds(const char* extension = "") const
    {
        std::vector<TimelineItem> sounds;
        for (const Track& track : Film().tracks)
            for (const TimelineItem& item : track.items)
                if (item.itemKind == ItemKind::Audio && item.sourcePath.ends_with(extension))
                    sounds.push_back(item);
        std::ranges::sort(sounds, {}, [](auto& sound) { return std::pair(sound.sourcePath, sound.startMs); });
        return sounds;
    }
    std::optional<Picture> PictureAt(int64_t ms) const
    {
        const TimelineItem* clip = Film().tracks[films].FindItemAt(ms);
        return clip ? std::optional(Picture(clip->sourcePath, clip->SourceTimeAt(ms))) : std::nullopt;
    }

    const TimelineItem& SelectAnyClip(int track)
    {
        project.Select({ElementKind::Item, int(random() % Film().tracks[track].ItemCount()), track});
        return *project.GetCurrentItem();
    }
    TimeSpan MarkAnyPart()
    {
        const TimelineItem clip = *project.GetCurrentItem();
        commands.MoveMarkIn(clip.startMs + random() % (clip.lengthMs / 2 + 1));
        commands.MoveMarkOut(clip.EndMs() - random() % (clip.lengthMs / 2 + 1));
        return *commands.SelectedPart();
    }

    // Edits the films. Returns the time span that was removed.
    TimeSpan EditFilms()
    {
        const bool isLong = project.GetDuration() > LongestMs;
        project.SetPlayPosition(AnyTime());
        const int64_t startMs = SelectAnyClip(films).startMs;
        switch (random() % 6) {
        case 0:
            if (!isLong) return AddFilm(AnyTime(), random() % 2), TimeSpan{};
            break;
        case 1:
            commands.Drop(
                {.element = project.Selection(), .grabTimeMs = startMs, .timeMs = AnyTime(), .track = films});
            return {};
        case 2:
            MarkAnyPart();
            commands.Cut();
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
            if (!picture || (removed.startMs <= voice.startMs && voice.startMs < removed.endMs)) continue;
            const auto now = std::ranges::find(voices, voice.sourcePath, &TimelineItem::sourcePath);
            ASSERT_NE(now, voices.end()) << voice.sourcePath;
            EXPECT_EQ(PictureAt(now->startMs), picture) << voice.sourcePath;
            EXPECT_EQ(now->lengthMs, voice.lengthMs) << voice.sourcePath;
        }
    }
    void CheckFilmSounds()
    {
        for (const TimelineItem& film : Film().tracks[films].items) {
            int64_t heardMs = 0;
            for (const TimelineItem& sound : SoundsOf(Film(), films, film)) heardMs += sound.lengthMs;
            EXPECT_EQ(heardMs, film.itemKind == ItemKind::Video ? film.lengthMs : 0) << film.startMs;
        }
    }

    const int films = GetParam() ? 1 : 0, copies = films + 1; // tracks
    int added = 0;
    DrawingLibraries libraries;
    TimelineProject project;
    TimelineCommands commands{project, libraries};
    std::mt19937 random{5};
};

TEST_P(EverySound, StaysWithItsPictureThroughRandomEdits)
{
    project.New({});
    project.Change([&](ProjectContent& content) {
        for (int track = 1; track <= copies; ++track) content.sequence.AddTrack(track, TrackType::Video);
    });
    for (int i = 0; i < 6; ++i) AddFilm(project.GetDuration(), i == 0);
    for (int i = 0; i < 6; ++i) AddVoice(i * 5000);
    if (films > 0)
        project.Change([](ProjectContent& content) {
            content.sequence.tracks[0].items = {Clip(ItemKind::Picture, 0, 60000, "Background.png")};
        });

    for (int step = 0; step < 400 && !HasFailure(); ++step) {
        SCOPED_TRACE(step);
        const std::vector<TimelineItem> sounds = Sounds();
        std::vector<std::pair<TimelineItem, std::optional<Picture>>> voices;
        for (const TimelineItem& voice : Sounds(".wav")) voices.push_back({voice, PictureAt(voice.startMs)});
        const Track& copied = Film().tracks[copies];
        if (step % 3 == 0) {
            CheckVoices(voices, EditFilms());
        } else if (step % 3 == 1 || copied.items.empty()) {
            // A silent copy, which is in sync with the original.
            project.Change([&](ProjectContent& content) {
                std::vector<Track>& tracks = content.sequence.tracks;
                tracks[copies].items = {tracks[films].items[random() % tracks[films].items.size()]};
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
        CheckFilmSounds();
        ASSERT_EQ(FaultOf(project.Content()), "");

        // What is done to one sound, or refused, doesn't move the others.
        if (step % 10 == 5 && voices.size() < 8) {
            const std::vector<TimelineItem> others = Sounds();
            const int64_t ms = AnyTime();
            AddVoice(ms);
            std::vector<TimelineItem> now = Sounds();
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
    commands.Import("music.mp3", 1, 0, {Clip(ItemKind::Audio, 0, 5000, "music.mp3")});
    ASSERT_EQ(project.GetCurrentSequence().tracks[1].trackType, TrackType::Audio);
    EXPECT_EQ(project.CurrentTrackIndex(), 2);
    EXPECT_EQ(project.Selection(), caption);
}

} // namespace
