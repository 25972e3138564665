// Tests drawing with the shipped data files and the installed fonts. The results are saved as pictures.
#include <gtest/gtest.h>

#include <set>

#include "common/drawing/imagefiles.h"
#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effectsettings.h"
#include "editor/effects/libraries.h"
#include "editor/effects/overlays/imagetexts.h"
#include "editor/effects/overlays/pictureitem.h"
#include "editor/effects/overlays/shapepath.h"
#include "editor/effects/overlays/textoutline.h"
#include "editor/effects/pixels/bitmaps.h"
#include "spare/editor/dialogs/opaquebitmap.h"
#include "spare/editor/effects/dibimage.h"
#include "spare/editor/effects/effectvariants.h"
#include "spare/editor/effects/framecanvas.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/effects/transitions/transitioneffect.h"
#include "framework/dc.h"
#include "framework/file.h"
#include "framework/font.h"
#include "framework/wide.h"
#include "tests/editor/effects/testpictures.h"
#include "tests/editor/testeditor.h"
#include "tests/support/longnamedfont.h"
#include "tests/support/otherprogram.h"

namespace {

constexpr int cellWidth = 192, cellHeight = 108, labelHeight = 18;

// Collects labelled pictures in a grid for a look by eye. The file is written by the destructor,
// so the sheet is also saved when an ASSERT leaves the test early.
class ContactSheet
{
public:
    // The number of rows is rounded up: 17 cells in 8 columns need (17 + 7) / 8 = 3 rows. The
    // number of cells only fixes the size, so tests that skip entries may pass more than they add.
    ContactSheet(const char* name, int columns, int cells)
        : name(name), columns(columns),
          sheet(PixelImage::Filled(columns * (cellWidth + 4),
                                   (cells + columns - 1) / columns * (cellHeight + labelHeight), opaqueWhite))
    {
    }
    ~ContactSheet()
    {
        EXPECT_TRUE(SaveImageAs(*ToBitmap(sheet), "image/png",
                                NamedFolder(L"PICTURES_FOLDER") + "\\" + name + ".png"));
    }

    void Add(const PixelImage& picture, const CString& label)
    {
        // With 12 columns, picture 13 goes to column 1 of row 1, at 196, 126. The order of the
        // calls alone decides the place.
        const int x = count % columns * (cellWidth + 4), y = count / columns * (cellHeight + labelHeight);
        DrawScaled(sheet, PixelRect::At(x, y, cellWidth, cellHeight), picture);
        WriteText(sheet, {float(x), float(y + cellHeight)},
                  {label, {{}, "Arial"}, 13, cellWidth, labelHeight, 1}, opaqueBlack);
        ++count;
    }

private:
    const CString name;
    const int columns;
    PixelImage sheet;
    int count = 0;
};

// The fixture for tests with the shipped lists. The editor is declared before the libraries, so
// both exist when the constructor asks Places() for the program folder and loads from it.
struct ShippedDrawing : testing::Test
{
    ShippedDrawing() { libraries.Load(Places().programFolder); }

    // With times = 1 the sample has the size of a cell, so a contact sheet shows it unscaled.
    static PixelImage Sample(const CString& name, int times = 2)
    {
        return Scaled(*LoadPicture(Places().DataFile("Transitions\\" + name + ".dat")), times * cellWidth,
                      times * cellHeight);
    }
    // The rectangle is in percent: in a frame of 400 by 200 it covers 40 to 360 and 50 to 150. A
    // transparency of 100 hides the box behind the text but not the text.
    static CaptionStyle Caption(const CString& text)
    {
        return {.text = text,
                .font = {{.height = -40}, "Arial"},
                .displayRect = {10, 25, 80, 50},
                .transparency = 100};
    }
    // The frame and the drawing scale grow together, so a caption must look the same at any value
    // of times.
    PixelImage Captioned(const CaptionStyle& style, const MotionState& motion = {}, int times = 1) const
    {
        PixelImage frame = PixelImage::Filled(400 * times, 200 * times, pureBlue);
        libraries.captionStyles.DrawStyledText(frame, style, motion, float(times));
        return frame;
    }
    static Found Ink(const PixelImage& frame)
    {
        // The blue ground has no red, so only the text can pass this limit. The faint pixels of
        // its smoothed edges don't count.
        return FindPixels(frame, [&](int x, int y) { return Red(frame.At(x, y)) > 127; });
    }

