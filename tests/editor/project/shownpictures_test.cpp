// Makes thousands of random edits in projects and with clips of many frame rates, and checks for every frame
// which records its picture has. It draws nothing, so it is fast; everyedit_test.cpp checks the drawn
// pictures.
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "editor/project/content/clipedits.h"
#include "editor/effects/frames/effectid.h"
#include "editor/project/content/shownpictures.h"
#include "editor/project/content/followers.h"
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
        // The delay of an uneven film is shorter than the 40 ms between its pictures at 25 per
        // second. So at most the next picture is late, and going back by one is enough.
        constexpr int unevenMs = 30;
        // The 999 microseconds make up for times that were rounded down to whole milliseconds. At
        // 25 pictures per second, 39001 becomes 40000 and gives picture 1, while 39000 becomes
        // 39999 and still gives picture 0. Times before the first picture count as 0.
        const double fromStart = std::max(double(time + 999 - startMs * 1000), 0.0);
        const int number = int(std::floor(fromStart * rate / 1e6 + 1e-9));
        // Picture n comes n * 7 % 30 ms late. Picture 3 is due at 120 ms but comes at 141 ms, and
        // until then the reader returns picture 2. Picture 0 has no delay, so the result can't be
        // negative. A still picture has the rate 0, and isUneven, which is false for it, keeps it
        // from the division.
        const bool isDelayed =
            isUneven && fromStart < number * 1e6 / rate + double(number * 7 % unevenMs) * 1000;
        return isDelayed ? number - 1 : number;
    }
};

// Simulates a user who covers a secret in several films and then edits at random. The first track
// holds the films, the second gets copies, and the third holds still pictures as a further cover.
// The constructor adds the records, Edit changes the project by one step, and FaultAt compares the
// records with the picture numbers that Source calculates on its own.
class RandomProject
{
public:
    explicit RandomProject(int seed) : random(seed)
    {
        // At 10 or 12.5 frames the project skips pictures of the faster sources, and at 60 it
        // shows each one several times. Both move the edges of the records relative to the
        // pictures.
        constexpr double rates[]{15, 24, 25, 30, 29.97, 12.5, 10, 60};
        rate = rates[Below(std::size(rates))];
        clock = FrameClock::OfRate(rate);
        content.sequence.videoFormat.frameRate = float(rate);
        // The secret lies between about 0.8 and 1.6 seconds. With 25 pictures it begins at picture
        // 20 to 22 and ends before picture 40 to 42.
        for (const double each : {15.0, 24.0, 25.0, 30.0})
            sources.push_back(
                {Format("%g.mp4", each), each, int(each * 0.8 + Below(3)), int(each * 1.6 + Below(3))});
        sources.push_back({"late.mkv", 25, 22, 41, int(Below(60))});
        sources.push_back({"phone.mp4", 25, 22, 41, 0, true});
        sources.push_back({"screenshot.png", 0, 0, 1});
        // Without an end it has no secret, so it must never get a record. It has to stay the last
        // source, because Edit inserts sources.back() as a title.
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
        lastOriginal = content.sequence.tracks[0].items.back().identity.Number();
    }

    // Returns an empty text if every picture has the right records at this frame rate.
    CString FaultAt(double shownRate) const
    {
        // Hides the member of the same name. The records are looked up at the frames of shownRate,
        // while NumberAt goes on using the clock of the project, as a player or a production with
        // another rate does.
        const FrameClock clock = FrameClock::OfRate(shownRate);
        for (int64_t frame = 0; frame < clock.CountIn(content.sequence.GetDuration()); ++frame)
            for (int track = 0; track < BoxTrack; ++track) {
                const int64_t time = content.sequence.FrameTimeAt(clock.TimeOf(frame));
                const TimelineItem* clip = content.sequence.tracks[track].FindItemAt(time / 1000);
                if (!clip) continue;
                const Source& source = SourceOf(*clip);
                const int number = NumberAt(*clip, time);
                const int64_t ms = RecordMsAt(content.sequence, track, time);
                const auto isOn = [&](const auto& records) {
                    return std::ranges::count_if(records, [&](auto& record) { return record.Covers(ms); });
                };
                // Each entry is the number of records of one sort that cover this time. Effects
                // belong to their track and are counted for all clips. Captions and boxes are only
                // counted where no copy or divided box makes their number ambiguous.
                std::vector<int64_t> found{isOn(content.sequence.tracks[track].effectSet.entries)};
                if (source.rate && !hasCopiesAbove) found.push_back(isOn(content.captions));
                if (source.rate && !hasCopiesAbove && !HasDividedBox() &&
                    clip->identity.Number() <= lastOriginal)
                    found.push_back(content.sequence.tracks[BoxTrack].FindItemAt(time / 1000) != nullptr);
                // The user hasn't seen the pictures that the project skips, so they may be covered, too.
                const int skipped =
                    std::max(int(std::ceil(source.rate / rate - 0.001)) - 1, 0) + 2 * source.isUneven;
                // A picture of the secret needs exactly one record, and a picture well outside
                // needs none. Between them lies a margin of `skipped` pictures on either side
                // where any count passes. For 30 pictures in a project with 12.5 frames, 30 / 12.5
                // is 2.4, which is rounded up to 3 and gives a margin of 2.
                for (const int64_t count : found)
                    if ((number >= source.first && number < source.end && count != 1) ||
                        ((number < source.first - skipped || number >= source.end + skipped) && count))
                        return Format(
                            "picture %d of %s has %d records at %lld of %g in a project with %g frames",
                            number, source.path.c_str(), int(count), (long long)(time), shownRate, rate);
            }
        return {};
    }

