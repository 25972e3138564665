// Measures the time that each effect, transition and overlay needs for a frame. Adjacent pixels of the frames
// always differ, which is the worst case.
#include <gtest/gtest.h>

#include "editor/effects/frames/effectid.h"
#include "editor/effects/libraries.h"
#include "editor/effects/overlays/pictureitem.h"
#include "editor/effects/overlays/shapepath.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/effects/transitions/transitioneffect.h"
#include "tests/bench/timing.h"
#include "tests/editor/effects/testpictures.h"
#include "tests/support/folder.h"

namespace {

struct EffectsBench : testing::Test
{
    EffectsBench() { libraries.Load(NamedFolder(L"APP_FOLDER")); }

    // Returns the time of the fastest of several runs, each with a new frame, so that other programs don't
    // influence it.
    template<class Work>
    static double Milliseconds(const CString& name, const PixelImage& source, const Work& work)
    {
        std::vector<double> times;
        for (int run = 0; run < 10; ++run) {
            // The work draws into the frame, so a second run on the same one would start from a
            // changed picture. The copy is made outside the measured part.
            PixelImage frame = source.Copy();
            times.push_back(1000 * SecondsOf([&] { work(frame); }));
        }
        printf("%7.2f ms  %s\n", std::ranges::min(times), name.c_str());
        return std::ranges::min(times);
    }
    // Takes a copy because it sorts the values. It needs at least one, and for an even number it
    // returns the upper of the two in the middle: the third of four.
    static double Median(std::vector<double> values)
    {
        std::ranges::sort(values);
        return values[values.size() / 2];
    }

    DrawingLibraries libraries;
    const PixelImage small = Speckled(1280, 720), large = Speckled(1920, 1080);
};

} // namespace

TEST_F(EffectsBench, EveryEffect)
{
    // The loop uses the id as an index into the entries, so a library that wasn't loaded
    // completely has to stop the test here.
    ASSERT_EQ(libraries.effects.entries.size(), size_t(effectCount));
    std::vector<double> times;
    for (int id = 0; id < effectCount; ++id) {
        // Skipped effects add no time, so the median below covers just the offered ones.
        if (!EffectLibrary::IsOffered(id)) continue;
        EffectParams params = DefaultEffectParams(id);
        params.picturePath = NamedFolder(L"APP_FOLDER") + "\\Datas\\Effect\\DefaultImdr.dat";
        const bool cut = EffectLibrary::IsZoom(id);
        const PixelRect rect = small.Bounds().Part(cut ? PixelRect{10, 10, 80, 80} : PixelRect{});
        times.push_back(Milliseconds(
            Format("effect %d %s", id, libraries.effects.entries[id].title.c_str()), small,
            [&](PixelImage& frame) { libraries.effects.ApplyEffect(id, params, frame, rect, 2000); }));
        // The zoom effects and Magnify have to meet a much stricter goal than the others.
        CompareWithGoal("milliseconds for this effect", times.back(),
                        cut || id == EffectId::Magnify ? 15 : 100);
    }
    printf("%7.2f ms  the median effect\n", Median(times));
    // A few slow effects may take up to 100 ms each, but this goal keeps at least half of them
    // near 10 ms or below.
    CompareWithGoal("milliseconds for the median effect", Median(times), 10);
}

TEST_F(EffectsBench, EveryTransition)
{
    for (int code = 1; code <= transitionCount; ++code)
        CompareWithGoal("milliseconds for this transition",
                        Milliseconds(Format("transition %d", code), small,
                                     [&](PixelImage& frame) {
                                         // The frame starts as a copy of small, so both sides of
                                         // the transition show the same speckled picture. Codes
                                         // start at 1, unlike the ids of the effects.
                                         RenderTransition(frame, frame.Bounds(), small, code, 75, 100);
                                     }),
                        15);
}

TEST_F(EffectsBench, Overlays)
{
    const CalloutTextStyle style{
        .borderWidth = 4, .fillColor = 0xFFFFFF, .fillColor2 = 0x40C8FF, .fillKind = 2};
    const CalloutContent content{"Click here to open the settings", {{.height = 28}, "Arial"}};
    const CaptionStyle caption{.text =
                                   "Choose a folder for the recording, then press the red button to begin.",
                               .font = {{.height = 44}, "Arial"},
                               .transparency = 40,
                               .styleName = "look-subtitle"};
    const auto overlays = [&](PixelImage& frame) {
        // The callouts start at 100, 700 and 1300 and are 480 wide, so they don't overlap and end
        // at 1780, within the frame. They use the shapes 0, 5 and 10, so the library needs at
        // least eleven. The caption is drawn last, over them.
        for (int i = 0; i < 3; ++i)
            DrawCallout(frame, {100.f + i * 600, 200, 480, 270}, libraries.calloutShapes.at(i * 5).path,
                        style, content);
        libraries.captionStyles.DrawStyledText(frame, caption);
    };
    CompareWithGoal("milliseconds for the overlays",
                    Milliseconds("three callouts and a caption at 1080", large, overlays), 10);

    // This measurement and the two after it have no goal. Their times are printed for comparison
    // and can't fail the test.
    const PictureStyle webcam{.mask = {"circle"}, .shadow = {8, 6, 40, 0, 0, 0, 8}, .border = {6}};
    Milliseconds("a masked picture with border and shadow at 1080", large, [&](PixelImage& frame) {
        DrawPictureItem(frame, {PixelRect::At(1250, 680, 640, 360)}, small, webcam, libraries.masks);
    });
    // The frame is a copy of the picture named here and gives the target size, while the one
    // passed to DrawScaled() is the source. Each side grows by 1.5 here and shrinks by the same
    // factor below.
    Milliseconds("720 stretched to 1080", large,
                 [&](PixelImage& frame) { DrawScaled(frame, frame.Bounds(), small); });
    Milliseconds("1080 shrunk to 720", small,
                 [&](PixelImage& frame) { DrawScaled(frame, frame.Bounds(), large); });
}