    TestEditor editor;
    DrawingLibraries libraries;
};

} // namespace

TEST_F(ShippedDrawing, ListsAreCompleteAndHaveTheirPictures)
{
    // The numbers are lower limits, so lists may grow without a change here.
    const auto check = [](const auto& entries, size_t least) {
        EXPECT_GE(entries.size(), least);
        std::set<CString> keys;
        for (const LibraryEntry& entry : entries) {
            // Only "Unused" may occur more than once. Any other key identifies an entry and must
            // be unique within its list.
            EXPECT_TRUE(entry.key == "Unused" || keys.insert(entry.key).second) << entry.key;
            EXPECT_TRUE(!entry.title.empty() && entry.key.size() <= 36) << entry.key;
            // An entry may do without a thumbnail, but one that is named must load.
            EXPECT_TRUE(entry.thumbnail.empty() || LoadPicture(entry.thumbnail)) << entry.thumbnail;
        }
    };
    check(libraries.effects.entries, effectCount);
    EXPECT_EQ(std::set(libraries.effects.typeKeys.begin(), libraries.effects.typeKeys.end()).size(),
              effectCount);
    for (const CString& key : libraries.effects.typeKeys) EXPECT_EQ(key.size(), 36u);
    check(libraries.effects.patterns, 8);
    check(libraries.masks.entries, 11);
    check(libraries.motions.entries, 11);
    check(libraries.captionMotions.entries, 11);
    check(libraries.captionStyles.entries, 11);
    check(libraries.calloutShapes, 16);
    check(libraries.transitions, transitionCount);
    // Above 0 means that the key was found and isn't the first shape of the list.
    EXPECT_GT(IndexOfKey(libraries.calloutShapes, textCalloutKey), 0);
    EXPECT_GT(IndexOfKey(libraries.calloutShapes, pictureCalloutKey), 0);

    // Loading from a folder without data must empty the lists instead of keeping the earlier
    // entries.
    libraries.Load(editor.folder.path);
    EXPECT_TRUE(libraries.effects.entries.empty() && libraries.masks.entries.empty() &&
                libraries.transitions.empty());
}

TEST_F(ShippedDrawing, EveryEffectIsVisible)
{
    ContactSheet sheet("effects", 10, effectCount);
    const PixelImage landscape = Sample("TransFrom");
    for (int id = 0; id < effectCount; ++id) {
        // Skipped effects take no cell, so the last cells of the sheet may stay white.
        if (!EffectLibrary::IsOffered(id)) continue;
        EffectParams params = DefaultEffectParams(id);
        // The path is set for each effect, whether it shows a picture or not, so no list of
        // picture effects is needed here.
        params.picturePath = Places().DataFile("Effect\\DefaultImdr.dat");
        PixelImage frame = landscape.Copy();
        libraries.effects.ApplyEffect(id, params, frame, frame.Bounds().Part({10, 10, 90, 90}), 2000);
        // Differences of up to 2 levels don't count, so mere rounding can't pass for an effect.
        EXPECT_GT(Differences(frame, landscape, 2).count, 50) << id;
        sheet.Add(frame, Format("%d %s", id, libraries.effects.entries.at(id).title.c_str()));
    }
}

