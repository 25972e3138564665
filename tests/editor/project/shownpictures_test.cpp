// Makes thousands of random edits in films and with clips of many frame rates, and checks for every frame
// which records its picture has. It draws nothing, so it is fast; everyedit_test.cpp checks the drawn
// pictures.
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "editor/effects/frames/effectid.h"
#include "editor/project/content/shownpictures.h"
#include "editor/project/content/timedrecords.h"
#include "tests/editor/project/samplecontent.h"

namespace {

// The pictures from `first` to the one before `end` have a secret, which the user has covered.
struct Source
{
    CString path;
    double rate; // 0: a picture
    int first = 0, end = 0;
    int startMs = 0; // of the first picture
    bool isUneven = false;

    // Returns the number of the picture that a reader returns for a time in microseconds.
    int NumberAt(int64_t time) const
    {
        constexpr int unevenMs = 30;
        const double fromStart = std::max(double(time + 999 - startMs * 1000), 0.0);
        const int number = int(std::floor(fromStart * rate / 1e6 + 1e-9));
        const bool isDelayed =
            isUneven && fromStart < number * 1e6 / rate + double(number * 7 % unevenMs) * 1000;
        return isDelayed ? number - 1 : number;
    }
};

class RandomProject
{
public:
    explicit RandomProject(int seed) : random(seed)
    {
        constexpr double rates[]{15, 24, 25, 30, 29.97, 12.5, 10, 60};
        rate = rates[Below(std::size(rates))];
        film = FrameClock::OfRate(rate);
        content.sequence.videoFormat.frameRate = float(rate);
        for (const double each : {15.0, 24.0, 25.0, 30.0})
            sources.push_back(
                {Format("%g.mp4", each), each, int(each * 0.8 + Below(3)), int(each * 1.6 + Below(3))});
        sources.push_back({"late.mkv", 25, 22, 41, int(Below(60))});
        sources.push_back({"phone.mp4", 25, 22, 41, 0, true});
        sources.push_back({"screenshot.png", 0, 0, 1});
        sources.push_back({"title.png", 0});

        int64_t startMs = Below(100);
        for (const Source& source : sources) {
            TimelineItem clip = Clip(source.rate ? ItemKind::Video : ItemKind::Picture, startMs,
                                     source.rate ? 4000 - Below(40) : 1000 + Below(700), source.path);
            clip.videoInfo.frameRate = float(source.rate);
            clip.videoInfo.startMs = source.startMs;
            clip.videoInfo.isUneven = source.isUneven;
            content.sequence.tracks[0].items.push_back(clip);
            startMs = clip.EndMs();
            if (source.end) Cover(clip);
        }
    }

    // Returns an empty text if every picture has the right records at this frame rate.
    CString FaultAt(double shownRate) const
    {
        const FrameClock clock = FrameClock::OfRate(shownRate);
        for (int64_t frame = 0; frame < clock.CountIn(content.sequence.GetDuration()); ++frame)
            for (int track = 0; track < content.sequence.TrackCount(); ++track) {
                const int64_t time = clock.TimeOf(frame);
                const TimelineItem* clip = content.sequence.tracks[track].FindItemAt(time / 1000);
                if (!clip) continue;
                const Source& source = SourceOf(*clip);
                const int number = NumberAt(*clip, time);
                const RecordTime at = RecordsAt(content.sequence, track, time);
                const auto isOn = [&](const auto& records) {
                    return std::ranges::count_if(records,
                                                 [&](auto& record) { return IsOn(at, records, record); });
                };
                std::vector<int64_t> found{isOn(content.sequence.tracks[track].effectSet.entries)};
                if (source.rate && !hasCopiesAbove) found.push_back(isOn(content.captions));
                // The user hasn't seen the pictures that the film skips, so they may be covered, too.
                const int skipped =
                    std::max(int(std::ceil(source.rate / rate - 0.001)) - 1, 0) + 2 * source.isUneven;
                for (const int64_t count : found)
                    if ((number >= source.first && number < source.end && count != 1) ||
                        ((number < source.first - skipped || number >= source.end + skipped) && count))
                        return Format(
                            "picture %d of %s has %d records at %lld of %g in a film with %g frames", number,
                            source.path.c_str(), int(count), (long long)(time), shownRate, rate);
            }
        return {};
    }

    CString Edit()
    {
        const std::vector<Track>& tracks = content.sequence.tracks;
        const int track = tracks[1].items.empty() || Below(3) ? 0 : 1;
        if (tracks[track].items.empty()) return {};
        const Element clip{ElementKind::Item, int(Below(tracks[track].items.size())), track};
        const TimelineItem item = tracks[track].items[clip.index];
        const int64_t anyTime = Below(content.sequence.GetDuration() + 3000);
        const bool isLong = content.sequence.GetDuration() > 40000;
        Sequence before = content.sequence;
        switch (Below(7)) {
        case 0:
            SplitBetweenPictures(content.sequence, track, FrameTime(item.startMs + Below(item.lengthMs)));
            return "split";
        case 1: {
            const int to = int(Below(tracks[track].items.size()));
            Follow(before, clip, {clip.kind, content.sequence.MoveItem(track, clip.index, track, to), track});
            return "move";
        }
        case 2:
            Follow(before, clip, content.SetStart(clip, anyTime));
            return "shift";
        case 3: {
            const Element part = CutAnyPart(before, clip);
            content.sequence = before;
            content.Remove(part);
            Follow(before, part, {});
            return "delete";
        }
        case 4: {
            if (isLong) return {};
            const ProjectContent source = content;
            Sequence cut = before;
            const Element part = CutAnyPart(cut, clip);
            const TimelineItem copied = *cut.GetItem(track, part.index);
            const int toTrack = track || !Below(3) ? 1 : 0;
            hasCopiesAbove |= toTrack != track;
            const int index =
                content.sequence.PasteItem(copied, toTrack, int(Below(tracks[toTrack].items.size() + 1)));
            const Element put{ElementKind::Item, index, toTrack};
            Follow(before, {}, put);
            CopyRecordsAlong(content, source, {copied, track, toTrack, content.SpanOf(put)});
            return "copy";
        }
        case 5:
            if (item.itemKind != ItemKind::Picture) return {};
            content.SetEnd(clip, item.startMs + 1000 + Below(2000));
            Follow(before, clip, clip);
            return "resize";
        default:
            if (isLong) return {};
            const int index = content.sequence.AddItem(
                0, Clip(ItemKind::Picture, anyTime, 1000 + Below(999), sources.back().path));
            Follow(before, {}, {ElementKind::Item, index, 0});
            return "insert";
        }
    }