    // Does one random edit and returns its name for the failure message, or an empty text if the
    // chosen edit doesn't suit the clip or the project is already long.
    CString Edit()
    {
        const std::vector<Track>& tracks = content.sequence.tracks;
        const int track = tracks[1].items.empty() || Below(3) ? 0 : 1;
        if (tracks[track].items.empty()) return {};
        const Element clip{ElementKind::Item, int(Below(tracks[track].items.size())), track};
        // A copy, because the edits below change the vector that holds the item.
        const TimelineItem item = tracks[track].items[clip.index];
        const int64_t anyTime = Below(content.sequence.GetDuration() + 3000);
        // Only copying and inserting make the project much longer. They stop above 40 seconds, so
        // that checking every frame stays fast.
        const bool isLong = content.sequence.GetDuration() > 40000;
        // FollowPictures compares this state with the edited one to find out where the pictures
        // went, so it must be taken before the edit.
        const Sequence before = content.sequence;
        switch (Below(7)) {
        case 0:
            SplitBetweenPictures(content.sequence, track, FrameTime(item.startMs + Below(item.lengthMs)));
            return "split";
        case 1:
            MoveItem(content.sequence, track, clip.index, track, int(Below(tracks[track].items.size())));
            FollowPictures(content, before);
            return "move";
        case 2:
            content.SetStart(clip, anyTime);
            FollowPictures(content, before);
            return "shift";
        case 3:
            content.Remove(CutAnyPart(content.sequence, clip));
            FollowPictures(content, before);
            return "delete";
        case 4: {
            if (isLong) return {};
            const ProjectContent source = content;
            // The part is cut out of a second sequence, so the clip that is copied stays whole in
            // the project.
            Sequence cut = before;
            const Element part = CutAnyPart(cut, clip);
            const TimelineItem copied = *cut.GetItem(track, part.index);
            const int toTrack = track || !Below(3) ? 1 : 0;
            hasCopiesAbove |= toTrack != track;
            TimelineItem copy = copied;
            // The pasted clip must count as a new one, while `copied` keeps the identity by which
            // its records can be found in `source`.
            copy.identity = {};
            const int index = PasteItem(content.sequence, std::move(copy), toTrack,
                                        int(Below(tracks[toTrack].items.size() + 1)));
            FollowPictures(content, before, {copied, track, source}, {ElementKind::Item, index, toTrack});
            return "copy";
        }
        case 5:
            if (item.itemKind != ItemKind::Picture) return {};
            content.SetEnd(clip, item.startMs + 1000 + Below(2000));
            FollowPictures(content, before);
            return "resize";
        default:
            if (isLong) return {};
            AddMedia(content, 0, anyTime,
                     {Clip(ItemKind::Picture, 0, 1000 + Below(999), sources.back().path)});
            return "insert";
        }
    }

    // Every edit of a project does this at its end.
    void SeparateCopies() { content.sequence.SeparateCopies(); }

    double rate;

private:
    // Returns a number from 0 to limit - 1, so the limit must not be 0. The remainder is used
    // instead of a standard distribution, whose results differ between libraries. So a seed gives
    // the same edits everywhere.
    int64_t Below(int64_t limit) { return int64_t(random() % uint64_t(limit)); }
    int64_t FrameTime(int64_t ms) const { return clock.MsOf(clock.FrameAt(ms)); }
    const Source& SourceOf(const TimelineItem& clip) const
    {
        // The path must be that of a source, as the result of the search isn't checked. The boxes
        // have none, which is why FaultAt stops before their track.
        return *std::ranges::find(sources, clip.sourcePath, &Source::path);
    }
    int NumberAt(const TimelineItem& clip, int64_t time) const
    {
        return SourceOf(clip).NumberAt(ShownPictures(clock, clip).SourceTime(time));
    }

