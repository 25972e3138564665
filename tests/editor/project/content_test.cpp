/*
 * Checks how edits of a video project carry along everything that depends on its pictures: sounds,
 * captions, callouts, effects, quizzes, overlays and the frame itself. A typical test builds a
 * small sequence, keeps a copy of it, edits the tracks and then calls FollowPictures with the
 * edited content and the copy, so the copy has to be taken before the edit but after any cuts that
 * prepare it. The tests then compare time spans in milliseconds and rectangles in percent of the
 * frame. Other tests use ChangePicture, AddMedia, ChooseFrameSize or RemoveTrackAndFillFrame,
 * which are expected to adapt the dependent records without a further call. Tests with random
 * edits use fixed seeds and check rules after each step instead of listed results.
 */
#include <gtest/gtest.h>

#include "editor/project/content/clipedits.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/content/filmsounds.h"
#include "editor/project/content/followers.h"
#include "editor/project/content/mainpictures.h"
#include "tests/editor/project/randomedits.h"

namespace {

using enum ItemKind;

// Puts a copy of a clip from another project on a track, with all that belongs to it.
void PutCopy(ProjectContent& content, const CopiedClip& copied, int track, int64_t ms)
{
    // The state without the copy has to be kept first, because FollowPictures compares the edited
    // sequence with it. If it were taken after the insertion, there would be no difference to
    // follow.
    const Sequence before = content.sequence;
    TimelineItem copy = copied.item;
    // The copy gives up the identity of the clip it came from, so that the two aren't taken for
    // the same clip when the records follow. The new start time replaces the one it had in its
    // source project.
    copy.identity = {};
    copy.startMs = ms;
    // The insertion decides at which index the clip ends up, and the element passed to
    // FollowPictures needs that index to tell which clip is the new one.
    const int index = content.sequence.tracks[track].InsertItemAtStart(std::move(copy), 0);
    FollowPictures(content, before, copied, {ElementKind::Item, index, track});
}

// An overload for tests that only hold a sequence. The sequence is wrapped in a project without
// captions, callouts or other records, so what can follow here is on the tracks. The result tells
// whether there was room for everything that had to move.
bool FollowPictures(Sequence& sequence, const Sequence& before)
{
    ProjectContent content{sequence};
    const bool hasRoom = FollowPictures(content, before).hasRoom;
    // The project works on its own copy of the sequence, so the caller sees the change only after
    // this assignment.
    sequence = content.sequence;
    return hasRoom;
}

// Does the same for the size of the frame: wraps the sequence, lets the overlays and clips adapt
// to the new size, and copies the result back.
void ChooseFrameSize(Sequence& sequence, int width, int height)
{
    ProjectContent content{sequence};
    ChooseFrameSize(content, width, height);
    sequence = content.sequence;
}

// The sequence starts with a still picture, which must not decide the format. The first film then
// brings 320 pixels and 25 frames per second, and the wider film after it changes nothing.
TEST(ProjectContent, TheFirstFilmSetsTheFormatUnlessOneWasChosen)
{
    for (const bool chosen : {false, true}) {
        Sequence sequence = Sequence::WithTracks({TrackType::Video});
        AddItem(sequence, 0, Clip(Picture, 0, 5000));
        // Setting the width alone is enough to count as a choice. The film that follows then
        // leaves the frame rate at 15, too, although it has 25 itself.
        if (chosen) sequence.videoFormat.width = 800;
        AddItem(sequence, 0, Clip(Video, 5000, 5000));
        TimelineItem second = Clip(Video, 10000, 5000);
        // A second film of a different width shows that the format isn't taken from the latest
        // film: the expected width is still 320.
        second.videoInfo.width = 1920;
        AddItem(sequence, 0, second);
        EXPECT_EQ(sequence.videoFormat.width, chosen ? 800 : 320);
        EXPECT_EQ(sequence.FrameRate(), chosen ? 15 : 25);
    }
}

// An empty rectangle stands for the whole frame. A clip of another shape gets the largest centred
// rectangle of its own shape, within the whole frame on the main track and within the middle 60
// percent on the track above it.
TEST(ProjectContent, ClipsKeepTheirAspectRatioInAnyFrame)
{
    // Puts a clip of the given size at the end of what the sequence has so far, so that the clips
    // don't push each other, and returns the place the clip was given. The index comes from
    // AddItem.
    const auto add = [](Sequence& sequence, int track, int width, int height, ItemKind kind = Video) {
        TimelineItem clip = Clip(kind, sequence.GetDuration(), 4000);
        clip.videoInfo = {.width = width, .height = height, .frameRate = 25};
        const int index = AddItem(sequence, track, clip);
        return sequence.tracks[track].items.at(index).pictureProps.placement;
    };
    const auto fresh = [] { return Sequence::WithTracks({TrackType::Video, TrackType::Video}); };

    Sequence sequence = fresh();
    // The first film makes the frame 16:9, and the following places are measured against that
    // shape.
    EXPECT_EQ(add(sequence, 0, 1920, 1080), FloatRect{});
    EXPECT_EQ(add(sequence, 0, 854, 480), FloatRect{}) << "as good as the same";
    // A clip of 4:3 in a frame of 16:9 takes 4/3 : 16/9 = 75 percent of the width at full height,
    // which leaves 12.5 percent on each side.
    EXPECT_EQ(add(sequence, 0, 1440, 1080), (FloatRect{12.5, 0, 75, 100}));
    EXPECT_EQ(add(sequence, 0, 1920, 540), (FloatRect{0, 25, 100, 50}));
    const FloatRect portrait = add(sequence, 0, 1080, 1920);
    // 9/16 : 16/9 = 81/256, so the upright film is 31.64 percent wide, and half of the remaining
    // 68.36 percent is the left margin of 34.18.
    EXPECT_NEAR(portrait.width, 31.64, 0.01);
    EXPECT_NEAR(portrait.x, 34.18, 0.01);
    EXPECT_EQ(add(sequence, 1, 1280, 720), (FloatRect{20, 20, 60, 60}));
    // On the upper track the share of 75 percent applies to the box of 60 percent: 60 x 0.75 = 45,
    // and 50 - 22.5 = 27.5.
    EXPECT_EQ(add(sequence, 1, 1440, 1080), (FloatRect{27.5, 20, 45, 60}));
    // If the clip moves above the main track, it must not hide it.
    ASSERT_EQ(MoveItem(sequence, 0, 2, 1, 0), 0);
    // The clip of 1440 x 1080 had {12.5, 0, 75, 100} on the main track. Above it, the clip gets
    // the same place as one of its shape that is added there directly.
    EXPECT_EQ(sequence.tracks[1].items[0].pictureProps.placement, (FloatRect{27.5, 20, 45, 60}));

    // Sets a new crop and lets the placement take on the shape of the part that is shown.
    // std::exchange stores the new crop while the arguments are evaluated, so KeepShapeOfCrop gets
    // the clip with its new crop and the former crop separately. It needs both to see how the
    // shape has changed.
    const auto crop = [&](int track, int index, const FloatRect& part) {
        TimelineItem& clip = sequence.tracks[track].items[index];
        KeepShapeOfCrop(sequence, track, clip, std::exchange(clip.pictureProps.crop, part));
        return clip.pictureProps.placement;
    };
    // Half of the width of a 16:9 picture is 8:9, so it fills the height and half of the width.
    EXPECT_EQ(crop(0, 0, {0, 0, 50, 100}), (FloatRect{25, 0, 50, 100}));
    // Half of both sides has the shape of the frame again. The clip therefore grows back to the
    // whole frame, although its last placement was narrow: the shape is derived from the crop, and
    // the steps don't add up.
    EXPECT_EQ(crop(0, 0, {0, 0, 50, 50}), FloatRect{});
    EXPECT_EQ(crop(0, 0, {0, 0, 100, 50}), (FloatRect{0, 25, 100, 50}));
    EXPECT_EQ(crop(0, 0, {0, 0, 100, 100}), FloatRect{});
    // Index 1 is now the film of 1280 x 720, since the moved clip went in front of it. Its crop is
    // half as wide in proportion as before (40 to 80), so 60 becomes 30 around the same centre,
    // 50.
    EXPECT_EQ(crop(1, 1, {10, 10, 40, 80}), (FloatRect{35, 20, 30, 60}));

    // The title has filled the frame. When a film changes the shape of the frame, the title gets its own
    // shape.
    Sequence titled = fresh();
    // The frame is still 4:3 here, because a still picture doesn't set the format. A picture of
    // 16:9 gets the full width and 4/3 : 16/9 = 75 percent of the height.
    EXPECT_EQ(add(titled, 0, 1920, 1080, Picture), (FloatRect{0, 12.5, 100, 75}));
    EXPECT_EQ(add(titled, 0, 1280, 720), FloatRect{});
    EXPECT_EQ(titled.tracks[0].items[0].pictureProps.placement, FloatRect{});

    Sequence chosen = fresh();
    ChooseFrameSize(chosen, 640, 480);
    // Choosing the size that the sequence already has doesn't count as a choice, so a film could
    // still set the format afterwards.
    EXPECT_FALSE(chosen.sizeIsChosen);
    ChooseFrameSize(chosen, 800, 600);
    EXPECT_EQ(add(chosen, 0, 1280, 720), (FloatRect{0, 12.5, 100, 75}));
    EXPECT_EQ(chosen.videoFormat.width, 800);
    // A chosen size keeps the film from changing the size, but the frame rate was left open and
    // comes from the film.
    EXPECT_EQ(chosen.FrameRate(), 25);
    // 20 percent of 800 x 600 are 160 x 120 pixels, a shape of 4:3. In 480 x 480, the width of 20
    // percent is 96 pixels, so the height has to be 72 pixels or 15 percent. Going back to 800 x
    // 600 must restore 20 percent, so repeated changes don't distort the clip.
    chosen.tracks[0].items[0].pictureProps.placement = {70, 10, 20, 20};
    ChooseFrameSize(chosen, 480, 480);
    EXPECT_NEAR(chosen.tracks[0].items[0].pictureProps.placement.height, 15, 0.01);
    EXPECT_NEAR(chosen.tracks[0].items[0].pictureProps.placement.x, 70, 0.01);
    ChooseFrameSize(chosen, 800, 600);
    EXPECT_NEAR(chosen.tracks[0].items[0].pictureProps.placement.height, 20, 0.01);
    EXPECT_NEAR(chosen.tracks[0].items[0].pictureProps.placement.y, 10, 0.01);
}

TEST(ProjectContent, ClipsKeepTheirPlacesWhenTracksAreExchanged)
{
    Sequence sequence = Sequence::WithTracks({TrackType::Video, TrackType::Video});
    sequence.tracks[0] = TrackOf(Video, {{0, 1000}});
    SwapTracks(sequence, 0, 1);
    // A clip that is added to the second track gets {20, 20, 60, 60}. One that filled the frame on
    // the main track must still fill it after the exchange, so its empty placement can't be read
    // by the rule for new clips.
    EXPECT_EQ(PlacementOf(sequence, 1, sequence.tracks[1].items[0]), (FloatRect{0, 0, 100, 100}));
}

// They may hide something there.
TEST(ProjectContent, PicturesStayOnTheSamePartOfTheClipInAnotherFrame)
{
    // Both the screenshot and the film have 16:9, while the frame has 640 x 480 pixels at first.
    // The picture therefore starts with black bars above and below, at {0, 12.5, 100, 75}.
    const auto wide = [](ItemKind kind) {
        TimelineItem clip = Clip(kind, 0, 10000);
        clip.videoInfo.width = 1920;
        clip.videoInfo.height = 1080;
        return clip;
    };
    Sequence sequence = Sequence::WithTracks({TrackType::Video, TrackType::Video});
    AddItem(sequence, 0, wide(Picture));
    // A bar along the upper edge of the picture, a small box inside it, and a strip along its
    // right edge. Two of them touch the edges, where a small shift would uncover something.
    const FloatRect places[]{{0, 12.5, 100, 8}, {84, 30, 9.5, 5}, {90, 12.5, 10, 75}};
    for (const FloatRect& place : places) {
        TimelineItem& above = sequence.tracks[1].items.emplace_back(Clip(Picture, 0, 1000));
        // The new item is already counted, so the three pictures start at 1000, 2000 and 3000 ms
        // and don't overlap.
        above.startMs = sequence.tracks[1].ItemCount() * 1000;
        above.pictureProps.placement = place;
    }
    // Converts the place of an upper picture from percent of the frame to percent of the clip
    // below it. For the first one, y = 12.5 becomes 0 and a height of 8 becomes 8 / 75 = 10.67
    // percent. The last item is used because the film is added in front of the screenshot later.
    const auto onPicture = [&](int above) {
        return ShownPlace(sequence, 0, sequence.tracks[0].items.back())
            .ToPicture(sequence.tracks[1].items[above].pictureProps.placement);
    };
    // Measured before any change of the frame. Each later check compares with these values, not
    // with the previous step, so small deviations can't add up unnoticed.
    const FloatRect before[]{onPicture(0), onPicture(1), onPicture(2)};
    const auto check = [&](const char* edit) {
        for (int i = 0; i < 3; ++i) {
            SCOPED_TRACE(edit + Format(" %d", i));
            const FloatRect now = onPicture(i);
            EXPECT_NEAR(now.x, before[i].x, 0.01);
            EXPECT_NEAR(now.y, before[i].y, 0.01);
            EXPECT_NEAR(now.width, before[i].width, 0.01);
            EXPECT_NEAR(now.height, before[i].height, 0.01);
        }
    };
    ProjectContent content{sequence};
    ASSERT_TRUE(AddMedia(content, 0, 0, {wide(Video)}));
    sequence = content.sequence;
    // The film must really have changed the frame. Without this, the next check would pass
    // although nothing had to follow.
    ASSERT_EQ(sequence.videoFormat.height, 1080);
    check("the first film sets the format");
    // In a frame of 1920 x 1200, a picture of 16:9 is 90 percent high and starts at 5. The bar on
    // its upper edge has to move from 0 to 5 and shrink from 10.67 to 9.6 percent.
    ChooseFrameSize(sequence, 1920, 1200);
    check("the user chooses a size");

    // A speaker at the edge stays there and remains whole.
    sequence.tracks[1].items = {Clip(Video, 0, 1000)};
    // The reference is bound to the placement inside the sequence. ChooseFrameSize assigns the
    // changed sequence back to the same object, and the lines below read the new values through
    // it.
    FloatRect& speaker = sequence.tracks[1].items[0].pictureProps.placement = {80, 0, 19, 100};
    ChooseFrameSize(sequence, 1920, 1080);
    // The full height shrinks from 1200 to 1080 pixels, so the width shrinks to 19 x 0.9 = 17.1
    // percent. The distance from the left keeps its share of the free width: 80 of 81 percent
    // before, so 80/81 of 82.9 percent now.
    EXPECT_NEAR(speaker.x, 80 / 81. * (100 - 17.1), 0.01);
    EXPECT_EQ(speaker.height, 100);
}

TEST(ProjectContent, PicturesCoverTheSameInAnotherFrame)
{
    // Puts one clip above another, changes the size of the frame and returns the new place of the
    // upper one. The items are assigned directly, so that the rules for added clips don't change
    // the given places. The last parameter applies to the upper clip; the lower one is a film in
    // each case.
    const auto placeIn = [](int width, int height, const FloatRect& main, const FloatRect& above,
                            std::pair<int, int> frame = {1920, 1080}, ItemKind kind = Picture) {
        Sequence sequence = Sequence::WithTracks({TrackType::Video, TrackType::Video});
        sequence.videoFormat = {.width = frame.first, .height = frame.second, .frameRate = 25};
        for (const int track : {0, 1}) {
            sequence.tracks[track].items = {Clip(track ? kind : Video, 0, 10000)};
            sequence.tracks[track].items[0].pictureProps.placement = track ? above : main;
        }
        ChooseFrameSize(sequence, width, height);
        return PlacementOf(sequence, 1, sequence.tracks[1].items[0]);
    };
    // Those that fill the frame still do.
    const FloatRect main{5, 0, 90, 100};
    // The picture keeps 1920 x 1080 pixels. 1080 of 1200 rows are 90 percent, with 5 percent above
    // and below. The film under it is narrower and remains covered.
    EXPECT_EQ(placeIn(1920, 1200, main, {0, 0, 100, 100}), (FloatRect{0, 5, 100, 90}));
    // A chart over an upright film keeps its shape.
    const FloatRect chart = placeIn(1080, 1920, {34.18f, 0, 31.64f, 100}, {0, 0, 100, 100});
    EXPECT_NEAR(chart.width, 100, 0.01);
    // A shape of 16:9 across a width of 1080 pixels is 607.5 pixels high, which is 31.64 percent
    // of 1920. Stretching the chart over the whole upright frame would distort it.
    EXPECT_NEAR(chart.height, 31.64, 0.01);
    // So does a photo over a part of the film.
    const FloatRect photo = placeIn(1080, 1920, {}, {20, 20, 60, 60});
    EXPECT_NEAR(photo.width, 60, 0.01);
    // The photo was 1152 x 648 pixels. At 60 percent of the new width it is 648 pixels wide and so
    // 364.5 high, or 18.98 percent, and its centre stays in the middle.
    EXPECT_NEAR(photo.height, 18.98, 0.01);
    EXPECT_NEAR(photo.Center().y, 50, 0.01);
    // A speaker's film at the edge isn't cut off in a narrower frame.
    const FloatRect speaker = placeIn(1080, 1920, {}, {80, 0, 19, 100}, {1920, 1080}, Video);
    // The height grows from 1080 to 1920 pixels, and the width with it: 364.8 x 16/9 = 648.5
    // pixels, or 60.05 percent of 1080. The speaker keeps 80/81 of the free width on the left, so
    // the right edge stays inside the frame.
    EXPECT_NEAR(speaker.x, 80 / 81. * (100 - 60.05), 0.01);
    EXPECT_NEAR(speaker.width, 60.05, 0.01);
    EXPECT_EQ(speaker.height, 100);
    // A bar over the top of a phone film covers it in a frame for phones, too.
    const FloatRect bar = placeIn(1080, 1920, {34.18f, 0, 31.64f, 100}, {0, 0, 100, 5});
    // The upright film took 31.64 percent of the wide frame and fills the new one. The bar is
    // enlarged with the film and may extend beyond the frame on both sides, so the test demands
    // coverage and no exact width.
    EXPECT_LE(bar.x, 0);
    EXPECT_GE(bar.x + bar.width, 100);
    EXPECT_NEAR(bar.y, 0, 0.01);
    EXPECT_NEAR(bar.height, 5, 0.01);
    // So does a picture over a face.
    const FloatRect mask = placeIn(1080, 1920, {34.18f, 0, 31.64f, 100}, {33, 20, 34, 60});
    // The picture extended beyond the film by about one percent on each side. Relative to the
    // film, 33 becomes (33 - 34.18) / 31.64, which is about -3.7 percent, and it must not be moved
    // to 0 in a way that uncovers the other edge.
    EXPECT_LE(mask.x, 0);
    EXPECT_GE(mask.x + mask.width, 100);
    EXPECT_NEAR(mask.height, 60, 0.01);
}

// They may hide something there.
TEST(ProjectContent, PicturesFollowAClipThatIsCroppedFlippedOrTurned)
{
    // Without its right tenth, the film is 90 percent wide and centred, so its content moves right
    // by 5. A crop of 80 x 80 percent keeps the shape of the frame, so the rest is enlarged by 100
    // / 80 = 1.25.
    const FloatRect whole{0, 0, 100, 100}, box{60, 30, 10, 8};
    const PictureProperties withoutRight{.crop = {0, 0, 90, 100}}, enlarged{.crop = {0, 0, 80, 80}};
    // Each case changes the film from one state to another under a picture at `place`. A mirrored
    // box at 60 with a width of 10 lands at 100 - 60 - 10 = 30. After a rotation by 5 degrees the
    // box becomes the upright rectangle around the tilted one, so it gets larger: 192 x 86.4
    // pixels need 198.8 x 102.8, which are 10.35 and 9.52 percent.
    const struct
    {
        const char* name;
        PictureProperties before, after;
        int quarterTurns;
        FloatRect place, expected;
    } cases[]{
        {"the film moves", {}, withoutRight, 0, box, {65, 30, 10, 8}},
        {"the film is enlarged", {}, enlarged, 0, box, {75, 37.5, 12.5, 10}},
        {"flipped", {}, {.flip = 1}, 0, box, {30, 30, 10, 8}},
        {"rotated", {}, {.rotation = 180}, 0, box, {30, 62, 10, 8}},
        {"turned by its style", {}, {}, 2, box, {30, 62, 10, 8}},
        {"still covered after a small rotation",
         {},
         {.rotation = 5},
         0,
         box,
         {60.55f, 31.63f, 10.35f, 9.52f}},
        {"the crop is taken back", enlarged, {}, 0, {75, 37.5, 12.5, 10}, box},
        {"a border around the film", {}, enlarged, 0, whole, whole},
    };
    for (const auto& [name, propsBefore, after, quarterTurns, place, expected] : cases) {
        SCOPED_TRACE(name);
        ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video})};
        Sequence& sequence = content.sequence;
        sequence.videoFormat = {.width = 1920, .height = 1080, .frameRate = 25};
        // Two films in a row under one picture. An edit of the first one must not affect what lies
        // on the second.
        sequence.tracks[0] = TrackOf(Video, {{0, 5000}, {5000, 10000}});
        // Replaces the properties of the first film but keeps the placement it has at that time.
        // The rest of the new properties is complete, so a crop or flip from the previous call is
        // taken back unless `props` has it as well.
        const auto change = [&](const PictureProperties& props, int turns = 0) {
            TimelineItem clip = sequence.tracks[0].items[0];
            const FloatRect placement = clip.pictureProps.placement;
            clip.pictureProps = props;
            clip.pictureProps.placement = placement;
            clip.pictureSettings.quarterTurns = turns;
            ChangePicture(content, {ElementKind::Item, 0, 0}, clip, 16. / 9);
        };
        // The initial state is set while the upper track is still empty. So the picture can be put
        // at its place for that state, and just the second change moves it.
        change(propsBefore);
        std::vector<TimelineItem>& pictures = sequence.tracks[1].items;
        pictures = {Clip(Picture, 1000, 8000)};
        pictures[0].pictureProps.placement = place;
        change(after, quarterTurns);
        // The first item is the part over the changed film. If the picture was divided, the part
        // over the second film is the last item.
        const FloatRect now = pictures[0].pictureProps.placement;
        for (const auto side : {&FloatRect::x, &FloatRect::y, &FloatRect::width, &FloatRect::height})
            EXPECT_NEAR(now.*side, expected.*side, 0.01);
        // It stays where it is on the second film.
        EXPECT_EQ(pictures.back().pictureProps.placement, place);
        // The picture lasts from 1000 to 9000 ms and the films meet at 5000. It is cut there if
        // both parts need different places, and stays in one piece if its place hasn't changed, so
        // edits without an effect leave no needless cuts.
        EXPECT_EQ(SpansOf(sequence.tracks[1]),
                  place == expected ? Spans({{1000, 9000}}) : Spans({{1000, 5000}, {5000, 9000}}));
    }
}