    double rate;

private:
    int64_t Below(int64_t limit) { return int64_t(random() % uint64_t(limit)); }
    int64_t FrameTime(int64_t ms) const { return film.MsOf(film.FrameAt(ms)); }
    const Source& SourceOf(const TimelineItem& clip) const
    {
        return *std::ranges::find(sources, clip.sourcePath, &Source::path);
    }
    int NumberAt(const TimelineItem& clip, int64_t time) const
    {
        return SourceOf(clip).NumberAt(ShownPictures(film, clip).SourceTime(time));
    }

    // Returns the time of a frame, or one since the previous frame, to which the user may drag a record.
    int64_t TimeBefore(int64_t frame)
    {
        if (frame == 0 || Below(2)) return film.MsOf(frame);
        return film.MsOf(frame) - Below(film.MsOf(frame) - film.MsOf(frame - 1) - 1);
    }
    // Covers the secret on all frames that show it.
    void Cover(const TimelineItem& clip)
    {
        const Source& source = SourceOf(clip);
        int64_t first = film.FirstFrom(clip.startMs);
        while (NumberAt(clip, film.TimeOf(first)) < source.first) ++first;
        int64_t end = first;
        while (film.MsOf(end) < clip.EndMs() && NumberAt(clip, film.TimeOf(end)) < source.end) ++end;
        const int64_t startMs = TimeBefore(first), lengthMs = TimeBefore(end) - startMs;
        content.InsertEffectEntry(0, {.startMs = startMs, .durationMs = lengthMs});
        if (source.rate) content.captions.push_back({startMs, lengthMs});
    }

    Element CutAnyPart(Sequence& sequence, const Element& clip)
    {
        const TimelineItem item = *sequence.GetItem(clip.track, clip.index);
        const int64_t first = film.FirstFrom(item.startMs), frames = film.FirstFrom(item.EndMs()) - first;
        const int64_t from = first + Below(std::max<int64_t>(frames, 1));
        const int64_t to = from + 1 + Below(std::max<int64_t>(first + frames - from, 1));
        SplitBetweenPictures(sequence, clip.track, film.MsOf(from));
        SplitBetweenPictures(sequence, clip.track, film.MsOf(to));
        const int64_t partMs = from > first ? film.MsOf(from) : item.startMs;
        return {ElementKind::Item, sequence.tracks[clip.track].FindItemIndexAt(partMs), clip.track};
    }

    void Follow(const Sequence& before, const Element& taken, const Element& put)
    {
        TakeRecordsAlong(content, before, ShiftsOf(before, content.sequence, taken, put));
    }

    std::mt19937 random;
    std::vector<Source> sources;
    FrameClock film;
    bool hasCopiesAbove = false; // Captions of copies on the second track are over pictures of the first one.
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video})};
};

TEST(ShownPictures, KeepTheirRecordsInRandomEdits)
{
    for (int seed = 1; seed <= 100; ++seed) {
        RandomProject project(seed);
        CString edit = "no edit";
        for (int step = 0; step < 50; ++step) {
            for (const double rate : {project.rate, 25.0, 30.0})
                ASSERT_EQ(project.FaultAt(rate), "") << "seed " << seed << ", step " << step << ": " << edit;
            edit = project.Edit();
        }
    }
}

TEST(ShownPictures, HaveTwoCoversWhereASecretScrollsFromOneToTheNext)
{
    ProjectContent content;
    content.sequence = Sequence::WithTracks({TrackType::Video});
    content.sequence.videoFormat.frameRate = 15;
    TimelineItem clip = Clip(ItemKind::Video, 0, 10000, "page.mp4");
    clip.videoInfo.frameRate = 30;
    content.sequence.tracks[0].items = {clip};
    const auto countAt = [&](int64_t time, const auto& records) {
        const RecordTime shown = RecordsAt(content.sequence, 0, time);
        return std::ranges::count_if(records, [&](auto& each) { return IsOn(shown, records, each); });
    };
    const PixelRect place{0, 0, 20, 20};
    for (const auto& [next, covers] : {std::pair(PixelRect{0, 10, 20, 20}, 2), {place, 1}}) {
        const std::vector<EffectEntry> blurs{
            {.startMs = 0, .durationMs = 5000, .rect = place, .effectId = EffectId::Blur},
            {.startMs = 5000, .durationMs = 5000, .rect = next, .effectId = EffectId::Blur}};
        EXPECT_EQ(countAt(4'933'334, blurs), 1) << "a picture of the preview";
        EXPECT_EQ(countAt(4'966'667, blurs), covers) << "the skipped picture after it";
        EXPECT_EQ(countAt(5'000'000, blurs), 1);
    }
}

} // namespace
