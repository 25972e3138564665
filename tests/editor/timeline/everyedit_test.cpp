// Makes many random edits with the timeline's commands. A blur, a callout and a caption cover certain
// pictures of a film. After every edit, they must cover these pictures and no others, and each click of the
// sound must be played with its picture.
#include <gtest/gtest.h>

#include <random>

#include "common/files/fileaccess.h"
#include "editor/effects/frames/effectid.h"
#include "editor/effects/libraries.h"
#include "editor/project/content/filmsounds.h"
#include "editor/project/mediaimport.h"
#include "editor/render/exportjob.h"
#include "editor/timeline/timelinecommands.h"
#include "media/engine/libraries.h"
#include "tests/editor/project/randomedits.h"
#include "tests/editor/testeditor.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

namespace {

constexpr int Films = 0, Title = 3; // the index of a track, and of one of the sources
constexpr int FilmSeconds = 4, ClickIntervalMs = 1000, FirstClickMs = 500;
constexpr int Width = 320, Height = 320, NumberHeight = 240; // there is a white band below the number

// A record that covers pictures of the film. Each changes its own third of the band.
struct Cover
{
    const char* name;
    int firstPicture, endPicture;
};
constexpr Cover Covers[]{{"effect", 20, 38}, {"callout", 33, 61}, {"caption", 58, 80}};
constexpr int CoveredRate = 25;
constexpr int64_t LongestMs = 20000;
constexpr FloatRect Thirds[]{{0, 76, 33, 24}, {34, 76, 32, 24}, {67, 76, 33, 24}};

struct Source
{
    CString path;
    int speed; // the speed of its sound in percent
    bool covered;
    std::vector<TimelineItem> items;
};

class EveryEdit : public testing::Test, protected TestEditor
{
protected:
    EveryEdit()
    {
        InitFFmpegLibraries(Places().programFolder);
        libraries.Load(Places().programFolder);
        const auto add = [&](const char* name, const TestClip& clip, int speed, bool covered = false) {
            const CString path = folder.path + "\\" + name;
            EXPECT_TRUE(clip.Write(path));
            sources.push_back({path, speed, covered, BuildItemsFromMedia(path)});
        };
        const CString band =
            Format("-vf pad=%d:%d:0:0:white -pix_fmt yuv420p -preset ultrafast", Width, Height);
        const auto film = [&](const char* rate, int firstNumber) {
            return TestClip{.seconds = FilmSeconds,
                            .width = Width,
                            .height = NumberHeight,
                            .rate = rate,
                            .firstNumber = firstNumber,
                            .options = band};
        };
        add("covered.mp4", film("25", 0), 100, true);
        add("slow.mp4", film("30", 10000), 50);
        add("fast.mp4", film("15", 20000), 200);
        TestClip title{
            .seconds = 1, .width = Width, .height = NumberHeight, .firstNumber = 30000, .sampleRate = 0};
        title.options = Format("-vf pad=%d:%d:0:0:white -frames:v 1 -update 1", Width, Height);
        add("title.png", title, 100);
        add("other.mp4", film("12.5", 40000), 100);
    }

    int DoMessageBox(const CString& text, UINT type) override
    {
        if (type != MB_YESNO) ADD_FAILURE() << text;
        return IDYES;
    }

    // Adds the films one after the other.
    void Begin(float rate)
    {
        project.New({});
        for (const Source& source : sources)
            commands.Import(source.path, Films, project.GetDuration(), source.items);
        project.Change([&](ProjectContent& content) {
            content.sequence.videoFormat.frameRate = rate;
            for (Track& track : content.sequence.tracks)
                for (TimelineItem& item : track.items)
                    if (item.itemKind == ItemKind::Audio) item.audioLevels.speed = SourceOf(item).speed;
            const auto span = [](const Cover& cover, auto& record) {
                record.startMs = cover.firstPicture * 1000 / CoveredRate;
                record.durationMs = cover.endPicture * 1000 / CoveredRate - record.startMs;
            };
            ::EffectEntry inverted{.rect = {0, 76, 33, 100}, .effectId = EffectId::Negative};
            span(Covers[0], inverted);
            content.InsertEffectEntry(Films, inverted);
            CalloutItem callout{.shapeKey = "BB6B64E4_A71A_4CC6_B78C_8462F47C7697",
                                .style{.noBorder = 1, .fillColor = RGB(255, 0, 0)},
                                .rect = Thirds[1]};
            span(Covers[1], callout);
            content.callouts = {callout};
            CaptionItem caption{.style{.text = " ", .displayRect = Thirds[2], .backColor = RGB(0, 128, 0)}};
            span(Covers[2], caption);
            content.captions = {caption};
        });
    }

    const Source& SourceOf(const TimelineItem& item) const
    {
        return *std::ranges::find(sources, item.sourcePath, &Source::path);
    }
    const Track& FilmTrack() const { return project.GetCurrentSequence().tracks[Films]; }

