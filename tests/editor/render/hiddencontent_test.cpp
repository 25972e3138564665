// Content under a blur must stay hidden in the still preview, in playback and in the exported film, whatever
// other effects and properties move the picture, and in whichever order they were added.
#include <cstdlib>
#include <new>

#include "common/drawing/imagefiles.h"
#include "common/system/parallel.h"
#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effectsettings.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/effects/transitions/transitioneffect.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/content/mainpictures.h"
#include "editor/render/frames/framepipeline.h"
#include "editor/render/frames/stillframes.h"
#include "framework/file.h"
#include "tests/editor/effects/testpictures.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/craftedfiles.h"
#include "tests/support/media.h"

// This thread gets no memory for the image with this number, counted from 1.
static thread_local int refusedImage = 0;

// Images are allocated with this operator.
void* operator new[](size_t bytes, const std::nothrow_t&) noexcept
{
    // The counter runs down once and then rests at 0, so a value of 3 lets two requests through,
    // refuses the third and serves everything after it. It counts each nothrow array request on
    // this thread, whatever the array is for. At least one byte is requested because malloc may
    // return null for zero bytes, which would look like a refusal.
    return refusedImage > 0 && --refusedImage == 0 ? nullptr : std::malloc(std::max<size_t>(bytes, 1));
}

namespace {

// At 10 frames per second a step of 200 ms gives each effect two frames of its own.
constexpr int width = 640, height = 360, stepMs = 200, frameRate = 10;
constexpr PixelRect blurred{25, 30, 70, 65}; // in percent

// The secret is a field of red and green stripes on blue. No other step draws in its colours.
PixelImage PictureWithSecret()
{
    // The margin keeps the stripes off the border of the blurred area, where the blur meets
    // untouched pixels.
    const PixelRect secret = PixelRect{0, 0, width, height}.Part(blurred).Shrunk(14);
    return Painted(width, height, [&](int x, int y) {
        if (!secret.Contains(x, y)) return Rgb(60, 90, 200);
        // The stripes are 8 pixels wide: x from 160 to 167 gives 20, which is even and green, and
        // 168 to 175 gives 21, which is red. Blurring mixes neighbouring stripes, and the mixture
        // no longer has either colour.
        return x / 8 % 2 ? pureRed : pureGreen;
    });
}

// Looks for both colours of the secret, because a blur at the edge of a picture may leave the colour of the
// last stripe.
bool ShowsSecret(const PixelImage& frame)
{
    // A sign of 1 looks for red and -1 for green. Pure red gives 255 - 0 and passes, an even
    // mixture of both gives about 0 and fails. The blue ground with 200 and white with 255 already
    // fail the limit on blue.
    const auto shows = [&](int sign) {
        const auto isStriking = [&](int x, int y) {
            const Pixel pixel = frame.At(x, y);
            return Blue(pixel) < 60 && sign * (Red(pixel) - Green(pixel)) > 120;
        };
        // A handful of stray pixels doesn't count as the secret.
        return FindPixels(frame, isStriking).count > 8;
    };
    return shows(1) && shows(-1);
}

// The rectangle and the lead-in keep their defaults, so callers that need them set them
// afterwards.
EffectEntry Effect(int id, int64_t startMs, int64_t durationMs)
{
    return {.startMs = startMs, .durationMs = durationMs, .effectId = id, .params = DefaultEffectParams(id)};
}

// The index in this list also serves as the number of the effect's time slot, so that a failure
// can be traced back to the effect's id.
std::vector<int> MovingEffects()
{
    std::vector<int> moving;
    for (int id = 0; id < effectCount; ++id)
        if (EffectLibrary::IsOffered(id) && EffectLibrary::MovesPixels(id)) moving.push_back(id);
    return moving;
}

// The constructor only prepares the picture. A test puts it on the main track with ShowPictureFor
// or its own Preview call, adds what should hide it, and then asks StillShowsSecret about single
// moments.
struct HiddenContent : testing::Test, ProjectFixture
{
    HiddenContent() : ProjectFixture(width, height, frameRate)
    {
        // PNG is lossless, so the stripes reach the renderer in exactly the colours that
        // ShowsSecret looks for.
        EXPECT_TRUE(SaveImageAs(*ToBitmap(PictureWithSecret()), "image/png", SourcePath("secret.png")));
        picture = BuildItemsFromMedia(SourcePath("secret.png"));
    }

