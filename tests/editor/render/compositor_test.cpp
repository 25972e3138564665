/*
 * Checks what a composed frame shows at a given moment and size: clips with their styles and
 * effects, transitions, overlays, captions and callouts. The first tests fill a Scene by hand,
 * change its content or layers, and let ComposeFrame turn both into pixels that are compared at
 * chosen points or counted. The later ones put real files into a ProjectFixture and let a
 * LayerReader produce the layers, which also tests the cursor, lost disks and the use of memory.
 * Two of them replace Windows functions in the import tables and must put them back before they
 * end, because the tests share one process.
 */
#include "editor/effects/frames/effectid.h"
#include "editor/render/frames/compositor.h"

#include <windows.h>
#include <psapi.h>

#include <set>

#include "editor/effects/frames/effectsettings.h"
#include "editor/effects/overlays/imagetexts.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/project/content/clipplaces.h"
#include "editor/render/frames/stillframes.h"
#include "framework/file.h"
#include "tests/editor/effects/testpictures.h"
#include "tests/editor/project/samplecontent.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/colorpictures.h"
#include "tests/support/craftedfiles.h"
#include "tests/support/libraryimports.h"
#include "tests/support/waiting.h"

namespace {

// Pixels are compared as whole values, so the opaque alpha byte is part of each constant. A pixel
// with the right colour but another alpha would not match.
constexpr Pixel black = opaqueBlack, white = opaqueWhite, red = 0xFFFF0000, green = 0xFF00FF00,
                blue = 0xFF0000FF, magenta = 0xFFFF00FF;
// Both are values for itemTransition.typeIndex.
constexpr int wipeRight = 3, slideRight = 37;

// The first clip is red on the left and green on the right, the second one is white. A blue clip is above
// them.
struct Scene
{
    // The two clips of track 1 touch at 4000 ms, so a transition of the first one has a next clip
    // to lead to. The overlay track has a clip from the start, but it gets no layer until
    // AddOverlay is called, so most cases see only the red and green picture.
    Scene()
    {
        content.sequence.videoFormat = {.width = 200, .height = 100, .frameRate = 10};
        content.sequence.tracks = {TrackOf(ItemKind::Audio, {}),
                                   TrackOf(ItemKind::Video, {{0, 4000}, {4000, 5000}}),
                                   TrackOf(ItemKind::Video, {{0, 4000}})};
        PixelImage halves = PixelImage::Filled(200, 100, red);
        halves.Fill({100, 0, 200, 100}, green);
        layers = {{1, 0, PictureOf(std::move(halves))}};
    }
    // Refers into the content, so a change through it is seen by the next Compose.
    TimelineItem& Main() { return content.sequence.tracks[1].items[0]; }
    // Adds the blue layer behind the existing ones, so it is layers[1] unless the layers were
    // cleared before. The returned reference points into the items of track 2 and is lost when an
    // item is added to them.
    TimelineItem& AddOverlay()
    {
        layers.push_back({2, 0, PictureOf(PixelImage::Filled(20, 20, blue))});
        return content.sequence.tracks[2].items[0];
    }
    // Composes the moment 3500 ms, given in microseconds. That is 500 ms before the first clips
    // end: a transition of 1000 ms is then half done, and one of 2000 ms three quarters. Times in
    // the tests are chosen around this moment.
    SharedImage Compose(CSize size) const
    {
        return ComposeFrame(content, ProjectFixture::Libraries(), 3500 * 1000, size, layers)->Pixels();
    }

    ProjectContent content;
    std::vector<Layer> layers;
};

// Counts exact matches only. A pixel that scaling or smoothing has mixed with its neighbour is not
// counted, and several tests rely on that to notice blurring.
int CountOf(const PixelImage& image, Pixel color)
{
    int count = 0;
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x) count += image.At(x, y) == color;
    return count;
}

} // namespace

