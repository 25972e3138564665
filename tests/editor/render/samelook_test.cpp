// The preview shows everything that a film will show. So the user can rely on it when something is covered.
#include "common/drawing/imagefiles.h"
#include "editor/effects/frames/effectid.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/production/formatparamspage.h"
#include "editor/project/content/frameclock.h"
#include "editor/render/frames/stillframes.h"
#include "recfile/recordingreader.h"
#include "recfile/recordingwriter.h"
#include "tests/editor/render/projectfixture.h"

namespace {

// At 10 frames a second a frame lasts 100 ms. The times in the tests below are multiples of it, so
// cuts fall exactly between frames.
constexpr int width = 320, height = 240, rate = 10;

// A grey screen, and everything that the recorder can put over it.
struct DecoratedRecording
{
    int textChangesAfter = 0; // seconds; 0: the text keeps its place
    bool hasText = true, hasTime = false, hasCursor = false, hasKeys = false, marksClicks = true;

    bool Write(const CString& path) const
    {
        // The settings go into a file beside the recording, which has to be complete before
        // SetBlocks takes it into the writer.
        const CString settings = path + ".ini";
        WriteProfileStrings(settings, "QDEPlaySettings",
                            {{"putong", "1"}, {"bofangkongzhi6", marksClicks ? "1" : "0"}});
        WriteProfileStrings(settings, "UserInfoEdit",
                            {{"xianshiwenzi", hasText ? "1" : "0"},
                             {"shuipingjuli", "250"},
                             {"chuizhijuli", "250"},
                             {"shifouxianshiwenzibeijingse", "1"},
                             {"beijingse", "255"},
                             {"xianshineirong", "Name"},
                             {"suijibianhuashijian", std::to_string(textChangesAfter)}});
        TimeStampSettings time{.width = 500, .height = 150};
        SetFieldText(time.font.faceName, "Arial");
        RecordingWriter writer;
        writer.SetBlocks(settings, hasTime ? &time : nullptr);
        if (!writer.Open(RecordingParams(path, width, height, rate))) return false;
        const int shape = writer.AddCursorPicture(LoadCursorW(nullptr, IDC_ARROW));
        const int key = writer.AddKeyPicture(*ToBitmap(PixelImage::Filled(60, 20, opaqueWhite)));
        // Five seconds are 50 frames, enough for the clips below, which use the source up to 4500
        // ms at most.
        for (int frame = 0; frame < 5 * rate; ++frame) {
            // The cursor moves down by one pixel a frame, and shape -1 leaves it out. Its click is
            // stored even then.
            CursorState cursor{.shape = int8_t(hasCursor ? shape : -1), .x = 200, .y = 60 + frame};
            // The button is down in two frames of every four: 2 and 3, 6 and 7, and so on. The
            // tests below rely on this pattern.
            if (frame % 4 > 1) cursor.click = CursorState::LeftClick;
            // The multiplication puts the same value into red, green and blue. It runs from 60 to
            // 60 + 2 * 49 = 158, so it never carries over into the next channel.
            const std::vector<uint32_t> pixels(width * height, 0x010101u * unsigned(60 + 2 * frame));
            // The key picture shows in the last four frames of every eight, so in 4 to 7 and 12 to
            // 15; -1 means none.
            if (!writer.AddFrame(pixels.data(), width * 4, cursor, hasKeys && frame % 8 > 3 ? key : -1))
                return false;
        }
        return writer.Close();
    }
};

// Returns how many pixels are clearly different.
int Differences(const PixelImage& picture, const PixelImage& other)
{
    // The largest difference of a single channel decides, and up to 40 is tolerated: greys of 60
    // and 100 count as equal, 60 and 101 do not.
    const auto differs = [](Pixel one, Pixel two) {
        return std::max({std::abs(Red(one) - Red(two)), std::abs(Green(one) - Green(two)),
                         std::abs(Blue(one) - Blue(two))}) > 40;
    };
    int count = 0;
    // Both pictures must have at least the size of the test project, since their own sizes are not
    // looked at.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) count += differs(picture.At(x, y), other.At(x, y));
    return count;
}

// Holds a project in the size and rate of the recordings. Previewed draws each of its frames as a
// still picture, and ExpectSame compares these with the frames of a finished film, one by one and
// by the same index.
struct SameLook : testing::Test, ProjectFixture
{
    SameLook() : ProjectFixture(width, height, rate) {}