    // Replaces the items of the main track but leaves its effects alone. The length is also kept
    // in the member, so later copies of the picture have it too.
    void ShowPictureFor(int64_t ms)
    {
        picture.at(0).lengthMs = picture[0].sourceRangeMs = ms;
        project.Preview([&](ProjectContent& content) { content.sequence.tracks[Main].items = picture; });
    }
    // Replaces the effects of the main track. They are inserted one by one, so the order of the
    // vector is the order in which they were added.
    void SetEffects(const std::vector<EffectEntry>& effects)
    {
        project.Preview([&](ProjectContent& content) {
            content.sequence.tracks[Main].effectSet.entries.clear();
            for (const EffectEntry& effect : effects) content.InsertEffectEntry(Main, effect);
        });
    }
    // Renders the current content anew with its own reader. When memory is missing, std::bad_alloc
    // may come out of here instead of an answer.
    bool StillShowsSecret(int64_t ms, CSize size = {width, height})
    {
        SourceFaults faults;
        LayerReader reader(faults);
        return ShowsSecret(*MakeStillFrame({std::make_shared<ProjectContent>(project.Content()), ms, size},
                                           Libraries(), reader));
    }

    std::vector<TimelineItem> picture;
};

} // namespace

// Each effect has its own part of the film under a blur, which was added before or after the effect.
TEST_F(HiddenContent, NoEffectMovesItOutOfABlur)
{
    // The lower limit below matters because with an empty list all loops would pass without
    // checking anything.
    const std::vector<int> moving = MovingEffects();
    ASSERT_GE(moving.size(), 40u);
    // Effect i has the time from i * 200 to i * 200 + 200 ms for itself and is checked in the
    // middle. Effect 3 runs from 600 to 800 and is looked at at 700.
    const int64_t lengthMs = stepMs * int64_t(moving.size());
    ShowPictureFor(lengthMs);
    const auto middleOf = [](size_t i) { return int64_t(i) * stepMs + stepMs / 2; };

    std::vector<EffectEntry> effects;
    for (size_t i = 0; i < moving.size(); ++i)
        effects.push_back(Effect(moving[i], int64_t(i) * stepMs, stepMs));
    // The secret doesn't fit into the hole of the peephole.
    EffectEntry& peephole = *std::ranges::find(effects, int(EffectId::Peephole), &EffectEntry::effectId);
    // The settings are a copy, so they must be stored again after the change. The entry itself is
    // a reference into the list and must exist, so the peephole has to be among the moving
    // effects.
    ShapeSettings hole = peephole.params.As<ShapeSettings>();
    hole.endX = hole.endY = 80;
    peephole.params.Store(hole);
    SetEffects(effects);
    // Without a blur the secret has to be visible under each effect. Otherwise the checks below
    // would also pass for an effect that hides it by itself.
    for (size_t i = 0; i < moving.size(); ++i)
        EXPECT_TRUE(StillShowsSecret(middleOf(i)) ||
                    moving[i] == EffectId::Reflection) // the reflection is too pale to be detected
            << moving[i] << " proves nothing";

    // In the first round each blur is added before its effect, in the second round all blurs are
    // added after all effects.
    for (const bool blurredFirst : {true, false}) {
        std::vector<EffectEntry> all = effects;
        for (size_t i = 0; i < moving.size(); ++i) {
            // Because of its lead-in, the blur covers the same time although it starts later.
            EffectEntry blur =
                Effect(EffectId::Blur, int64_t(i) * stepMs + !blurredFirst, stepMs - !blurredFirst);
            // The bool counts as 0 or 1 ms. In the second round the blur of effect 2 starts at
            // 401, lasts 199 and leads in by 1, so it covers 400 to 600 like the effect.
            blur.leadMs = !blurredFirst;
            blur.rect = blurred;
            // In the first round the pairs already made take up 2 * i entries, so effect i stands
            // at that index and its blur goes directly in front of it. In the second round the
            // blur goes to the end.
            all.insert(all.begin() + (blurredFirst ? int64_t(i) * 2 : int64_t(all.size())), blur);
        }
        SetEffects(all);

        for (size_t i = 0; i < moving.size(); ++i)
            EXPECT_FALSE(StillShowsSecret(middleOf(i))) << "still, effect " << moving[i];

        // Declared before the pipeline, so it is destroyed after it.
        SourceFaults faults;
        FramePipeline playback(std::make_shared<const ProjectContent>(project.Content()), Libraries(),
                               {FrameClock::OfRate(frameRate), 0, {width, height}}, faults);
        // Take may come back without a frame. That is not judged, and the loop asks again until
        // the pipeline is at its end.
        while (!playback.IsAtEnd())
            if (const auto frame = playback.Take(std::chrono::seconds(5))) {
                // The frame's own time names the effect: 700 / 200 is slot 3.
                EXPECT_FALSE(ShowsSecret(*frame->picture->Pixels()))
                    << "playback, effect " << moving[size_t(frame->ms / stepMs)];
            }

        const CString film = Produce(blurredFirst ? "first.mp4" : "later.mp4");
        // FFmpeg writes one picture per frame of the film. With -vsync 0 it neither repeats nor
        // drops frames, so the number of a picture leads back to its time. The pattern %03d goes
        // in through %s, so Format passes it on unchanged.
        ASSERT_EQ(
            RunFFmpeg(Format("-i \"%s\" -vsync 0 \"%s\"", film.c_str(), OutputPath("%03d.bmp").c_str())), 0);
        // 40 effects last 8000 ms and give 80 frames.
        const int frames = int(lengthMs * frameRate / 1000);
        for (int frame = 0; frame < frames; ++frame) {
            // FFmpeg numbers the pictures from 1, the loop counts from 0.
            const SharedImage produced = LoadPicture(OutputPath(Format("%03d.bmp", frame + 1).c_str()));
            ASSERT_TRUE(produced) << frame;
            // Frame 7 is at 700 ms and so belongs to effect 3.
            EXPECT_FALSE(ShowsSecret(*produced))
                << "file, effect " << moving[size_t(frame * 1000 / frameRate / stepMs)];
        }
    }
}