TEST(RenderCompositor, EachStepAppearsAtItsPositionInAnySize)
{
    // Makes a caption that lasts one second and has blank text, so that only its back colour can
    // be seen in its rectangle. It is static because the changes below are plain function
    // pointers, and a lambda that captures something can't become one.
    static const auto box = [](int64_t startMs, FloatRect rect, Pixel color) {
        return CaptionItem{
            startMs, 1000, {.text = " ", .displayRect = rect, .backColor = int(ToColorRef(color))}};
    };
    // Each case changes a new Scene and names the colours expected at three points. The points are
    // percentages, so the same expectations hold for both frame sizes.
    const struct
    {
        const char* name;
        void (*change)(Scene&);
        // At (3, 3), and at 40 and 80 percent of the width in the middle of the height.
        Pixel corner, left, right;
    } cases[]{
        {"plain", [](Scene&) {}, red, red, green},
        {"gap", [](Scene& s) { s.layers.clear(); }, black, black, black},
        {"crop",
         [](Scene& s) {
             // A crop is x, y, width and height in percent. This one keeps the right half, which
             // is green and is then spread over the whole frame.
             s.Main().pictureProps.crop = {50, 0, 50, 100};
         },
         green, green, green},
        {"flip", [](Scene& s) { s.Main().pictureProps.flip = 1; }, green, green, red},
        {"rotation", [](Scene& s) { s.Main().pictureProps.rotation = 180; }, green, green, red},
        {"invisible", [](Scene& s) { s.Main().pictureProps.transparency = 100; }, black, black, black},
        {"placed",
         [](Scene& s) {
             // Covers 20 to 70 percent of the width. The point at 40 percent is inside and shows
             // the picture at (40 - 20) / 50 = 40 percent, which is still red. The other two
             // points are outside and black.
             s.Main().pictureProps.placement = {20, 20, 50, 60};
         },
         black, red, black},
        {"style", [](Scene& s) { s.Main().pictureSettings.flipHorizontal = 1; }, green, green, red},
        {"zoom with its lead",
         [](Scene& s) {
             // With its lead the zoom begins at 3900 - 400 = 3500 ms, exactly at this frame, and
             // must already be complete. An effect's rectangle has left, top, right and bottom
             // edges, unlike a crop or a placement, so 60 to 100 percent is all green.
             s.content.sequence.tracks[1].effectSet.entries = {
                 {.startMs = 3900, .leadMs = 400, .rect = {60, 0, 100, 100}}};
         },
         green, green, green},
        {"zoom that is over",
         [](Scene& s) {
             // The zoom ends at 3500 ms, the moment of the frame. The end is exclusive, so nothing
             // of it may be left.
             s.content.sequence.tracks[1].effectSet.entries = {
                 {.durationMs = 3500, .rect = {60, 0, 100, 100}}};
         },
         red, red, green},
        {"an effect keeps its place under an earlier zoom",
         [](Scene& s) {
             // The second rectangle refers to the picture before the zoom. The zoom spreads 50 to
             // 100 percent over the frame, so the negative part from 50 to 75 fills the left half
             // and turns green into magenta. The point at 80 percent shows 90 percent of the
             // picture, which stays green.
             s.content.sequence.tracks[1].effectSet.entries = {
                 {.rect = {50, 0, 100, 100}},
                 {.startMs = 1000, .rect = {50, 0, 75, 100}, .effectId = EffectId::Negative}};
         },
         magenta, magenta, green},
        {"a transition leads to the next clip with its effects",
         [](Scene& s) {
             // Half done at 3500 ms, the wipe shows the next clip at the corner and at 40 percent,
             // and the old clip at 80 percent. The other cases with this wipe can be read in the
             // same way.
             s.Main().itemTransition = {.typeIndex = wipeRight, .durationMs = 1000};
             s.layers[0].following = PictureOf(PixelImage::Filled(20, 20, green));
             // The effect starts only at 4000 ms, after the moment of the frame. It must still
             // show, because the next clip appears in the transition as it will look at its own
             // start.
             s.content.sequence.tracks[1].effectSet.entries = {
                 {.startMs = 4000, .rect = {0, 0, 20, 20}, .effectId = EffectId::Negative}};
         },
         magenta, green, green},
        {"a transition leads to the next clip at its place and in its style",
         [](Scene& s) {
             s.Main().itemTransition = {.typeIndex = wipeRight, .durationMs = 1000};
             s.layers[0].following = PictureOf(PixelImage::Filled(20, 20, white));
             TimelineItem& next = s.content.sequence.tracks[1].items[1];
             // The place starts at 43 percent, so the point at 40 percent lies just outside it and
             // can only be blue if the border is drawn around the next clip. The corner is beyond
             // the border and shows that the rest of the next picture is black.
             next.pictureProps.placement = {43, 30, 40, 40};
             next.pictureSettings.border = {10, 0, 0, 0, ToColorRef(blue), ToColorRef(blue)};
         },
         black, blue, green},
        {"a transition leads to the next clip with its captions",
         [](Scene& s) {
             s.Main().itemTransition = {.typeIndex = wipeRight, .durationMs = 1000};
             s.layers[0].following = PictureOf(PixelImage::Filled(20, 20, white));
             // The caption starts with the next clip and covers the whole frame. It must come in
             // with the wipe, so the point at 80 percent is still free of it.
             s.content.captions = {box(4000, {0, 0, 100, 100}, blue)};
         },
         blue, blue, green},
        {"a transition leads to new captions beside one that is visible",
         [](Scene& s) {
             s.Main().itemTransition = {.typeIndex = wipeRight, .durationMs = 1000};
             s.layers[0].following = PictureOf(PixelImage::Filled(20, 20, white));
             // The first two captions last from 3200 to 4200 ms and are visible on both sides of
             // the cut. The other two start at the cut and belong only to the side that comes in,
             // where one of them has the same place as a caption that is already there.
             s.content.captions = {box(3200, {90, 90, 10, 10}, white), box(3200, {0, 0, 20, 100}, white),
                                   box(4000, {30, 0, 70, 100}, blue), box(4000, {0, 0, 20, 100}, blue)};
             // Without a back colour this caption shows nothing, so the corner is blue only if the
             // new caption at the same place is drawn too.
             s.content.captions[1].style.backColor = -1;
         },
         blue, blue, green},
        {"a transition before a gap leads into black",
         [](Scene& s) {
             s.Main().itemTransition = {.typeIndex = wipeRight, .durationMs = 1000};
             s.layers[0].following = PictureOf(PixelImage::Filled(20, 20, white));
             // The next clip now starts 500 ms after the first one ends. The layer still has a
             // following picture, but it must not be used: white on the left would mean that the
             // gap was overlooked.
             s.content.sequence.tracks[1].items[1].startMs = 4500;
         },
         black, black, green},
        {"the last overlay leaves with its border, and not into black",
         [](Scene& s) {
             TimelineItem& overlay = s.AddOverlay();
             overlay.pictureProps.placement = {6, 6, 88, 88};
             overlay.pictureSettings.border.distance = 10;
             // The overlay track has no further clip, so the wipe uncovers the track below it. The
             // left half shows red there, where a transition on the main track would lead into
             // black.
             overlay.itemTransition = {.typeIndex = wipeRight, .durationMs = 1000};
         },
         red, red, blue},
        {"an overlay leads to the next one with its callouts",
         [](Scene& s) {
             // This uses the reference from AddOverlay before push_back below can move the items.
             s.AddOverlay().itemTransition = {.typeIndex = wipeRight, .durationMs = 1000};
             s.layers[1].following = PictureOf(PixelImage::Filled(20, 20, white));
             s.content.sequence.tracks[2].items.push_back(Clip(ItemKind::Picture, 4000, 1000));
             // The callout covers 30 to 60 percent and starts with the next overlay. Its
             // pictureTrackId ties it to the overlay track, so it arrives with that track's
             // transition. The 20 x 20 picture is fitted as a square from 25 to 75 percent, which
             // leaves the corner and the point at 80 percent to the main track.
             s.content.callouts = {{.startMs = 4000,
                                    .shapeKey = "BB6B64E4_A71A_4CC6_B78C_8462F47C7697",
                                    .style{.noBorder = 1, .fillColor = ToColorRef(magenta)},
                                    .rect{30, 30, 30, 30},
                                    .pictureTrackId = "second"}};
             s.content.sequence.tracks[2].trackId = "second";
         },
         red, magenta, green},
        {"a callout over a cut slides with both pictures",
         [](Scene& s) {
             s.Main().itemTransition = {.typeIndex = slideRight, .durationMs = 1000};
             s.layers[0].following = PictureOf(PixelImage::Filled(20, 20, white));
             // The right half of the next picture has reached the left half of the frame.
             s.content.callouts = {{.startMs = 0,
                                    .shapeKey = "BB6B64E4_A71A_4CC6_B78C_8462F47C7697",
                                    .style{.noBorder = 1, .fillColor = ToColorRef(magenta)},
                                    .rect{50, 0, 50, 100}}};
         },
         magenta, magenta, magenta},
        {"overlay without a place", [](Scene& s) { s.AddOverlay(); }, red, blue, green},
        {"overlay",
         [](Scene& s) {
             // Covers 70 to 90 percent of the width and 40 to 60 percent of the height, so only
             // the point at 80 percent is blue.
             s.AddOverlay().pictureProps.placement = {70, 40, 20, 20};
         },
         red, red, blue},
        {"overlay alone",
         [](Scene& s) {
             s.layers.clear();
             s.AddOverlay();
         },
         black, blue, black},
        {"colour key",
         [](Scene& s) { s.AddOverlay().pictureSettings = {.keyColor = ToColorRef(blue), .keyLevel = 5}; },
         red, red, green},
        {"captions out of order",
         [](Scene& s) {
             // The list is not sorted by time, so a search that stops at the first late caption
             // would miss the others. The caption from 2500 ms ends exactly at 3500 and is gone,
             // while the one that starts at 3500 is already visible.
             s.content.captions = {box(9000, {0, 0, 100, 100}, white), box(3500, {70, 40, 20, 20}, blue),
                                   box(2500, {0, 0, 100, 100}, white), box(3000, {0, 0, 10, 10}, white)};
         },
         white, red, blue},
    };
    for (const auto& [name, change, corner, left, right] : cases)
        for (const CSize size : {CSize(200, 100), CSize(500, 250)}) {
            // The changes work on the scene itself, so each size needs a new one.
            Scene scene;
            change(scene);
            const SharedImage frame = scene.Compose(size);
            // Converts percent to pixels. In a frame of 500 x 250, (3, 3) is the pixel (15, 7).
            const auto at = [&](int x, int y) { return frame->At(size.cx * x / 100, size.cy * y / 100); };
            EXPECT_EQ((std::vector{at(3, 3), at(40, 50), at(80, 50)}), (std::vector{corner, left, right}))
                << name << ", " << size.cx;
            // Pictures are shared, so composing must draw on a copy. Were an effect applied to the
            // source itself, the next frame would get it twice. Scenes without the main layer have
            // no red picture to look at.
            if (!scene.layers.empty() && scene.layers[0].track == 1) {
                EXPECT_EQ(scene.layers[0].picture->Pixels()->At(0, 0), red) << name << " changed its source";
            }
        }
}