// A box lies on a photo, which lies on the film.
TEST(ProjectContent, WhatLiesOnAPictureGoesWithIt)
{
    ProjectContent content{
        Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Video, TrackType::Video})};
    std::vector<Track>& tracks = content.sequence.tracks;
    tracks[0] = TrackOf(Video, {{0, 10000}});
    // The photo, a box inside it, and a picture that doesn't touch it.
    const FloatRect places[]{{10, 10, 40, 40}, {20, 20, 10, 10}, {80, 80, 10, 10}};
    for (const int track : {1, 2, 3}) {
        tracks[track].items = {Clip(Picture, 1000, 5000)};
        tracks[track].items[0].pictureProps.placement = places[track - 1];
        // Callouts refer to the picture they lie on by the id of its track, so the tracks need
        // different ids.
        tracks[track].trackId = Format("%d", track);
    }
    content.callouts = {{.startMs = 2000, .durationMs = 1000, .rect = {22, 22, 5, 5}}};
    // Ties the callout to the picture under it. At {22, 22, 5, 5} it lies on the box, which lies
    // on the photo, so it has to follow through two levels.
    PutOnPicture(content.sequence, content.callouts[0]);
    TimelineItem photo = tracks[1].items[0];
    photo.pictureProps.placement = {50, 50, 20, 20};
    ChangePicture(content, {ElementKind::Item, 0, 1}, photo);
    // The photo shrinks from 40 to 20 percent, a factor of 0.5, and moves to 50. The box was 10
    // from its corner: 50 + 10 x 0.5 = 55. The callout was 12 from it: 50 + 12 x 0.5 = 56.
    EXPECT_EQ(tracks[2].items[0].pictureProps.placement, (FloatRect{55, 55, 5, 5}));
    EXPECT_EQ(tracks[3].items[0].pictureProps.placement, places[2]) << "it is beside the photo";
    EXPECT_EQ(content.callouts[0].rect, (FloatRect{56, 56, 2.5, 2.5}));
}

// Each clip has a secret at the same part of its original picture, which a callout and a still picture cover.
TEST(ProjectContent, WhateverChangesAClipItsSecretStaysCovered)
{
    // The secret is given in percent of the original picture, before any crop, flip or turn.
    // `covers` is the index of the track with the still picture that hides it.
    constexpr FloatRect secret{30, 40, 10, 10}, whole{0, 0, 100, 100};
    constexpr int covers = 2;
    // A fixed seed makes a failure repeatable. The numbers are reduced by a remainder instead of a
    // standard distribution, whose results may differ between libraries.
    std::mt19937 random{1};
    const auto below = [&](int limit) { return int(random() % unsigned(limit)); };
    // The position is below `start`, and the size is from `size` to 2 x `size` - 1. With (40, 30),
    // the far edge is at most 39 + 59 = 98, and with (60, 20) at most 59 + 39 = 98, so the
    // rectangles stay inside.
    const auto anyPlace = [&](int start, int size) {
        return FloatRect{float(below(start)), float(below(start)), float(size + below(size)),
                         float(size + below(size))};
    };
    // Rounds and steps end at the first failure. Later states are built on the failed one and
    // would just repeat it.
    for (int round = 0; round < 400 && !HasFailure(); ++round) {
        ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Video})};
        Sequence& sequence = content.sequence;
        sequence.videoFormat = {.width = 1600, .height = 900, .frameRate = 25};
        for (Track& row : sequence.tracks) row.trackId = Format("%d", int(&row - sequence.tracks.data()));
        const int track = round % 2; // of the clips that are changed
        // A film of full length is on the main track. In even rounds, the three clips replace it
        // and are edited themselves; in odd rounds, it stays below them while they are edited on
        // the second track.
        sequence.tracks[0].items = {Clip(Video, 0, 9000)};
        sequence.tracks[track].items = TrackOf(Video, {{0, 3000}, {3000, 6000}, {6000, 9000}}).items;
        if (track)
            for (TimelineItem& clip : sequence.tracks[track].items)
                clip.pictureProps.placement = {60, 60, 35, 35};
        // The three clips start with the same placement, so one rectangle computed from the first
        // of them covers the secret during all 9 seconds. Edits then affect single clips, and the
        // covers have to be divided where the clips part.
        const FloatRect place = ShownPlace(sequence, track, sequence.tracks[track].items[0]).ToFrame(secret);
        content.callouts = {{.startMs = 0, .durationMs = 9000, .rect = place}};
        PutOnPicture(sequence, content.callouts[0]);
        sequence.tracks[covers].items = {Clip(Picture, 0, 9000)};
        sequence.tracks[covers].items[0].pictureProps.placement = place;

        // Returns where the visible part of the secret is in the frame.
        const auto placeOfSecret = [&](const TimelineItem& clip) {
            const FloatRect& crop = clip.pictureProps.crop.IsEmpty() ? whole : clip.pictureProps.crop;
            // The bounds start reversed, with the left one at 100 and the right one at 0, so the
            // first corner sets them. Each clamp also limits them to the visible part. If the
            // secret is cropped away completely, both bounds end up on the same edge and the size
            // becomes 0.
            float left = 100, top = 100, right = 0, bottom = 0;
            for (const bool isRight : {false, true})
                for (const bool isBottom : {false, true}) {
                    // The corner is given in percent of the cropped part and measured from its
                    // middle, so that a flip or half turn is a change of sign. With a crop from 20
                    // to 60, x = 30 gives 25 - 50 = -25; flipped, it is 25, which is 75 percent
                    // from the left.
                    double x = (secret.x + isRight * secret.width - crop.x) / crop.width * 100 - 50,
                           y = (secret.y + isBottom * secret.height - crop.y) / crop.height * 100 - 50;
                    if (clip.pictureProps.flip == 1) x = -x;
                    if (clip.pictureProps.flip == 2) y = -y;
                    if (clip.pictureProps.rotation == 180) x = -x, y = -y;
                    left = std::clamp(float(50 + x), 0.f, left);
                    top = std::clamp(float(50 + y), 0.f, top);
                    right = std::clamp(float(50 + x), right, 100.f);
                    bottom = std::clamp(float(50 + y), bottom, 100.f);
                }
            // The flips and turns of the clip's style aren't applied above. They are left to the
            // conversion from the picture to the frame.
            return ShownPlace(sequence, track, clip).ToFrame({left, top, right - left, bottom - top});
        };
        // The failure messages list the changes of the round, since a failure may depend on the
        // steps before it.
        CString changes;
        for (int step = 0; step < 8 && !HasFailure(); ++step) {
            const Element element{ElementKind::Item, below(3), track};
            // A copy is edited and handed to ChangePicture, which still finds the old clip in the
            // sequence and can compare the two.
            TimelineItem clip = *sequence.GetItem(track, element.index);
            // A crop is chosen just for clips on the main track and a placement just for those
            // above it. In the other cases, the clip is passed on unchanged, which must not
            // uncover anything either.
            const int change = below(7);
            if (change == 0 && !track) clip.pictureProps.crop = anyPlace(40, 30);
            if (change == 1) clip.pictureProps.crop = {};
            if (change == 2) clip.pictureProps.flip = below(3);
            if (change == 3) clip.pictureProps.rotation = below(2) * 180;
            if (change == 4) clip.pictureSettings.flipHorizontal ^= 1;
            if (change == 5) clip.pictureSettings.quarterTurns = below(4);
            if (change == 6 && track) clip.pictureProps.placement = anyPlace(60, 20);
            ChangePicture(content, element, clip, 16. / 9);
            // After a quarter of the steps, the frame becomes 800, 1200 or 1600 pixels wide as
            // well, so changes of the clips and of the frame are mixed.
            if (below(4) == 0) ChooseFrameSize(content, 800 + below(3) * 400, 900);
            changes += Format("%d of %d, %d wide; ", change, element.index, sequence.videoFormat.width);
            // Ten times from 20 to 8840 ms are checked, with several in each of the three clips
            // and none exactly on a cut.
            for (int64_t ms = 20; ms < 9000; ms += 980) {
                const FloatRect shown = placeOfSecret(*sequence.tracks[track].FindItemAt(ms));
                // True if the rectangle contains the visible part of the secret, with a tolerance
                // for rounding. A part that is thinner than the tolerance counts as hidden, which
                // includes one that was cropped away.
                const auto hides = [&](const FloatRect& rect) {
                    constexpr float rounding = 0.05f;
                    return shown.width < rounding || shown.height < rounding ||
                           (rect.x < shown.x + rounding && rect.y < shown.y + rounding &&
                            rect.x + rect.width > shown.x + shown.width - rounding &&
                            rect.y + rect.height > shown.y + shown.height - rounding);
                };
                EXPECT_TRUE(hides(sequence.tracks[covers].FindItemAt(ms)->pictureProps.placement))
                    << "the picture at " << ms << " after " << changes;
                // One callout that covers the whole secret at that time is enough. The callouts
                // may have been divided or may belong to other clips, so the others are allowed to
                // miss it.
                EXPECT_TRUE(std::ranges::any_of(
                    content.callouts,
                    [&](const CalloutItem& callout) { return callout.Covers(ms) && hides(callout.rect); }))
                    << "the callout at " << ms << " after " << changes;
            }
        }
    }
}