TEST_F(ShippedDrawing, ParticlesKeepTheirStoredSize)
{
    // The picture is 31 by 7, an unusual shape that the default size of the settings is unlikely
    // to match by chance.
    EffectParams params = DefaultEffectParams(EffectId::PictureParticles);
    params.picturePath = editor.folder.path + "\\particle.png";
    ASSERT_TRUE(SaveImageAs(*ToBitmap(PixelImage::Filled(31, 7, pureRed)), "image/png", params.picturePath));
    const auto redWith = [&](int width, int height) {
        // Params keep what the previous call stored. Both sizes are set each time, so the calls
        // don't influence each other.
        auto settings = params.As<ParticleSettings>();
        settings.width = width;
        settings.height = height;
        params.Store(settings);
        PixelImage frame = PixelImage::Filled(2000, 1500, opaqueBlack);
        libraries.effects.ApplyEffect(EffectId::PictureParticles, params, frame, {0, 0, 1900, 1400}, 0);
        return FindColor(frame, pureRed).count;
    };
    // A size of 0 stands for the size of the picture itself.
    EXPECT_EQ(redWith(0, 0), redWith(31, 7));
    // The particles have three times the area, but they may overlap or leave the frame, so only
    // half as much more is demanded.
    EXPECT_GT(redWith(60, 20), 1.5 * redWith(20, 20));
}

TEST_F(ShippedDrawing, EveryTransitionChangesWithTime)
{
    ContactSheet sheet("transitions", 12, 3 * transitionCount);
    const PixelImage from = Sample("TransFrom", 1), to = Sample("TransTo", 1);
    // Codes count from 1 and the list from 0, hence the code - 1 below.
    for (int code = 1; code <= transitionCount; ++code) {
        std::vector<PixelImage> frames;
        for (const int step : {25, 50, 75}) {
            // The copy of the first picture is drawn over in place. The reference from
            // emplace_back is only used within this call, as the next one may move the elements.
            RenderTransition(frames.emplace_back(from.Copy()), from.Bounds(), to, code, step, 100);
            sheet.Add(frames.back(),
                      Format("%d %s %d", code, libraries.transitions.at(code - 1).title.c_str(), step));
        }
        // Compares the pictures at 50 and 75 percent. A transition that stops halfway or only
        // switches once at the start would fail.
        EXPECT_GT(Differences(frames[1], frames[2]).count, 500) << code;
    }
}

TEST_F(ShippedDrawing, EveryShapeMaskAndStyleIsVisible)
{
    // One cell for each entry of the three lists.
    ContactSheet sheet("overlays", 8,
                       int(libraries.calloutShapes.size() + libraries.masks.entries.size() +
                           libraries.captionStyles.entries.size()));
    const PixelImage landscape = Sample("TransFrom", 1), window = Sample("TransTo", 1);
    // Draws an entry over a fresh copy of the landscape. More than 1000 of its 20736 pixels must
    // change before the picture is added to the sheet.
    const auto add = [&](const LibraryEntry& entry, const auto& draw) {
        PixelImage frame = landscape.Copy();
        draw(frame);
        EXPECT_GT(Differences(frame, landscape).count, 1000) << entry.title;
        sheet.Add(frame, entry.title);
    };
    for (const CalloutShape& shape : libraries.calloutShapes)
        add(shape, [&](PixelImage& frame) {
            const CalloutTextStyle style{.borderWidth = 2,
                                         .borderColor = 0x203040,
                                         .fillColor = 0xE0FFFF,
                                         .gradientType = GradientVertical,
                                         .fillColor2 = 0x40C8FF,
                                         .fillKind = 2};
            DrawCallout(frame, {26, 12, 140, 84}, shape.path, style,
                        {"Click 这里", {{.height = 12}, "Arial"}});
        });
    for (const Mask& mask : libraries.masks.entries)
        add(mask, [&](PixelImage& frame) {
            const PictureStyle style{.mask = {mask.key},
                                     .shadow = {5, 4, 40, 0, 0, 0, 8},
                                     .border = {3, 0, 0, 0, 0xFFFFFF, 0x80FFFF, 1}};
            // This rectangle gives right and bottom, 166 and 91, while the one of the callouts
            // above gives width and height, 140 and 84.
            DrawPictureItem(frame, {{26, 12, 166, 91}}, window, style, libraries.masks);
        });
    for (const CaptionStyleEntry& look : libraries.captionStyles.entries)
        add(look, [&](PixelImage& frame) {
            CaptionStyle style = Caption("Caption");
            style.styleName = look.key;
            // The half transparent box changes many pixels by itself, so plain looks with few
            // letter pixels pass the limit too.
            style.transparency = 50;
            libraries.captionStyles.DrawStyledText(frame, style);
        });
}