TEST(RenderCompositor, ColoursTransitionsAndTexts)
{
    Scene dark;
    dark.Main().pictureProps.brightness = -50;
    // Full red is 255. The limit asks only for a clear loss, not for an exact formula.
    EXPECT_LT(Red(dark.Compose({200, 100})->At(10, 10)), 220);

    Scene fading;
    // The transition lasts from 2000 to 4000 ms, so 1500 of its 2000 ms have passed. White has
    // then brought 255 * 0.75 = 191 of blue into the red picture.
    fading.Main().itemTransition = {.typeIndex = 43, .durationMs = 2000};
    fading.layers[0].following = PictureOf(PixelImage::Filled(20, 20, white));
    EXPECT_NEAR(Blue(fading.Compose({200, 100})->At(10, 10)), 191, 3) << "three quarters through";
    // Without a following picture the same fade leads into black and leaves 255 * 0.25 = 64 of
    // red.
    fading.layers[0].following = nullptr;
    EXPECT_NEAR(Red(fading.Compose({200, 100})->At(10, 10)), 64, 3) << "into black";

    // Text has the same size relative to the frame, whatever the size of the frame is.
    Scene written;
    written.content.callouts = {{.shapeKey = CString(textCalloutKey),
                                 .text = "HH",
                                 .textColor = ToColorRef(blue),
                                 .rect = {0, 0, 100, 100}}};
    written.content.callouts[0].font.height = 40;
    // Twice the width and height give four times the area. The tolerance is needed because
    // smoothed edges are not pure blue and take a larger share of small letters.
    const int small = CountOf(*written.Compose({600, 300}), blue),
              large = CountOf(*written.Compose({1200, 600}), blue);
    // Makes sure that the text was drawn at all, as the ratio below would mean nothing for a few
    // pixels or none.
    EXPECT_GT(small, 1000);
    EXPECT_NEAR(double(large) / small, 4, 0.6);
}