// On the first video track, nothing can enlarge them.
TEST(ProjectContent, ClipsFillTheFrameAfterTheTrackBelowWasDeleted)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Video})};
    std::vector<Track>& tracks = content.sequence.tracks;
    for (const int track : {1, 2}) {
        tracks[track] = TrackOf(Video, {{0, 10000}});
        tracks[track].trackId = Format("%d", track);
        tracks[track].items[0].pictureProps.placement = {20, 20, 60, 60};
    }
    // The callout is tied to the lower of the two small films by the id of its track, which stays
    // the same when the index of the track changes.
    content.callouts = {{.startMs = 0, .durationMs = 1000, .rect = {35, 35, 30, 30}, .pictureTrackId = "1"}};
    RemoveTrackAndFillFrame(content, 0);
    // The references to the tracks now mean the shifted ones: the former second track has become
    // the first and fills the frame.
    EXPECT_EQ(PlacementOf(content.sequence, 0, tracks[0].items[0]), (FloatRect{0, 0, 100, 100}));
    EXPECT_EQ(PlacementOf(content.sequence, 1, tracks[1].items[0]), (FloatRect{20, 20, 60, 60}));
    // The film grows from 60 to 100 percent. The callout was 15 from its corner, so 15 / 0.6 = 25,
    // and its size becomes 30 / 0.6 = 50.
    EXPECT_EQ(content.callouts[0].rect, (FloatRect{25, 25, 50, 50}));
}

TEST(ProjectContent, LogosStaySmallAndPicturesStayOnTheirFilmAfterTheTrackBelowWasDeleted)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Video})};
    std::vector<Track>& tracks = content.sequence.tracks;
    const FloatRect small{20, 20, 60, 60}, whole{0, 0, 100, 100}, logo{80, 5, 10, 10};
    // A film and a picture at the usual place of an overlay should fill the frame afterwards. The
    // third clip is a logo at a place of its own and must not be blown up.
    tracks[1].items = {Clip(Video, 0, 5000), Clip(Picture, 5000, 5000), Clip(Picture, 10000, 5000)};
    tracks[1].items[0].pictureProps.placement = tracks[1].items[1].pictureProps.placement = small;
    tracks[1].items[2].pictureProps.placement = logo;
    tracks[2].items = {Clip(Picture, 1000, 1000)};
    tracks[2].items[0].pictureProps.placement = {62, 35, 6, 6};
    RemoveTrackAndFillFrame(content, 0);
    for (const auto& [index, place] : {std::pair{0, whole}, {1, whole}, {2, logo}})
        EXPECT_EQ(PlacementOf(content.sequence, 0, tracks[0].items[index]), place) << index;
    // The picture above was on the film while that had 60 percent: (62 - 20) / 0.6 = 70, (35 - 20)
    // / 0.6 = 25 and 6 / 0.6 = 10. It follows the film, although it is on another track and not a
    // callout.
    EXPECT_EQ(tracks[1].items[0].pictureProps.placement, (FloatRect{70, 25, 10, 10}));
}

TEST(ProjectContent, EditsOfATrackKeepItsItemsInOrder)
{
    // One track without gaps and one with them. An insertion pushes the later items by the length
    // of the new one, and a deletion pulls them by the length of the removed one, so both gaps
    // survive: after the middle item of 3000 ms is gone, 10000 becomes 7000.
    const Spans two{{0, 4000}, {4000, 9000}}, gaps{{1000, 4000}, {6000, 9000}, {10000, 12000}};
    // The cases include an index behind the end, a cut between two items and a cut in a gap, none
    // of which may break the track. The last case asks for a negative end: the item keeps a length
    // of 1000 ms, and the next one moves up to it.
    const struct
    {
        Spans before;
        std::function<void(Track&)> edit;
        Spans after;
    } cases[]{
        {gaps,
         [](Track& t) { t.InsertItemAtIndex(Clip(Picture, 0, 500), 1); },
         {{1000, 4000}, {4000, 4500}, {6500, 9500}, {10500, 12500}}},
        {{}, [](Track& t) { t.InsertItemAtIndex(Clip(Picture, 700, 500), 5); }, {{0, 500}}},
        {gaps, [](Track& t) { t.DeleteItem(1); }, {{1000, 4000}, {7000, 9000}}},
        {two, [](Track& t) { t.DeleteItem(2); }, two},
        {two, [](Track& t) { t.SplitAt(4000); }, two},
        {gaps, [](Track& t) { t.SplitAt(5000); }, gaps},
        {two, [](Track& t) { t.SetPictureEnd(0, 6000); }, {{0, 6000}, {6000, 11000}}},
        {{{0, 5000}, {5000, 5200}}, [](Track& t) { t.SetPictureEnd(0, -1500); }, {{0, 1000}, {1000, 1200}}},
    };
    for (const auto& [before, edit, after] : cases) {
        Track track = TrackOf(Picture, before);
        edit(track);
        EXPECT_EQ(SpansOf(track), after);
    }
}

// Each of them was put over certain pictures.
TEST(ProjectContent, ClipsAboveTheMainTrackKeepTheirTimes)
{
    // The three overlays have gaps between them and fill the frame. The kinds of the clips on both
    // tracks decide whether the overlays keep their times or close up, so each caller picks them.
    const auto withOverlays = [](ItemKind main, ItemKind overlays) {
        ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video})};
        content.sequence.tracks[0] = TrackOf(main, {{0, 30000}});
        content.sequence.tracks[1] = TrackOf(overlays, {{1000, 3000}, {5000, 7000}, {9000, 11000}});
        for (TimelineItem& item : content.sequence.tracks[1].items)
            item.pictureProps.placement = {0, 0, 100, 100};
        return content;
    };
    // Returns an edit that adds a picture of one second. If it begins in a gap that is too short,
    // the next clip is pushed just as far as needed. If it begins on a clip, it takes the start of
    // that clip, which then follows it: at 6000, the new one gets 5000 to 6000 and the old one
    // 6000 to 8000.
    const auto add = [](int64_t ms) {
        return [ms](ProjectContent& c) { AddItem(c.sequence, 1, Clip(Picture, ms, 1000)); };
    };
    const struct
    {
        const char* name;
        std::function<void(ProjectContent&)> edit;
        Spans after;
    } cases[]{
        {"add in a gap", add(3500), {{1000, 3000}, {3500, 4500}, {5000, 7000}, {9000, 11000}}},
        {"add with too little room", add(4500), {{1000, 3000}, {4500, 5500}, {5500, 7500}, {9000, 11000}}},
        {"add on a clip", add(6000), {{1000, 3000}, {5000, 6000}, {6000, 8000}, {9000, 11000}}},
        {"remove",
         [](auto& c) {
             // The removed clip leaves a gap, and the later overlays don't move up to it.
             c.Remove({ElementKind::Item, 0, 1});
         },
         {{5000, 7000}, {9000, 11000}}},
        {"lengthen",
         [](auto& c) {
             c.SetEnd({ElementKind::Item, 0, 1}, 4000);
         },
         {{1000, 4000}, {5000, 7000}, {9000, 11000}}},
        {"lengthen up to the next one, which belongs to the pictures below it",
         [](auto& c) {
             // The end stops at 5000, where the next overlay starts. Pushing that one would take
             // it away from the pictures it was put over.
             c.SetEnd({ElementKind::Item, 0, 1}, 20000);
         },
         {{1000, 5000}, {5000, 7000}, {9000, 11000}}},
        {"lengthen a picture that is read like a film",
         [](auto& c) {
             // The kind of the clip is changed to a film, but its source is still an image, so the
             // end may go beyond its former length.
             c.sequence.tracks[1].items[2].itemKind = Video;
             c.SetEnd({ElementKind::Item, 2, 1}, 12000);
         },
         {{1000, 3000}, {5000, 7000}, {9000, 12000}}},
        {"lengthen the rest of a picture",
         [](auto& c) {
             // A remainder of 300 ms directly before the next clip has no room to grow. It must
             // stay as it is and not push the clip at 9000.
             c.sequence.tracks[1].items[1] = Clip(Picture, 8700, 300);
             c.SetEnd({ElementKind::Item, 1, 1}, 10000);
         },
         {{1000, 3000}, {8700, 9000}, {9000, 11000}}},
        {"shorten",
         [](auto& c) {
             c.SetEnd({ElementKind::Item, 0, 1}, 2000);
         },
         {{1000, 2000}, {5000, 7000}, {9000, 11000}}},
        {"move beyond the next one",
         [](auto& c) {
             // The clip takes its new place in the order of time. Its 2000 ms fit exactly between
             // 7000 and 9000, so the others stay.
             c.SetStart({ElementKind::Item, 0, 1}, 7000);
         },
         {{5000, 7000}, {7000, 9000}, {9000, 11000}}},
        {"cut and paste",
         [](auto& c) { MoveItem(c.sequence, 1, 2, 1, 2, 20000); },
         {{1000, 3000}, {5000, 7000}, {20000, 22000}}},
    };
    for (const auto& [name, edit, after] : cases) {
        // The project is built again for each case, so no edit depends on an earlier one.
        ProjectContent content = withOverlays(Video, Picture);
        edit(content);
        EXPECT_EQ(SpansOf(content.sequence.tracks[1]), after) << name;
    }

    // A film that only has a background picture below it closes up.
    const Spans closed{{3000, 5000}, {7000, 9000}}, kept{{5000, 7000}, {9000, 11000}};
    const FloatRect large{0, 0, 100, 100}, upright{75, 20, 19, 60};
    const TimelineItem title = Clip(Picture, 0, 5000, "title.png"),
                       background = Clip(Picture, 5000, 20000, "background.png"),
                       end = Clip(Picture, 25000, 5000, "end.png");
    // These pictures change often enough that an upright film beside them belongs to certain
    // slides. In the uneven list, one slide is shown for 20 seconds, which must not turn it into a
    // mere background for a speaker at the side.
    const std::vector slides{title, Clip(Picture, 5000, 8000, "1.png"), Clip(Picture, 13000, 8000, "2.png")},
        unevenSlides{title, background, end, Clip(Picture, 30000, 1000, "1.png")};
    const struct
    {
        const char* name;
        std::vector<TimelineItem> below;
        FloatRect place;
        Spans after;
    } films[]{{"a background", {background}, large, closed},
              {"a film between a title and an end", {title, background, end}, large, closed},
              {"a speaker beside slides", slides, upright, kept},
              {"a speaker beside slides of which one is shown for long", unevenSlides, upright, kept},
              {"a film over pictures", slides, large, closed}};
    for (const auto& [name, below, place, after] : films) {
        ProjectContent content = withOverlays(Picture, Video);
        // The main track is replaced after the project was built, while the overlays keep their
        // times from withOverlays.
        content.sequence.tracks[0].items = below;
        for (TimelineItem& item : content.sequence.tracks[1].items) item.pictureProps.placement = place;
        content.Remove({ElementKind::Item, 0, 1});
        EXPECT_EQ(SpansOf(content.sequence.tracks[1]), after) << name;
    }
}

// At another frame rate, it would flash black.
TEST(ProjectContent, ThereIsNoGapOfLessThanAFrame)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    Sequence& sequence = content.sequence;
    AddItem(sequence, 0, Clip(Video, 0, 2010)); // 25 frames per second
    // Frames of 40 ms don't fit into 2010 ms. The next frame starts at 2040, which would leave 30
    // ms of black, so the second film starts directly at 2010.
    AddItem(sequence, 0, Clip(Video, sequence.FirstFrameFrom(2010), 1000));
    EXPECT_EQ(SpansOf(sequence.tracks[0]), (Spans{{0, 2010}, {2010, 3010}}));
    AddItem(sequence, 0, Clip(Video, 4000, 1000));
    EXPECT_EQ(content.SpanOf({ElementKind::Item, 2, 0}).startMs, 4000);
    // 3039 would leave a gap of 29 ms, less than one frame, and is drawn to 3010. The start at
    // 4000 above leaves almost a second and is kept as it is.
    content.SetStart({ElementKind::Item, 2, 0}, 3039);
    EXPECT_EQ(content.SpanOf({ElementKind::Item, 2, 0}).startMs, 3010);
    content.SetStart({ElementKind::Item, 2, 0}, 4000);
    // The same rule applies to the gap behind a clip. The film of 1000 ms would end at 3985, 15 ms
    // before the next one, so it moves until it ends at 4000.
    content.SetStart({ElementKind::Item, 1, 0}, 2985);
    EXPECT_EQ(content.SpanOf({ElementKind::Item, 1, 0}).endMs, 4000);
}