TEST_F(ShippedDrawing, MostMotionsEndAtTheOriginalPosition)
{
    const PixelRect frame{0, 0, 640, 360}, own{101, 50, 302, 171};
    for (const MotionPresetLibrary* library : {&libraries.motions, &libraries.captionMotions})
        for (const MotionPreset& motion : std::span(library->entries).subspan(1)) {
            // At rest means the own rectangle, unturned and fully opaque.
            const auto rests = [&](float time) {
                const MovedOverlay moved = ApplyMotion({&motion, time}, own, frame);
                return moved.rect == own && moved.angle == 0 && moved.opacity == 255;
            };
            // Motions that leave are told by a key ending in "out" or by a path with more than two
            // points. The key is tested first, so the path of an "out" motion is never asked for.
            const bool leaves = motion.key.ends_with("out") || motion.items.at(0).points.size() > 2;
            // 1.5 is after the end, where ApplyMotion keeps the last state. Motions that come in
            // must have arrived exactly.
            EXPECT_EQ(rests(1.5f), !leaves) << motion.key;
            // A motion that is at rest both near its start and shortly before its end would hardly
            // be seen.
            EXPECT_FALSE(rests(0.04f) && rests(0.9f)) << motion.key;
        }
}

TEST_F(ShippedDrawing, CaptionsHaveTheRightPositionSizeAndBox)
{
    CaptionStyle style = Caption("HHH");
    const PixelRect left = Ink(Captioned(style)).bounds;
    // Capitals of Arial are about 0.72 of the font height: 40 * 0.72 is about 29 pixels.
    EXPECT_NEAR(left.Height(), 29, 2);
    // The box starts at column 40. The rest is the inner margin of the text and the space before
    // the first letter.
    EXPECT_NEAR(left.left, 48, 8);
    EXPECT_NEAR((left.top + left.bottom) / 2, 100, 4);
    style.align = 8;
    // Alignment 8 is the lower right corner, so the distance to the right edge, 360, is again
    // about 8.
    EXPECT_NEAR(Ink(Captioned(style)).bounds.right, 352, 8);
    EXPECT_GT(Ink(Captioned(style)).bounds.top, 104);

    // At twice the size, the picture and the line breaks are the same.
    style.text = "Two lines that break somewhere";
    // The double size is reduced and compared with the normal one. The wide tolerance allows for
    // smoothed edges, but a different line break would change far more than 20 pixels.
    EXPECT_LE(Differences(Scaled(Captioned(style, {}, 2), 400, 200), Captioned(style), 90).count, 20);

    // With a transparency of 0 the box is solid, and its bounds show how the percentages become
    // pixels.
    style.transparency = 0;
    EXPECT_EQ(FindColor(Captioned(style), opaqueBlack).bounds, (PixelRect{40, 50, 360, 150}));
    // Both key frames are equal, so the state at 0.3 is known: half the size around the centre
    // 200, 100, which is 160 by 50, and half the opacity, which leaves 128 of the blue. Without a
    // path, the centre stays.
    const MotionPreset halved{{}, {{0, 0.5f, 0.5f, 0, 50}, {1, 0.5f, 0.5f, 0, 50}}};
    EXPECT_EQ(FindColor(Captioned(style, {&halved, 0.3f}), Rgb(0, 0, 128)).bounds,
              (PixelRect{120, 75, 280, 125}));
    // The colour -1 means that there is no box at all, whatever the transparency.
    style.backColor = -1;
    EXPECT_EQ(FindColor(Captioned(style), opaqueBlack).count, 0);
    style.styleName = "look-poster";
    const PixelImage poster = Captioned(style);
    // The look draws its second colour about 3 rows further down than the white letters.
    EXPECT_NEAR(FindColor(poster, Rgb(0xD8, 0x41, 0x2F)).bounds.bottom -
                    FindColor(poster, opaqueWhite).bounds.bottom,
                3, 1);
}

