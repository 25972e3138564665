// Content under a blur must stay hidden in the still preview, in playback and in the exported film, whatever
// other effects and properties move the picture, and in whichever order they were added.
#include "common/drawing/imagefiles.h"
#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effectsettings.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/effectplaces.h"
#include "editor/render/frames/framepipeline.h"
#include "editor/render/frames/stillframes.h"
#include "tests/editor/effects/testpictures.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/media.h"

namespace {

constexpr int width = 640, height = 360, stepMs = 200, frameRate = 10;
constexpr PixelRect blurred{25, 30, 70, 65}; // in percent

// The secret is a field of red and green stripes on blue. No other step draws in its colours.
PixelImage PictureWithSecret()
{
    const PixelRect secret = PixelRect{0, 0, width, height}.Part(blurred).Shrunk(14);
    return Painted(width, height, [&](int x, int y) {
        if (!secret.Contains(x, y)) return Rgb(60, 90, 200);
        return x / 8 % 2 ? pureRed : pureGreen;
    });
}

// Looks for both colours of the secret, because a blur at the edge of a picture may leave the colour of the
// last stripe.
bool ShowsSecret(const PixelImage& frame)
{
    const auto shows = [&](int sign) {
        const auto isStriking = [&](int x, int y) {
            const Pixel pixel = frame.At(x, y);
            return Blue(pixel) < 60 && sign * (Red(pixel) - Green(pixel)) > 120;
        };
        return FindPixels(frame, isStriking).count > 8;
    };
    return shows(1) && shows(-1);
}

EffectEntry Effect(int id, int64_t startMs, int64_t durationMs)
{
    return {.startMs = startMs, .durationMs = durationMs, .effectId = id, .params = DefaultEffectParams(id)};
}

std::vector<int> MovingEffects()
{
    std::vector<int> moving;
    for (int id = 0; id < effectCount; ++id)
        if (EffectLibrary::IsOffered(id) && EffectLibrary::MovesPixels(id)) moving.push_back(id);
    return moving;
}

struct HiddenContent : testing::Test, ProjectFixture
{
    HiddenContent() : ProjectFixture(width, height, frameRate)
    {
        EXPECT_TRUE(SaveImageAs(*ToBitmap(PictureWithSecret()), "image/png", SourcePath("secret.png")));
        picture = BuildItemsFromMedia(SourcePath("secret.png"));
    }

    void ShowPictureFor(int64_t ms)
    {
        picture.at(0).lengthMs = picture[0].sourceRangeMs = ms;
        project.Preview([&](ProjectContent& content) { content.sequence.tracks[Main].items = picture; });
    }
    void SetEffects(const std::vector<EffectEntry>& effects)
    {
        project.Preview([&](ProjectContent& content) {
            content.sequence.tracks[Main].effectSet.entries.clear();
            for (const EffectEntry& effect : effects) content.InsertEffectEntry(Main, effect);
        });
    }
    bool StillShowsSecret(int64_t ms)
    {
        SourceFaults faults;
        LayerReader reader(faults);
        return ShowsSecret(*MakeStillFrame(
            {std::make_shared<ProjectContent>(project.Content()), ms, {width, height}}, Libraries(), reader));
    }

    std::vector<TimelineItem> picture;
};

} // namespace