    // Returns the time of a frame, or one since the previous frame, to which the user may drag a record.
    int64_t TimeBefore(int64_t frame)
    {
        if (frame == 0 || Below(2)) return clock.MsOf(frame);
        // At 25 frames, this is up to 38 ms before the frame, and so at least 2 ms after the
        // previous one. The record still begins with the same frame.
        return clock.MsOf(frame) - Below(clock.MsOf(frame) - clock.MsOf(frame - 1) - 1);
    }
    // Where two clips touch, they change at the same time as before, and not exactly with the picture below.
    bool HasDividedBox() const
    {
        const std::vector<TimelineItem>& boxes = content.sequence.tracks[BoxTrack].items;
        const auto touch = [](auto& box, auto& next) { return box.EndMs() == next.startMs; };
        return std::ranges::adjacent_find(boxes, touch) != boxes.end();
    }

    // Covers the secret on all frames that show it.
    void Cover(const TimelineItem& clip)
    {
        const Source& source = SourceOf(clip);
        // The search has no other end than the secret itself. It relies on clips of about 4
        // seconds, which reach the secret after 0.8 seconds.
        int64_t first = clock.FirstFrom(clip.startMs);
        while (NumberAt(clip, clock.TimeOf(first)) < source.first) ++first;
        int64_t end = first;
        while (clock.MsOf(end) < clip.EndMs() && NumberAt(clip, clock.TimeOf(end)) < source.end) ++end;
        // Effect and caption get edges that may lie between two frames. The box below gets exact
        // frame times, because it is a clip itself.
        const int64_t startMs = TimeBefore(first), lengthMs = TimeBefore(end) - startMs;
        content.InsertEffectEntry(0,
                                  {.startMs = startMs, .durationMs = lengthMs, .effectId = EffectId::Blur});
        if (!source.rate) return;
        content.captions.push_back({startMs, lengthMs});
        const int64_t firstMs = clock.MsOf(first);
        TimelineItem box = Clip(ItemKind::Picture, firstMs, clock.MsOf(end) - firstMs, "box.png");
        box.pictureProps.placement = {40, 40, 20, 20};
        content.sequence.tracks[BoxTrack].items.push_back(std::move(box));
    }

    Element CutAnyPart(Sequence& sequence, const Element& clip)
    {
        const TimelineItem item = *sequence.GetItem(clip.track, clip.index);
        // The part has at least one frame and ends at the latest with the clip. If the clip has
        // frames 10 to 19 and `from` is 14, `to` is between 15 and 20.
        const int64_t first = clock.FirstFrom(item.startMs), frames = clock.FirstFrom(item.EndMs()) - first;
        const int64_t from = first + Below(std::max<int64_t>(frames, 1));
        const int64_t to = from + 1 + Below(std::max<int64_t>(first + frames - from, 1));
        SplitBetweenPictures(sequence, clip.track, clock.MsOf(from));
        SplitBetweenPictures(sequence, clip.track, clock.MsOf(to));
        // A clip may start between two frames. If the part begins with the clip, the time of its
        // first frame could already be too late, so the start of the clip is used.
        const int64_t partMs = from > first ? clock.MsOf(from) : item.startMs;
        return {ElementKind::Item, sequence.tracks[clip.track].FindItemIndexAt(partMs), clip.track};
    }

    static constexpr int BoxTrack = 2; // of the still pictures that also cover the secrets

    std::mt19937 random;
    std::vector<Source> sources;
    uint64_t lastOriginal = 0; // the last identity of a clip that isn't a copy, which gets no box
    FrameClock clock;
    bool hasCopiesAbove = false; // Captions of copies on the second track are over pictures of the first one.
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Video})};
};

TEST(ShownPictures, KeepTheirRecordsInRandomEdits)
{
    for (int seed = 1; seed <= 100; ++seed) {
        RandomProject project(seed);
        CString edit = "no edit";
        for (int step = 0; step < 50; ++step) {
            // The check comes before the edit, so step 0 tests the untouched project, and a
            // failure names the edit that caused it.
            for (const double rate : {project.rate, 25.0, 30.0})
                ASSERT_EQ(project.FaultAt(rate), "") << "seed " << seed << ", step " << step << ": " << edit;
            edit = project.Edit();
            project.SeparateCopies();
        }
    }
}

} // namespace
