// Measures the production of films. Films with overlays are compared with the plain film, and recordings with
// the time that the encoder needs.
#include <algorithm>

#include "common/system/parallel.h"
#include "editor/effects/frames/effectid.h"
#include "editor/render/frames/framepipeline.h"
#include "editor/render/sound/soundmixer.h"
#include "framework/file.h"
#include "media/mediaencoder.h"
#include "recfile/recordingwriter.h"
#include "tests/bench/films.h"
#include "tests/bench/timing.h"
#include "tests/support/craftedfiles.h"
#include "tests/support/textscreen.h"

namespace {

const CSize Size{1920, 1080};

// The minimum of several runs, which is influenced least by other programs.
struct Cost
{
    // Each of the two numbers is lowered on its own, so they may come from different runs: 3.0 s
    // with 9.0 processor seconds and then 3.2 s with 8.5 give 3.0 and 8.5.
    template<class Work>
    void Measure(Work&& work)
    {
        const double before = ProcessorSeconds();
        seconds = std::min(seconds, SecondsOf(work));
        processor = std::min(processor, ProcessorSeconds() - before);
    }

    // Far above any real run, so the first measurement replaces both.
    double seconds = 1e9, processor = 1e9;
};

void AddCaption(ProjectContent& content, int64_t durationMs)
{
    // Replaces the whole list, so earlier captions are gone, whereas AddCallout appends. The
    // caption starts at 0 and lasts for the whole film.
    content.captions = {{0, durationMs, {.text = "Choose a folder, then press the red button"}}};
    content.captions[0].style.font.height = 48;
}

void AddCallout(ProjectContent& content, int64_t durationMs, const FloatRect& rect)
{
    // Takes the shape a quarter of the way into the library, for example index 10 of 40. With an
    // empty library, `at` throws.
    const std::vector<CalloutShape>& shapes = ProjectFixture::Libraries().calloutShapes;
    content.callouts.push_back({.durationMs = durationMs,
                                .shapeKey = shapes.at(shapes.size() / 4).key,
                                .text = "Click here to go on",
                                .style = {.borderWidth = 3, .fillColor = 0xFFFFFF},
                                .rect = rect});
    content.callouts.back().font.height = 28;
}

} // namespace

TEST(ExportBench, TutorialsTakeLittleLongerThanThePlainFilm)
{
    constexpr int seconds = 30, durationMs = seconds * 1000;
    ProjectFixture fixture(Size.cx, Size.cy, 30);
    fixture.Append(Film(fixture, "film.mp4", "1920x1080", seconds), 0, durationMs);
    // The film is encoded with a sound too, but only its first item goes on the overlay track.
    const TimelineItem camera = Film(fixture, "camera.mp4", "1280x720", seconds).front();

    struct Case
    {
        const char* name;
        std::function<void(ProjectContent&)> edit;
        // For FFmpeg's tool, if the pictures change so much that they take the encoder longer.
        CString filter{};
        // Both costs stay with their case over the three rounds below and keep the minimum of
        // each.
        Cost cost{}, tool{};
    } cases[]{{"plain", [](ProjectContent&) {}},
              {"with a second picture",
               [&](ProjectContent& content) {
                   content.sequence.tracks[ProjectFixture::Overlay].items = {camera};
                   content.sequence.tracks[ProjectFixture::Overlay].items[0].pictureProps.placement = {
                       65, 65, 30, 30};
               }},
              {"with a caption and two callouts",
               [](ProjectContent& content) {
                   // A constexpr int that is passed by value needs no capture. If AddCaption took
                   // it by reference, this lambda would no longer compile.
                   AddCaption(content, durationMs);
                   AddCallout(content, durationMs, {5, 10, 25, 25});
                   AddCallout(content, durationMs, {60, 40, 25, 25});
               }},
              {"with a zoom",
               [](ProjectContent& content) {
                   // The tool's filter has the same numbers: it crops 1536 x 864 pixels, starting
                   // at 384, 216, and scales them up to the full size.
                   content.sequence.tracks[ProjectFixture::Main].effectSet.entries = {
                       {.durationMs = durationMs, .rect = {20, 20, 80, 80}, .effectId = EffectId::Zoom}};
               },
               "-vf crop=iw*0.8:ih*0.8:iw*0.2:ih*0.2,scale=1920:1080 "}};

    // A copy from before any edit. Each turn starts from it, so that the overlays of one case
    // don't pile up in the next.
    const ProjectContent plainContent = fixture.project.Content();
    const CString film = "-i " + fixture.SourcePath("film.mp4") + " ",
                  target = "-preset veryfast -crf 18 " + fixture.OutputPath("theirs.mp4");
    // Goes through all the cases in each round instead of repeating one case three times. A busy
    // moment then spoils one round of several cases, and their minimum can still come from another
    // round.
    for (int run = 0; run < 3; ++run)
        for (Case& each : cases) {
            each.tool.Measure([&] { EXPECT_EQ(0, RunFFmpeg(film + each.filter + target)); });
            // The edit is made outside of Measure, so only the production of the film counts.
            fixture.project.Preview([&](ProjectContent& content) {
                content = plainContent;
                each.edit(content);
            });
            each.cost.Measure([&] { fixture.Produce("ours.mp4"); });
        }
    // The plain film must stay the first entry of the table, because the other cases are judged by
    // it.
    const Case& plain = cases[0];
    for (const Case& each : cases) {
        printf("%s: %.2f s, processor %.1f s, FFmpeg's tool %.2f s\n", each.name, each.cost.seconds,
               each.cost.processor, each.tool.seconds);
        // Compares ratios to the tool, not seconds, so the limit doesn't depend on the computer.
        // If the plain film takes 5 s and the tool 10 s, the ratio is 0.5, and a case for which
        // the tool also needs 10 s may take 6.75 s.
        EXPECT_LE(each.cost.seconds / each.tool.seconds, plain.cost.seconds / plain.tool.seconds * 1.35)
            << each.name;
    }
    // The loop only compares the cases with each other and would miss a slowdown of all of them.
    // This ties the plain film to the tool: if that takes 10 s, 11 s are allowed.
    EXPECT_LE(plain.cost.seconds, plain.tool.seconds * 1.1);
}

