// Whatever an edit does to the pictures: what hides a password must still be on them, and on no others.
#include <gtest/gtest.h>

#include <random>

#include "editor/effects/frames/effectid.h"
#include "editor/effects/libraries.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/mainpictures.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/timelinecommands.h"
#include "framework/resources.h"
#include "tests/editor/project/randomedits.h"
#include "tests/editor/testeditor.h"

namespace {

// A project of three clips of 10 s, the second of which has the secret, with one cover of each
// sort over it: a picture on the track above, a blur, a callout and a caption. Next to them are a
// glow, a callout and a caption with text, which hide nothing. The tests edit it through
// TimelineCommands, as a user would, and then compare the covers with the pictures. The base class
// TestEditor lets the commands show messages, which arrive in DoMessageBox.
class Covers : public testing::Test, protected TestEditor
{
protected:
    enum Tracks
    {
        Main,
        Above
    };

    static constexpr FloatRect CoverPlace{20, 20, 50, 50}; // of a picture above, on the clip

    // The second clip shows a password from its second 2 to its second 4.
    Covers()
    {
        project.Change([](ProjectContent& content) {
            content.sequence = Sequence::WithTracks({TrackType::Video, TrackType::Video});
            content.sequence.videoFormat.frameRate = 25;
            std::vector<Track>& tracks = content.sequence.tracks;
            tracks[Above].trackId = "above";
            // The clips start at 0, 10000 and 20000, each at the start of its file. Seconds 2 to 4
            // of secret.mp4 are therefore at 12000 to 14000, the span of all the records below.
            for (int i = 0; i < 3; ++i)
                tracks[Main].items.push_back(
                    Clip(ItemKind::Video, i * 10000, 10000, i == 1 ? "secret.mp4" : "other.mp4"));
            tracks[Above].items = {Clip(ItemKind::Picture, 12000, 2000, "cover.png")};
            tracks[Above].items[0].pictureProps.placement = CoverPlace;
            for (const int id : {EffectId::Blur, EffectId::SoftGlow})
                content.InsertEffectEntry(Main, {.startMs = 12000, .durationMs = 2000, .effectId = id});
            // An empty text is what marks a callout or a caption as a cover in CheckCovers. Those
            // with a text may go elsewhere or disappear without a failure.
            content.callouts = {
                {.startMs = 12000, .durationMs = 2000, .rect = {20, 20, 50, 50}},
                {.startMs = 12000, .durationMs = 2000, .text = "Look", .style = {.noFill = 1}}};
            content.captions = {{12000, 2000}, {12000, 2000, {.text = "Now"}}};
        });
    }

    int DoMessageBox(const CString& text, UINT) override
    {
        // The notice about removed blurs is the only one that an edit may show; another one fails
        // the test. The answer is no in both cases.
        if (text != LoadText(IDS_BLURS_REMOVED)) ADD_FAILURE() << text;
        return IDNO;
    }

    // Selects the clip on Main at fromMs and then marks a part of it. The clip comes first because
    // the marks belong to the selected one. There must be a clip at fromMs.
    void Select(int64_t fromMs, int64_t toMs)
    {
        const Track& main = project.GetCurrentSequence().tracks[Main];
        project.Select({ElementKind::Item, main.FindItemIndexAt(fromMs), Main});
        commands.MoveMarkIn(fromMs);
        commands.MoveMarkOut(toMs);
    }
    // Paste has no arguments: it takes its track from the selection and its time from the play
    // head, so both are set before.
    void PasteAt(int track, int64_t ms)
    {
        project.SelectTrack(track);
        project.SetPlayPosition(ms);
        commands.Paste();
    }
    // The title lasts 4000 ms, by which later clips move when it is inserted.
    void AddTitleAt(int64_t ms)
    {
        commands.Import("title.png", Main, ms, {Clip(ItemKind::Picture, 0, 4000, "title.png")});
    }