// If a recording were larger or smaller than its place by a single pixel, all texts would be blurred.
TEST(RenderCompositor, AClipThatFitsIsNotScaled)
{
    const struct
    {
        CSize frame, clip;
    } cases[]{{{1920, 1200}, {1600, 1200}},
              {{1280, 960}, {1280, 800}},
              {{1360, 768}, {1024, 768}},
              {{3440, 1440}, {2560, 1440}},
              {{1440, 1080}, {1440, 900}}};
    for (const auto& [frame, clip] : cases) {
        Scene scene;
        scene.content.sequence.videoFormat = {.width = int(frame.cx), .height = int(frame.cy)};
        // The sizes of the frame and the clip must be set before PlaceNewClip works out the place
        // from them.
        scene.Main().videoInfo = {.width = int(clip.cx), .height = int(clip.cy)};
        PlaceNewClip(scene.content.sequence, 1, scene.Main());
        PixelImage pattern(clip.cx, clip.cy);
        // In a chessboard of single pixels each white one has only black neighbours beside it. The
        // slightest scaling or a shift by part of a pixel mixes them to grey, and the number of
        // pure white pixels falls.
        FillPixels(pattern, [](int x, int y) { return (x + y) % 2 ? white : black; });
        scene.layers[0].picture = PictureOf(std::move(pattern));
        // Half of the pixels are white and the bars beside the clip are black. For 1600 x 1200
        // that makes 960000.
        EXPECT_EQ(CountOf(*scene.Compose(frame), white), clip.cx * clip.cy / 2)
            << clip.cx << " in " << frame.cx;

        // Partly outside, and between two pixels.
        scene.Main().pictureProps.placement.x = -196.5f * 100 / frame.cx;
        // The place begins at -196.5 pixels and is moved to the whole pixel -197. A clip 1600 wide
        // keeps 1403 columns with 600 white pixels each. Smoothing between two pixels would leave
        // hardly any pure white.
        EXPECT_EQ(CountOf(*scene.Compose(frame), white), (clip.cx - 197) * clip.cy / 2);
    }
}

// A film that was recorded upright must not become wide.
TEST(RenderCompositor, AnEffectThatTurnsAPictureKeepsItsShape)
{
    Scene scene;
    scene.content.InsertEffectEntry(1, {.durationMs = 4000,
                                        .effectId = EffectId::QuarterTurn,
                                        .params = DefaultEffectParams(EffectId::QuarterTurn)});
    const SharedImage turned = scene.Compose({200, 100});
    // The turned picture is 100 x 200 in shape and is reduced to 50 x 100 to fit the height. It
    // covers the columns 75 to 124, and the other 150 are black.
    EXPECT_EQ(CountOf(*turned, black), 150 * 100);
    // Just inside both edges. Red was on the left and is now above green, so the turn is
    // clockwise, and the colours meet at half the height.
    for (const int x : {76, 123}) {
        EXPECT_EQ(turned->At(x, 48), red);
        EXPECT_EQ(turned->At(x, 52), green);
    }
    scene.Main().pictureProps.placement = {0, 0, 25, 100}; // a tall place, which the picture fills
    // The place is 50 x 100 pixels and the clip is stretched to it. Turned, this shape is 100 x
    // 50, which fits into the width of 50 only as 50 x 25.
    EXPECT_EQ(CountOf(*scene.Compose({200, 100}), black), 200 * 100 - 50 * 25);

    // Two turns are none.
    scene.Main().pictureProps.placement = {};
    // Together the two entries make a half turn, and the picture is as wide as before. If each
    // turn reduced it separately, black would remain around it.
    scene.content.InsertEffectEntry(1, scene.content.sequence.tracks[1].effectSet.entries[0]);
    EXPECT_EQ(CountOf(*scene.Compose({200, 100}), black), 0);
}

// The right half of the film shows a white square. Its place has the shape of this half.
TEST(RenderCompositor, ACroppedPictureKeepsItsShapeWhenItIsTurned)
{
    for (const int degrees : {0, 90, 45, 180}) {
        Scene scene;
        scene.content.sequence.videoFormat = {.width = 640, .height = 360, .frameRate = 10};
        PixelImage film = PixelImage::Filled(640, 360, black);
        // The square is 80 x 80 and lies completely in the right half, so the crop leaves it
        // whole. Because it is a square, stretching in one direction shows as a difference between
        // its width and height.
        film.Fill({440, 140, 520, 220}, white);
        scene.layers[0].picture = PictureOf(std::move(film));
        scene.Main().pictureProps = {.rotation = degrees, .crop = {50, 0, 50, 100}};
        // Needs the crop that was set above, and changes the place to the shape of that crop.
        // Without it the half picture would be spread over the whole frame and the square would
        // become too wide.
        KeepShapeOfCrop(scene.content.sequence, 1, scene.Main(), {});
        const SharedImage frame = scene.Compose({640, 360});
        const auto isWhite = [&](int x, int y) { return Green(frame->At(x, y)) > 128; };
        const PixelRect square = FindPixels(*frame, isWhite).bounds;
        // The bounds of a square standing on its corner are as wide as its diagonal, 80 * 1.414 =
        // 113.
        const int side = degrees == 45 ? 113 : 80;
        EXPECT_NEAR(square.Width(), side, 3) << degrees;
        EXPECT_NEAR(square.Height(), side, 3) << degrees;
    }
}