TEST_F(HiddenContent, ItStaysHiddenWhenTheClipIsCroppedFlippedOrTurned)
{
    // The same picture plays twice, from 0 to 4000 and from 4000 to 8000, under one blur from 1000
    // to 7000. Only the first clip is changed below, so the blur has to follow it there and still
    // fit the unchanged second clip.
    ShowPictureFor(4000);
    picture.push_back(picture[0]);
    picture[1].startMs = 4000;
    EffectEntry blur = Effect(EffectId::Blur, 1000, 6000);
    blur.rect = blurred;
    SetEffects({blur});
    project.Preview([&](ProjectContent& content) { content.sequence.tracks[Main].items = picture; });
    ASSERT_FALSE(StillShowsSecret(2000));

    // The content still holds the old clip when ChangePicture gets the altered copy, so both
    // states are known there. Writing the properties straight into the track would go past that
    // function.
    const auto change = [&](const PictureProperties& props) {
        project.Preview([&](ProjectContent& content) {
            TimelineItem clip = content.sequence.tracks[Main].items[0];
            clip.pictureProps = props;
            ChangePicture(content, {ElementKind::Item, 0, Main}, clip, double(width) / height);
        });
    };
    // Each change starts from the result of the one before. The last, empty one brings back the
    // untouched picture, which the steps after the loop rely on when they set effects in its
    // percentages.
    const PictureProperties changes[]{
        {.crop{20, 20, 60, 60}},
        {.flip = 1, .crop{40, 0, 60, 100}},
        {.flip = 2},
        {.rotation = 90},
        {.rotation = 33, .flip = 1},
        {.rotation = 180},
        {.rotation = 300, .crop{0, 30, 70, 70}},
        {},
    };
    for (const PictureProperties& props : changes) {
        change(props);
        EXPECT_FALSE(StillShowsSecret(2000)) << props.rotation << ", " << props.flip << ", " << props.crop.x;
        EXPECT_FALSE(StillShowsSecret(5000)) << "of the next clip";
        // Shows that the picture itself is still visible after the change, so the blur is what
        // hides the secret in the two checks above.
        EXPECT_TRUE(StillShowsSecret(500)) << "before the blur";
    }

    // A part that was outside the crop becomes visible again under its blur.
    SetEffects({blur});
    change({.crop{75, 0, 25, 100}});
    EXPECT_FALSE(StillShowsSecret(2000));
    change({});
    EXPECT_FALSE(StillShowsSecret(2000));
    // Going there and back must give exactly the old rectangle, or repeated editing would make the
    // blur drift off its content.
    EXPECT_EQ(project.GetCurrentSequence().tracks[Main].effectSet.entries.at(0).rect, blurred);

    // A shape that covers the secret also moves with the picture.
    EffectEntry box = Effect(EffectId::Rectangle, 1000, 2000);
    // The box now replaces the blur and lasts from 1000 to 3000, so only the first clip is
    // checked.
    ShapeSettings shape = box.params.As<ShapeSettings>();
    shape.startX = blurred.left;
    shape.startY = blurred.top;
    shape.endX = blurred.Width();
    shape.endY = blurred.Height();
    box.params.Store(shape);
    SetEffects({box});
    for (const PictureProperties& props : changes) {
        change(props);
        EXPECT_FALSE(StillShowsSecret(2000)) << props.rotation << ", " << props.flip << ", " << props.crop.x;
    }
}