    // Asks for the time in the source and not on the timeline, so the answer stays right after a
    // clip was cut, moved or copied. In the first project, 12000 is second 2 of the file and
    // secret, while 14000 is second 4 and no longer so.
    static bool IsSecret(const TimelineItem& clip, int64_t ms)
    {
        const int64_t sourceMs = clip.SourceTimeAt(ms);
        return clip.sourcePath == "secret.mp4" && sourceMs >= 2000 && sourceMs < 4000;
    }
    bool IsPictureAbove(int track, const TimelineItem& clip, int64_t ms) const
    {
        const Sequence& sequence = project.GetCurrentSequence();
        for (int above = track + 1; above < sequence.TrackCount(); ++above) {
            const TimelineItem* const cover = sequence.tracks[above].FindItemAt(ms);
            if (!cover || cover->sourcePath != "cover.png") continue;
            // The place of the cover is converted to one on this clip, since the clip itself may
            // be shown smaller after a move to another track. It must then still be CoverPlace,
            // with a tolerance for the rounding of the conversion. Only x and width are compared.
            const FloatRect place =
                ShownPlace(sequence, track, clip).ToPicture(cover->pictureProps.placement);
            if (std::abs(place.x - CoverPlace.x) < 0.01f && std::abs(place.width - CoverPlace.width) < 0.01f)
                return true;
        }
        return false;
    }

    // Goes through the project in steps of 40 ms, one frame at 25 per second, and compares for
    // each track whether the secret is shown with whether each sort of cover is there. As both
    // must be equal, a cover that is missing fails as well as one that is left on another picture.
    // An ASSERT only leaves this method, so the calling test goes on.
    void CheckCovers() const
    {
        const ProjectContent& content = project.Content();
        const Sequence& sequence = content.sequence;
        int secrets = 0;
        for (int64_t ms = 0; ms < content.GetDuration(); ms += 40) {
            bool isAnySecret = false;
            for (int track = Main; track < sequence.TrackCount(); ++track) {
                const TimelineItem* const clip = sequence.tracks[track].FindItemAt(ms);
                const bool isSecret = clip && IsSecret(*clip, ms);
                isAnySecret |= isSecret;
                ASSERT_EQ(clip && IsPictureAbove(track, *clip, ms), isSecret)
                    << "the picture above track " << track << " at " << ms;
                const auto isCovered = [ms](const auto& records, const auto& hides) {
                    return std::ranges::any_of(
                        records, [&](const auto& record) { return record.Covers(ms) && hides(record); });
                };
                ASSERT_EQ(isCovered(sequence.tracks[track].effectSet.entries,
                                    [](auto& effect) { return effect.effectId == EffectId::Blur; }),
                          isSecret)
                    << "the blur on track " << track << " at " << ms;
                // Callouts aren't stored in a track, so TrackBelowCallout tells to which one this
                // belongs. Only one without text counts.
                ASSERT_EQ(isCovered(content.callouts,
                                    [&](auto& callout) {
                                        return callout.text.empty() &&
                                               TrackBelowCallout(sequence, callout) == track;
                                    }),
                          isSecret)
                    << "the callout on track " << track << " at " << ms;
            }
            // A caption isn't tied to a track, so it is compared with the secrets of all tracks
            // together.
            ASSERT_EQ(std::ranges::any_of(
                          content.captions,
                          [ms](auto& caption) { return caption.style.text.empty() && caption.Covers(ms); }),
                      isAnySecret)
                << "the caption at " << ms;
            secrets += isAnySecret;
        }
        // Without a secret in the project, all the comparisons above would hold with no cover at
        // all.
        EXPECT_GT(secrets, 0);
    }