namespace {

// Records text that scrolls, and a cursor that moves over it.
bool RecordScrolling(const CString& path, int seconds, int rate)
{
    TextScreen screen(Size);
    RecordingWriter writer;
    if (!writer.Open(RecordingParams(path, Size.cx, Size.cy, rate))) return false;
    // The picture of the arrow is added once, and each frame refers to it by this number.
    const int8_t arrow = int8_t(writer.AddCursorPicture(LoadCursorW(nullptr, IDC_ARROW)));
    // A minute at 15 frames per second makes 900 frames. The cursor ends at x 1099 and y 749,
    // still inside the picture.
    for (int frame = 0; frame < seconds * rate; ++frame) {
        screen.Scroll();
        writer.AddFrame(screen.Pixels().data(), screen.Stride(),
                        {.shape = arrow, .x = int16_t(200 + frame), .y = int16_t(300 + frame / 2)});
    }
    return writer.Close();
}

// The pictures of the film are created first and kept in memory (3 GB for a minute). Otherwise the encoder
// would catch up while it waits for them, and would seem faster than it is.
double SecondsToEncode(const ProjectFixture& fixture, int rate)
{
    MediaEncoder encoder;
    encoder.width = Size.cx;
    encoder.height = Size.cy;
    encoder.frameRate = rate;
    encoder.options = {"-preset", "veryfast", "-crf", "18"};
    // Timed apart from the encoding and added at the end, so that the creation of the pictures in
    // between isn't counted.
    const double toStart = SecondsOf([&] { EXPECT_EQ(0, encoder.Start(fixture.OutputPath("alone.mp4"))); });
    SourceFaults faults;
    // Converts to the encoder's format while the pictures are created, so this work is left out of
    // the measured time as well.
    const auto convert = [&](SharedPicture frame) {
        const SharedImage pixels = frame->Pixels();
        return std::make_shared<const Picture>(
            *encoder.Convert(
                {reinterpret_cast<const BYTE*>(pixels->Row(0)), Size.cx, Size.cy, int(pixels->Stride())}),
            nullptr);
    };
    // Holds `convert`, which refers to `encoder`. It is declared after the encoder and therefore
    // destroyed before it.
    FramePipeline frames(std::make_shared<const ProjectContent>(fixture.project.Content()),
                         ProjectFixture::Libraries(), {FrameClock::OfRate(rate), 0, Size, convert}, faults);
    std::vector<SharedPicture> ready;
    // A null result only means that there was no picture this time. The loop asks again until the
    // pipeline is at its end.
    while (!frames.IsAtEnd())
        if (auto frame = frames.Take(std::chrono::milliseconds(20))) ready.push_back(frame->picture);
    // Finish is included, because an encoder with lookahead holds back pictures and completes them
    // only then.
    const double toEncode = SecondsOf([&] {
        for (const SharedPicture& picture : ready) EXPECT_EQ(0, encoder.EncodeDecoded(*picture->Decoded()));
        EXPECT_EQ(1, encoder.Finish());
    });
    return toStart + toEncode;
}

} // namespace