// A DVD stretches its pixels when it is played.
TEST(RenderCompositor, LooksTheSameInPixelsThatAreNotSquare)
{
    Scene scene;
    scene.AddOverlay().pictureProps.placement = {60, 20, 20, 20};
    scene.layers[1].picture = PictureOf(PixelImage::Filled(20, 20, white));
    // A quarter turn exchanges width and height, so it shows whether the shape of the pixels is
    // taken into account before or after turning.
    scene.content.sequence.tracks[2].items[0].pictureSettings.quarterTurns = 1;
    scene.content.callouts = {{.shapeKey = CString(textCalloutKey),
                               .text = "HH",
                               .textColor = ToColorRef(blue),
                               .rect = {0, 0, 50, 100}}};
    scene.content.callouts[0].font.height = 40;
    // The content has a shape of 2 : 1. The second frame is only half as wide, so each of its
    // pixels stands for two of the first one.
    const SharedImage square = scene.Compose({800, 400}), narrow = scene.Compose({400, 400});
    // Compares red values, which tell the blue text from the red picture and the white overlay
    // from the green one. Only strong differences count, and up to 400 of the 160000 pixels may
    // have them, since edges are smoothed differently in the two widths.
    int different = 0;
    for (int y = 0; y < 400; ++y)
        for (int x = 0; x < 400; ++x)
            different += std::abs(Red(square->At(2 * x, y)) - Red(narrow->At(x, y))) > 150;
    EXPECT_LT(different, 400);
}

// Varies the width of a caption in small steps, so that a line is at some step just about to take
// one more word. At each step the text must end at the same place in small frames as in the full
// one.
TEST(RenderCompositor, LinesBreakAtTheSameWordsInEverySize)
{
    Scene scene;
    scene.content.sequence.videoFormat = {.width = 1920, .height = 1080, .frameRate = 10};
    scene.layers.clear();
    CString text;
    // Many short words give many possible breaks, so even a small error in measuring changes a
    // line.
    for (int i = 0; i < 300; ++i) text += "l ";
    // Returns the rightmost column with blue in it, converted to a frame width of 1920. Rows are
    // searched only from the best column so far, since nothing to the left can change the result.
    // The background is black because there are no layers.
    const auto rightEdge = [&](CSize size) {
        const SharedImage frame = scene.Compose(size);
        int right = 0;
        for (int y = 0; y < size.cy; ++y)
            for (int x = right; x < size.cx; ++x)
                if (Blue(frame->At(x, y)) > 100) right = x;
        return 1920.0 * right / size.cx;
    };
    // A step of 0.05 percent is about one pixel of a frame that is 1920 wide.
    for (float width = 50; width < 51; width += 0.05f) {
        scene.content.captions = {{0,
                                   5000,
                                   {.text = text,
                                    .font{{40}, "Arial"},
                                    .displayRect = {10, 10, width, 60},
                                    .outlineColor = ToColorRef(blue),
                                    .textColor = ToColorRef(blue),
                                    .backColor = -1,
                                    .align = 0}}};
        const double expected = rightEdge({1920, 1080});
        // One pixel of the frame 853 wide counts as 2.25 here, so the tolerance allows between two
        // and three of them. It must stay below the width of one word with its space, or a wrong
        // break would pass.
        for (const CSize size : {CSize(853, 480), CSize(854, 480), CSize(1366, 768)})
            EXPECT_NEAR(rightEdge(size), expected, 6) << width << "% of " << size.cx;
    }
}

// A letter, and screenshots of two screens.
TEST(RenderCompositor, ABlurHidesTextInEverySource)
{
    const struct
    {
        int width, height, letter;
        FloatRect crop;
    } cases[]{{4032, 3024, 60},
              {3840, 2160, 36},
              {1920, 1080, 18},
              {1920, 1080, 100},
              {3840, 2160, 36, {10, 10, 12, 12}}};
    for (const auto& [width, height, letter, crop] : cases) {
        PixelImage page = PixelImage::Filled(width, height, white);
        CString text;
        // Makes about enough characters to fill two thirds of the page. Because 7 and 11 have no
        // common divisor, i * 7 % 11 takes all eleven characters before it repeats: 0, 7, 3, 10
        // and so on.
        for (int i = 0; i < width * height / letter / letter * 2 / 3; ++i) text += "Kennwort7Ab"[i * 7 % 11];
        WriteText(page, {0, 0}, {text, {{letter}, "Arial"}, float(letter), width, height, 0}, black);
        Scene scene;
        scene.content.sequence.videoFormat = {.width = width, .height = height, .frameRate = 10};
        scene.Main().pictureProps.crop = crop;
        scene.layers[0].picture = PictureOf(std::move(page));
        // Returns how much a letter differs from the paper on both sides.
        const double enlarged = crop.IsEmpty() ? 1 : 100 / crop.width;
        // Compares a pixel with the average of two others at the same distance to its left and
        // right. A dark stroke on white paper gives up to 255, while an even slope such as 10, 20,
        // 30 gives 0, so soft shades left by a blur don't count as text. Three distances cover
        // thin strokes and whole letters, and they grow with a crop: 12 percent enlarges letters
        // 100 / 12 = 8.3 times.
        const auto contrast = [&] {
            const SharedImage frame = scene.Compose({width, height});
            int most = 0;
            for (const double part : {0.1, 0.2, 0.4})
                for (int y = height / 4; y < height / 3; y += 3)
                    for (int x = width * 3 / 8; x < width * 5 / 8; ++x) {
                        const int way = int(letter * enlarged * part);
                        most = std::max(most,
                                        std::abs(2 * Green(frame->At(x, y)) - Green(frame->At(x - way, y)) -
                                                 Green(frame->At(x + way, y))) /
                                            2);
                    }
            return most;
        };
        // Proves that the measure finds the text while it is readable. Otherwise the low value
        // below could come from an empty part of the page.
        EXPECT_GT(contrast(), 150) << width << ", " << letter;
        scene.content.sequence.tracks[1].effectSet.entries = {
            {.rect = {10, 10, 90, 90},
             .effectId = EffectId::Blur,
             .params = DefaultEffectParams(EffectId::Blur)}};
        // The samples lie between 3/8 and 5/8 of the width and between a quarter and a third of
        // the height, far from the edges of the blurred rectangle. The limit of 3 leaves room for
        // rounding only.
        EXPECT_LE(contrast(), 3) << width << ", " << letter;
    }
}