TEST(ProjectContent, ASplitDividesTheSourceAndKeepsTheFades)
{
    // The clip shows 20000 ms of its source in 10000 ms, so times in the source advance twice as
    // fast as on the track. The trim of 300 ms shows that the second part adds to it and doesn't
    // start over.
    Track track = TrackOf(Video, {{1000, 11000}});
    track.items[0].trimInMs = 300;
    track.items[0].sourceRangeMs = 20000;
    track.items[0].itemTransition = {"Wipe", 0, 9000};
    track.items[0].audioLevels = {.fadeIn = 10, .fadeOut = 20};
    track.items[0].pictureSettings.motionName = "Fly";
    // The cut is 2500 ms after the start, a quarter of the clip. A quarter of the source range is
    // 5000, so the second part starts at 300 + 5000 = 5300 and keeps 15000. SplitAt returns the
    // index of that part.
    ASSERT_EQ(track.SplitAt(3500), 1);
    const TimelineItem &first = track.items[0], &second = track.items[1];
    EXPECT_EQ(std::tuple(first.lengthMs, first.trimInMs, first.sourceRangeMs), std::tuple(2500, 300, 5000));
    EXPECT_EQ(std::tuple(second.lengthMs, second.trimInMs, second.sourceRangeMs),
              std::tuple(7500, 5300, 15000));
    EXPECT_EQ(second.motionOffsetMs, 2500) << "the motion continues";
    EXPECT_FALSE(first.itemTransition);
    // The transition lasts 9000 ms and belongs to the end, so it goes to the second part. That
    // part has just 7500 ms, and the transition therefore begins with it.
    EXPECT_EQ(second.TransitionStartMs(), 3500); // a transition can't be longer than its clip
    EXPECT_EQ(first.audioLevels, (AudioItemSettings{.fadeIn = 10}));
    EXPECT_EQ(second.audioLevels, (AudioItemSettings{.fadeOut = 20}));
    // A clip includes its start but not its end, so the time of the cut belongs to the second
    // part, and the end of the last clip belongs to none.
    EXPECT_EQ(track.FindItemIndexAt(3500), 1);
    EXPECT_EQ(track.FindItemIndexAt(11000), -1);
}

TEST(ProjectContent, AFilmsSoundStaysWithItsPictures)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Text})};
    Sequence& sequence = content.sequence;
    // The sound is 30 ms longer than the pictures, as it often is in real files. The expected
    // spans of the sounds equal those of the films, so the surplus has to be cut off; otherwise
    // the sounds of adjoining films would overlap.
    const auto addFilm = [&](int track, int64_t ms, int64_t length) {
        AddMedia(content, track, ms, {Clip(Video, 0, length), Clip(Audio, 0, length + 30)});
    };
    addFilm(0, 0, 5000);
    // There was no track for sounds. It is created between the video and the text track, so the
    // index of the text track has changed.
    ASSERT_EQ(sequence.FindTrackOfType(TrackType::Audio), 1);
    EXPECT_EQ(int(sequence.videoFormat.frameRate), 25);
    EXPECT_EQ(int(sequence.audioFormat.sampleRate), 48000);
    AddMedia(content, 0, 5000, {Clip(Picture, 0, 2000)});
    addFilm(0, 7000, 4000);
    // The new film doesn't divide the picture but goes in front of it, from 5000 to 6000. The
    // picture and the later film move on by a second, and so does the sound of that film.
    addFilm(0, 6000, 1000); // starts in the middle of the picture
    EXPECT_EQ(SpansOf(sequence.tracks[0]), (Spans{{0, 5000}, {5000, 6000}, {6000, 8000}, {8000, 12000}}));
    EXPECT_EQ(SpansOf(sequence.tracks[1]), (Spans{{0, 5000}, {5000, 6000}, {8000, 12000}}));

    AddMedia(content, 0, 0, {Clip(Picture, 0, 500, "Title.png")});
    // The title of half a second shifts each sound together with its film.
    EXPECT_EQ(SpansOf(sequence.tracks[1]), (Spans{{500, 5500}, {5500, 6500}, {8500, 12500}}));

    // A film above another one must not move the sound of the other one.
    addFilm(sequence.AddTrack(1, TrackType::Video), 2000, 2000);
    EXPECT_EQ(SpansOf(sequence.tracks[2]), (Spans{{500, 5500}, {5500, 6500}, {8500, 12500}}));
    // The first sound track is in use at 2000 ms, so the sound of the upper film gets another
    // track.
    EXPECT_EQ(SpansOf(sequence.tracks[3]), (Spans{{2000, 4000}}));
    EXPECT_EQ(sequence.GetItem(1, 0)->pictureProps.placement, (FloatRect{20, 20, 60, 60}));
    EXPECT_TRUE(sequence.GetItem(0, 0)->pictureProps.placement.IsEmpty());
}

TEST(ProjectContent, RecordsFollowTheirPicturesAfterADeletion)
{
    using enum TrackType;
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio, Callout})};
    auto& tracks = content.sequence.tracks;
    tracks[0].items = {Clip(ItemKind::Video, 0, 30000)};
    tracks[1].items = {Clip(ItemKind::Audio, 0, 30000)};
    // The track of the callouts is locked. The callout at 25000 therefore keeps its time, while
    // the other records behind the removed stretch move forward by 10000.
    tracks[2].locked = true;
    // The captions are before the moved part, cover its start, are inside it, cover all of it, cover its end
    // and are after it. The last ones are after the clips and without a time.
    content.captions = {{1000, 2000},  {8000, 4000},  {12000, 2000}, {9000, 12000},
                        {18000, 5000}, {20000, 1000}, {40000, 1000}, {-1, 15000}};
    tracks[0].effectSet.entries = {{.startMs = 11000}, {.startMs = 25000}};
    content.callouts = {{.startMs = 25000}};
    content.markers = {{15000}};
    content.cursorEffects = {{.startMs = 0}, {.startMs = 22000}};
    content.quizItems = {{.startMs = 30000}};
    // The cuts at 10000 and 20000 are made first. The state for the comparison is taken after
    // them, so that the removal of one whole clip is the only difference.
    tracks[0].SplitAt(10000);
    tracks[0].SplitAt(20000);
    const Sequence before = content.sequence;
    const Element stretch{ElementKind::Item, 1, 0};
    content.Remove(stretch);
    FollowPictures(content, before);

    // Collects the spans of all records of a kind in the order of their list. Track 0 is passed
    // for each kind, which matters for the effects.
    const auto spans = [&](ElementKind kind) {
        Spans all;
        for (int i = 0; i < content.Count(kind, 0); ++i) all.push_back(content.SpanOf({kind, i, 0}));
        return all;
    };
    // A record loses what lay in the removed stretch: 8000 to 12000 ends at 10000, and 9000 to
    // 21000 becomes 9000 to 11000. The caption that was entirely inside is gone. The one that
    // covered the end starts at the cut with its remaining 3000 ms. The caption without a time
    // keeps its start of -1.
    EXPECT_EQ(spans(ElementKind::Caption), (Spans{{1000, 3000},
                                                  {8000, 10000},
                                                  {9000, 11000},
                                                  {10000, 13000},
                                                  {10000, 11000},
                                                  {30000, 31000},
                                                  {-1, 14999}}));
    // The effect at 11000 started inside the removed stretch and has gone with it. The one at
    // 25000 has moved to 15000.
    EXPECT_EQ(spans(ElementKind::EffectEntry), (Spans{{15000, 20000}}));
    EXPECT_EQ(content.callouts[0].startMs, 25000);
    // A marker inside the stretch isn't deleted like a caption but moves to the cut.
    EXPECT_EQ(content.markers[0].startMs, 10000);
    EXPECT_EQ(content.cursorEffects[1].startMs, 12000);
    // The quiz was exactly at the end of the clips and is at their end again.
    EXPECT_EQ(content.quizItems[0].startMs, 20000);
}

// The first part then shows times of the source that the second part shows, too.
TEST(ProjectContent, APictureStaysCoveredAfterOneOfItsPartsWasLengthenedAndCut)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    Track& track = content.sequence.tracks[0];
    track.items = {Clip(Picture, 0, 4000)};
    content.InsertEffectEntry(0, {.durationMs = 4000, .effectId = EffectId::Blur});
    // Runs one edit the way the editor's steps are chained here: keep the state, change, follow,
    // separate copies. Each step compares with the result of the one before, so a mistake in an
    // earlier step shows up in the later ones.
    const auto edit = [&](const std::function<void()>& change) {
        const Sequence before = content.sequence;
        change();
        FollowPictures(content, before);
        content.sequence.SeparateCopies();
    };
    edit([&] { track.SplitAt(2000); });
    // The first part is lengthened from 2000 to 4000 ms and pushes the second one to 4000. Source
    // times from 2000 to 4000 are now shown twice, and both places need the blur.
    edit([&] { content.SetEnd({ElementKind::Item, 0, 0}, 4000); });
    edit([&] {
        track.SplitAt(1000);
        track.SplitAt(3000);
        track.DeleteItem(1);
    });
    // The stretch from 1000 to 3000 is gone. What is left shows the source from 0 to 1000, from
    // 3000 to 4000 and from 2000 to 4000.
    EXPECT_EQ(SpansOf(track), (Spans{{0, 1000}, {1000, 2000}, {2000, 4000}}));
    for (int64_t ms = 0; ms < 4000; ms += 500)
        EXPECT_TRUE(std::ranges::any_of(track.effectSet.entries, [=](auto& effect) {
            return effect.Covers(ms);
        })) << ms;
}

TEST(ProjectContent, EffectsAndCursorEffectsFollowTheirPicturesToAnotherTrack)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video})};
    auto& tracks = content.sequence.tracks;
    tracks[0].items = {Clip(Video, 0, 30000)};
    tracks[0].effectSet.entries = {{.startMs = 8000, .durationMs = 4000}};
    content.cursorEffects = {{.startMs = 12000, .cursorWidth = 40}, {.startMs = 15000, .cursorWidth = 50}};
    tracks[0].SplitAt(10000);
    tracks[0].SplitAt(20000);
    const ProjectContent before = content;
    // Each move starts from the same state with the film cut at 10 and 20 seconds, and the records
    // follow it in the same way, whether the target is another track or the same one.
    const auto move = [&](const Element& from, int toTrack, int toIndex) {
        content = before;
        MoveItem(content.sequence, from.track, from.index, toTrack, toIndex);
        FollowPictures(content, before.sequence);
    };
    const auto starts = [](const auto& records) {
        std::vector<int64_t> all;
        for (const auto& record : records) all.push_back(record.startMs);
        return all;
    };
    using Starts = std::vector<int64_t>;

    move({ElementKind::Item, 1, 0}, 1, 0);
    EXPECT_EQ(starts(tracks[0].effectSet.entries), Starts{8000});
    // The effect from 8000 to 12000 lay across the cut. Its first half stays on the lower track,
    // and its second half goes with the moved part, which starts at 0 on the other track.
    EXPECT_EQ(tracks[0].effectSet.entries[0].durationMs, 2000);
    EXPECT_EQ(starts(tracks[1].effectSet.entries), Starts{0});
    EXPECT_EQ(tracks[1].effectSet.entries[0].durationMs, 2000);

    // Moves the part from 10 to 20 seconds to the start. The cursor effects are then: none, the first, the
    // second, none, the second.
    move({ElementKind::Item, 1, 0}, 0, 0);
    EXPECT_EQ(starts(content.cursorEffects), (Starts{2000, 5000, 10000, 20000}));
    // The effect that starts at 10000 ends the second one there: the part that was at 0 to 10000
    // had none, and it now lies behind one that has. Without such an entry, the second effect
    // would last on over it.
    EXPECT_EQ(content.CursorEffectAt(15000), nullptr) << "a recording's own look comes back";
    EXPECT_EQ(content.cursorEffects[3].cursorWidth, 50);
}

TEST(ProjectContent, ACopyBringsTheQuizzesOfItsPicturesButNoMarkers)
{
    ProjectContent source{Sequence::WithTracks({TrackType::Video})};
    source.sequence.tracks[0].items = {Clip(Video, 0, 4000), Clip(Video, 4000, 6000)};
    source.markers = {{5000, "Here"}};
    // The quizzes are in the middle of a clip, on the cut between both clips, in the middle of the
    // second clip, and at the end of everything.
    for (const int64_t ms : {1000, 4000, 7000, 10000}) source.quizItems.push_back({.startMs = ms});
    // Copies a part of one of the two clips to 20000 and returns the starts of the new quizzes
    // relative to the copy. The division selects the first clip for 0 and the second one for 4000.
    // The markers have to remain as they were.
    const auto quizzesAfterCopying = [&](int64_t fromMs, int64_t toMs) {
        ProjectContent content = source;
        const TimelineItem copy = content.sequence.tracks[0].items[fromMs / 4000].Part(fromMs, toMs);
        PutCopy(content, {copy, 0, source}, 0, 20000);
        EXPECT_EQ(content.markers, source.markers);
        std::vector<int64_t> starts;
        for (const QuizItem& quiz : content.quizItems)
            if (quiz.startMs >= 20000) starts.push_back(quiz.startMs - 20000);
        return starts;
    };
    // The quiz at 4000 stands on the cut and belongs to the clip that starts there, so the copy of
    // the first clip doesn't bring it.
    EXPECT_EQ(quizzesAfterCopying(0, 4000), (std::vector<int64_t>{1000}));
    // The quiz at 4000 is included as the start of this clip. The one at 7000 is on the end of the
    // copied part and stays out, because the clip goes on there.
    EXPECT_EQ(quizzesAfterCopying(4000, 7000), (std::vector<int64_t>{0}));
    // At 10000 nothing follows, so the quiz on the end belongs to the last clip and comes along,
    // 6000 ms after the start of the copy.
    EXPECT_EQ(quizzesAfterCopying(4000, 10000), (std::vector<int64_t>{0, 3000, 6000}));
}