    // Returns the frames of the preview.
    std::vector<SharedImage> Previewed(bool hasCursor) const
    {
        // All frames share one copy of the content, so they show a single state of the project.
        const auto content = std::make_shared<const ProjectContent>(project.Content());
        const FrameClock clock = FrameClock::OfRate(rate);
        SourceFaults faults;
        LayerReader reader(faults);
        std::vector<SharedImage> frames;
        // The clock turns each frame number into its time, so 6900 ms at this rate give 69
        // pictures, the first at 0 and the last at 6800.
        for (int64_t frame = 0; frame < clock.CountIn(project.GetDuration()); ++frame)
            frames.push_back(MakeStillFrame({content, clock.MsOf(frame), {width, height}}, Libraries(),
                                            reader, hasCursor));
        return frames;
    }
    // A failed assertion ends only this function. The calling test goes on with its next film or
    // case.
    static void ExpectSame(const std::vector<SharedImage>& previewed, const CString& path)
    {
        RecordingReader film;
        ASSERT_TRUE(film.Open(path));
        // The equal count also guards the loop, which uses the film's frame numbers as indexes
        // into the preview.
        ASSERT_EQ(film.video.frameCount, std::ssize(previewed));
        for (int frame = 0; frame < film.video.frameCount; ++frame) {
            film.Seek(frame, true);
            ASSERT_EQ(Differences(*previewed[frame], FromBitmap(*film.RenderFrame())), 0)
                << "frame " << frame;
        }
    }
};

} // namespace

TEST_F(SameLook, OfRecordingsInFilmsThatAreCreatedQuicklyOrFully)
{
    const struct
    {
        const char* name;
        DecoratedRecording first, second;
        // A first clip that starts at 700 ms begins with source frame 7, where 7 % 4 = 3, so the
        // film opens in the middle of a click.
        int64_t fromMs, gapMs;
    } cases[]{
        {"text", {}, {}, 0, 0},
        {"text before a gap", {}, {}, 500, 400},
        {"text that changes its place", {.textChangesAfter = 2}, {.textChangesAfter = 2}, 1300, 0},
        {"text beside the time", {.hasTime = true}, {.hasTime = true}, 0, 0},
        {"the time only in one", {.hasTime = true}, {}, 0, 0},
        {"clicks and keys",
         {.hasText = false, .hasCursor = true, .hasKeys = true},
         {.hasText = false, .hasCursor = true, .hasKeys = true},
         700,
         300},
        {"clicks and text", {.hasTime = true, .hasCursor = true}, {.hasCursor = true}, 700, 300},
        {"clicks marked only in the first",
         {.hasText = false, .hasCursor = true},
         {.hasText = false, .hasCursor = true, .marksClicks = false},
         700,
         0},
        {"clicks marked only in the second",
         {.hasText = false, .hasCursor = true, .marksClicks = false},
         {.hasText = false, .hasCursor = true},
         700,
         0},
    };
    for (const auto& [name, first, second, fromMs, gapMs] : cases) {
        SCOPED_TRACE(name);
        // Each case starts from an empty project and writes both sources again under the same
        // names.
        project.Revert();
        Append(Source("first.wqz", first), fromMs, 4500);
        // The second clip starts where the first ends plus the gap. With 500 and 400, the first
        // lasts 4000 ms and the second runs from 4400 to 6900.
        Append(Source("second.wqz", second), 0, 2500, 4500 - fromMs + gapMs);
        ASSERT_FALSE(SettingsOf(project.Content()).createFully);
        // Both recordings of a case agree on whether they have a cursor, so the flag of the first
        // serves for the whole project.
        const std::vector<SharedImage> previewed = Previewed(first.hasCursor);
        ExpectSame(previewed, Produce("full.wqn"));
        // The same project now becomes a film by joining its recordings, and it is held against
        // the same preview as the fully produced one.
        const ExportResult result = Result(job.JoinRecordings(OutputPath("joined.wqn")));
        ASSERT_EQ(result.outcome, ExportResult::Done) << result.message;
        ExpectSame(previewed, OutputPath("joined.wqn"));
    }
}