TEST_F(ShippedDrawing, TextsShowInAnyFontAndLanguage)
{
    for (const char* face : {"", "System", "No such face"}) {
        CaptionStyle style = Caption("HHH");
        style.font.face = face;
        // Usable() may replace a font by one of height 16, whose capitals are about 12 pixels
        // high. Otherwise the requested height of 40 must be kept, also with a substitute face.
        EXPECT_NEAR(Ink(Captioned(style)).bounds.Height(), style.font.Usable().height == 16 ? 12 : 29, 2)
            << face;
    }
    CaptionStyle bold = Caption("HHH");
    bold.font.weight = FW_BOLD;
    EXPECT_GT(Ink(Captioned(bold)).count, Ink(Captioned(Caption("HHH"))).count * 1.2);
    // If the font had no such letters, both texts would consist of the same boxes.
    EXPECT_GT(Differences(Captioned(Caption("字幕")), Captioned(Caption("你好"))).count, 300);

    PixelImage frame = PixelImage::Filled(400, 200, pureBlue);
    // The rectangle is in percent and starts in the middle of the frame. It covers columns 200 to
    // 400, and the letter is centred at 300.
    DrawTextsOnImage(frame, {{FloatRect{50, 50, 50, 50}}}, {{CString("H")}});
    EXPECT_NEAR(Ink(frame).bounds.left + Ink(frame).bounds.Width() / 2, 300, 4);
    EXPECT_EQ(FromLogFont(ToLogFont(bold.font)), bold.font);
}

TEST_F(ShippedDrawing, SentencesAreOrderedLikeTheirScript)
{
    // The full stop is at the end of the sentence.
    for (const auto& [text, stopsAtLeft] : {std::pair("שלום שלום.", true), {"Hello hello.", false}}) {
        const PixelImage frame = Captioned(Caption(text));
        const PixelRect ink = Ink(frame).bounds;
        // Counts the ink in a strip 5 pixels wide. At the end with the full stop, the strip holds
        // only a dot and has less ink than the strip at the other end, which cuts through a
        // letter.
        const auto inkIn = [&](int left) {
            return Ink(const_cast<PixelImage&>(frame).Part({left, ink.top, left + 5, ink.bottom})).count;
        };
        const int left = inkIn(ink.left), right = inkIn(ink.right - 5);
        // Hebrew runs from right to left, so its sentence ends at the left.
        EXPECT_EQ(left < right, stopsAtLeft) << text << ": " << left << " and " << right;
    }
}

// The second line begins with a Latin word. The full stop, which is the smallest figure, must be at its left
// end.
TEST_F(ShippedDrawing, AWrappedSentenceKeepsItsDirection)
{
    const Figures figures = TextOutline({.text = "שלום שלום שלום HTMLHTML שלום.",
                                         .font = {{.height = -20}, "Arial"},
                                         .emSize = 20,
                                         .width = 177,
                                         .height = 90});
    const auto heightOf = [](const Figure& figure) {
        const auto [top, bottom] = std::ranges::minmax_element(figure, {}, &FloatPoint::y);
        return bottom->y - top->y;
    };
    // Without a figure there would be no smallest one to look at below, so the test must end here.
    ASSERT_FALSE(figures.empty());
    const Figure& stop = *std::ranges::min_element(figures, {}, heightOf);
    // The figure must be both at the left edge and below the first line, whose height is about 20.
    EXPECT_LT(stop[0].x, 20);
    EXPECT_GT(stop[0].y, 25);
}

TEST_F(ShippedDrawing, NoLineBeginsWithAFullStop)
{
    // The range covers texts that fill one line and go over to the next at different places,
    // including those where the full stop would just miss its line.
    for (int letters = 6; letters < 24; ++letters) {
        CString text;
        for (int i = 0; i < letters; ++i) text += "口";
        const PixelImage frame = Captioned(Caption(text + "。"));
        const PixelRect ink = Ink(frame).bounds;
        // Takes the lowest 24 rows with ink as the last line. If the ink is lower than that, all
        // of it is taken.
        const int lastLine = std::max(ink.top, ink.bottom - 24);
        const PixelImage last =
            const_cast<PixelImage&>(frame).Part({ink.left, lastLine, ink.right, ink.bottom});
        EXPECT_GT(Ink(last).bounds.Width(), 20) << letters << ": the full stop alone is narrower";
    }
}