// The frames of the project and the pictures of the clip are 40 ms long. The clip starts between two frames.
TEST(ProjectContent, ARecordThatBeginsWithAFrameFollowsItsPicture)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    content.sequence.videoFormat.frameRate = 25;
    content.sequence.tracks[0].items = {Clip(Video, 13, 10000)};
    // The first caption starts with the frame at 200. The second one starts with the clip's
    // picture at 213, between two frames, and is first seen in the frame at 240.
    content.captions = {{200, 80}, {213, 40}};
    const Sequence before = content.sequence;
    const Element clip{ElementKind::Item, 0, 0};
    content.SetStart(clip, 0);
    FollowPictures(content, before);
    // The frame at 200 shows the source at 187 ms, so its picture is the one from 160 to 200.
    // After the move, that picture is in the frame at 160. A plain shift by 13 ms would give 187,
    // and the caption would be missing in that frame.
    EXPECT_EQ(content.SpanOf({ElementKind::Caption, 0}), (TimeSpan{160, 240}));
    // It was first seen at 240, where the source is at 227 ms and the picture starts at 200. That
    // picture is in the frame at 200 now.
    EXPECT_EQ(content.SpanOf({ElementKind::Caption, 1}), (TimeSpan{200, 240}));
}

TEST(ProjectContent, CaptionsOverBlackStayWithIt)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    content.sequence.tracks[0] = TrackOf(Video, {{0, 10000}, {15000, 20000}, {20000, 25000}});
    content.captions = {{11000, 3000}};
    const Sequence before = content.sequence;
    MoveItem(content.sequence, 0, 2, 0, 1);
    // The last clip is put directly behind the first one, so the black of five seconds now lies
    // behind it, from 15000 to 20000.
    ASSERT_EQ(SpansOf(content.sequence.tracks[0]), (Spans{{0, 10000}, {10000, 15000}, {20000, 25000}}));
    FollowPictures(content, before);
    ASSERT_EQ(content.captions.size(), 1u);
    // The caption started 1000 ms after the black began and still does.
    EXPECT_EQ(content.SpanOf({ElementKind::Caption, 0}), (TimeSpan{16000, 19000}));
}

TEST(ProjectContent, NoEditLeavesACaptionThatOnlyFlashesUp)
{
    // A text that would be left for 200 ms can't be read, so that rest is dropped, while 400 ms
    // are kept. A caption that has just 400 ms in all keeps its halves of 200 ms, or a cut would
    // delete it. A box without text may cover something, so even a short rest of it is kept.
    const struct
    {
        const char* name;
        CaptionItem caption;
        Spans afterDeletion, afterInsertion; // from 10 to 14 seconds, and of a second at 10 seconds
        Spans inCopy;                        // of the time from 10 to 14 seconds, at 20 seconds
    } cases[]{
        {"nearly deleted", {9800, 4000, {.text = "a"}}, {}, {{11000, 14800}}, {{20000, 23800}}},
        {"nearly kept", {6200, 4000, {.text = "a"}}, {{6200, 10000}}, {{6200, 10000}}, {}},
        {"long enough for a word",
         {9600, 4000, {.text = "a"}},
         {{9600, 10000}},
         {{9600, 10000}, {11000, 14600}},
         {{20000, 23600}}},
        {"a single short word",
         {9800, 400, {.text = "a"}},
         {{9800, 10000}},
         {{9800, 10000}, {11000, 11200}},
         {{20000, 20200}}},
        {"the end of a box",
         {6200, 4000},
         {{6200, 10000}},
         {{6200, 10000}, {11000, 11200}},
         {{20000, 20200}}},
        {"a box that covers something",
         {9800, 4000},
         {{9800, 10000}},
         {{9800, 10000}, {11000, 14800}},
         {{20000, 23800}}},
    };
    for (const auto& [name, caption, afterDeletion, afterInsertion, inCopy] : cases) {
        SCOPED_TRACE(name);
        ProjectContent content{Sequence::WithTracks({TrackType::Video})};
        content.sequence.videoFormat.frameRate = 25;
        content.sequence.tracks[0].items = {Clip(Video, 0, 20000)};
        content.captions = {caption};
        // The cuts at 10000 and 14000 make the clip with index 1 the one that is deleted and
        // copied below, and the place where the new picture is inserted.
        content.sequence.tracks[0].SplitAt(10000);
        content.sequence.tracks[0].SplitAt(14000);
        const ProjectContent whole = content;
        const Element clip{ElementKind::Item, 1, 0};
        const auto spans = [&] {
            Spans all;
            for (int i = 0; i < int(content.captions.size()); ++i)
                all.push_back(content.SpanOf({ElementKind::Caption, i}));
            return all;
        };
        content.Remove(clip);
        FollowPictures(content, whole.sequence);
        EXPECT_EQ(spans(), afterDeletion);
        content = whole;
        // The new second pushes what follows. A caption from 9800 to 13800 is divided at 10000,
        // its second part starts at 11000, and the first 200 ms are dropped if it has a text.
        PasteItem(content.sequence, Clip(Picture, 0, 1000), 0, clip.index);
        FollowPictures(content, whole.sequence);
        EXPECT_EQ(spans(), afterInsertion);
        content = whole;
        PutCopy(content, {content.sequence.tracks[0].items[1], 0, whole}, 0, 20000);
        // The caption of the original is still first in the list. It is removed, so that just the
        // captions of the copy are compared.
        content.captions.erase(content.captions.begin());
        EXPECT_EQ(spans(), inCopy);
    }
}

TEST(ProjectContent, ListsStayInTheOrderOfTimeWhenClipsMove)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    content.sequence.tracks[0] = TrackOf(Video, {{0, 5000}, {5000, 10000}, {10000, 15000}});
    const auto caption = [](int64_t ms, const char* text) { return CaptionItem{ms, 1000, {.text = text}}; };
    content.captions = {caption(1000, "a"), caption(-1, "untimed"), caption(6000, "b"), caption(11000, "c")};
    content.markers = {{1000, "a"}, {6000, "b"}, {11000, "c"}};
    content.quizItems = {{.startMs = 2000}, {.startMs = 7000}};
    // Writes the order of captions and markers and the start of the first quiz into one text, so
    // one comparison covers the three lists.
    const auto texts = [&] {
        CString all;
        for (const CaptionItem& each : content.captions) all += each.style.text + " ";
        for (const MarkerItem& each : content.markers) all += each.name + " ";
        return all + Format("%lld", (long long)(content.quizItems[0].startMs));
    };
    // Puts the first clip behind the other two. All records on it then come last in time, and
    // those on the others start 5000 ms earlier.
    const auto moveFirstClip = [&] {
        const Sequence before = content.sequence;
        MoveItem(content.sequence, 0, 0, 0, 2);
        FollowPictures(content, before);
    };
    moveFirstClip();
    // The captions were in the order of time and are so again, while the one without a time keeps
    // its position in the list. The quiz that was at 7000 is now first, at 2000.
    EXPECT_EQ(texts(), "b untimed c a b c a 2000");
    std::swap(content.captions[0], content.captions[2]); // the user has arranged them
    moveFirstClip();
    // A list of captions that isn't in the order of time is left in the order the user gave it,
    // even though "a" is shown before "b" now. Markers and quizzes are sorted in any case.
    EXPECT_EQ(texts(), "c untimed b a c a b 7000");
}

// The text has appeared before the cut, so it must not vanish and appear again after it.
TEST(ProjectContent, TheMotionOfADividedCaptionContinues)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    content.sequence.tracks[0] = TrackOf(Video, {{0, 10000}});
    content.captions = {{1000, 4000, {.motionName = "zoom-in"}}};
    const ProjectContent whole = content;
    const Element title{ElementKind::Item, 1, 0};

    content.sequence.tracks[0].SplitAt(3000);
    // Taken after the cut, so the only difference is the title that was pushed between the two
    // halves.
    Sequence before = content.sequence;
    PasteItem(content.sequence, Clip(Picture, 0, 1000), 0, title.index);
    FollowPictures(content, before);
    ASSERT_EQ(content.captions.size(), 2u);
    const CaptionItem &first = content.captions[0], &second = content.captions[1];
    EXPECT_EQ(second.startMs, 4000);
    EXPECT_EQ(first.MotionTimeAt(1000), 0);
    EXPECT_EQ(first.MotionTimeAt(3000), 0.5);
    // The caption lasts 4000 ms and has shown 2000 of them before the title, so the second half
    // goes on at 0.5 and reaches 1 at its end.
    EXPECT_EQ(second.MotionTimeAt(4000), 0.5);
    EXPECT_EQ(second.MotionTimeAt(6000), 1);

    before = content.sequence;
    content.Remove(title);
    FollowPictures(content, before);
    // Once the title is gone, both halves adjoin again and have to become one caption that equals
    // the original in every value, including its motion.
    EXPECT_EQ(content.captions, whole.captions);
}

// They are shown on black.
TEST(ProjectContent, TitlesAfterTheLastClipFollowItsEnd)
{
    ProjectContent original{Sequence::WithTracks({TrackType::Video})};
    original.sequence.tracks[0] = TrackOf(Video, {{0, 4000}, {4000, 8000}, {8000, 10000}});
    // The last clip ends at 10000. One record begins exactly there, one a second later and one
    // after five seconds, so none of them has a picture to follow.
    original.captions = {{10000, 3000}};
    original.callouts = {{.startMs = 11000, .durationMs = 4000}};
    original.quizItems = {{.startMs = 15000}};
    // Applies an edit to a fresh copy of the project and expects the three records to move by the
    // same amount as the end of the last clip.
    const auto expect = [&](int64_t shift, const auto& edit) {
        ProjectContent content = original;
        edit(content);
        FollowPictures(content, original.sequence);
        EXPECT_EQ(content.captions[0].startMs, 10000 + shift);
        EXPECT_EQ(content.callouts[0].startMs, 11000 + shift);
        EXPECT_EQ(content.quizItems[0].startMs, 15000 + shift);
    };
    expect(-4000, [](ProjectContent& content) { content.Remove({ElementKind::Item, 1, 0}); });
    expect(-500, [](ProjectContent& content) { content.sequence.tracks[0].items[2].lengthMs = 1500; });
    expect(1000, [](ProjectContent& content) { PasteItem(content.sequence, Clip(Video, 0, 1000), 0, 0); });
    // The last clip goes to the front and the length stays the same, so the titles stay where they
    // are. They follow the end of the clips, not the clip that was last before.
    expect(0, [](ProjectContent& content) { MoveItem(content.sequence, 0, 2, 0, 0); });
    expect(-2000, [](ProjectContent& content) { content.Remove({ElementKind::Item, 2, 0}); });
}

TEST(ProjectContent, ARecordThatOutlastsTheClipsStaysOnTheLastOne)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    content.sequence.tracks[0] = TrackOf(Video, {{0, 10000}});
    // The first callout starts on the clip and lasts beyond it. The second one starts in the black
    // behind it.
    content.callouts = {{.startMs = 8000, .durationMs = 5000}, {.startMs = 10000, .durationMs = 5000}};
    for (const int64_t endMs : {10000, 11000}) {
        const Sequence before = content.sequence;
        AddItem(content.sequence, 0, Clip(Video, endMs, 1000));
        FollowPictures(content, before);
    }
    ASSERT_EQ(content.callouts.size(), 2u);
    // When a clip is added at 10000, the first callout must not spread over it and ends with the
    // picture on which it started. The second one lies on that new clip afterwards, and the next
    // addition cuts it off at 11000 for the same reason.
    EXPECT_EQ(content.SpanOf({ElementKind::Callout, 0}), (TimeSpan{8000, 10000}));
    EXPECT_EQ(content.SpanOf({ElementKind::Callout, 1}), (TimeSpan{10000, 11000}));
}

// A screenshot of 16:9 is in a film of 4:3. Then a film of 16:9 changes the frame, and the screenshot fills
// it.
TEST(ProjectContent, WhatLiesOnAClipFollowsItsPlace)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    content.sequence.videoFormat = {.width = 400, .height = 300, .frameRate = 10};
    content.sequence.tracks[0] = TrackOf(Picture, {{0, 4000}, {4000, 8000}});
    // The picture leaves 12.5 percent of black above and below. The second one has no placement
    // and fills the frame from the start.
    content.sequence.tracks[0].items[0].pictureProps.placement = {0, 12.5, 100, 75};
    content.callouts = {{.startMs = 1000, .durationMs = 5000, .rect = {10, 50, 20, 15}}};
    content.captions = {{1000, 1000, {.displayRect = {0, 90, 100, 10}}}};

    TimelineItem enlarged = content.sequence.tracks[0].items[0];
    // An empty placement lets the first picture fill the frame.
    enlarged.pictureProps.placement = {};
    ChangePicture(content, {ElementKind::Item, 0, 0}, enlarged);
    const auto expect = [&](int callout, TimeSpan span, const FloatRect& rect) {
        EXPECT_EQ(content.SpanOf({ElementKind::Callout, callout}), span);
        EXPECT_EQ(content.callouts[callout].rect, rect);
    };
    ASSERT_EQ(content.callouts.size(), 2u);
    // The callout was (50 - 12.5) / 75 = 50 percent down the picture and 15 / 75 = 20 percent
    // high. It keeps that part of the picture, and its y is 50 by coincidence in both cases.
    expect(0, {1000, 4000}, {10, 50, 20, 20});
    expect(1, {4000, 6000}, {10, 50, 20, 15}); // the second picture has always filled the frame
    // The picture ended at 87.5 percent of the height and the caption starts at 90, so it never
    // lay on the picture.
    EXPECT_EQ(content.captions[0].style.displayRect, (FloatRect{0, 90, 100, 10})) << "below the picture";
}

TEST(ProjectContent, EverythingInPixelsFollowsTheSizeOfTheFrame)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video})};
    content.sequence.videoFormat = {.width = 960, .height = 540, .frameRate = 25};
    content.sequence.tracks[1] = TrackOf(Picture, {{0, 5000}});
    content.sequence.tracks[1].items[0].pictureSettings = {.shadow = {.distance = 1, .blur = 4},
                                                           .border = {.distance = 20}};
    content.captions = {{0, 1000, {.font = {{.height = 30}, "Arial"}, .outlineWidth = 3}}};
    content.callouts = {{.font = {{.height = -20}, "Arial"}, .style = {.borderWidth = 12}},
                        {.font = {{.height = -20}, "Arial"}}};
    // Collects each size that is measured in pixels in a fixed order, so that a missed one is seen
    // by its position.
    const auto sizes = [&] {
        const PictureStyle& clip = content.sequence.tracks[1].items[0].pictureSettings;
        return std::vector<int>{content.captions[0].style.font.height,
                                content.captions[0].style.outlineWidth,
                                content.callouts[0].font.height,
                                content.callouts[0].style.borderWidth,
                                content.callouts[1].style.borderWidth,
                                clip.shadow.distance,
                                clip.shadow.blur,
                                clip.border.distance,
                                clip.border.blur};
    };
    // The first film sets the size of the frame. A border of 0 pixels is drawn with one.
    TimelineItem clip = Clip(Video, 0, 5000);
    clip.videoInfo = {.width = 1920, .height = 1080, .frameRate = 25};
    ASSERT_TRUE(AddMedia(content, 0, 0, {clip}));
    ASSERT_EQ(content.sequence.videoFormat.width, 1920);
    // The frame has twice the height, so sizes double and the negative font height keeps its sign.
    // The distance of the border would become 40 but stops at 30.
    EXPECT_EQ(sizes(), (std::vector{60, 6, -40, 24, 2, 2, 8, 30, 0}));

    const Sequence before = content.sequence;
    content.sequence.videoFormat.width = 480;
    content.sequence.videoFormat.height = 270;
    FollowFrame(content, before);
    // A quarter of the height gives a quarter of the sizes, rounded: 6 / 4 becomes 2 and 30 / 4
    // becomes 8. Small values stay at 1 or more, so a shadow or border doesn't vanish, while a
    // blur of 0 remains 0.
    EXPECT_EQ(sizes(), (std::vector{15, 2, -10, 6, 1, 1, 2, 8, 0}));
}

