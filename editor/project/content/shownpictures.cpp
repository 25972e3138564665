#include "editor/project/content/shownpictures.h"

#include "editor/effects/frames/effectlibrary.h"

bool IsCover(const EffectEntry& effect)
{
    return EffectLibrary::Covers(effect.effectId);
}
bool IsCover(const CalloutItem& callout)
{
    return !callout.style.noFill || !callout.imagePath.empty();
}
bool IsCover(const CaptionItem& caption)
{
    return caption.style.text.find_first_not_of(" \r\n") == CString::npos;
}

// Edits may have rounded a time up, so a record that begins up to a millisecond after a frame includes it.
constexpr int64_t RoundingMs = 1;

ShownPictures::ShownPictures(const FrameClock& clock, const ClipTimes& clip)
    : clock(clock), clip(clip), firstFrame(clock.FirstFrom(clip.startMs)),
      endFrame(clock.FirstFrom(clip.EndMs()))
{
    // The project doesn't know when the pictures of an uneven film begin. So every 2 ms count as another one.
    if (clip.frameRate > 0)
        pictures = clip.isUneven ? FrameClock{500, 1} : FrameClock::OfRate(clip.frameRate);
}

// Returns the first frame that has a record which begins at this time, or lacks one that ends.
int64_t ShownPictures::FrameOn(int64_t ms) const
{
    return ms < clip.EndMs() ? clock.FirstFrom(ms - RoundingMs) : endFrame;
}

int64_t ShownPictures::SourceTime(int64_t time) const
{
    constexpr int64_t ms = 1000;
    const int64_t inSource =
        std::max(time + (clip.trimInMs - clip.startMs) * ms, (clip.trimInMs + clip.hiddenStartMs) * ms);
    const int64_t last = (clip.trimInMs + clip.lengthMs - clip.hiddenEndMs - 1) * ms;
    return std::max<int64_t>(std::min(inSource, last), 0);
}

// The readers also return a picture up to a millisecond before it starts, and the first one from the start of
// the file.
int64_t ShownPictures::PictureAt(int64_t time) const
{
    const int64_t fromFirst = SourceTime(time) + 999 - clip.firstPictureMs * 1000;
    return pictures ? pictures->FrameAtTime(std::max<int64_t>(fromFirst, 0)) : 0;
}

int64_t ShownPictures::StartOf(int64_t picture) const
{
    return pictures->TimeOf(picture) + (clip.firstPictureMs + clip.startMs - clip.trimInMs) * 1000;
}

int64_t ShownPictures::WholeEdge(int64_t ms) const
{
    if (IsEmpty() || ms <= clip.startMs || ms >= clip.EndMs()) return ms;
    const int64_t frame = FrameOn(ms);
    if (!pictures || PictureOf(frame - 1) == PictureOf(frame)) return ms;
    if (frame <= firstFrame) return clip.startMs;
    return frame < endFrame ? clock.MsOf(frame) : clip.EndMs();
}

// Also accepts the frames before and after the clip, which stand for all pictures that aren't in it.
int64_t ShownPictures::PictureOf(int64_t frame) const
{
    if (frame < firstFrame) return PictureAt(clip.startMs * 1000) - 1;
    if (frame >= endFrame) return PictureAt(clip.EndMs() * 1000) + 1;
    return PictureAt(clock.TimeOf(frame));
}

int64_t ShownPictures::FrameShowing(int64_t picture) const
{
    int64_t frame = std::clamp(clock.FrameAtTime(StartOf(picture)), firstFrame, endFrame);
    while (frame > firstFrame && PictureOf(frame - 1) >= picture) --frame;
    while (frame < endFrame && PictureOf(frame) < picture) ++frame;
    return frame;
}

// Returns the first picture after a time. `frame` is the first one after it.
int64_t ShownPictures::PictureAfter(int64_t ms, int64_t frame, bool withSkipped) const
{
    const int64_t firstSkipped = PictureOf(frame - 1) + 1, shown = PictureOf(frame);
    if (frame < endFrame && ms == clock.MsOf(frame)) return withSkipped ? firstSkipped : shown;
    int64_t picture = firstSkipped;
    while (picture < shown && StartOf(picture) < (ms - RoundingMs) * 1000) ++picture;
    return picture;
}

int64_t ShownPictures::FollowStart(const ShownPictures& before, int64_t ms, bool withSkipped) const
{
    if (ms <= before.clip.startMs) return clip.startMs;
    if (ms >= before.clip.EndMs()) return clip.EndMs();
    const int64_t frame = before.FrameOn(ms);
    if (frame > before.firstFrame) return FollowEdge(before, ms, frame, withSkipped);
    return pictures ? FollowEdge(before, ms, before.firstFrame, true) : clip.startMs;
}

int64_t ShownPictures::FollowEnd(const ShownPictures& before, int64_t ms) const
{
    const int64_t frame = before.FrameOn(ms);
    if (frame >= before.endFrame) return clip.EndMs();
    if (frame > before.firstFrame) return FollowEdge(before, ms, frame, false);
    // The record may still be on the pictures that the project skips before the first frame.
    const bool isOnSkipped =
        pictures && ms > before.clip.startMs && ms <= before.clock.MsOf(before.firstFrame);
    return isOnSkipped ? FollowEdge(before, ms, before.firstFrame, false) : clip.startMs;
}