// The bars are the expected line breaks. The font has no such letters and shows boxes of the same width, of
// which a line has room for the given number.
TEST_F(ShippedDrawing, LinesBreakBetweenWordsWithoutSpacesAndNeverInsideACharacter)
{
    // The zero width space in the first text marks a possible break without showing anything. The
    // second text may break after its punctuation mark, and the third only before a whole
    // syllable, although vowel signs follow the consonants as separate characters.
    const std::pair<CString, int> cases[]{{"ភាសា\u200B|ខ្មែរ", 7}, {"မြန်မာ၊|မြန်မာ", 9}, {"ກິກິ|ກິ", 5}};
    for (const auto& [lines, room] : cases) {
        TextLayout layout{
            .text = lines, .font = {{.height = -20}, "Arial"}, .emSize = 20, .width = 1000, .height = 200};
        // The bars become real line breaks for the expected outline. Below, the breaks are
        // removed, and the layout must find the same places by itself.
        std::ranges::replace(layout.text, '|', '\n');
        const CClientDC screen(nullptr);
        // 192 points are 256 pixels at 96 dots per inch. Measuring at this size and scaling by 20
        // / 256 gives the width at size 20 with little rounding.
        const CFont font = MakeFont({.face = "Arial", .points = 192});
        const SelectGuard guard(screen, font);
        const float box = screen.TextSize("ກ").cx * 20 / 256.f;
        // The extra half box keeps rounding from deciding whether the last box fits. The layout
        // leaves a sixth of the font size free on each side, which is added here.
        layout.width = (room + 0.5f) * box + 2 * layout.emSize / 6;
        // Must come after the width is set, so that both outlines are made for the same width.
        const Figures expected = TextOutline(layout);
        std::erase(layout.text, '\n');
        // Two empty outlines would be equal as well, and the comparison would prove nothing.
        EXPECT_FALSE(expected.empty());
        EXPECT_TRUE(TextOutline(layout) == expected) << lines;
    }
}

// The bars are the expected line breaks. The last letter has no room in the first line.
TEST_F(ShippedDrawing, AfterAnIdeographAWordBeginsTheNextLine)
{
    const CClientDC screen(nullptr);
    const CFont font = MakeFont({.face = "Arial", .points = 192});
    const SelectGuard guard(screen, font);
    // A word moves to the next line as a whole. A comma must not begin a line, so it takes the
    // ideograph before it along. The currency sign and the minus stay with their number, but after
    // a digit the same sign is a dash and the line may break behind it.
    for (const CString lines :
         {"请点击|Settings", "已保存。|Done", "请点|击,", "价格|￥5", "气温|－5", "５－|1"}) {
        TextLayout layout{
            .text = lines, .font = {{.height = -20}, "Arial"}, .emSize = 20, .width = 1000, .height = 200};
        std::ranges::replace(layout.text, '|', '\n');
        // Here the expected outline is made with the generous width, because only the real line
        // breaks should count.
        const Figures expected = TextOutline(layout);
        std::erase(layout.text, '\n');
        // Removes one byte, which is a whole letter only because each text ends with an ASCII
        // character.
        const CString first = layout.text.substr(0, layout.text.size() - 1);
        // Leaves room for the text without its last letter and the two margins, plus less than one
        // pixel that can't hold another letter.
        layout.width = Truncated(screen.TextSize(first).cx * 20 / 256.f + 2 * layout.emSize / 6) + 1;
        EXPECT_FALSE(expected.empty());
        EXPECT_TRUE(TextOutline(layout) == expected) << lines;
    }
}