// Each effect has its own part of the film under a blur, which was added before or after the effect.
TEST_F(HiddenContent, NoEffectMovesItOutOfABlur)
{
    const std::vector<int> moving = MovingEffects();
    ASSERT_GE(moving.size(), 40u);
    const int64_t lengthMs = stepMs * int64_t(moving.size());
    ShowPictureFor(lengthMs);
    const auto middleOf = [](size_t i) { return int64_t(i) * stepMs + stepMs / 2; };

    std::vector<EffectEntry> effects;
    for (size_t i = 0; i < moving.size(); ++i)
        effects.push_back(Effect(moving[i], int64_t(i) * stepMs, stepMs));
    // The secret doesn't fit into the hole of the peephole.
    EffectEntry& peephole = *std::ranges::find(effects, int(EffectId::Peephole), &EffectEntry::effectId);
    ShapeSettings hole = peephole.params.As<ShapeSettings>();
    hole.endX = hole.endY = 80;
    peephole.params.Store(hole);
    SetEffects(effects);
    for (size_t i = 0; i < moving.size(); ++i)
        EXPECT_TRUE(StillShowsSecret(middleOf(i)) ||
                    moving[i] == EffectId::Reflection) // the reflection is too pale to be detected
            << moving[i] << " proves nothing";

    for (const bool blurredFirst : {true, false}) {
        std::vector<EffectEntry> all = effects;
        for (size_t i = 0; i < moving.size(); ++i) {
            // Because of its lead-in, the blur covers the same time although it starts later.
            EffectEntry blur =
                Effect(EffectId::Blur, int64_t(i) * stepMs + !blurredFirst, stepMs - !blurredFirst);
            blur.leadMs = !blurredFirst;
            blur.rect = blurred;
            all.insert(all.begin() + (blurredFirst ? int64_t(i) * 2 : int64_t(all.size())), blur);
        }
        SetEffects(all);

        for (size_t i = 0; i < moving.size(); ++i)
            EXPECT_FALSE(StillShowsSecret(middleOf(i))) << "still, effect " << moving[i];

        SourceFaults faults;
        FramePipeline playback(std::make_shared<const ProjectContent>(project.Content()), Libraries(),
                               {FrameClock::OfRate(frameRate), 0, {width, height}}, faults);
        while (!playback.IsAtEnd())
            if (const auto frame = playback.Take(std::chrono::seconds(5))) {
                EXPECT_FALSE(ShowsSecret(*frame->picture->Pixels()))
                    << "playback, effect " << moving[size_t(frame->ms / stepMs)];
            }

        const CString film = Produce(blurredFirst ? "first.mp4" : "later.mp4");
        ASSERT_EQ(
            RunFFmpeg(Format("-i \"%s\" -vsync 0 \"%s\"", film.c_str(), OutputPath("%03d.bmp").c_str())), 0);
        const int frames = int(lengthMs * frameRate / 1000);
        for (int frame = 0; frame < frames; ++frame) {
            const SharedImage produced = LoadPicture(OutputPath(Format("%03d.bmp", frame + 1).c_str()));
            ASSERT_TRUE(produced) << frame;
            EXPECT_FALSE(ShowsSecret(*produced))
                << "file, effect " << moving[size_t(frame * 1000 / frameRate / stepMs)];
        }
    }
}

TEST_F(HiddenContent, ItStaysHiddenWhenTheClipIsCroppedFlippedOrTurned)
{
    ShowPictureFor(4000);
    picture.push_back(picture[0]);
    picture[1].startMs = 4000;
    EffectEntry blur = Effect(EffectId::Blur, 1000, 6000);
    blur.rect = blurred;
    SetEffects({blur});
    project.Preview([&](ProjectContent& content) { content.sequence.tracks[Main].items = picture; });
    ASSERT_FALSE(StillShowsSecret(2000));

    const auto change = [&](const PictureProperties& props) {
        project.Preview([&](ProjectContent& content) {
            Track& track = content.sequence.tracks[Main];
            const Track before = track;
            track.items[0].pictureProps = props;
            KeepEffectsOnPicture(track, before, 0, double(width) / height);
        });
    };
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
        EXPECT_TRUE(StillShowsSecret(500)) << "before the blur";
    }

    // A part that was outside the crop becomes visible again under its blur.
    SetEffects({blur});
    change({.crop{75, 0, 25, 100}});
    EXPECT_FALSE(StillShowsSecret(2000));
    change({});
    EXPECT_FALSE(StillShowsSecret(2000));
    EXPECT_EQ(project.GetCurrentSequence().tracks[Main].effectSet.entries.at(0).rect, blurred);

    // A shape that covers the secret also moves with the picture.
    EffectEntry box = Effect(EffectId::Rectangle, 1000, 2000);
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
            clip.pictureSettings.quarterTurns = i % 2;
            cover.rect = ShownPlace(content.sequence, Main, clip).ToFrame(FloatRect::Of(blurred));
            content.callouts.clear();
        });
        EXPECT_TRUE(StillShowsSecret(1500) || StillShowsSecret(2500))
            << motions[i].title << " proves nothing";
        project.Preview([&](ProjectContent& content) { content.callouts = {cover}; });
        for (int64_t ms = 0; ms < lengthMs; ms += 200)
            EXPECT_FALSE(StillShowsSecret(ms)) << motions[i].title << ", " << ms;
    }
}