TEST(RenderCompositor, TheCursorBelongsToTheRecordingsPicture)
{
    ProjectFixture fixture;
    fixture.Append(
        fixture.Source("own.wqz", TestRecording{.sampleRate = 0, .cursor = LoadCursorW(nullptr, IDC_ARROW)}),
        0, 1000);
    SourceFaults faults;
    LayerReader reader(faults);
    // Reads the layer without composing it, so the cursor must already be part of the picture.
    // at(0) throws if the reader returns no layer.
    const auto count = [&](int64_t ms, bool withCursor, Pixel color) {
        return CountOf(*reader.Read(fixture.project.Content(), ms * 1000, withCursor).at(0).picture->Pixels(),
                       color);
    };
    // The arrow changes the number of white pixels, so equal numbers would mean that the switch
    // has no effect.
    EXPECT_NE(count(0, true, white), count(0, false, white));

    fixture.project.Preview([](ProjectContent& content) {
        content.cursorEffects = {{.startMs = 500, .decoration = {1, ToColorRef(blue), 60, 60}}};
    });
    EXPECT_EQ(count(480, true, blue), 0);
    EXPECT_GT(count(520, true, blue), 100);
    // The decoration shows from 500 ms on, even when the cursor itself is left out.
    EXPECT_GT(count(520, false, blue), 100);
}

// The caption is red and in the upper left corner, from which the effect zooms away.
TEST(RenderCompositor, AZoomKeepsTheCaptionOfARecording)
{
    ProjectFixture fixture;
    const CString settings = fixture.SourcePath("own.wqz") + ".ini";
    WriteProfileStrings(settings, "UserInfoEdit",
                        {{"xianshiwenzi", "1"},
                         {"shuipingjuli", "250"},
                         {"chuizhijuli", "250"},
                         {"shifouxianshiwenzibeijingse", "1"},
                         {"beijingse", "255"},
                         {"xianshineirong", "."}});
    fixture.Append(fixture.Source("own.wqz", TestRecording{.sampleRate = 0, .player = {{"putong", "1"}}}), 0,
                   1000);
    ProjectContent content = fixture.project.Content();
    SourceFaults faults;
    LayerReader reader(faults);
    // Composes anew at each call and refers to the local content, so the changes made below take
    // effect. The content is a copy, and the project of the fixture stays as it is.
    const auto redAt = [&](int x, int y, bool withCursor = true) {
        const SharedImage frame =
            ComposeFrame(content, fixture.Libraries(), 0, {320, 240}, reader.Read(content, 0, withCursor))
                ->Pixels();
        return frame->At(x, y) == red;
    };
    EXPECT_TRUE(redAt(40, 50) && !redAt(90, 50));
    EXPECT_TRUE(redAt(40, 50, false)) << "the still preview lacks what the film shows";
    Track& track = content.sequence.tracks[ProjectFixture::Main];
    track.effectSet.entries = {{.durationMs = 1000, .rect = {50, 50, 100, 100}}};
    // The zoom shows only the lower right quarter, in which the caption does not lie. It must
    // nevertheless stay at its old place and size.
    EXPECT_TRUE(redAt(40, 50) && !redAt(90, 50));
    track.items[0].pictureProps.placement = {50, 50, 50, 50};
    // The clip has half the size and starts at (160, 120), so the caption's point (40, 50) moves
    // to (160 + 20, 120 + 25).
    EXPECT_TRUE(redAt(180, 145) && !redAt(40, 50)) << "a small clip has it inside";
    // The clip is now 640 x 480 and its upper left corner is outside at (-320, -240). The caption
    // would be cut off if it simply moved with the clip.
    track.items[0].pictureProps.placement = {-100, -100, 200, 200};
    EXPECT_TRUE(redAt(40, 50)) << "a clip that is larger than the frame shows it completely";

    // What the user has put on the caption hides it, at every place of the clip.
    track.items[0].pictureProps.placement = {};
    const TimelineItem plain = track.items[0];
    // Tries each effect that can cover something with five states of the clip: unchanged, small,
    // cropped, flipped and turned. The point in each row is where the caption is in the finished
    // frame.
    for (int effect = 0; effect < effectCount; ++effect)
        for (const auto& [x, y, change] :
             std::initializer_list<std::tuple<int, int, void (*)(TimelineItem&)>>{
                 {40, 50, [](TimelineItem&) {}},
                 {180, 145,
                  [](TimelineItem& clip) {
                      clip.pictureProps.placement = {50, 50, 50, 50};
                  }},
                 {40, 50,
                  [](TimelineItem& clip) {
                      clip.pictureProps.crop = {40, 40, 60, 60};
                  }},
                 {40, 50, [](TimelineItem& clip) { clip.pictureSettings.flipHorizontal = 1; }},
                 {40, 50, [](TimelineItem& clip) { clip.pictureSettings.quarterTurns = 2; }}}) {
            if (!EffectLibrary::Covers(effect)) continue;
            // Starts again from the plain clip, so the changes don't add up.
            track.items[0] = plain;
            change(track.items[0]);
            // Must be made after the change, because it converts between the frame and the clip as
            // it is now placed, cropped, flipped or turned.
            const ShownPlace place(content.sequence, ProjectFixture::Main, track.items[0]);
            // Dividing by 3.2 and 2.4 converts pixels of a 320 x 240 frame to percent. The
            // rectangle lies around the point: for (40, 50) it covers 0.5 to 25.5 percent of the
            // width and 0.8 to 40.8 percent of the height.
            const FloatRect around = place.ToPicture({x / 3.2f - 12, y / 2.4f - 20, 25, 40});
            EffectEntry cover{.durationMs = 1000, .effectId = effect, .params = DefaultEffectParams(effect)};
            // An effect gets its place in one of three ways. Here startX and startY take the
            // corner, and endX and endY the width and height. A badge takes four edges, and other
            // effects use the rectangle of their entry. The settings are copies, so they must be
            // stored back.
            if (EffectLibrary::IsPlacedBySettings(effect)) {
                ShapeSettings shape = cover.params.As<ShapeSettings>();
                shape.startX = around.x;
                shape.startY = around.y;
                shape.endX = around.width;
                shape.endY = around.height;
                cover.params.Store(shape);
            } else if (effect == EffectId::Badge) {
                BadgeSettings badge = cover.params.As<BadgeSettings>();
                const PixelRect place = around.Pixels();
                badge.left = place.left;
                badge.top = place.top;
                badge.right = place.right;
                badge.bottom = place.bottom;
                cover.params.Store(badge);
            } else {
                cover.rect = around.Pixels();
            }
            track.effectSet.entries = {};
            // The caption has to be visible without the cover, or the next check would prove
            // nothing.
            EXPECT_TRUE(redAt(x, y)) << effect;
            track.effectSet.entries = {cover};
            EXPECT_FALSE(redAt(x, y) || redAt(x, y, false)) << effect;
            track.effectSet.entries[0].rect = {95, 95, 100, 100};
            // Moved to the far corner, the blur no longer lies over the caption, which must come
            // back. This shows that it was hidden by the place of the effect and not by its mere
            // presence.
            if (effect == EffectId::Blur) {
                EXPECT_TRUE(redAt(x, y)) << "a blur beside it";
            }
        }
}