// The transition already shows the next clip.
TEST_F(HiddenContent, ATransitionAlsoShowsThePictureThatHidesItOnTheNextClip)
{
    // White can't be taken for the secret, and 64 to 36 is the shape of the frame.
    EXPECT_TRUE(SaveImageAs(*ToBitmap(PixelImage::Filled(64, 36, opaqueWhite)), "image/png",
                            SourcePath("white.png")));
    TimelineItem first = BuildItemsFromMedia(SourcePath("white.png")).at(0), cover = first,
                 secret = picture.at(0);
    // The white clip runs from 0 to 4000, and the secret follows from 4000 to 8000.
    for (TimelineItem* item : {&first, &cover, &secret}) item->lengthMs = item->sourceRangeMs = 4000;
    secret.startMs = cover.startMs = 4000;
    first.itemTransition = {.typeIndex = 42, .durationMs = 1000}; // a cross-fade
    cover.pictureProps.placement = FloatRect::Of(blurred);
    project.Preview([&](ProjectContent& content) { content.sequence.tracks[Main].items = {first, secret}; });
    // The next clip begins only at 4000, but the transition already reveals its secret. Without
    // this the checks below would prove nothing.
    EXPECT_TRUE(StillShowsSecret(3900));
    // Some transitions move the next clip to its place, also if the picture has hidden something before.
    TimelineItem longCover = cover;
    longCover.startMs = 0;
    longCover.lengthMs = longCover.sourceRangeMs = 8000;
    // A caption with blank text, so that its white background does the hiding.
    const CaptionStyle box{.text = " ", .displayRect = FloatRect::Of(blurred), .backColor = 0xFFFFFF};
    const std::pair<const char*, std::function<void(ProjectContent&)>> covers[]{
        {"new picture", [&](ProjectContent& film) { film.sequence.tracks[Overlay].items = {cover}; }},
        {"long picture", [&](ProjectContent& film) { film.sequence.tracks[Overlay].items = {longCover}; }},
        {"box", [&](ProjectContent& film) { film.captions = {{.durationMs = 8000, .style = box}}; }},
    };
    // A copy of the film without any cover, from which each round starts again.
    const ProjectContent bare = project.Content();
    for (const auto& [name, hide] : covers)
        for (int type = 0; type < transitionCount; ++type) {
            // The assignment resets the whole film before the cover is added, so covers never pile
            // up. The transition type is set last because the reset would overwrite it.
            project.Preview([&](ProjectContent& content) {
                hide(content = bare);
                content.sequence.tracks[Main].items[0].itemTransition->typeIndex = type;
            });
            // Two moments before the border of the clips and the first one of the next clip.
            for (const int64_t ms : {3500, 3900, 4000})
                EXPECT_FALSE(StillShowsSecret(ms)) << name << ", transition " << type << ", " << ms;
        }
}