// GDI+ knows neither fonts with PostScript outlines nor, as here, those that were installed after its start.
TEST_F(ShippedDrawing, UsesAFontThatOnlyGdiKnows)
{
    // Measures from the leftmost to the rightmost outline point. The start values are the opposite
    // edges of the layout, so an empty outline gives -200 and fails each check below.
    const auto widthOf = [](const CString& face) {
        float left = 200, right = 0;
        for (const Figure& letter : TextOutline(
                 {.text = "iii", .font = {{.height = -20}, face}, .emSize = 20, .width = 200, .height = 90}))
            for (const FloatPoint& point : letter) {
                left = std::min(left, point.x);
                right = std::max(right, point.x);
            }
        return right - left;
    };
    // In a font with equal widths, three narrow letters take much more room than in Arial. The
    // next check makes sure that a silent fallback to Arial would be noticed.
    const float expected = widthOf("Liberation Mono");
    EXPECT_GT(expected, widthOf("Arial") + 5);
    // The font stays installed as long as this object lives, so it must outlive the measurement.
    const LongNamedFont font(400);
    // Proves the condition of the test: if GDI+ knew the font, the way through GDI wouldn't be
    // used.
    ASSERT_NE(Gdiplus::FontFamily(Wide(font.name).c_str()).GetLastStatus(), Gdiplus::Ok);
    EXPECT_NEAR(widthOf(font.name), expected, 0.5);
}

TEST_F(ShippedDrawing, PixelsSurviveGdiAndFiles)
{
    FrameCanvas canvas(30, 20);
    const PixelImage numbered = Numbered(50, 50);
    ShowImage(canvas.Dc(), 2, 3, numbered.Part({10, 20, 17, 25}));
    // The part has 7 by 5 pixels and starts at 2, 3, so its last pixel is at 8, 7 and comes from
    // 16, 24. The next column is untouched.
    EXPECT_EQ(canvas.Image().At(8, 7), Born(16, 24));
    EXPECT_EQ(canvas.Image().At(9, 7), opaqueBlack);

    const CString path = editor.folder.path + "\\图.png";
    // The file doesn't exist yet. This failure must not be remembered, because the same path is
    // loaded successfully below.
    EXPECT_FALSE(CachedPicture(path));
    for (const bool hasAlpha : {false, true}) {
        // The second round writes a picture of another width to the same path, so the cache has to
        // notice that the file has changed.
        const PixelImage image = Speckled(7 + hasAlpha, 5, hasAlpha);
        ASSERT_TRUE(SaveImageAs(*ToBitmap(image), "image/png", path));
        // Two requests in a row must return the same object, not two equal copies.
        EXPECT_EQ(CachedPicture(path), CachedPicture(path));
        EXPECT_EQ(CachedPicture(path)->HasAlpha(), hasAlpha);
        EXPECT_EQ(Differences(*CachedPicture(path), image).count, 0);
    }

    const CString locked = editor.folder.path + "\\locked.png";
    ASSERT_TRUE(CopyFileW(WidePath(path).c_str(), WidePath(locked).c_str(), true));
    {
        // While the other program holds the file, it can't be opened. The end of the block
        // releases it, and the next attempt must read the file again.
        const OtherProgram holder = OtherProgram::Holding(locked, Sharing::Nothing);
        EXPECT_FALSE(CachedPicture(locked));
    }
    EXPECT_TRUE(CachedPicture(locked));
}