TEST(RenderCompositor, AsksADiskOnceForAllFramesButAgainForAStillOne)
{
    ProjectFixture fixture(320, 180);
    const CString photo = fixture.SourcePath("photo.bmp"), logo = fixture.SourcePath("logo.bmp");
    ASSERT_TRUE(WritePlain(photo, Colors::Red) && WritePlain(logo, Colors::Blue));
    fixture.Append(BuildItemsFromMedia(photo), 0, 1000);
    ProjectContent content = fixture.project.Content();
    content.callouts = {{.shapeKey = CString(pictureCalloutKey), .imagePath = logo, .rect = {0, 0, 50, 50}}};
    SourceFaults faults;
    LayerReader reader(faults);

    // Static, because a lambda without captures can use these and still become a function pointer.
    // They are set again below since a static is initialized only once, even if the test is
    // repeated in the same process.
    static std::atomic<int> questions;
    static decltype(&GetFileAttributesExW) system;
    questions = 0;
    // Must be taken before the imports are replaced, so that the lambda calls the real function
    // and not itself.
    system = &GetFileAttributesExW;
    decltype(system) counting = [](LPCWSTR path, GET_FILEEX_INFO_LEVELS level, LPVOID facts) {
        ++questions;
        return system(path, level, facts);
    };
    ReplaceImports(nullptr, system, counting);
    // 25 frames of 40 ms make one second of the clip, read by one reader as in a production.
    for (int frame = 0; frame < 25; ++frame)
        ComposeFrame(content, fixture.Libraries(), frame * 40000, {320, 180},
                     reader.Read(content, frame * 40000, false));
    ReplaceImports(nullptr, counting, system);
    // One question for the photo and one for the logo, instead of two for each of the 25 frames.
    EXPECT_EQ(questions, 2);

    // The first round uses the colours that the reader already knows. The second one writes new
    // colours to the same paths, so a still frame made from remembered pictures would fail.
    for (const auto& [ofPhoto, ofLogo] :
         {std::pair(Colors::Red, Colors::Blue), {Colors::Green, Colors::Yellow}}) {
        ASSERT_TRUE(WritePlain(photo, ofPhoto) && WritePlain(logo, ofLogo));
        const SharedImage still = MakeStillFrame({std::make_shared<ProjectContent>(content), 0, {320, 180}},
                                                 fixture.Libraries(), reader);
        // (240, 135) is beyond the logo, which covers the upper left quarter, and (80, 45) is the
        // middle of the logo. The mask removes the alpha byte, which the plain colours don't have.
        EXPECT_EQ(still->At(240, 135) & 0xFFFFFF, ofPhoto);
        EXPECT_EQ(still->At(80, 45) & 0xFFFFFF, ofLogo);
    }
}