// The same applies to what lies on a picture that begins with the next clip.
TEST_F(HiddenContent, ATransitionShowsNoPictureAboveTheNextClipWithoutWhatHidesItThere)
{
    EXPECT_TRUE(SaveImageAs(*ToBitmap(PixelImage::Filled(64, 36, opaqueWhite)), "image/png",
                            SourcePath("white.png")));
    TimelineItem first = BuildItemsFromMedia(SourcePath("white.png")).at(0), next = first,
                 above = picture.at(0);
    for (TimelineItem* item : {&first, &next, &above}) item->lengthMs = item->sourceRangeMs = 4000;
    next.startMs = above.startMs = 4000;
    first.itemTransition = {.typeIndex = 42, .durationMs = 1000}; // a cross-fade
    // The picture leaves a margin of 10 percent around it, so the white clip below stays visible
    // at the edges.
    above.pictureProps.placement = {10, 10, 80, 80};
    // The blur and the callout begin at 4000 together with the picture. Before that, by their own
    // times, they would be absent while the transition already shows the picture.
    EffectEntry blur = Effect(EffectId::Blur, 4000, 4000);
    blur.rect = blurred;
    CalloutItem callout{.startMs = 4000,
                        .durationMs = 4000,
                        .shapeKey = "BB6B64E4_A71A_4CC6_B78C_8462F47C7697",
                        .style{.noBorder = 1, .fillColor = 0xFFFFFF},
                        .rect{25, 30, 50, 40}};
    project.Preview([&](ProjectContent& content) {
        content.sequence.tracks[Main].items = {first, next};
        content.sequence.tracks[Overlay].items = {above};
        content.sequence.tracks[Overlay].trackId = "above";
    });
    const ProjectContent bare = project.Content();
    EXPECT_TRUE(StillShowsSecret(4000));
    const std::pair<const char*, std::function<void(ProjectContent&)>> covers[]{
        {"blur", [&](ProjectContent& content) { content.InsertEffectEntry(Overlay, blur); }},
        {"callout",
         [&](ProjectContent& content) {
             PutOnPicture(content.sequence, callout);
             content.callouts = {callout};
         }},
        // A picture over the whole frame hides the film below it.
        {"picture",
         [&](ProjectContent& content) {
             // The picture with the secret becomes the second clip of the main track, and the
             // white one moves to the overlay, where it is given the whole frame.
             std::swap(content.sequence.tracks[Main].items[1], content.sequence.tracks[Overlay].items[0]);
             content.sequence.tracks[Overlay].items[0].pictureProps.placement = {0, 0, 100, 100};
         }},
    };
    for (const auto& [name, cover] : covers) {
        project.Preview([&](ProjectContent& content) { cover(content = bare); });
        for (const int64_t ms : {3500, 3900, 4000}) EXPECT_FALSE(StillShowsSecret(ms)) << name << ", " << ms;
    }
}

TEST_F(HiddenContent, NoMotionMovesItOutOfACallout)
{
    constexpr int64_t lengthMs = 6000;
    ShowPictureFor(lengthMs);
    const std::vector<MotionPreset>& motions = Libraries().motions.entries;
    ASSERT_GE(motions.size(), 10u);
    for (int i = 0; i < int(motions.size()); ++i) {
        CalloutItem cover{.durationMs = lengthMs,
                          .shapeKey = "BB6B64E4_A71A_4CC6_B78C_8462F47C7697",
                          .style{.noBorder = 1, .fillColor = 0xFFFFFF}};
        project.Preview([&](ProjectContent& content) {
            TimelineItem& clip = content.sequence.tracks[Main].items[0];
            clip.pictureSettings.motionName = motions[i].key;
            // Every second motion is tested on a turned picture, which covers both cases without
            // doubling the time.
            clip.pictureSettings.quarterTurns = i % 2;
            // Must come after the motion and the turn are set, because the place is worked out
            // from the clip as it then is. The callout is given in percent of the frame, the
            // secret's area in percent of the picture.
            cover.rect = ShownPlace(content.sequence, Main, clip).ToFrame(FloatRect::Of(blurred));
            content.callouts.clear();
        });
        // One of two moments is enough, since a motion may carry the secret out of view at the
        // other. The callout of the previous round was cleared above and can't hide it here.
        EXPECT_TRUE(StillShowsSecret(1500) || StillShowsSecret(2500))
            << motions[i].title << " proves nothing";
        project.Preview([&](ProjectContent& content) { content.callouts = {cover}; });
        for (int64_t ms = 0; ms < lengthMs; ms += 200)
            EXPECT_FALSE(StillShowsSecret(ms)) << motions[i].title << ", " << ms;
    }
}