TEST(ExportBench, ARecordingTakesLittleLongerThanItsEncoder)
{
    constexpr int seconds = 60, rate = 15;
    ProjectFixture fixture(Size.cx, Size.cy, rate);
    const CString recording = fixture.SourcePath("own.wqz");
    ASSERT_TRUE(RecordScrolling(recording, seconds, rate));
    fixture.Append(BuildItemsFromMedia(recording), 0, seconds * 1000);
    fixture.project.Preview([](ProjectContent& content) {
        AddCaption(content, seconds * 1000);
        AddCallout(content, seconds * 1000, {60, 40, 25, 25});
    });
    double encoder = 1e9;
    Cost whole;
    for (int run = 0; run < 3; ++run) {
        // The pictures in memory are local to SecondsToEncode and are released before the export
        // is measured.
        encoder = std::min(encoder, SecondsToEncode(fixture, rate));
        whole.Measure([&] { fixture.Produce("ours.mp4"); });
    }
    printf("A minute of recorded text: %.2f s, processor %.1f s; the encoder alone %.2f s, ratio %.2f\n",
           whole.seconds, whole.processor, encoder, whole.seconds / encoder);
    // If the encoder alone needs 10 s, reading, drawing and everything else may add 3.5 s.
    EXPECT_LE(whole.seconds, encoder * 1.35);
}

// Months of work lead to a long recording that was cut many times.
TEST(ExportBench, AThousandCutsInThreeHoursCostLittle)
{
    constexpr int hours = 3, cuts = 1000, lengthMs = 600;
    ProjectFixture fixture(320, 240, 5);
    const auto recording = LongRecording(fixture, "long.wqz", hours * 3600, 5);
    // One item for the pictures and one for the sound. LongRecording only notes its failures and
    // goes on, so the test stops here if its result is incomplete.
    ASSERT_EQ(recording.size(), 2u);

    // Covers the preparation of the items as well as the mixing of the first 200 ms, since a user
    // waits for both.
    const auto secondsToStart = [&](int64_t ms) {
        return SecondsOf([&] {
            SourceFaults faults;
            SoundMixer(PrepareRenderItems(fixture.project.Content(), ms), ms, {2, 16, 44100}, faults)
                .MixUntil(ms + 200);
        });
    };
    const auto secondsToJoin = [&] {
        return SecondsOf([&] {
            const ExportResult result =
                fixture.Result(fixture.job.JoinRecordings(fixture.OutputPath("film.wqn")));
            EXPECT_EQ(result.outcome, ExportResult::Done) << result.message;
        });
    };
    // One uncut part of 600 s, as long as the thousand parts of 600 ms together. Only the cuts
    // differ between the two films.
    fixture.Append(recording, 0, cuts * lengthMs);
    const double whole = secondsToJoin();
    // Takes the long part away again, otherwise the second film would be twice as long.
    fixture.project.Revert();
    // The parts begin 10 s apart. The last one starts at 9,990 s, within the 10,800 s of the
    // recording.
    for (int cut = 0; cut < cuts; ++cut) fixture.Append(recording, cut * 10'000, cut * 10'000 + lengthMs);
    const double divided = secondsToJoin();
    // Both starts are measured with the cuts in place, at 0 and at 300 s. They are printed but
    // have no limit.
    std::printf("\"Play\" after %.3f s, in the middle %.3f s; joining %.1f s, with cuts %.1f s\n",
                secondsToStart(0), secondsToStart(cuts * lengthMs / 2), whole, divided);
    EXPECT_LE(divided / whole, 1.5);
}