    // Commands is made from project and libraries, so they must be declared before it.
    DrawingLibraries libraries;
    TimelineProject project;
    TimelineCommands commands{project, libraries};
};

TEST_F(Covers, StayOnTheirPictures)
{
    // Each case starts from the same content, because its edits are undone at the end. Undo must
    // succeed each time, so content that can't be restored fails the test instead of looping for
    // ever.
    const struct
    {
        const char* name;
        std::function<void()> edit;
    } cases[]{
        {"a title is inserted before", [&] { AddTitleAt(0); }},
        {"a title is inserted into the clip",
         [&] {
             // Splits the secret in the middle. With the title of 4 s in between, its halves are
             // at 12000 to 13000 and at 17000 to 18000, and each needs its part of the covers.
             Select(10000, 20000);
             project.SplitAt(Main, {13000});
             AddTitleAt(13000);
         }},
        {"a part before is deleted",
         [&] {
             Select(3000, 8000);
             commands.Delete();
         }},
        {"a part of the secret is deleted",
         [&] {
             // Removes seconds 1 to 3 of the file. Only the second half of the secret remains,
             // which moves to 11000, and the covers must be shortened at their start.
             Select(11000, 13000);
             commands.Delete();
         }},
        {"a copy is pasted",
         [&] {
             // The copy begins 400 ms after the start of the secret. Pasted at 0, it shows the
             // secret until 1600, and the original moves by 7600 ms to 19600.
             Select(12400, 20000);
             commands.Copy();
             PasteAt(Main, 0);
         }},
        {"it is moved to the start",
         [&] {
             // Takes only the first half of the secret along. It is then at 1000 to 2000, and the
             // other half is at 13000 to 14000, both with covers.
             Select(11000, 13000);
             commands.Cut();
             PasteAt(Main, 0);
         }},
        {"it is moved to the other track",
         [&] {
             Select(10000, 20000);
             commands.Cut();
             PasteAt(Above, 22000);
         }},
        {"what is before it is moved above it",
         [&] {
             // The part is 5200 ms long and has no secret. Without it, the secret starts at 6800,
             // while the part, pasted at 1640, would end at 6840: they overlap by a single frame,
             // in which the covers must still belong to the right track.
             Select(2280, 7480);
             commands.Cut();
             PasteAt(Above, 1640);
         }},
        {"it is dragged behind the next one",
         [&] {
             // The clip is held at its middle, so a drop at 27000 means a start at 22000, after
             // that of the next clip.
             commands.Drop({.element = {ElementKind::Item, 1, Main}, .grabTimeMs = 15000, .timeMs = 27000});
         }},
        {"a copy is dragged to the other track",
         [&] {
             commands.Drop({.kind = TimelineDrag::Copy,
                            .element = {ElementKind::Item, 1, Main},
                            .grabTimeMs = 15000,
                            .timeMs = 7000,
                            .track = Above});
         }},
    };
    const ProjectContent before = project.Content();
    CheckCovers();
    for (const auto& [name, edit] : cases) {
        SCOPED_TRACE(name);
        edit();
        // An edit that did nothing would pass the check of the covers too.
        EXPECT_NE(project.Content(), before);
        CheckCovers();
        while (project.Content() != before) ASSERT_TRUE(project.Undo());
    }
}

TEST_F(Covers, PicturesAboveStayThroughRandomEdits)
{
    std::mt19937 random(1);
    // A number from 0 to limit - 1, so limit must not be 0. The seed and the engine give the same
    // numbers on each computer, so the step in a failure message can be repeated.
    const auto below = [&](int64_t limit) { return int64_t(random() % uint64_t(limit)); };
    const ProjectContent before = project.Content();
    for (int step = 0; step < 600; ++step) {
        // With more clips above each other, nobody can say which of them a picture covers.
        if (step % 10 == 0) project.Change([&](ProjectContent& content) { content = before; });
        const Sequence& sequence = project.GetCurrentSequence();
        const int track = int(below(sequence.TrackCount()));
        if (sequence.tracks[track].items.empty()) continue;
        const int index = int(below(sequence.tracks[track].ItemCount()));
        // A copy, because the commands below change the items of the sequence.
        const TimelineItem clip = sequence.tracks[track].items[index];
        if (clip.itemKind != ItemKind::Video) continue;
        // The start is in the first half of the clip and the end in the second, so they are never
        // reversed. With 10000 ms, each is moved inwards by 0 to 125 frames of 40 ms, which keeps
        // the cuts on frames.
        const int64_t fromMs = clip.startMs + below(clip.lengthMs / 80 + 1) * 40,
                      toMs = clip.EndMs() - below(clip.lengthMs / 80 + 1) * 40;
        const int edit = int(below(3)), target = int(below(2));
        const int64_t ms = below(project.GetDuration() / 40) * 40;
        SCOPED_TRACE(Format("step %d: edit %d of track %d from %d to %d, to track %d at %d", step, edit,
                            track, int(fromMs), int(toMs), target, int(ms)));
        project.Select({ElementKind::Item, index, track});
        commands.MoveMarkIn(fromMs);
        commands.MoveMarkOut(toMs);
        if (edit == 0) commands.Delete();
        if (edit == 1) commands.Cut();
        if (edit == 2) commands.Copy();
        // Cut and copy are both followed by a paste, and a deletion isn't.
        if (edit > 0) PasteAt(target, ms);
        const std::vector<Track> tracks = project.GetCurrentSequence().tracks;
        // Checks less than CheckCovers: each secret frame needs its picture above, but such a
        // picture may also be on other frames.
        for (int each = Main; each < int(tracks.size()); ++each)
            for (const TimelineItem& shown : tracks[each].items)
                for (int64_t at = shown.startMs; at < shown.EndMs(); at += 40)
                    ASSERT_TRUE(!IsSecret(shown, at) || IsPictureAbove(each, shown, at)) << at;
    }
}

// The cover now ends at 12000 + 8001 = 20001, only 1 ms into the third clip and less than a frame
// of 40 ms. A copy of that clip must not bring a second, tiny piece of it along, so there is still
// a single span.
TEST_F(Covers, APictureAboveIsNotCopiedWithAClipIntoWhichItOnlyReachesBetweenTwoFrames)
{
    project.Change([](ProjectContent& content) { content.sequence.tracks[Above].items[0].lengthMs = 8001; });
    project.Select({ElementKind::Item, 2, Main});
    commands.Copy();
    PasteAt(Main, 30000);
    EXPECT_EQ(SpansOf(project.GetCurrentSequence().tracks[Above]), (Spans{{12000, 20001}}));
}

// Unlike a box over a password, it would have a hole where a clip was inserted.
TEST_F(Covers, ALogoOfTheWholeProjectIsAlsoShownOnAnInsertedClip)
{
    // The logo, the box and the caption all last for the whole project. The box has no image and
    // stands for what hides something.
    project.Change([](ProjectContent& content) {
        content.callouts = {{.durationMs = 30000, .imagePath = "logo.png", .rect = {1, 1, 10, 10}},
                            {.durationMs = 30000, .rect = {80, 80, 10, 10}}};
        content.captions = {{0, 30000, {.text = "(c) 2026"}}};
    });
    const ProjectContent before = project.Content();
    const struct
    {
        const char* name;
        std::function<void()> edit;
        // The time at which the logo must end and, if it isn't 0, start.
        int64_t endMs, startMs = 0;
    } cases[]{{"a title is inserted", [&] { AddTitleAt(10000); }, 34000},
              {"a title is inserted after one at the start",
               [&] {
                   // The first title is put before the logo, which moves to 4000 without growing.
                   // The second one is inside it and makes it longer, to 34000 + 4000 = 38000.
                   AddTitleAt(0);
                   AddTitleAt(14000);
               },
               38000, 4000},
              {"a copy is pasted",
               [&] {
                   Select(0, 5000);
                   commands.Copy();
                   PasteAt(Main, 20000);
               },
               35000}};
    for (const auto& [name, edit, endMs, startMs] : cases) {
        SCOPED_TRACE(name);
        edit();
        int logos = 0, boxes = 0;
        for (const CalloutItem& callout : project.Content().callouts) {
            if (callout.imagePath.empty()) {
                ++boxes;
                continue;
            }
            ++logos;
            EXPECT_EQ(callout.startMs, startMs);
            EXPECT_EQ(callout.startMs + callout.durationMs, endMs);
        }
        EXPECT_EQ(logos, 1);
        // The box is divided instead, so that the inserted clip is free of it.
        EXPECT_GT(boxes, 1);
        ASSERT_EQ(project.Content().captions.size(), 1u);
        // The caption with a text is treated like the logo: it stays in one piece and grows with
        // the project.
        EXPECT_EQ(project.Content().captions[0].durationMs, endMs - startMs);
        while (project.Content() != before) ASSERT_TRUE(project.Undo());
    }
}

// Otherwise, the next film would show what was hidden.
TEST_F(Covers, StayWhereTheyAreIfTheOnlyClipIsReplaced)
{
    const auto addFilm = [this] {
        commands.Import(
            "film.mp4", Main, 0,
            {Clip(ItemKind::Video, 0, 10000, "film.mp4"), Clip(ItemKind::Audio, 0, 10000, "film.mp4")});
    };
    // Once with a picture on the track above, which must outlive the deletion of the film like the
    // records do.
    for (const bool hasPictureAbove : {false, true}) {
        project.New({});
        project.Change([](ProjectContent& content) { content.sequence.AddTrack(Above, TrackType::Video); });
        addFilm();
        project.Change([&](ProjectContent& content) {
            if (hasPictureAbove) {
                std::vector<TimelineItem>& above = content.sequence.tracks[Above].items;
                above = {Clip(ItemKind::Picture, 3000, 2000, "cover.png")};
                above[0].pictureProps.placement = CoverPlace;
            }
            // One record of each kind, all within the 10 s of the film, so that a kind which is
            // forgotten on deletion shows in the comparison with before.
            content.AddSound(Clip(ItemKind::Audio, 4000, 3000, "voice.wav"), -1);
            content.InsertEffectEntry(Main, {.startMs = 2000, .effectId = EffectId::Blur});
            content.callouts = {{.startMs = 3000, .rect = {80, 80, 10, 10}}};
            content.captions = {{3000, 2000}, {4000, 2000, {.text = "Now"}}};
            content.cursorEffects = {{.startMs = 1000}};
            content.quizItems = {{.startMs = 5000}};
            content.markers = {{6000, "Here"}};
        });
        const ProjectContent before = project.Content();
        project.Select({ElementKind::Item, 0, Main});
        commands.Delete();
        const Sequence& sequence = project.GetCurrentSequence();
        EXPECT_TRUE(sequence.tracks[Main].items.empty());
        // The sound of the film must be gone as well, while the cover and the voice may stay.
        for (const Track& track : sequence.tracks)
            for (const TimelineItem& item : track.items) EXPECT_NE(item.sourcePath, "film.mp4");
        addFilm();
        EXPECT_EQ(project.Content(), before);
        // Takes back the import and the deletion, which must be one step each.
        for (int i = 0; i < 2; ++i) project.Undo();
        EXPECT_EQ(project.Content(), before);

        // A copy has the same records, which must not be there twice.
        project.Select({ElementKind::Item, 0, Main});
        // The records are now in the copy and, after the deletion, also still in the project.
        // Pasting must bring them together to one set.
        commands.Copy();
        commands.Delete();
        project.SelectTrack(Main);
        project.SetPlayPosition(0);
        commands.Paste();
        EXPECT_EQ(project.Content(), before);

        // The first one may be shorter than what it shall hide.
        commands.Delete();
        // The blur lasts until 7000, but the first part ends at 4000. It must keep its length and
        // go on over the second part instead of being cut at the end of the first.
        for (const int64_t ms : {0, 4000})
            commands.Import("part.mp4", Main, ms, {Clip(ItemKind::Video, 0, 4000, "part.mp4")});
        EXPECT_EQ(project.Content().SpanOf({ElementKind::EffectEntry, 0, Main}), (TimeSpan{2000, 7000}));
    }
}

// A play head within the deleted part, or at its end, goes to the start of the part. One before or
// after it keeps its time, even though the clips behind the cut move.
TEST_F(Covers, AfterAPartWasDeletedThePlayHeadIsAtTheCut)
{
    const struct
    {
        int64_t fromMs, toMs, position, now;
    } cases[]{{14000, 18000, 3000, 3000},
              {14000, 18000, 16000, 14000},
              {14000, 18000, 18000, 14000},
              {14000, 18000, 25000, 25000},
              {20000, 30000, 30000, 20000}};
    for (const auto& [fromMs, toMs, position, now] : cases) {
        Select(fromMs, toMs);
        project.SetPlayPosition(position);
        commands.Delete();
        EXPECT_EQ(project.PlayPosition(), now) << position;
        project.Undo();
    }
}

// The whole first clip is removed, and the next one takes over its index 0. It must be selected in
// full, from 0 to 10000, and not with the old marks of 2000 and 5000.
TEST_F(Covers, TheMarksOfADeletedClipAreNotThoseOfTheNextOne)
{
    Select(2000, 5000);
    commands.RemoveFromTimeline();
    EXPECT_EQ(project.Selection(), (Element{ElementKind::Item, 0, Main}));
    EXPECT_EQ(commands.SelectedPart(), (TimeSpan{0, 10000}));
}

TEST_F(Covers, ATextOnMostOfTheProjectIsNotShownOnTheRest)
{
    project.Change([](ProjectContent& content) {
        content.callouts = {{.durationMs = 20000, .text = "Part 1"}};
        content.captions.clear();
    });
    // Moves the first clip to the end. The text was on the first two clips, which are now the last
    // and the first, so it must be divided and leave the clip in the middle free.
    commands.Drop({.element = {ElementKind::Item, 0, Main}, .timeMs = 29000});
    Spans spans;
    for (const CalloutItem& callout : project.Content().callouts)
        spans.push_back({callout.startMs, callout.startMs + callout.durationMs});
    EXPECT_EQ(spans, (Spans{{0, 10000}, {20000, 30000}}));
}

TEST_F(Covers, APictureTakesOnlyAlongWhatWasOnIt)
{
    project.Change([](ProjectContent& content) {
        // Replaces the whole content, so the clips and covers of the constructor are gone.
        content = {Sequence::WithTracks({TrackType::Video, TrackType::Text})};
        content.sequence.tracks[Main].items = {Clip(ItemKind::Picture, 0, 10000, "slide.png")};
    });
    project.SplitAt(Main, {5000});
    const Element first{ElementKind::Item, 0, Main};
    // Moves the end of the first part from 5000 to 8000, which pushes the second one to 8000. Both
    // show the same slide.png, so the file doesn't tell whose caption one is.
    commands.Drop({.kind = TimelineDrag::MoveEnd, .element = first, .grabTimeMs = 5000, .timeMs = 8000});
    project.Change([](ProjectContent& content) {
        content.captions = {{6000, 1500, {.text = "First"}}, {9000, 2000, {.text = "Second"}}};
    });
    project.Select(first);
    commands.Delete();
    ASSERT_EQ(project.Content().captions.size(), 1u);
    // The caption of the second part moves from 9000 by the deleted 8000 ms. The other one, at
    // 6000, was on the first part and goes with it.
    EXPECT_EQ(project.Content().captions[0].startMs, 1000);
}

// The film is pasted onto the track that held its box, so the box must go to a higher one to stay
// visible. The box on the last clip checks that what belongs to others stays in its place.
TEST_F(Covers, APictureStaysOnItsFilmIfThatIsMovedToItsTrack)
{
    constexpr FloatRect place{10, 10, 20, 20};
    project.Change([&](ProjectContent& content) {
        content.sequence.tracks[Above].items.clear();
        for (const int64_t ms : {12000, 22000}) {
            TimelineItem& box = content.sequence.tracks[Above].items.emplace_back(
                Clip(ItemKind::Picture, ms, 2000, ms == 12000 ? "box.png" : "last box.png"));
            box.pictureProps.placement = place;
        }
        // Gets a name of its own, since find returns the first clip with a path.
        content.sequence.tracks[Main].items[2].sourcePath = "last.mp4";
    });
    struct Found
    {
        int track;
        TimelineItem clip;
    };
    const auto find = [&](const char* path) {
        const std::vector<Track>& tracks = project.GetCurrentSequence().tracks;
        for (int track = 0; track < int(tracks.size()); ++track)
            for (const TimelineItem& clip : tracks[track].items)
                if (clip.sourcePath == path) return Found{track, clip};
        // Nothing found gives track 0, which fails the comparison of the film's track with Main
        // below.
        return Found{};
    };
    const ProjectContent before = project.Content();
    // After the cut, the project ends at 20000. The film is thus pasted over the first clip,
    // partly over the last one, and twice behind the end.
    for (const int64_t ms : {0, 15000, 24000, 40000}) {
        SCOPED_TRACE(ms);
        Select(10000, 20000);
        commands.Cut();
        PasteAt(Above, ms);
        const Found film = find("secret.mp4"), box = find("box.png"), last = find("last.mp4"),
                    lastBox = find("last box.png");
        EXPECT_GT(film.track, Main);
        EXPECT_GT(box.track, film.track);
        EXPECT_EQ(box.clip.startMs, film.clip.startMs + 2000);
        // The film may be shown smaller on its new track. The box must then shrink with it, so its
        // place is the same part of the film as before.
        EXPECT_EQ(box.clip.pictureProps.placement, film.clip.pictureProps.placement.Part(place));
        // The last clip moves up by the 10 s that were cut and its box with it, wherever the film
        // is pasted.
        EXPECT_EQ(last.clip.startMs, 10000);
        EXPECT_EQ(lastBox.clip.startMs, 12000);
        EXPECT_EQ(lastBox.clip.pictureProps.placement, place);
        while (project.Content() != before) ASSERT_TRUE(project.Undo());
    }
}

} // namespace