    // Edits.

    int64_t AnyTime() { return random() % (project.GetDuration() + 1); }
    const TimelineItem* SelectAnyClip()
    {
        const int index = random() % FilmTrack().ItemCount();
        project.Select({ElementKind::Item, index, Films});
        return project.GetCurrentItem();
    }
    void MarkAnyPart(const TimelineItem& clip)
    {
        const int64_t longest = std::max<int64_t>(clip.lengthMs / 2, 1);
        commands.MoveMarkIn(clip.startMs + random() % longest);
        commands.MoveMarkOut(clip.EndMs() - random() % longest);
    }
    CString EditAtRandom()
    {
        project.playPositionMs = AnyTime();
        const TimelineItem clip = *SelectAnyClip();
        const bool isLong = project.GetDuration() > LongestMs;
        switch (random() % 9) {
        case 0:
        case 1: {
            const Source& source = sources[isLong ? Title : Title + random() % 2];
            commands.Import(source.path, Films, project.playPositionMs, source.items);
            return "add";
        }
        case 2:
            project.playPositionMs = clip.startMs + random() % clip.lengthMs;
            commands.SplitAtPlayHead();
            if (random() % 2)
                commands.Import(sources[Title].path, Films, project.playPositionMs, sources[Title].items);
            return "split";
        case 3:
            commands.Drop({.kind = TimelineDrag::Move,
                           .element = project.Selection(),
                           .grabTimeMs = clip.startMs,
                           .timeMs = AnyTime(),
                           .track = Films});
            return "move";
        case 4:
        case 5:
            MarkAnyPart(clip);
            commands.Cut();
            project.playPositionMs = AnyTime();
            commands.Paste();
            return "cut and paste";
        case 6:
            if (isLong) break;
            MarkAnyPart(clip);
            commands.Copy();
            project.playPositionMs = AnyTime();
            commands.Paste();
            return "copy and paste";
        case 7:
            if (isLong) break;
            commands.Drop({.kind = TimelineDrag::Copy,
                           .element = project.Selection(),
                           .timeMs = AnyTime(),
                           .track = Films});
            return "copy";
        }
        MarkAnyPart(clip);
        commands.Delete();
        return "delete";
    }

    // Checks.

    // Returns the times of the film during which the clip is covered by the records.
    template<class Record>
    static Spans CoveredBy(const std::vector<Record>& records, const TimelineItem& clip)
    {
        Spans covered;
        for (const Record& record : records) {
            const int64_t from = std::max(record.startMs, clip.startMs),
                          to = std::min(record.startMs + record.durationMs, clip.EndMs());
            if (from < to)
                covered.push_back({from - clip.startMs + clip.trimInMs, to - clip.startMs + clip.trimInMs});
        }
        std::ranges::sort(covered, {}, &TimeSpan::startMs);
        Spans joined;
        for (const TimeSpan& span : covered)
            if (!joined.empty() && span.startMs <= joined.back().endMs)
                joined.back().endMs = std::max(joined.back().endMs, span.endMs);
            else
                joined.push_back(span);
        return joined;
    }
    static Spans MustBeCovered(const Cover& cover, const TimelineItem& clip)
    {
        const int64_t from = std::max<int64_t>(cover.firstPicture * 1000 / CoveredRate, clip.trimInMs),
                      to = std::min<int64_t>(cover.endPicture * 1000 / CoveredRate,
                                             clip.trimInMs + clip.lengthMs);
        return from < to ? Spans{{from, to}} : Spans{};
    }
    void CheckCovers()
    {
        const ProjectContent& content = project.Content();
        for (const TimelineItem& clip : FilmTrack().items) {
            const bool covered = SourceOf(clip).covered;
            const Spans found[]{CoveredBy(FilmTrack().effectSet.entries, clip),
                                CoveredBy(content.callouts, clip), CoveredBy(content.captions, clip)};
            for (int i = 0; i < 3; ++i)
                EXPECT_EQ(found[i], covered ? MustBeCovered(Covers[i], clip) : Spans{})
                    << Covers[i].name << " over the clip at " << clip.startMs;
        }
    }

