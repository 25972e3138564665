// The preview shows everything that a film will show. So the user can rely on it when something is covered.
#include "editor/effects/frames/effectid.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/production/formatparamspage.h"
#include "editor/project/content/frameclock.h"
#include "editor/render/frames/stillframes.h"
#include "recfile/recordingreader.h"
#include "recfile/recordingwriter.h"
#include "tests/editor/render/projectfixture.h"

namespace {

constexpr int width = 320, height = 240, rate = 10;

// A grey screen, and everything that the recorder can put over it.
struct DecoratedRecording
{
    int textChangesAfter = 0; // seconds; 0: the text keeps its place
    bool hasText = true, hasTime = false, hasInput = false;

    bool Write(const CString& path) const
    {
        const CString settings = path + ".ini";
        WriteProfileStrings(settings, "QDEPlaySettings", {{"putong", "1"}, {"bofangkongzhi6", "1"}});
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
        for (int frame = 0; frame < 5 * rate; ++frame) {
            CursorState cursor{.shape = int8_t(hasInput ? shape : -1), .x = 200, .y = 60 + frame};
            if (frame % 4 > 1) cursor.click = CursorState::LeftClick;
            const std::vector<uint32_t> pixels(width * height, 0x010101u * unsigned(60 + 2 * frame));
            if (!writer.AddFrame(pixels.data(), width * 4, cursor, hasInput && frame % 8 > 3 ? key : -1))
                return false;
        }
        return writer.Close();
    }
};

// Returns how many pixels are clearly different.
int Differences(const PixelImage& picture, const PixelImage& other)
{
    const auto differs = [](Pixel one, Pixel two) {
        return std::max({std::abs(Red(one) - Red(two)), std::abs(Green(one) - Green(two)),
                         std::abs(Blue(one) - Blue(two))}) > 40;
    };
    int count = 0;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) count += differs(picture.At(x, y), other.At(x, y));
    return count;
}

struct SameLook : testing::Test, ProjectFixture
{
    SameLook() : ProjectFixture(width, height, rate) {}

    // Returns the frames of the preview.
    std::vector<SharedImage> Previewed(bool hasCursor) const
    {
        const auto content = std::make_shared<const ProjectContent>(project.Content());
        const FrameClock clock = FrameClock::OfRate(rate);
        SourceFaults faults;
        LayerReader reader(faults);
        std::vector<SharedImage> frames;
        for (int64_t frame = 0; frame < clock.CountIn(project.GetDuration()); ++frame)
            frames.push_back(MakeStillFrame({content, clock.MsOf(frame), {width, height}}, Libraries(),
                                            reader, hasCursor));
        return frames;
    }
    static void ExpectSame(const std::vector<SharedImage>& previewed, const CString& path)
    {
        RecordingReader film;
        ASSERT_TRUE(film.Open(path));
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
        int64_t fromMs, gapMs;
    } cases[]{
        {"text", {}, {}, 0, 0},
        {"text before a gap", {}, {}, 500, 400},
        {"text that changes its place", {.textChangesAfter = 2}, {.textChangesAfter = 2}, 1300, 0},
        {"text beside the time", {.hasTime = true}, {.hasTime = true}, 0, 0},
        {"the time only in one", {.hasTime = true}, {}, 0, 0},
        {"clicks and keys",
         {.hasText = false, .hasInput = true},
         {.hasText = false, .hasInput = true},
         700,
         300},
        {"clicks and text", {.hasTime = true, .hasInput = true}, {.hasInput = true}, 700, 300},
    };
    for (const auto& [name, first, second, fromMs, gapMs] : cases) {
        SCOPED_TRACE(name);
        project.Revert();
        Append(Source("first.wqz", first), fromMs, 4500);
        Append(Source("second.wqz", second), 0, 2500, 4500 - fromMs + gapMs);
        ASSERT_FALSE(SettingsOf(project.Content()).createFully);
        const std::vector<SharedImage> previewed = Previewed(first.hasInput);
        ExpectSame(previewed, Produce("full.wqn"));
        const ExportResult result = Result(job.JoinRecordings(OutputPath("joined.wqn")));
        ASSERT_EQ(result.outcome, ExportResult::Done) << result.message;
        ExpectSame(previewed, OutputPath("joined.wqn"));
    }
}