TEST(DibImage, IsSavedLoadedAndDrawn)
{
    // Records the messages instead of showing them, so the test can run unattended and compare
    // them at the end.
    struct : TestEditor
    {
        int DoMessageBox(const CString& text, UINT) override
        {
            told += text + ";";
            return IDOK;
        }
        CString told;
    } editor;
    const CString path = editor.folder.path + "\\bits.bmp";
    // The members are in the order blue, green, red, so the first colour is blue and the second
    // red.
    const RGBQUAD colors[]{{255, 0, 0}, {0, 0, 255}};
    // Each row takes 4 bytes, and the lowest row comes first. 0x20 is binary 001 in its first
    // three bits, so in the upper row only the last pixel is red.
    const uint8_t rows[]{0x80, 0, 0, 0, 0x20, 0, 0, 0};
    DibImage made, loaded;
    // Three rows would need 12 bytes, but only 8 are given.
    EXPECT_FALSE(made.Create(3, 3, 1, colors, rows));
    ASSERT_TRUE(made.Create(3, 2, 1, colors, rows) && made.Save(path) && loaded.Load(path));
    PALETTEENTRY entries[3]{};
    // Three entries are requested, but the palette has just the two colours of the file.
    EXPECT_EQ(GetPaletteEntries(loaded.BuildPalette(), 0, 3, entries), 2u);
    EXPECT_EQ(RGB(entries[1].peRed, entries[1].peGreen, entries[1].peBlue), RGB(255, 0, 0));
    FrameCanvas canvas(3, 2);
    ASSERT_TRUE(loaded.Draw(canvas.Dc(), {0, 0, 3, 2}));
    EXPECT_EQ(canvas.Image().At(2, 0), pureRed);
    EXPECT_EQ(Differences(*LoadPicture(path), canvas.Image()).count, 0);

    const CString whole = *ReadWholeFile(path);
    // One file lacks its last byte, and the other begins with a wrong letter.
    for (const CString& bad : {whole.substr(0, whole.size() - 1), "X" + whole.substr(1)}) {
        ASSERT_TRUE(ReplaceWholeFile(path, bad));
        // After a failed load nothing can be drawn, so the picture loaded earlier is gone too.
        EXPECT_FALSE(loaded.Load(path) || loaded.Draw(canvas.Dc(), {0, 0, 3, 2}));
    }
    // A file can't serve as a folder, so writing has to fail.
    EXPECT_FALSE(made.Save(path + "\\no folder\\bits.bmp"));
    // The refused Create at the beginning shows no message. Only failures with files do.
    EXPECT_EQ(editor.told, "Read error;Read error;write error;");
}

TEST_F(ShippedDrawing, ACursorPictureLosesItsTransparency)
{
    PixelImage picture = PixelImage::Filled(3, 2, Argb(255, 1, 2, 3));
    // This pixel is fully transparent but still has a colour, which must survive.
    picture.Row(1)[2] = Argb(0, 70, 80, 90);
    const CBitmap bitmap = ToBitmapWithoutAlpha(*ToBitmap(picture));
    uint32_t pixels[6]{};
    ASSERT_EQ(GetBitmapBits(bitmap, sizeof pixels, pixels), LONG(sizeof pixels));
    // The highest byte is 0 also for the pixel that was opaque, so no alpha is left that could be
    // mistaken for transparency.
    EXPECT_EQ(pixels[0], 0x010203u);
    // Index 5 is column 2 of the second row, 3 + 2, and 70, 80, 90 are 0x46, 0x50, 0x5A.
    EXPECT_EQ(pixels[5], 0x46505Au);
}

TEST_F(ShippedDrawing, EveryLineOfACaptionIsDrawn)
{
    // Draws each expected line alone as well, so its amount of ink can be compared with that of
    // the same line in the whole text.
    const auto drawn = [&](const CString& text) {
        CaptionStyle style = Caption(text);
        style.align = 0;
        return Captioned(style);
    };
    const auto inkIn = [](const PixelImage& frame, int top, int bottom) {
        int count = 0;
        for (int y = top; y < bottom; ++y)
            for (int x = 0; x < frame.Width(); ++x) count += Red(frame.At(x, y)) > 127;
        return count;
    };
    // Two lines of seven ideographs fit into the box.
    const struct
    {
        CString text, first, second;
    } cases[]{{"HHH\r\nE", "HHH", "E"},
              {"E\nHHH\r\n", "E", "HHH"},
              {"\r\nE", "", "E"},
              {"WWWWW MMMMM", "WWWWW", "MMMMM"},
              {"口口口口口口口田田", "口口口口口口口", "田田"},
              {"口口口口口口口(田田", "口口口口口口", "口(田田"}};
    for (const auto& [text, first, second] : cases) {
        const PixelImage frame = drawn(text);
        const int firstInk = inkIn(drawn(first), 0, 200), secondInk = inkIn(drawn(second), 0, 200);
        // Without this check, a second line that is missing in both pictures would pass.
        EXPECT_GT(secondInk, 0);
        // Row 96 separates the two lines. For an empty first line the tolerance is 0 as well, so
        // no stray pixel is allowed there.
        EXPECT_NEAR(inkIn(frame, 0, 96), firstInk, firstInk / 20) << text;
        EXPECT_NEAR(inkIn(frame, 96, 200), secondInk, secondInk / 8) << text;
    }
}