    // Compares the time in the source that is heard with the time that is seen.
    void CheckSounds()
    {
        constexpr int64_t toleranceMs = 10; // cuts are rounded if the sound is played more slowly
        const Sequence& sequence = project.GetCurrentSequence();
        for (const Track& track : sequence.tracks)
            for (const TimelineItem& sound : track.items)
                EXPECT_FALSE(IsOutOfSync(sequence, sound)) << "the sound at " << sound.startMs;
        for (const TimelineItem& clip : FilmTrack().items) {
            const int speed = SourceOf(clip).speed;
            if (clip.itemKind != ItemKind::Video) continue;
            for (const int64_t ms : {clip.startMs, clip.startMs + clip.lengthMs / 2, clip.EndMs() - 1}) {
                const int64_t expected = (clip.trimInMs + ms - clip.startMs) * speed / 100;
                std::vector<int64_t> heard;
                for (const Track& track : sequence.tracks)
                    for (const TimelineItem& sound : track.items)
                        if (sound.itemKind == ItemKind::Audio && sound.Covers(ms) &&
                            sound.sourcePath == clip.sourcePath)
                            heard.push_back(sound.trimInMs + (ms - sound.startMs) * speed / 100);
                ASSERT_EQ(heard.size(), 1u) << "sounds at " << ms;
                if (expected < FilmSeconds * 1000) {
                    EXPECT_NEAR(heard[0], expected, toleranceMs) << "at " << ms;
                }
            }
        }
    }

    void CheckProducedFile();

    std::vector<Source> sources;
    DrawingLibraries libraries;
    TimelineProject project;
    TimelineCommands commands{project, libraries};
    ExportJob job{project, libraries};
    std::mt19937 random{1};
};

void EveryEdit::CheckProducedFile()
{
    const CString path = folder.path + "\\produced.mp4", raw = folder.path + "\\produced.raw";
    ASSERT_TRUE(job.Run({.outputPath = path}));
    ASSERT_EQ(job.Wait().outcome, ExportResult::Done) << job.Result().message;

    constexpr int width = 80, height = 32, numberHeight = height * NumberHeight / Height;
    ASSERT_EQ(RunFFmpeg(Format("-i \"%s\" -an -fps_mode passthrough -vf scale=%d:%d:flags=area -pix_fmt bgra "
                               "-f rawvideo \"%s\"",
                               path.c_str(), width, height, raw.c_str())),
              0);
    const std::vector<uint8_t> bytes = LoadFileToBuffer(raw);
    const auto* pixels = reinterpret_cast<const uint32_t*>(bytes.data());
    int faults = 0, coveredPictures = 0;
    for (size_t frame = 0; frame < bytes.size() / 4 / width / height && faults < 10; ++frame) {
        const uint32_t* picture = pixels + frame * width * height;
        const int number = FrameNumber(picture, width, numberHeight);
        for (int i = 0; i < 3; ++i) {
            const uint32_t inBand = picture[(numberHeight + height) / 2 * width + (2 * i + 1) * width / 6];
            const bool isCovered = (inBand & 255) < 128, // checks the blue channel; the band is white
                mustBe = number >= Covers[i].firstPicture && number < Covers[i].endPicture;
            coveredPictures += isCovered;
            if (isCovered == mustBe) continue;
            ++faults;
            ADD_FAILURE() << "frame " << frame << " shows picture " << number
                          << (mustBe ? " without" : " with") << " the " << Covers[i].name;
        }
    }

    std::vector<double> expected;
    for (const TimelineItem& clip : FilmTrack().items) {
        if (clip.itemKind != ItemKind::Video) continue;
        for (int64_t heardMs = FirstClickMs; heardMs < FilmSeconds * 1000; heardMs += ClickIntervalMs) {
            const int64_t shownMs = heardMs * 100 / SourceOf(clip).speed - clip.trimInMs;
            if (shownMs >= 0 && shownMs < clip.lengthMs) expected.push_back(double(clip.startMs + shownMs));
        }
    }
    std::ranges::sort(expected);
    // A click may have been cut in two.
    const auto isAtCut = [&](double ms) {
        return std::ranges::any_of(FilmTrack().items, [&](const TimelineItem& clip) {
            return std::abs(double(clip.startMs) - ms) < 60 || std::abs(double(clip.EndMs()) - ms) < 60;
        });
    };
    std::vector<double> heard = ClickTimes(path);
    std::erase_if(expected, isAtCut);
    std::erase_if(heard, isAtCut);
    ASSERT_EQ(heard.size(), expected.size())
        << testing::PrintToString(heard) << testing::PrintToString(expected);
    for (size_t i = 0; i < heard.size(); ++i) EXPECT_NEAR(heard[i], expected[i], 25);
}

// The parameter is the frame rate of the film.
class EveryEditAtARate : public EveryEdit, public testing::WithParamInterface<float>
{
};

TEST_P(EveryEditAtARate, KeepsEverythingWithItsPicture)
{
    Begin(GetParam());
    for (int step = 0; step < 200 && !HasFailure(); ++step) {
        const CString edit = step ? EditAtRandom() : "nothing";
        SCOPED_TRACE(Format("step %d: %s", step, edit.c_str()));
        ASSERT_EQ(FaultOf(project.Content()), "");
        CheckCovers();
        CheckSounds();
    }
    CheckProducedFile();
}

INSTANTIATE_TEST_SUITE_P(Timeline, EveryEditAtARate, testing::Values(25.0f, 30.0f));

} // namespace