// Windows may refuse memory for a moment. Then there is no frame rather than one that lacks a mask, and the
// next one is complete.
TEST_F(HiddenContent, ItStaysHiddenWhenMemoryIsMissing)
{
    // The counter of refused images exists once per thread. Images allocated on another thread
    // would be neither counted nor refused, so the work has to stay on this one.
    const SingleThreaded likeTheFilm;
    const CString photo = SourcePath("photo.png");
    ASSERT_TRUE(ReplaceWholeFile(photo, BlankPng(3000, 3000)));
    ShowPictureFor(4000);
    // Checks at about the size used below that the secret can be recognised in such a small frame.
    ASSERT_TRUE(StillShowsSecret(1000, {300, 168}));
    const ProjectContent bare = project.Content();
    const std::pair<const char*, std::function<void(ProjectContent&)>> covers[]{
        {"blur",
         [](ProjectContent& content) {
             EffectEntry blur = Effect(EffectId::Blur, 0, 4000);
             blur.rect = blurred;
             content.InsertEffectEntry(Main, blur);
         }},
        {"mask",
         [](ProjectContent& content) {
             // The mask takes the area from 0 to 20, and the secret begins beyond 25 and 30, so it
             // lies outside.
             content.sequence.tracks[Main].items[0].pictureSettings.mask = {
                 Libraries().masks.entries.back().key, {0, 0, 20, 20}};
         }},
        {"photo",
         [&](ProjectContent& content) {
             content.callouts = {{.durationMs = 4000,
                                  .shapeKey = CString(pictureCalloutKey),
                                  .imagePath = photo,
                                  .rect = FloatRect::Of(blurred)}};
         }},
    };
    for (const auto& [name, cover] : covers) {
        project.Preview([&](ProjectContent& content) { cover(content = bare); });
        int image = 0;
        // Refuses the first image of a frame, then the second, and so on, until a frame needs
        // fewer images than the number set. If it needs 5, rounds 1 to 5 refuse one each, and
        // round 6 leaves the counter at 1 and ends the loop.
        for (bool isRefused = true; isRefused;) {
            // The widths go 298, 296, 294, so no two rounds share a size.
            const CSize size(300 - 2 * ++image, 168); // nothing is known from the previous frame
            refusedImage = image;
            try {
                // Either there is no frame, because the exception arrives, or the frame has its
                // cover. A frame without it fails.
                EXPECT_FALSE(StillShowsSecret(1000, size)) << name << ", image " << image;
            } catch (const std::bad_alloc&) { // a production reports it
            }
            // A counter of 0 means that the image was refused. The exchange also switches the
            // refusal off, so the next still gets all its memory.
            isRefused = std::exchange(refusedImage, 0) == 0;
            // The same size again, so anything incomplete that was kept from the failed attempt
            // would show up here.
            EXPECT_FALSE(StillShowsSecret(1000, size)) << name << ", after image " << image;
        }
        // At least the first three images must have been refused in turn.
        EXPECT_GT(image, 3) << name << " proves nothing";
    }
}

TEST_F(HiddenContent, ALargePhotoIsLoadedAgainAfterMemoryWasMissing)
{
    const CString photo = SourcePath("photo.png");
    ASSERT_TRUE(ReplaceWholeFile(photo, BlankPng(3000, 3001)));
    for (int image = 1; image < 4; ++image) {
        refusedImage = image;
        const SharedImage picture = CachedPicture(photo);
        // Reset at once, because a load that needs fewer images would leave the counter armed for
        // later allocations.
        refusedImage = 0;
        // No picture is acceptable while memory is missing, but one without pixels is not.
        EXPECT_TRUE(!picture || picture->IsValid()) << image;
    }
    // The earlier failures must not be remembered as the result for this file.
    EXPECT_TRUE(CachedPicture(photo));
}