// Of an uneven film, it isn't known when the pictures change. So the frames before the edge stay before it.
int64_t ShownPictures::FollowUnevenEdge(const ShownPictures& before, int64_t ms, int64_t frameBefore) const
{
    const int64_t timeBefore =
        ms == before.clock.MsOf(frameBefore) ? before.clock.TimeOf(frameBefore) : ms * 1000;
    const int64_t time = timeBefore + (clip.startMs - before.clip.startMs) * 1000;
    const int64_t frame = clock.FrameAtTime(time - 1) + 1, frameMs = clock.MsOf(frame);
    const int64_t earliestMs = clock.MsOf(frame - 1) + RoundingMs + 1;
    const int64_t edge = frameMs <= time / 1000 + 2 * RoundingMs ? frameMs : (time + 999) / 1000 + RoundingMs;
    return std::clamp(std::max(edge, earliestMs), clip.startMs, clip.EndMs());
}

int64_t ShownPictures::FollowEdge(const ShownPictures& before, int64_t ms, int64_t frameBefore,
                                  bool withSkipped) const
{
    if (clip.isUneven && !withSkipped) return FollowUnevenEdge(before, ms, frameBefore);
    const bool isWithinPicture = before.PictureOf(frameBefore - 1) == before.PictureOf(frameBefore);
    if (!pictures || isWithinPicture) {
        const int64_t moved = ms - before.clip.startMs + clip.startMs;
        const int64_t frameMs = clock.MsOf(clock.FrameAt(moved + RoundingMs));
        return std::clamp(frameMs >= moved - RoundingMs ? frameMs : moved, clip.startMs, clip.EndMs());
    }

    const int64_t picture = before.PictureAfter(ms, frameBefore, withSkipped), frame = FrameShowing(picture);
    if (picture <= PictureOf(firstFrame - 1) + 1) return clip.startMs;
    if (picture >= PictureOf(endFrame)) return clip.EndMs();
    const int64_t frameMs = frame < endFrame ? clock.MsOf(frame) : clip.EndMs();
    if (frame < endFrame && PictureAfter(frameMs, frame, withSkipped || frame == firstFrame) == picture)
        return frameMs;
    // Between two frames, a time stands exactly for the picture that begins there.
    const int64_t earliestMs = frame > firstFrame ? clock.MsOf(frame - 1) + RoundingMs + 1 : clip.startMs + 1;
    return std::clamp(StartOf(picture) / 1000, std::min(earliestMs, frameMs - 1), frameMs - 1);
}

int64_t ShownPictures::FollowPoint(const ShownPictures& before, int64_t ms) const
{
    const int64_t moved = std::clamp(ms - before.clip.startMs + clip.startMs, clip.startMs, clip.EndMs());
    if (IsEmpty() || before.IsEmpty() || !pictures || ms >= before.clip.EndMs()) return moved;
    const auto shownAt = [](const ShownPictures& shown, int64_t at) {
        return shown.PictureOf(std::clamp(shown.clock.FrameAt(at), shown.firstFrame, shown.endFrame - 1));
    };
    const int64_t picture = shownAt(before, ms);
    if (shownAt(*this, moved) == picture) return moved;
    return std::min(clock.MsOf(FrameShowing(picture)), clip.EndMs());
}

std::optional<ShownPictures::HiddenTimes> ShownPictures::HiddenAround(int64_t cutMs) const
{
    const int64_t frame = clock.FirstFrom(cutMs);
    if (frame <= firstFrame || frame >= endFrame) return {};
    const int64_t last = PictureOf(frame - 1), next = PictureOf(frame);
    if (last == next) return HiddenTimes{};
    // An uneven film may have changed its picture within the last millisecond before the frame.
    const int64_t nextMs = clip.isUneven ? (clock.TimeOf(frame) + 999) / 1000 : StartOf(next) / 1000;
    return HiddenTimes{std::max<int64_t>(nextMs - cutMs, 0),
                       std::max<int64_t>((cutMs * 1000 - StartOf(last + 1) + 999) / 1000, 0)};
}

int64_t RecordMsAt(const Sequence& sequence, int track, int64_t time)
{
    const Track* row = sequence.GetTrack(track);
    const TimelineItem* clip = row ? row->FindItemAt(time / 1000) : nullptr;
    return clip ? std::min(time / 1000 + RoundingMs, clip->EndMs() - 1) : time / 1000;
}

std::optional<int64_t> FirstTimeOfNext(const Sequence& sequence, int track, int item)
{
    const TimelineItem *clip = sequence.GetItem(track, item), *next = sequence.GetItem(track, item + 1);
    const FrameClock clock = FrameClock::OfRate(sequence.FrameRate());
    // A gap without any frame isn't visible.
    if (!clip || !next || clock.FirstFrom(clip->EndMs()) < clock.FirstFrom(next->startMs)) return {};
    return ShownPictures(clock, *next).FirstTime();
}

int SplitBetweenPictures(Track& track, const FrameClock& clock, int64_t ms)
{
    const int index = track.FindItemIndexAt(ms);
    if (index < 0) return -1;
    if (track.items[index].itemKind == ItemKind::Audio) return track.SplitAt(ms);
    const auto hidden = ShownPictures(clock, track.items[index]).HiddenAround(ms);
    if (!hidden) return -1;
    const int second = track.SplitAt(ms);
    int64_t &end = track.items[second - 1].hiddenEndMs, &start = track.items[second].hiddenStartMs;
    end = std::max(end, hidden->beforeCutMs);
    start = std::max(start, hidden->afterCutMs);
    return second;
}

int SplitBetweenPictures(Sequence& sequence, int track, int64_t ms)
{
    return SplitBetweenPictures(sequence.tracks[track], FrameClock::OfRate(sequence.FrameRate()), ms);
}