// A callout and an effect are over three clips, and the user changes the middle one and then changes it back.
TEST(ProjectContent, WhatTheUserTakesBackComesBackAsItWas)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    Track& track = content.sequence.tracks[0];
    track = TrackOf(Video, {{0, 4000}, {4000, 8000}, {8000, 12000}});
    content.callouts = {{.startMs = 1000, .durationMs = 10000, .rect = {40, 45, 20, 10}}};
    content.captions = {{1000, 10000}};
    content.InsertEffectEntry(
        0, {.startMs = 1000, .durationMs = 10000, .rect = {40, 45, 60, 55}, .effectId = EffectId::Blur});
    const ProjectContent original = content;
    // Sets the complete properties of the middle clip, not just the difference. An empty set
    // therefore takes back each crop, flip, rotation and turn of the calls before it.
    const auto change = [&](const PictureProperties& props, int quarterTurns = 0) {
        TimelineItem changed = track.items[1];
        changed.pictureProps = props;
        changed.pictureSettings.quarterTurns = quarterTurns;
        ChangePicture(content, {ElementKind::Item, 1, 0}, changed, 1.5);
    };
    change({.rotation = 45});
    // The callout is divided at both ends of the middle clip, because the other two still show it
    // at its old place.
    ASSERT_EQ(content.callouts.size(), 3u);
    EXPECT_EQ(content.SpanOf({ElementKind::Callout, 1}), (TimeSpan{4000, 8000}));
    // The tilted box needs a larger upright rectangle. In a frame of 640 x 480, 128 x 48 pixels at
    // 45 degrees are about 124 pixels high, which is 26 percent instead of 10.
    EXPECT_GT(content.callouts[1].rect.height, 20);
    ASSERT_EQ(track.effectSet.entries.size(), 3u);
    // Several changes follow each other. If each one enlarged the rectangle of the last, the box
    // would grow with every step and couldn't come back to its first size.
    change({.rotation = 80, .crop = {20, 20, 60, 60}});
    change({.flip = 1, .crop = {0, 0, 53, 53}}, 1);
    EXPECT_EQ(content.captions, original.captions) << "a caption belongs to the frame";
    change({});
    // The three parts have to become one callout again with the original rectangle. The same holds
    // for the effect.
    EXPECT_EQ(content.callouts, original.callouts);
    EXPECT_EQ(track.effectSet.entries, original.sequence.tracks[0].effectSet.entries);
}

// The "PIP" page of a clip's settings can flip and turn the clip, too.
TEST(ProjectContent, ACalloutFollowsTheFlipsAndTurnsOfAClipsStyle)
{
    // The style flips first and turns afterwards. With three turns and a flip, the middle of the
    // box goes from (100, 50) to (300, 50) pixels by the flip and then to (150, 0) by the turns,
    // which gives x = 35 to 40 percent. The other order would give another place.
    const struct
    {
        PictureStyle style;
        FloatRect expected;
    } cases[]{
        {{.flipHorizontal = 1}, {70, 20, 10, 10}},
        {{.flipVertical = 1}, {20, 70, 10, 10}},
        {{.quarterTurns = 2}, {70, 70, 10, 10}},
        // In this frame, 40 x 20 pixels become 20 x 40.
        {{.quarterTurns = 1}, {60, -10, 5, 20}},
        {{.quarterTurns = 3, .flipHorizontal = 1}, {35, -10, 5, 20}},
    };
    for (const auto& [style, expected] : cases) {
        ProjectContent content{Sequence::WithTracks({TrackType::Video})};
        // The frame is twice as wide as high, so a quarter turn changes the size in percent, too:
        // a box of 10 x 10 percent becomes one of 5 x 20. The result may extend beyond the frame,
        // as y = -10 shows.
        content.sequence.videoFormat = {.width = 400, .height = 200, .frameRate = 10};
        content.sequence.tracks[0] = TrackOf(Picture, {{0, 4000}});
        content.callouts = {{.startMs = 0, .durationMs = 1000, .rect = {20, 20, 10, 10}}};
        TimelineItem turned = content.sequence.tracks[0].items[0];
        turned.pictureSettings = style;
        ChangePicture(content, {ElementKind::Item, 0, 0}, turned);
        const FloatRect& rect = content.callouts.at(0).rect;
        for (const auto side : {&FloatRect::x, &FloatRect::y, &FloatRect::width, &FloatRect::height})
            EXPECT_NEAR(rect.*side, expected.*side, 0.001)
                << style.quarterTurns << ", " << style.flipHorizontal << ", " << style.flipVertical;
    }
}

TEST(ProjectContent, LettersKeepTheirShareOfTheFrame)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    content.captions = {{0, 1000, {.font{{40}, "Arial"}}}};
    content.callouts = {{.font{{-20}, "Arial"}}};
    TimelineItem clip = Clip(Video, 0, 4000);
    clip.videoInfo = {.width = 3840, .height = 2160, .frameRate = 25};
    AddMedia(content, 0, 0, {clip}); // until then, the frame has 640 x 480 pixels
    // The factor comes from the height: 2160 / 480 = 4.5, so 40 becomes 180. The width has grown
    // sixfold and would make the letters too large for their line.
    EXPECT_EQ(content.captions[0].style.font.height, 180);
    EXPECT_EQ(content.callouts[0].font.height, -90);
}

// The clip starts between two frames, so no frame shows the callout at its former place.
TEST(ProjectContent, ACalloutThatBeginsWithItsClipIsNotDivided)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    content.sequence.videoFormat.frameRate = 25;
    content.sequence.tracks[0] = TrackOf(Picture, {{13, 4000}});
    content.callouts = {{.startMs = 13, .durationMs = 1000, .rect = {10, 10, 20, 20}}};
    TimelineItem moved = content.sequence.tracks[0].items[0];
    // The clip shrinks to its lower right quarter, so the callout at 10 goes to 50 + 10 x 0.5 = 55
    // and halves its size.
    moved.pictureProps.placement = {50, 50, 50, 50};
    ChangePicture(content, {ElementKind::Item, 0, 0}, moved);
    ASSERT_EQ(content.callouts.size(), 1u);
    EXPECT_EQ(content.callouts[0].rect, (FloatRect{55, 55, 10, 10}));
}

// The user may prefer the voice of the webcam. A film that is added elsewhere doesn't change that.
TEST(ProjectContent, OnlyASoundThatIsHeardSilencesTheWebcamBesideIt)
{
    const auto film = [](const char* path) {
        return std::vector{Clip(Video, 0, 10000, path), Clip(Audio, 0, 10000, path)};
    };
    const char *const recording = "tour.mp4", *const webcam = "tour_webcam.mp4";
    // Each case names what is added after the user has set the volumes, and which volumes the
    // sounds of the webcam film have then. Just the case with a recording that is heard, and a
    // webcam film added beside it, has a silent sound, and that is the new one.
    const struct
    {
        int recordingVolume;
        const char* added;
        int track;
        int64_t ms;
        std::vector<int> webcamVolumes;
    } cases[]{
        {0, recording, 0, 10000, {100}},  {0, webcam, 1, 20000, {100, 100}}, {0, webcam, 2, 0, {100, 100}},
        {100, webcam, 2, 5000, {100, 0}}, {100, recording, 0, 10000, {100}},
    };
    for (const auto& [recordingVolume, added, track, ms, webcamVolumes] : cases) {
        ProjectContent content{
            Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Video, TrackType::Audio})};
        // Returns pointers to the volumes of all sounds from a file, in the order of the tracks.
        // They point into the items, so they have to be fetched again after media were added, as
        // the later call does.
        const auto volumesOf = [&](const CString& path) {
            std::vector<int*> volumes;
            for (Track& row : content.sequence.tracks)
                for (TimelineItem& item : row.items)
                    if (item.itemKind == Audio && item.sourcePath == path)
                        volumes.push_back(&item.audioLevels.volume);
            return volumes;
        };
        AddMedia(content, 0, 0, film(recording));
        AddMedia(content, 1, 0, film(webcam));
        // With the recording beside it, the webcam film starts silent, so that one voice isn't
        // heard twice. The next two lines are the user's own choice, which the addition below has
        // to respect.
        ASSERT_EQ(*volumesOf(webcam).at(0), 0);
        *volumesOf(webcam)[0] = 100;
        *volumesOf(recording).at(0) = recordingVolume;
        AddMedia(content, track, ms, film(added));
        std::vector<int> volumes;
        for (const int* volume : volumesOf(webcam)) volumes.push_back(*volume);
        EXPECT_EQ(volumes, webcamVolumes) << recordingVolume << ", " << added << " at " << ms;
    }
}

TEST(ProjectContent, AWebcamSpeaksWhereItsRecordingIsHardlyHeard)
{
    const auto film = [](const char* path) {
        return std::vector{Clip(Video, 0, 10000, path), Clip(Audio, 0, 10000, path)};
    };
    // The last value tells whether a webcam film is silent when it is added. What counts is how
    // much of the recording is heard beside it, not whether there is a recording at all: 1000 of
    // 10000 ms aren't enough to silence it.
    const struct
    {
        int64_t webcamMs;
        std::vector<int64_t> cuts; // of the recording
        // With a single part, index 1 doesn't exist, so nothing is muted in the cases without
        // cuts.
        size_t silenced;           // one of its parts
        int64_t removedMs;         // at its end
        int webcamVolume;
    } cases[]{
        {0, {}, 1, 0, 0},           // both speak together
        {9000, {}, 1, 0, 100},      // the face speaks the closing words
        {0, {4000, 4500}, 1, 0, 0}, // a muted cough
        {0, {500}, 1, 0, 100},      // only the beginning is heard
        {0, {}, 1, 8000, 0},        // the recording was cut before
    };
    for (const auto& [webcamMs, cuts, silenced, removedMs, webcamVolume] : cases) {
        ProjectContent content{
            Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Audio, TrackType::Audio})};
        AddMedia(content, 0, 0, film("tour.mp4"));
        Track& voice = content.sequence.tracks[2];
        // Shortens the sound of the recording before the webcam film is added. With 8000 ms
        // removed, the webcam outlasts it by far and still has to be silent, unlike in the case
        // where the rest of the recording is there but muted.
        voice.items[0] = voice.items[0].Part(0, 10000 - removedMs);
        for (const int64_t ms : cuts) voice.SplitAt(ms);
        if (silenced < voice.items.size()) voice.items[silenced].audioLevels.volume = 0;
        AddMedia(content, 1, webcamMs, film("tour_webcam.mp4"));
        const TimelineItem* webcam = nullptr;
        // The sound of the webcam may be on either of the sound tracks, depending on where there
        // is room.
        for (const int track : {2, 3})
            for (const TimelineItem& sound : content.sequence.tracks[track].items)
                if (sound.sourcePath == "tour_webcam.mp4") webcam = &sound;
        ASSERT_TRUE(webcam);
        EXPECT_EQ(webcam->audioLevels.volume, webcamVolume) << webcamMs << ", " << removedMs;
    }
}

// A recording and the film of its webcam go on in further files when they get too large.
TEST(ProjectContent, AWebcamIsSilentBesideEveryPartOfItsRecording)
{
    // Recording and webcam belong together if their names match without the webcam suffix and the
    // part numbers, which may differ. A number that belongs to the name itself must not be taken
    // for a part number, or two recordings from different times would match. Without the suffix, a
    // film isn't a webcam film.
    for (const auto& [recording, webcam, volume] :
         {std::tuple("tour.wqz", "tour_webcam.mp4", 0),
          {"tour_2.wqz", "tour_webcam.mp4", 0},
          {"tour.wqz", "tour_webcam_2.mp4", 0},
          {"tour_2.wqz", "tour_webcam_3.mp4", 0},
          {"2026-12-28_120000_2.wqz", "2026-12-28_120000_webcam.mp4", 0},
          {"2026-12-28_120000.wqz", "2026-12-28_130000_webcam.mp4", 100},
          {"tour_2.wqz", "tour_2.mp4", 100},
          {"tour.wqz", "walk_webcam_2.mp4", 100}}) {
        ProjectContent content{
            Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Audio, TrackType::Audio})};
        AddMedia(content, 0, 0, {Clip(Video, 0, 10000, recording), Clip(Audio, 0, 10000, recording)});
        AddMedia(content, 1, 0, {Clip(Video, 0, 10000, webcam), Clip(Audio, 0, 10000, webcam)});
        for (const Track& track : content.sequence.tracks)
            for (const TimelineItem& item : track.items)
                if (item.itemKind == Audio && item.sourcePath == webcam) {
                    EXPECT_EQ(item.audioLevels.volume, volume) << recording << ", " << webcam;
                }
    }
}