// An effect of a later project may mark them.
TEST_F(SameLook, AJoinedFilmKeepsTheClicksThatItDoesNotMark)
{
    const DecoratedRecording marked{.hasText = false, .hasCursor = true},
        unmarked{.hasText = false, .hasCursor = true, .marksClicks = false};
    Append(Source("first.wqz", marked), 0, 2000);
    Append(Source("second.wqz", unmarked), 0, 2000);
    ASSERT_EQ(Result(job.JoinRecordings(OutputPath("joined.wqn"))).outcome, ExportResult::Done);
    RecordingReader film;
    ASSERT_TRUE(film.Open(OutputPath("joined.wqn")));
    // This reads the clicks stored with each frame, not the pixels, so clicks count even where no
    // mark is drawn. The second clip starts at frame 20 with its own frame 0, hence the remainder:
    // frame 23 is its frame 3, a click.
    for (int frame = 0; frame < 4 * rate; ++frame)
        EXPECT_EQ(film.DecodeFrame(frame).marks.cursor.click == CursorState::LeftClick,
                  frame % (2 * rate) % 4 > 1)
            << frame;
}

// The user often only wants to highlight the cursor.
TEST_F(SameLook, OfClicksWhoseMarksACursorEffectLeavesAsRecorded)
{
    Append(Source("clicks.wqz", DecoratedRecording{.hasText = false, .hasCursor = true}), 0, 2000);
    // This preview without any effect is what both rounds are compared with.
    const std::vector<SharedImage> recorded = Previewed(true);
    constexpr CursorMark asRecorded{CursorMark::AsRecorded}, none;
    // With the mark as recorded, no frame may differ. With none, exactly the frames with a click
    // must, so 2, 3, 6, 7 and so on, since their marks disappear.
    for (const CursorMark& mark : {asRecorded, none}) {
        project.Change([&](ProjectContent& content) { content.cursorEffects = {{.leftClick = mark}}; });
        const std::vector<SharedImage> shown = Previewed(true);
        for (size_t frame = 0; frame < shown.size(); ++frame)
            EXPECT_EQ(Differences(*shown[frame], *recorded[frame]) > 0, mark == none && frame % 4 > 1)
                << frame;
    }
}