TEST(RenderCompositor, ReadsOnWhenADiskIsConnectedAgain)
{
    ProjectFixture fixture;
    fixture.Append(fixture.Source("own.wqz", TestRecording{.sampleRate = 0}), 0, 4000);
    SourceFaults faults;
    LayerReader reader(faults);
    // Returns the number that is drawn into the first row of each recorded frame, or -1 if there
    // is no picture. The recording has 25 frames per second, so 2000 ms is frame 50.
    const auto numberAt = [&](int64_t ms) {
        const SharedPicture picture = reader.Read(fixture.project.Content(), ms * 1000, true).at(0).picture;
        return picture ? FrameNumber(picture->Pixels()->Row(0), 320, 240) : -1;
    };
    EXPECT_EQ(numberAt(0), 0);

    // Files that were open when the disk was disconnected can't be read any more.
    static std::atomic<bool> isConnected;
    static std::set<HANDLE> lostFiles;
    static decltype(&ReadFile) system;
    isConnected = false;
    system = &ReadFile;
    decltype(system) reading = [](HANDLE file, LPVOID data, DWORD count, LPDWORD read, LPOVERLAPPED place) {
        // A handle used while the disk is away stays lost after the disk is back. Reading can only
        // succeed again if the reader closes the file and opens it anew.
        if (!isConnected) lostFiles.insert(file);
        if (!lostFiles.contains(file)) return system(file, data, count, read, place);
        SetLastError(ERROR_DEVICE_NOT_CONNECTED);
        return FALSE;
    };
    // The next file that is opened can get the same handle.
    static decltype(&CloseHandle) systemClose;
    systemClose = &CloseHandle;
    decltype(systemClose) closing = [](HANDLE file) {
        // Forgotten before it is closed, since the system may give the same value to another file
        // as soon as the handle is free.
        lostFiles.erase(file);
        return systemClose(file);
    };
    ReplaceImports(nullptr, system, reading);
    ReplaceImports(nullptr, systemClose, closing);
    EXPECT_NE(numberAt(2000), 50);
    // The failed read must be reported, and as one fault only.
    EXPECT_EQ(faults.TakeNew().size(), 1u);
    isConnected = true;
    // The reader need not try again at once, so the test repeats the question until the right
    // frame comes.
    EXPECT_TRUE(WaitUntil([&] { return numberAt(2000) == 50; }));
    EXPECT_EQ(numberAt(3000), 75);
    ReplaceImports(nullptr, closing, systemClose);
    ReplaceImports(nullptr, reading, system);
}

// The recording has small frames, and pictures of pressed keys that need hundreds of megabytes.
TEST(RenderCompositor, ManyVisibleClipsKeepNoLargeKeysInTheMemory)
{
    // A picture with this side has 5792 * 5792 * 4 = 134189056 bytes, just under 128 MB.
    constexpr int side = 5792, others = 5;
    ProjectFixture fixture;
    const CString path = fixture.SourcePath("keys.wqz"), plain = fixture.SourcePath("plain.bmp");
    ASSERT_TRUE(
        WritePlain(plain, Colors::Yellow) &&
        ReplaceWholeFile(path, BlankRecording(320, 240, 25, 25, CStringArray(2, BlankPng(side, side)))));
    ProjectContent content{Sequence::WithTracks(std::initializer_list<TrackType>{TrackType::Video})};
    content.sequence.tracks[0].items = BuildItemsFromMedia(path);
    for (int i = 0; i < others; ++i) {
        // Each new track is inserted at index 0 and moves the recording one further. In the end it
        // is the last track, and its layer is the last one too.
        content.sequence.AddTrack(0, TrackType::Video);
        content.sequence.tracks[0].items = {Clip(ItemKind::Picture, 0, 1000, plain)};
    }
    // Returns the memory that the process has reserved for itself, including what is not in
    // physical memory at the moment.
    const auto usedBytes = [] {
        PROCESS_MEMORY_COUNTERS memory{sizeof memory};
        GetProcessMemoryInfo(GetCurrentProcess(), &memory, sizeof memory);
        return int64_t(memory.PagefileUsage);
    };
    // Taken after the files were written and before the reader exists, so the difference is what
    // reading has left behind.
    const int64_t before = usedBytes();
    SourceFaults faults;
    LayerReader reader(faults);
    const std::vector<Layer> layers = reader.Read(content, 0, true);
    ASSERT_EQ(layers.size(), size_t(others + 1));
    EXPECT_EQ(layers.back().picture->Overlays().size(), 1u) << "the pressed key is still visible";
    // The limit leaves room for one key of full size. Two of them would take about 256 MB and
    // fail.
    EXPECT_LT(usedBytes() - before, 130ll << 20);
}

// A production would otherwise reduce its pictures, and open its films again for each frame.
TEST(RenderCompositor, ThePreviewsLargePicturesTakeNoMemoryFromAProduction)
{
    ProjectFixture fixture;
    constexpr int side = 5792;
    // Writes one large picture for each name and stacks them on separate tracks, the last name at
    // index 0. A failed write is only noted with EXPECT_TRUE, because ASSERT_TRUE returns without
    // a value and can't be used in a lambda that returns the content.
    const auto contentWith = [&](std::initializer_list<const char*> names) {
        ProjectContent content;
        for (const char* name : names) {
            const CString path = fixture.SourcePath(name);
            EXPECT_TRUE(ReplaceWholeFile(path, BlankPng(side, side)));
            content.sequence.AddTrack(0, TrackType::Video);
            content.sequence.tracks[0].items = {Clip(ItemKind::Picture, 0, 1000, path)};
        }
        return content;
    };
    SourceFaults faults;
    // The two readers share nothing here but the list of faults. The preview is still alive with
    // what it has kept when the production reads.
    LayerReader preview(faults), production(faults);
    EXPECT_EQ(preview.Read(contentWith({"1.png", "2.png", "3.png"}), 0, true).back().picture->Width(), side);
    // The preview has just read three pictures of almost 128 MB each. If both readers counted
    // against one limit, the production's picture would come back smaller than its file.
    EXPECT_EQ(production.Read(contentWith({"4.png"}), 0, true).at(0).picture->Width(), side);
}