// A box over a password in a second picture must stay on it, although the main track moves without it.
TEST(ProjectContent, ACalloutBelongsToThePictureOnWhichItWasPut)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video})};
    content.sequence.tracks[0] = TrackOf(Video, {{0, 10000}});
    content.sequence.tracks[1] = TrackOf(Picture, {{2000, 6000}});
    content.sequence.tracks[1].trackId = "second";
    // Looks the overlay up on each use, because edits may replace the items and would leave a
    // stored reference without its object.
    const auto overlay = [&]() -> TimelineItem& { return content.sequence.tracks[1].items[0]; };
    overlay().pictureProps.placement = {50, 50, 40, 40};
    const FloatRect onOverlay{60, 60, 10, 10}, onMain{10, 10, 10, 10};
    // The first callout starts while the overlay is shown and lies on it. The second lies beside
    // it. The third one has the same place as the first but starts at 1000, before the overlay
    // appears at 2000, so it belongs to the main track.
    content.callouts = {{.startMs = 3000, .durationMs = 1000, .rect = onOverlay},
                        {.startMs = 3000, .durationMs = 1000, .rect = onMain},
                        {.startMs = 1000, .durationMs = 4000, .rect = onOverlay}};
    for (CalloutItem& callout : content.callouts) PutOnPicture(content.sequence, callout);
    const auto starts = [&] {
        std::vector<int64_t> times;
        for (const CalloutItem& callout : content.callouts) times.push_back(callout.startMs);
        return times;
    };
    const Element picture{ElementKind::Item, 0, 1};

    Sequence before = content.sequence;
    // The overlay moves from 2000 to 5000. Just the callout that belongs to it moves by these 3000
    // ms.
    content.SetStart(picture, 5000);
    FollowPictures(content, before);
    EXPECT_EQ(starts(), (std::vector<int64_t>{6000, 3000, 1000}));

    before = content.sequence;
    // A title of one second at the start shifts the main track. The overlay follows the film below
    // it, and its callout follows the overlay, so all three move by the same second.
    PasteItem(content.sequence, Clip(Picture, 0, 1000), 0, 0);
    FollowPictures(content, before);
    EXPECT_EQ(starts(), (std::vector<int64_t>{7000, 4000, 2000}))
        << "the picture has followed the main track";

    TimelineItem enlarged = overlay();
    enlarged.pictureProps.placement = {0, 0, 80, 80};
    ChangePicture(content, picture, enlarged);
    // The overlay grows from 40 to 80 percent and moves to 0. The callout was 10 from its corner,
    // so it is at 10 x 2 = 20 with twice its size. The third callout has the same rectangle but
    // belongs to the film below.
    EXPECT_EQ(content.callouts[0].rect, (FloatRect{20, 20, 20, 20}));
    EXPECT_EQ(content.callouts[1].rect, onMain);
    EXPECT_EQ(content.callouts[2].rect, onOverlay);

    const ProjectContent source = content;
    PutCopy(content, {overlay(), 1, source}, 1, 20000);
    // The callout begins 1000 ms after the overlay, which is at 6000 now. The copy at 20000 gets
    // its own one at 21000, and the callouts of the main track aren't copied.
    EXPECT_EQ(starts(), (std::vector<int64_t>{7000, 4000, 2000, 21000}));
    content = source;

    before = content.sequence;
    content.Remove(picture);
    FollowPictures(content, before);
    // The callout goes with its picture, while the two on the main track stay.
    EXPECT_EQ(starts(), (std::vector<int64_t>{4000, 2000}));
}

TEST(ProjectContent, ABoxStaysOnEachPictureAboveABackground)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video})};
    content.sequence.tracks[0] = TrackOf(Picture, {{0, 20000}});
    Track& upper = content.sequence.tracks[1];
    upper.trackId = "second";
    upper.items = {Clip(Video, 0, 5000), Clip(Picture, 5000, 4010, "Screenshot.png"),
                   Clip(Picture, 9010, 40, "Between two frames.png")};
    for (TimelineItem& item : upper.items) item.pictureProps.placement = {0, 0, 100, 100};
    content.callouts = {{.startMs = 6000, .durationMs = 1000}, {.startMs = 9010, .durationMs = 40}};
    PutOnPicture(content.sequence, content.callouts[0]);
    content.callouts[1].pictureTrackId = "second"; // An edit has left only this part of the clip.

    const Sequence before = content.sequence;
    const Element film{ElementKind::Item, 0, 1};
    // Below the upper clips there is just a still background, so they close up when the film is
    // removed and move forward by its 5000 ms. Each box has to move with its clip, also the one on
    // a clip of 40 ms.
    content.Remove(film);
    FollowPictures(content, before);
    EXPECT_EQ(content.callouts[0].startMs, 1000);
    EXPECT_EQ(content.callouts[1].startMs, 4010);
}

TEST(ProjectContent, ASoundAtAnotherSpeedIsCutWhereItIsHeard)
{
    // The cut after 4000 ms is at 4000 x speed / 100 in the source: 2000 at half speed and 8000 at
    // double speed. The two ranges still add up to the 10000 ms of the source.
    for (const auto& [speed, secondFromMs] : {std::pair(50, 2000), {100, 4000}, {200, 8000}}) {
        Track track = TrackOf(Audio, {{0, 10000}});
        track.items[0].audioLevels.speed = speed;
        track.SplitAt(4000);
        EXPECT_EQ(track.items[1].trimInMs, secondFromMs);
        EXPECT_EQ(track.items[0].sourceRangeMs, secondFromMs);
        EXPECT_EQ(track.items[1].sourceRangeMs, 10000 - secondFromMs);
    }
}

TEST(ProjectContent, ASoundOfWhichAPartHasSlippedIsOutOfSync)
{
    Sequence sequence{.tracks{TrackOf(Video, {{0, 10000}}), TrackOf(Audio, {{0, 10000}})}};
    const auto isOutOfSync = [&] { return IsOutOfSync(sequence, sequence.tracks[1].items[0]); };
    sequence.tracks[0].SplitAt(6000);
    EXPECT_FALSE(isOutOfSync());
    // The new picture pushes the second part of the film from 6000 to 8000, while the sound goes
    // on without a break. One slipped part is enough to call the whole sound out of sync.
    sequence.tracks[0].InsertAndPush(Clip(Picture, 6000, 2000));
    EXPECT_TRUE(isOutOfSync());
    // Index 2 is the pushed part of the film. What is left of it is the first part, which still
    // matches the sound.
    sequence.tracks[0].DeleteItem(2); // without its pictures, a sound can't be out of sync with them
    EXPECT_FALSE(isOutOfSync());
}

TEST(ProjectContent, ASoundAtAnotherSpeedIsOutOfSyncOnlyWhenItHasSlipped)
{
    for (const int speed : {50, 100, 200}) {
        Sequence sequence{.tracks{TrackOf(Video, {{0, 10000}}), TrackOf(Audio, {{0, 10000}})}};
        Track &pictures = sequence.tracks[0], &sounds = sequence.tracks[1];
        // Returns for each sound whether it is out of sync, so that a wrong result can be assigned
        // to one of the three parts.
        const auto outOfSync = [&] {
            std::vector<bool> all;
            for (const TimelineItem& sound : sounds.items) all.push_back(IsOutOfSync(sequence, sound));
            return all;
        };
        using Each = std::vector<bool>;
        sounds.items[0].audioLevels.speed = speed;
        pictures.SplitAt(6000);
        sounds.SplitAt(3000);
        // At half speed, the third sound begins at 3000 ms in its file, while the pictures beside
        // it begin at 6000. It is still in sync, so a plain comparison of the source times would
        // fail here.
        sounds.SplitAt(6000);
        EXPECT_EQ(outOfSync(), (Each{false, false, false})) << speed;
        // The rest of the film moves from 6000 to 0. The first two sounds have lost their pictures
        // and can't be out of sync, but the third one still starts at 6000.
        pictures.DeleteItem(0);
        EXPECT_EQ(outOfSync(), (Each{false, false, true})) << speed;
        sounds.items = {sounds.items[2]};
        // Moved to 0 as well, the sound is beside its pictures again.
        sounds.items[0].startMs = 0;
        EXPECT_EQ(outOfSync(), Each{false}) << speed;
    }
}

// The project starts with a title, and its sound is on the first sound track.
class Voices : public testing::Test
{
protected:
    // The main track has a title until 5000, a film until 15000 and another one until 20000. The
    // sounds of both films are on the track below, and the third track is left for the voices of
    // each test.
    Voices()
    {
        sequence.tracks[0].items = {Clip(Picture, 0, 5000, "Title.png"), Clip(Video, 5000, 10000),
                                    Clip(Video, 15000, 5000, "Next.mp4")};
        sequence.tracks[1].items = {Clip(Audio, 5000, 10000), Clip(Audio, 15000, 5000, "Next.mp4")};
    }

    // Removes a part of the main track, or moves it behind the clip before `toIndex`.
    void Rearrange(TimeSpan part, int toIndex = -1)
    {
        Track& main = sequence.tracks[0];
        // Cuts at both ends. A cut on the boundary of a clip does nothing, so a part may also be a
        // whole clip. If the part reaches over several clips, just the piece of the first one is
        // taken.
        main.SplitAt(part.startMs);
        main.SplitAt(part.endMs);
        // The comparison starts after the cuts, when the taken part is a clip of its own in both
        // states.
        const Sequence before = sequence;
        const Element taken{ElementKind::Item, main.FindItemIndexAt(part.startMs), 0};
        Element put;
        if (toIndex < 0)
            main.DeleteItem(taken.index);
        else
            put = {taken.kind, MoveItem(sequence, 0, taken.index, 0, toIndex), 0};
        EXPECT_TRUE(FollowPictures(sequence, before));
    }

    // The reference below needs this member first, because members are initialised in the order of
    // their declaration.
    Sequence sequence = Sequence::WithTracks({TrackType::Video, TrackType::Audio, TrackType::Audio});
    Track& voices = sequence.tracks[2];
};

TEST_F(Voices, FollowThePictureOnWhichTheyStart)
{
    // One voice is on the title, one starts with the film, one reaches from the first film into
    // the next, one is on the next film, and one starts in the black after the end.
    voices.items = {Clip(Audio, 1000, 2000, "a.wav"), Clip(Audio, 5000, 3000, "b.wav"),
                    Clip(Audio, 13000, 4000, "c.wav"), Clip(Audio, 18000, 1000, "d.wav"),
                    Clip(Audio, 21000, 2000, "e.wav")};
    const Sequence start = sequence;
    // Adds a clip to the main track at its own start. AddMedia lets the voices follow by itself,
    // so there is no comparison here as in Rearrange.
    const auto add = [&](const TimelineItem& clip) {
        ProjectContent content{sequence};
        AddMedia(content, 0, clip.startMs, {clip});
        sequence = content.sequence;
    };
    // The expected spans are those of all voices sorted by their start. For the picture behind the
    // last clip, they are read from the start state while the list is built, before any case has
    // run.
    const struct
    {
        const char* edit;
        std::function<void()> run;
        Spans expected;
    } cases[]{
        {"a title before everything",
         [&] { add(Clip(Picture, 0, 3000)); },
         {{4000, 6000}, {8000, 11000}, {16000, 20000}, {21000, 22000}, {24000, 26000}}},
        {"a picture after the last clip", [&] { add(Clip(Picture, 20000, 3000)); }, SpansOf(voices)},
        {"the title is deleted",
         [&] {
             // The first voice started on the title and disappears with it. The other four move
             // forward by 5000.
             Rearrange({0, 5000});
         },
         {{0, 3000}, {8000, 12000}, {13000, 14000}, {16000, 18000}}},
        {"a part under the middle of a voice is deleted",
         [&] {
             // The second voice started before the deleted second, so it keeps its start and its
             // whole length. The later ones move forward by 1000.
             Rearrange({6000, 7000});
         },
         {{1000, 3000}, {5000, 8000}, {12000, 16000}, {17000, 18000}, {20000, 22000}}},
        {"a part with the start of a voice is deleted",
         [&] {
             // The third voice started at 13000 inside the deleted part. It isn't cut but starts
             // at 12000, where the cut is, and still ends before the next voice at 16000.
             Rearrange({12000, 14000});
         },
         {{1000, 3000}, {5000, 8000}, {12000, 16000}, {16000, 17000}, {19000, 21000}}},
        {"a part with most of a voice is deleted",
         [&] {
             // The pictures from 12000 to 15000 are gone, and the fourth voice moves to 15000. The
             // third one would last from 12000 to 16000 and overlap it, so it loses the 2000 ms
             // whose pictures were deleted.
             Rearrange({12000, 16000});
         }, // only the first clip has a part there
         {{1000, 3000}, {5000, 8000}, {12000, 14000}, {15000, 16000}, {18000, 20000}}},
        {"the last clip becomes the first one",
         [&] {
             // The voice from 18000 goes with its clip to 3000, and those before it move back by
             // 5000. The third one now lasts until 22000, while the one behind the end still
             // starts at 21000, so they need different tracks.
             Rearrange({15000, 20000}, 0);
         },
         {{3000, 4000}, {6000, 8000}, {10000, 13000}, {18000, 22000}, {21000, 23000}}},
    };
    for (const auto& [edit, run, expected] : cases) {
        SCOPED_TRACE(edit);
        // Each case starts from the same state, whatever tracks the one before has added or
        // changed.
        sequence = start;
        run();
        Spans found;
        // A voice may have been put on another track to avoid an overlap, so all tracks are
        // searched, and the result is sorted because it comes in the order of the tracks.
        for (const Track& track : sequence.tracks)
            for (const TimelineItem& item : track.items)
                if (item.sourcePath.ends_with(".wav")) found.push_back({item.startMs, item.EndMs()});
        std::ranges::sort(found, {}, &TimeSpan::startMs);
        EXPECT_EQ(found, expected);
        // The films' own sounds are checked as well: following the voices must not have separated
        // them from their pictures.
        for (const Track& track : sequence.tracks)
            for (const TimelineItem& sound : track.items) EXPECT_FALSE(IsOutOfSync(sequence, sound));
    }
}

// The user cuts the first seconds of the film away.
TEST_F(Voices, MusicFromTheStartKeepsItsBeginning)
{
    const Sequence start = sequence;
    // The music starts at 0 and outlasts the shortened project. It must stay whole and not lose
    // its first three seconds together with the pictures.
    voices.items = {Clip(Audio, 0, 20000, "Music.mp3")};
    Rearrange({0, 3000});
    EXPECT_EQ(SpansOf(voices), (Spans{{0, 20000}}));

    // But a voice-over must not be heard together with the next one.
    sequence = start;
    voices.items = {Clip(Audio, 2000, 6000, "a.wav"), Clip(Audio, 8000, 2000, "b.wav")};
    // The first voice would last from 2000 to 8000, but the second one has moved to 6000. So the
    // first one loses its first 2000 ms, which belonged to the deleted pictures, and its trim
    // shows that the loss is at its start.
    Rearrange({2000, 4000});
    EXPECT_EQ(SpansOf(voices), (Spans{{2000, 6000}, {6000, 8000}}));
    EXPECT_EQ(voices.items[0].trimInMs, 2000);
}

TEST_F(Voices, StayOnALockedTrack)
{
    voices.items = {Clip(Audio, 6000, 2000, "a.wav")};
    voices.locked = true;
    // The title is deleted, so the film moves from 5000 to 0. The voice on the locked track stays
    // at 6000, while the sounds of the films, whose track isn't locked, follow.
    Rearrange({0, 5000});
    EXPECT_EQ(SpansOf(voices), (Spans{{6000, 8000}}));
    EXPECT_EQ(SpansOf(sequence.tracks[1]), (Spans{{0, 10000}, {10000, 15000}}));
}