// The user checks the picture that is visible while nothing plays, which has no cursor.
TEST_F(SameLook, OfEverythingThatCoversARecording)
{
    // Frame 7 lies in the first clip and is one in which its key picture is visible, as 7 % 8 > 3.
    constexpr int wipeUp = 5, slideRight = 37, frameShown = 7;
    // The effect lasts 2000 ms and so covers both clips of 1000 ms, including the cut between
    // them.
    const auto effect = [](int id, PixelRect rect) {
        return EffectEntry{
            .durationMs = 2000, .rect = rect, .effectId = id, .params = DefaultEffectParams(id)};
    };
    const auto box = [](FloatRect rect, int64_t startMs) {
        return CalloutItem{.startMs = startMs,
                           .durationMs = 1000,
                           .shapeKey = "BB6B64E4_A71A_4CC6_B78C_8462F47C7697",
                           .text = "Box",
                           .style{.noBorder = 1, .fillColor = RGB(0, 160, 0)},
                           .rect = rect};
    };
    // The return type must be a reference. A plain auto would return a copy, and the assignments
    // in the cases would be lost.
    const auto effects = [](ProjectContent & content) -> auto&
    {
        return content.sequence.tracks[Main].effectSet.entries;
    };
    const auto clip = [](ProjectContent& content) -> TimelineItem& {
        return content.sequence.tracks[Main].items[0];
    };
    // Each function changes the content of a project that already has both clips, since clip()
    // reads the first item without a check.
    const std::pair<const char*, std::function<void(ProjectContent&)>> cases[]{
        {"nothing", [](ProjectContent&) {}},
        {"a blur",
         [&](ProjectContent& c) {
             effects(c) = {effect(EffectId::Blur, {0, 0, 50, 100})};
         }},
        {"a zoom",
         [&](ProjectContent& c) {
             effects(c) = {effect(EffectId::Zoom, {50, 50, 100, 100})};
         }},
        {"a blur and a zoom",
         [&](ProjectContent& c) {
             effects(c) = {effect(EffectId::Zoom, {10, 10, 60, 60}), effect(EffectId::Blur, {0, 0, 20, 100})};
         }},
        {"a crop",
         [&](ProjectContent& c) {
             clip(c).pictureProps.crop = {50, 50, 50, 50};
         }},
        {"a motion",
         [&](ProjectContent& c) {
             clip(c).pictureSettings.motionName = "spin-in";
             c.callouts = {box({40, 40, 30, 30}, 0)};
         }},
        {"a wipe to captions",
         [&](ProjectContent& c) {
             // The first caption gives way to the next at 1000 ms, exactly where the two clips
             // meet, so the transition comes together with a change of captions.
             clip(c).itemTransition = {.typeIndex = wipeUp, .durationMs = 500};
             c.captions = {{0, 1000, {.text = "First"}},
                           {1000, 1000, {.text = "Next", .displayRect{50, 40, 40, 30}}}};
         }},
        {"a slide to callouts",
         [&](ProjectContent& c) {
             clip(c).itemTransition = {.typeIndex = slideRight, .durationMs = 500};
             // The callouts also change at the cut, one ending at 1000 ms as the other begins
             // there.
             c.callouts = {box({10, 40, 30, 30}, 0), box({60, 40, 30, 30}, 1000)};
         }},
    };
    // Only the first recording has keys and text, so the two clips differ in what is drawn over
    // them.
    const auto first = Source("first.wqz", DecoratedRecording{.hasKeys = true}),
               second = Source("second.wqz", DecoratedRecording{.hasText = false});
    // Each case gets a column 320 pixels wide, with the preview above and the film below. Eight
    // cases make a sheet of 2560 by 480.
    PixelImage sheet = PixelImage::Filled(int(std::size(cases)) * width, 2 * height, opaqueBlack);
    for (int i = 0; i < int(std::size(cases)); ++i) {
        SCOPED_TRACE(cases[i].first);
        project.Revert();
        Append(first, 0, 1000);
        Append(second, 0, 1000);
        // The change comes after both clips are appended, because Revert has removed those of the
        // case before.
        project.Preview(cases[i].second);
        const std::vector<SharedImage> previewed = Previewed(false);
        const CString path = Produce("film.wqn");
        ExpectSame(previewed, path);
        RecordingReader film;
        ASSERT_TRUE(film.Open(path) && film.Seek(frameShown, true));
        DrawScaled(sheet, PixelRect::At(i * width, 0, width, height), *previewed[frameShown]);
        DrawScaled(sheet, PixelRect::At(i * width, height, width, height), FromBitmap(*film.RenderFrame()));
    }
    // The sheet is for looking at the pictures side by side. The comparison itself has been made
    // in the loop.
    EXPECT_TRUE(SaveImageAs(*ToBitmap(sheet), "image/png",
                            NamedFolder(L"PICTURES_FOLDER") + "\\preview-and-film.png"));
}