TEST(ProjectContent, ASoundBelongsToTheLowestPictureInSync)
{
    const TimelineItem picture = Clip(Video, 0, 10000), sound = Clip(Audio, 0, 10000);
    // Puts a film on the main track and a part of the same film above it, then returns the spans
    // on both sound tracks after the edit. Both clips are in sync with the long sound, so it isn't
    // obvious to which of them the sound belongs.
    const auto edited = [&](std::vector<TimelineItem> sounds, const std::function<void(Sequence&)>& edit) {
        Sequence sequence =
            Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Audio, TrackType::Audio});
        sequence.tracks[0].items = {picture};
        sequence.tracks[1].items = {picture.Part(2000, 6000)};
        // The part must count as a clip of its own and not as a piece of the film below.
        sequence.tracks[1].items[0].identity = {};
        for (size_t i = 0; i < sounds.size(); ++i) sequence.tracks[2 + i].items = {sounds[i]};
        const Sequence before = sequence;
        // With one sound, the upper clip has none, because the sound belongs to the film on the
        // main track. With two, the second one belongs to the upper clip.
        EXPECT_EQ(SoundsOf(sequence, 1, sequence.tracks[1].items[0]).size(), sounds.size() - 1);
        edit(sequence);
        EXPECT_TRUE(FollowPictures(sequence, before));
        return std::pair(SpansOf(sequence.tracks[2]), SpansOf(sequence.tracks[3]));
    };
    const auto remove = [](Sequence& sequence) { sequence.tracks[1].DeleteItem(0); };
    const auto move = [](Sequence& sequence) { sequence.tracks[1].items[0].startMs = 7000; };
    const Spans whole{{0, 10000}};
    EXPECT_EQ(edited({sound}, remove), std::pair(whole, Spans{}));
    EXPECT_EQ(edited({sound}, move), std::pair(whole, Spans{}));
    // The copy has brought its own sound.
    EXPECT_EQ(edited({sound, sound.Part(2000, 6000)}, remove), std::pair(whole, Spans{}));
    // The upper clip takes its own sound to 7000, and the long sound of the main track isn't cut
    // or moved.
    EXPECT_EQ(edited({sound, sound.Part(2000, 6000)}, move), std::pair(whole, Spans{{7000, 11000}}));
}

// A narration was spoken while the whole project was shown, and pictures are added, moved and removed later.
TEST(ProjectContent, EveryWordOfSpeechStaysWithItsPicture)
{
    // The speech is one recording across six films of equal length, so a time in the speech can be
    // computed from the number of the film and the time in it.
    constexpr int64_t clipMs = 9000;
    std::mt19937 random(4);
    for (int round = 0; round < 20; ++round) {
        ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio})};
        Sequence& sequence = content.sequence;
        for (int i = 0; i < 6; ++i)
            sequence.tracks[0].items.push_back(Clip(Video, i * clipMs, clipMs, Format("%d.mp4", i)));
        sequence.tracks[1].items = {Clip(Audio, 0, 6 * clipMs, "Speech.wav")};
        // Marks the recording as speech. It may then be cut into pieces that stay with the
        // pictures, where another sound would be kept in one piece.
        sequence.tracks[1].items[0].audioInfo.isSpeech = 1;
        for (int step = 0; step < 12; ++step) {
            SCOPED_TRACE(Format("round %d, step %d", round, step));
            Track& main = sequence.tracks[0];
            // One more than the length, so the end of the track can come up as well.
            const int64_t ms = random() % (main.GetTrackLength() + 1);
            // The steps take turns: add a title, delete a part, move a part. AddMedia follows by
            // itself; for the other two, the state is kept after the cut and passed to
            // FollowPictures. With four deletions in a round of at least six clips, the track
            // doesn't become empty.
            if (step % 3 == 0) {
                AddMedia(content, 0, ms, {Clip(Picture, 0, 2000, "Title.png")});
            } else {
                main.SplitAt(ms);
                const Sequence before = sequence;
                const Element taken{ElementKind::Item, int(random() % main.items.size()), 0};
                Element put;
                if (step % 3 == 1)
                    main.DeleteItem(taken.index);
                else
                    put = {ElementKind::Item,
                           MoveItem(sequence, 0, taken.index, 0, int(random() % main.items.size())), 0};
                EXPECT_TRUE(FollowPictures(sequence, before));
            }
            ASSERT_EQ(FaultOf(content), "");
            for (int64_t at = 0; at < main.GetTrackLength(); at += 100) {
                const TimelineItem* clip = main.FindItemAt(at);
                // Collects what is heard at this time on all tracks. More than one entry means
                // that two pieces overlap, which fails as well.
                std::vector<int64_t> heard;
                for (const Track& track : sequence.tracks)
                    if (const TimelineItem* sound = track.FindItemAt(at); sound && sound->itemKind == Audio)
                        heard.push_back(sound->SourceTimeAt(at));
                // The name begins with the number of the film, and atoi stops at the point. For
                // "3.mp4" at 500 ms in its source, the speech has to be at 3 x 9000 + 500 = 27500.
                // Over a title or black the list stays empty, so silence is expected there.
                std::vector<int64_t> spoken;
                if (clip && clip->itemKind == Video)
                    spoken.push_back(std::atoi(clip->sourcePath.c_str()) * clipMs + clip->SourceTimeAt(at));
                ASSERT_EQ(heard, spoken) << at;
            }
        }
    }
}

// The third track contains silent copies of the films, which are often in sync with their sounds.
TEST(ProjectContent, EverySoundStaysWithItsPictureThroughRandomEdits)
{
    using enum TrackType;
    std::mt19937 random(3);
    ProjectContent content{Sequence::WithTracks(
        {TrackType::Video, TrackType::Video, TrackType::Video, TrackType::Audio, TrackType::Audio})};
    Sequence& sequence = content.sequence;
    // The voices start every 6500 ms and last 1000 to 5900 ms, so they don't overlap at first, and
    // the last one ends at 51400, within the 54000 ms of the films.
    constexpr int copies = 2, voiceCount = 8;
    for (int i = 0; i < 6; ++i) {
        const CString path = Format("%d.mp4", i);
        AddMedia(content, 0, i * 9000,
                 {Clip(ItemKind::Video, 0, 9000, path), Clip(ItemKind::Audio, 0, 9000, path)});
    }
    for (int i = 0; i < voiceCount; ++i)
        AddSound(sequence, Clip(ItemKind::Audio, i * 6500, 1000 + i * 700, Format("%d.wav", i)));

    const auto clipAt = [&](int track, int64_t ms) { return sequence.tracks[track].FindItemAt(ms); };
    // Finds a voice by its file name, since edits may move it to another track or index. The
    // result is null once its picture was deleted with it.
    const auto voice = [&](int number) -> const TimelineItem* {
        for (const Track& track : sequence.tracks)
            for (const TimelineItem& item : track.items)
                if (item.sourcePath == Format("%d.wav", number)) return &item;
        return nullptr;
    };
    for (int step = 0; step < 500; ++step) {
        SCOPED_TRACE(step);
        // Clips from the two upper-level tracks may change between them, but the copies stay on
        // their own track, because they have no sounds of their own to take along.
        const int track = random() % 3, target = track == copies ? copies : int(random() % 2);
        if (step % 10 == 0) sequence.tracks[track].SplitAt(random() % 54000);
        if (step % 5 == 0) {
            // An edit may have put a film there that has a sound.
            const Sequence former = sequence;
            // The track is emptied first, and the sounds follow that edit, so a film with a sound
            // takes it away. The silent copy is put there afterwards without following, with a new
            // identity, so it can't be taken for the original.
            sequence.tracks[copies].items.clear();
            FollowPictures(sequence, former);
            const std::vector<TimelineItem>& films = sequence.tracks[0].items;
            if (!films.empty()) sequence.tracks[copies].items = {films[random() % films.size()]};
            for (TimelineItem& copy : sequence.tracks[copies].items) copy.identity = {};
        }
        if (sequence.tracks[track].items.empty()) continue;

        // What is shown when the voice-overs start. A deletion may have shortened them.
        std::vector<std::optional<std::pair<CString, int64_t>>> pictures(voiceCount);
        std::vector<int64_t> lengths(voiceCount);
        for (int i = 0; i < voiceCount; ++i)
            if (const TimelineItem* spoken = voice(i))
                if (const TimelineItem* clip = clipAt(0, spoken->startMs)) {
                    pictures[i] = {clip->sourcePath, clip->SourceTimeAt(spoken->startMs)};
                    lengths[i] = spoken->lengthMs;
                }

        const Sequence before = sequence;
        const Element taken{ElementKind::Item, int(random() % before.tracks[track].items.size()), track};
        Element put;
        // Films are deleted just while their track has more than five clips, so the test doesn't
        // run out of material. If a deletion isn't allowed, the step becomes a move. The target
        // index may lie behind the end of the track.
        if (step % 4 == 0 && (track == copies || before.tracks[track].items.size() > 5))
            sequence.tracks[track].DeleteItem(taken.index);
        else if (step % 4 == 1)
            put = content.SetStart(taken, random() % 70000);
        else
            put = {taken.kind, MoveItem(sequence, track, taken.index, target, random() % 8), target};
        EXPECT_TRUE(FollowPictures(sequence, before));

        ASSERT_EQ(FaultOf(content), "");
        // Each clip on the first two tracks must have sounds that add up to its length. There may
        // be several pieces after a cut, but nothing may be missing or be counted twice.
        for (const int videoTrack : {0, 1})
            for (const TimelineItem& clip : sequence.tracks[videoTrack].items) {
                int64_t heardMs = 0;
                for (const TimelineItem& sound : SoundsOf(sequence, videoTrack, clip))
                    heardMs += sound.lengthMs;
                ASSERT_EQ(heardMs, clip.lengthMs);
            }
        for (int i = 0; i < voiceCount; ++i) {
            if (!pictures[i]) continue;
            const auto& [path, sourceMs] = *pictures[i];
            // True if the remembered picture is in this part of the film. The end is excluded, so
            // after a cut exactly one of the two parts has it.
            const auto shows = [&](const TimelineItem& clip) {
                return clip.sourcePath == path && clip.trimInMs <= sourceMs &&
                       sourceMs < clip.trimInMs + clip.lengthMs;
            };
            for (const int videoTrack : {0, 1})
                for (const TimelineItem& clip : sequence.tracks[videoTrack].items) {
                    if (!shows(clip)) continue;
                    ASSERT_TRUE(voice(i)) << i;
                    // Wherever the picture went, the voice has to start with it: the start of the
                    // clip plus the distance of the picture from the start of the trimmed source.
                    // Its length must be the one before the edit. If no clip shows the picture any
                    // more, nothing is demanded of the voice.
                    ASSERT_EQ(voice(i)->startMs, clip.startMs + sourceMs - clip.trimInMs) << i;
                    ASSERT_EQ(voice(i)->lengthMs, lengths[i]) << i;
                }
        }
    }
}

TEST(ProjectContent, ASequenceEndsWithItsLastClipAndHasALimitOfTracks)
{
    Sequence sequence{.tracks{TrackOf(Video, {{0, 3000}, {3000, 5000}}), TrackOf(Audio, {{100000, 150000}})}};
    // The length includes the sounds, which last longer than the films here.
    EXPECT_EQ(sequence.GetTimelineLength(), 150000);
    // A film can't go to a sound track. The failed move returns -1 and leaves the sequence as it
    // was, as the next lines show.
    EXPECT_EQ(MoveItem(sequence, 0, 0, 1, 0), -1);
    // Two films exchange their places. The one that was second starts at 0, and the gap that the
    // move would leave is closed.
    EXPECT_EQ(MoveItem(sequence, 0, 0, 0, 1), 1);
    EXPECT_EQ(SpansOf(sequence.tracks[0]), (Spans{{0, 2000}, {2000, 5000}}));
    // AddTrack returns a negative index when there is no room for another track, which ends the
    // loop.
    while (sequence.AddTrack(1, TrackType::Text) >= 0) {
    }
    EXPECT_EQ(sequence.TrackCount(), 127);
}

TEST(ProjectContent, FindsVisibleRecordsInUnsortedLists)
{
    ProjectContent content = SampleContent();
    // The first caption and the first cursor effect get late times but keep their index, so the
    // lists are no longer in the order of time. A search that stops at the first later record
    // would miss some.
    content.SetStart({ElementKind::Caption, 0}, 30000);
    content.SetStart({ElementKind::CursorEffect, 0}, 70000);
    using Found = std::vector<Element>;
    EXPECT_EQ(content.CollectOverlaysAt(TrackType::Text, 25000), (Found{{ElementKind::Caption, 1}}));
    EXPECT_EQ(content.CollectOverlaysAt(TrackType::Text, 1000), Found{}); // one caption has no time yet
    EXPECT_EQ(content.CollectOverlaysAt(TrackType::Video, 10000), (Found{{ElementKind::Item, 0, 6}}));
    EXPECT_EQ(content.CollectOverlaysAt(TrackType::Video, 30000), Found{});
    EXPECT_EQ(content.CursorEffectAt(66000), &content.cursorEffects[2]);
    EXPECT_EQ(content.CursorEffectAt(70000), &content.cursorEffects[0]);
    // A cursor effect has no end of its own and lasts until the next one in time. For the effect
    // at 65000, that is the one with index 0, which was moved to 70000.
    EXPECT_EQ(content.SpanOf({ElementKind::CursorEffect, 2}), (TimeSpan{65000, 70000}));
}

TEST(ProjectContent, ALongerCursorEffectStaysBeforeTheOneAfterTheNext)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Cursor})};
    content.sequence.tracks[0] = TrackOf(Video, {{0, 20000}});
    // Sets the end of one effect, which means moving the start of the next one. The list is filled
    // anew on each call, so the three checks don't depend on each other.
    const auto startsAfter = [&](int index, int64_t endMs) {
        content.cursorEffects = {{.startMs = 0}, {.startMs = 5000}, {.startMs = 8000}};
        content.SetEnd({ElementKind::CursorEffect, index}, endMs);
        std::vector<int64_t> starts;
        for (const CursorEffectItem& effect : content.cursorEffects) starts.push_back(effect.startMs);
        return starts;
    };
    // The next effect can't go to 12000, because the third one starts at 8000. It stops 100 ms
    // before that one, so both keep their order and the second one doesn't vanish.
    EXPECT_EQ(startsAfter(0, 12000), (std::vector<int64_t>{0, 7900, 8000}));
    EXPECT_EQ(startsAfter(0, 3000), (std::vector<int64_t>{0, 3000, 8000}));
    // For the second effect, the one to move is the last, and nothing limits it.
    EXPECT_EQ(startsAfter(1, 12000), (std::vector<int64_t>{0, 5000, 12000}));
}

TEST(ProjectContent, StaysValidThroughRandomEdits)
{
    for (unsigned seed = 0; seed < 10; ++seed) {
        std::mt19937 random(seed);
        // Each seed gives its own sequence of 500 edits on the same project. The messages name
        // seed and step, which is enough to reach a failing state again.
        ProjectContent content = SampleContent();
        for (int step = 0; step < 500; ++step) {
            const ProjectContent before = content;
            EditAtRandom(content, random);
            ASSERT_EQ(FaultOf(content), "") << seed << ", " << step;
            // No differences may be reported exactly when the projects are equal. The check works
            // in both directions: a record that Differences overlooks fails as well as a
            // difference it reports between equal projects.
            ASSERT_EQ(content.Differences(before) == 0, content == before) << seed << ", " << step;
        }
    }
}

} // namespace
