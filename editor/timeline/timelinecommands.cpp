#include "editor/timeline/timelinecommands.h"

#include <set>

#include "common/files/paths.h"
#include "editor/dialogs/audio/audioitempropertiesdialog.h"
#include "editor/dialogs/clip/imagepropertiesdialog.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/clipsabove.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/content/filmsounds.h"
#include "editor/project/content/filmtracks.h"
#include "editor/project/content/shownpictures.h"
#include "editor/project/content/timedrecords.h"
#include "editor/project/contentcopies.h"
#include "editor/project/liveedit.h"
#include "editor/project/mediaimport.h"
#include "editor/project/resource.h"
#include "editor/resource.h"
#include "editor/timeline/hittests.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/trackmanagerdialog.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "skin/windows/askwithcancel.h"

namespace {

// Splits the track at the marks and returns the index of the clip between them. If the film shows no picture
// of it, tells the user and returns -1.
int CutAtMarks(Sequence& sequence, int track, TimeSpan part)
{
    Sequence cut = sequence;
    SplitBetweenPictures(cut, track, part.startMs);
    SplitBetweenPictures(cut, track, part.endMs);
    const int index = cut.tracks[track].FindItemIndexAt(part.startMs);
    const TimelineItem* clip = cut.GetItem(track, index);
    if (!clip || clip->startMs != part.startMs || clip->EndMs() != part.endMs) {
        AfxMessageBox(IDS_NOTHING_BETWEEN_MARKS);
        return -1;
    }
    sequence = std::move(cut);
    return index;
}

bool ShowsNothing(const ProjectContent& content, int track)
{
    const Track& row = content.sequence.tracks[track];
    return row.items.empty() && content.Count(RecordKindOf(row.trackType), track) == 0;
}

bool IsOnlyFilmTrack(const Sequence& sequence, int track)
{
    return sequence.FirstTrackOfType(TrackType::Video) == track &&
           sequence.FindTrackOfType(TrackType::Video) == track;
}

// Returns the width divided by the height.
double ShapeOfSource(const TimelineItem& clip)
{
    const SharedImage picture = clip.itemKind == ItemKind::Picture ? CachedPicture(clip.sourcePath) : nullptr;
    const CSize size = picture ? CSize(picture->Width(), picture->Height())
                               : CSize(clip.videoInfo.width, clip.videoInfo.height);
    return size.cx > 0 && size.cy > 0 ? double(size.cx) / size.cy : 1;
}

// Returns how loud a sound was before it was switched off.
int VolumeOf(const TimelineItem& sound, const Sequence& before)
{
    for (const Track& track : before.tracks)
        for (const TimelineItem& item : track.items)
            if (item.itemKind == ItemKind::Audio && item.sourcePath == sound.sourcePath &&
                item.audioLevels.volume > 0 && sound.trimInMs >= item.trimInMs &&
                sound.trimInMs < item.trimInMs + item.sourceRangeMs)
                return item.audioLevels.volume;
    return 100;
}

// The ids of new tracks and the names of new effect sets are random. Without them, two results of the same
// edit are equal.
void TakeRandomNames(Sequence& sequence, const Sequence& other)
{
    if (sequence.TrackCount() != other.TrackCount()) return;
    for (int i = 0; i < other.TrackCount(); ++i) {
        sequence.tracks[i].trackId = other.tracks[i].trackId;
        const CString& setName = other.tracks[i].effectSet.setName;
        if (!setName.empty()) sequence.tracks[i].effectSet.setName = setName;
    }
}

bool HasLockedTrack(const Sequence& sequence)
{
    return std::ranges::any_of(sequence.tracks, &Track::locked);
}

void Unlock(Sequence& sequence)
{
    for (Track& track : sequence.tracks) track.locked = false;
}

// Does the same for an edit that only shows what would happen on the locked tracks. Everything else is locked
// instead if it has no influence on them, because moving it takes time.
void SwapLocks(Sequence& sequence)
{
    std::set<TrackType> locked;
    for (const Track& track : sequence.tracks)
        if (track.locked) locked.insert(track.trackType);
    const bool areOnlyClips = locked == std::set{TrackType::Video};
    for (Track& track : sequence.tracks) {
        // Sounds, and records on clips, follow the clips of other tracks.
        const bool mustFollow = track.trackType == TrackType::Video || track.trackType == TrackType::Audio;
        track.locked = areOnlyClips ? !track.locked : !mustFollow && !locked.contains(track.trackType);
    }
}

ProjectContent Unlocked(ProjectContent content)
{
    Unlock(content.sequence);
    return content;
}

unsigned PartOf(TrackType row)
{
    switch (row) {
    case TrackType::Marker:
        return PartMarkers;
    case TrackType::Text:
        return PartCaptions;
    case TrackType::Callout:
        return PartCallouts;
    case TrackType::Cursor:
        return PartCursorEffects;
    case TrackType::Survey:
        return PartQuizItems;
    default:
        return 0;
    }
}

// Returns the names of the locked tracks on which something would have followed an edit. `followed` is the
// same edit with unlocked tracks.
CString TracksLeftBehind(const ProjectContent& edited, const ProjectContent& followed)
{
    const unsigned different = edited.Differences(followed);
    CString names;
    for (int i = 0; i < edited.sequence.TrackCount(); ++i) {
        const Track& track = edited.sequence.tracks[i];
        const auto hasMoved = [&](const TimelineItem& clip) {
            const TimelineItem* const now = followed.sequence.tracks[i].FindItemAt(clip.startMs);
            if (!now || *now == clip) return !now;
            TimelineItem other = *now;
            other.pictureProps = clip.pictureProps; // another size of the frame also changes locked tracks
            return other != clip;
        };
        const bool hasMovedClip = track.locked && std::ranges::any_of(track.items, hasMoved);
        if (track.locked && (hasMovedClip || different & PartOf(track.trackType)))
            names += "\n" + track.trackName;
    }
    return names;
}

// Returns the place of a clip after an edit that has moved the clip `taken` to `put`, or nothing if the edit
// doesn't tell. A removed clip has an empty place, and a divided one that of its first part.
std::optional<Element> PlaceAfterEdit(const Element& clip, TimeSpan span, const Sequence& before,
                                      const Sequence& after, const ClipShifts& shifts, const Element& taken,
                                      const Element& put)
{
    const auto isPart = [&](const ClipTimes& part, int track) {
        return track == clip.track && part.startMs >= span.startMs && part.EndMs() <= span.endMs;
    };
    const TimelineItem* const moved = before.GetItem(taken.track, taken.index);
    if (moved && isPart(*moved, taken.track) && moved->lengthMs == span.endMs - span.startMs) return put;
    std::optional<Element> place;
    for (const ClipShift& shift : shifts) {
        if (shift.IsGap() || !isPart(shift.clip, shift.fromTrack)) continue;
        const Track* const row = after.GetTrack(shift.toTrack);
        const int index = row ? row->FindItemIndexAt(shift.now.startMs) : -1;
        if (index >= 0) return Element{ElementKind::Item, index, shift.toTrack};
        place = Element{};
    }
    return place;
}

// Removes the clips of a track together with their sounds and the callouts on them.
ProjectContent WithoutClips(ProjectContent content, int track)
{
    const Sequence before = content.sequence;
    if (before.tracks[track].trackType != TrackType::Video) return content;
    ClipShifts shifts;
    for (const TimelineItem& clip : before.tracks[track].items)
        shifts.push_back({clip, track, -1, {clip.startMs, clip.startMs}});
    content.sequence.tracks[track].items.clear();
    TakeSoundsAlong(content.sequence, before, shifts, FollowingSounds::OfFilms);
    ProjectContent followed = content;
    TakeRecordsAlong(followed, before, shifts);
    content.callouts = std::move(followed.callouts);
    return content;
}

// Returns whether an edit has moved a still picture that may hide something in the film below it.
bool HasMovedCover(const Sequence& before, const Sequence& after, int track)
{
    if (!KeepsTimes(before, track)) return false;
    const std::vector<TimelineItem>& pictures = before.tracks[track].items;
    for (int i = 0; i < int(pictures.size()); ++i) {
        const TimelineItem* const now = after.GetItem(track, i);
        if (now && now->startMs != pictures[i].startMs && IsStill(pictures[i]) &&
            !IsShownForItself(PlacementOf(before, track, pictures[i])))
            return true;
    }
    return false;
}

// Returns where a new clip is put for this time. At the end of the film, it follows the last picture, because
// music may be longer.
int64_t TimeForClip(const ProjectContent& content, int64_t ms)
{
    if (ms != content.GetDuration()) return ms;
    int64_t clipsEndMs = 0;
    for (const Track& track : content.sequence.tracks)
        if (track.trackType == TrackType::Video) clipsEndMs = std::max(clipsEndMs, track.GetTrackLength());
    int64_t endMs = clipsEndMs;
    const auto includeShownOnBlack = [&](const auto& records) {
        for (const auto& record : records)
            if (record.startMs >= clipsEndMs) endMs = std::max(endMs, record.startMs + record.durationMs);
    };
    includeShownOnBlack(content.captions);
    includeShownOnBlack(content.callouts);
    return endMs;
}

// Captions and other records belong to the project and remain in the film even without a track.
bool IsLastToShowRecords(const ProjectContent& content, int track)
{
    const std::vector<Track>& tracks = content.sequence.tracks;
    const TrackType type = tracks[track].trackType;
    return content.Count(RecordKindOf(type), -1) > 0 &&
           std::ranges::count(tracks, type, &Track::trackType) == 1;
}

} // namespace

// Marks.

Element TimelineCommands::SelectedClip() const
{
    if (project.GetCurrentItem()) return project.Selection();
    const bool isKept =
        project.Selection() && marked && project.Content().SpanOf(marked->item) == marked->whole;
    return isKept ? marked->item : Element{};
}

std::optional<TimeSpan> TimelineCommands::SelectedPart() const
{
    const Element clip = SelectedClip();
    if (!clip) return {};
    const TimeSpan whole = project.Content().SpanOf(clip);
    return marked && marked->item == clip && marked->whole == whole ? marked->part : whole;
}

void TimelineCommands::FollowSelection()
{
    if (!marked || SelectedClip() != marked->item) marked.reset();
}

bool TimelineCommands::MoveMarkIn(int64_t ms)
{
    return SelectedPart() && SetMarks({ms, ms < SelectedPart()->endMs ? SelectedPart()->endMs : INT64_MAX});
}

bool TimelineCommands::MoveMarkOut(int64_t ms)
{
    return SelectedPart() && SetMarks({ms > SelectedPart()->startMs ? SelectedPart()->startMs : 0, ms});
}

bool TimelineCommands::SetMarks(TimeSpan part)
{
    const Element clip = SelectedClip();
    const TimeSpan whole = project.Content().SpanOf(clip);
    part = {std::max(part.startMs, whole.startMs), std::min(part.endMs, whole.endMs)};
    if (!project.Content().IsSound(clip)) {
        // A part between two frames would be invisible, so it belongs to the marked part.
        const FrameClock film = FrameClock::OfRate(project.GetCurrentSequence().FrameRate());
        const auto isVisible = [&](int64_t fromMs, int64_t toMs) {
            return film.FirstFrom(fromMs) < film.FirstFrom(toMs);
        };
        if (!isVisible(part.startMs, part.endMs)) return false;
        if (!isVisible(whole.startMs, part.startMs)) part.startMs = whole.startMs;
        if (!isVisible(part.endMs, whole.endMs)) part.endMs = whole.endMs;
    }
    if (part.startMs >= part.endMs) return false;
    marked = {clip, whole, part};
    return true;
}

void TimelineCommands::SetMark(bool (TimelineCommands::*move)(int64_t))
{
    // After a marker or an effect was added, the user continues with the clip below it.
    if (project.Selection() && !SelectedClip()) project.Select(project.ClipAtPlayHead());
    if (!SelectClip()) return;
    const TimeSpan whole = project.Content().SpanOf(project.Selection());
    const int64_t ms = project.PlayPosition(),
                  endMs = project.GetCurrentSequence().FirstFrameFrom(whole.endMs);
    if (ms < whole.startMs || ms > endMs || !(this->*move)(ms))
        AfxMessageBox(LoadText(IDS_MARKS_IN_DIFFERENT_PLACES) + "\n" + LoadText(IDS_MOVE_INTO_SELECTED_CLIP));
}

bool TimelineCommands::SelectClip()
{
    const Element clip = SelectedClip();
    if (clip)
        project.Select(clip);
    else
        AfxMessageBox(IDS_SELECT_VIDEO_OR_AUDIO);
    return bool(clip);
}

void TimelineCommands::ReportLock(const Track& track) const
{
    AfxMessageBox(&track == project.GetCurrentTrack()
                      ? LoadText(IDS_TRACK_IS_LOCKED)
                      : LoadText(IDS_OTHER_TRACK_IS_LOCKED) + "\n" + track.trackName);
}

bool TimelineCommands::CheckUnlocked(int track) const
{
    const Track* row = project.GetCurrentSequence().GetTrack(track);
    if (row && row->locked) ReportLock(*row);
    return row && !row->locked;
}

// Cut, Copy and Paste.

// Changes a clip together with its content. It may only be a part of the clip that is there.
static void AmendWithClip(ProjectContent& content, int track, TimelineItem& clip,
                          const TimelineProject::Edit& amend)
{
    std::vector<TimelineItem>& clips = content.sequence.tracks[track].items;
    clips.push_back(clip);
    amend(content);
    clip = clips.back();
    clips.pop_back();
}

void TimelineCommands::Cut()
{
    if (!SelectClip() || !CheckUnlocked(project.CurrentTrackIndex())) return;
    const int track = project.CurrentTrackIndex();
    const TimeSpan part = *SelectedPart();
    Sequence cut = project.GetCurrentSequence();
    const int index = CutAtMarks(cut, track, part);
    if (index < 0) return;
    project.Change([&](ProjectContent& content) { content.sequence = cut; });
    clipboard = {project.GetCurrentSequence().tracks[track].items[index], track, project.Content()};
    project.Select({ElementKind::Item, index, track});
    lastPasted.reset();
    cutClip = CutClip(project.Selection(), project.LastStep());
}

void TimelineCommands::Copy()
{
    if (!SelectClip()) return;
    const int track = project.CurrentTrackIndex();
    Sequence cut = project.GetCurrentSequence();
    const int index = CutAtMarks(cut, track, *SelectedPart());
    if (index < 0) return;
    clipboard = {cut.tracks[track].items[index], track, project.Content()};
    cutClip.reset();
    lastPasted.reset();
}

void TimelineCommands::Paste()
{
    if (!clipboard) return;
    const int track = project.CurrentTrackIndex();
    if (track < 0 || !project.GetCurrentTrack()->Takes(clipboard->item.itemKind)) {
        AfxMessageBox(IDS_WRONG_TRACK_TYPE);
        return;
    }
    if (!CheckUnlocked(track)) return;
    const Element source = CutItem();
    if (source && !CheckUnlocked(source.track)) return;
    TakenClip pasted = *clipboard;
    const VideoStreamInfo &frame = project.GetCurrentSequence().videoFormat,
                          &former = pasted.content.sequence.videoFormat;
    if (frame.width != former.width || frame.height != former.height)
        AmendWithClip(pasted.content, pasted.track, pasted.item, [&](ProjectContent& content) {
            const Sequence before = content.sequence;
            ChooseFrameSize(content.sequence, frame.width, frame.height);
            FollowFrame(content, before);
        });
    const std::optional<CutClip> cutBefore = std::exchange(cutClip, {});
    const std::shared_ptr<const ProjectContent> last = project.LastStep();
    if (pasted.item.itemKind == ItemKind::Audio)
        PasteSound(pasted.item, source);
    else
        PastePicture(pasted, source);
    // A clip that was cut can only be pasted once, but not if nothing has happened.
    if (project.LastStep() == last) {
        cutClip = cutBefore;
    } else if (cutBefore) {
        lastPasted = {last, project.LastStep(), pasted, *cutBefore};
        lastPasted->cut.Follow(project.LastStep(), project.Selection());
        clipboard.reset();
    }
}

int TimelineCommands::TrackWithRoom(int track, int64_t ms, int64_t lengthMs, Element taken)
{
    const Sequence& sequence = project.GetCurrentSequence();
    Track row = sequence.tracks[track];
    if (taken.track == track) row.items.erase(row.items.begin() + taken.index);
    if (!KeepsTimes(sequence, track) || row.HasRoom(ms, lengthMs)) return track;
    for (int above = track + 1; above < sequence.TrackCount(); ++above)
        if (KeepsTimes(sequence, above) && !sequence.tracks[above].locked &&
            sequence.tracks[above].HasRoom(ms, lengthMs))
            return above;
    int added = -1;
    project.Preview([&](ProjectContent& content) {
        const int last = content.sequence.FindTrackOfType(TrackType::Video);
        added = content.sequence.AddTrack(last + 1, TrackType::Video);
    });
    return added < 0 ? track : added;
}

TimelineCommands::Place TimelineCommands::PlaceBehindLastAdded(Place wanted,
                                                               const TimelineItem& picture) const
{
    if (!IsStill(picture) || !KeepsTimes(project.GetCurrentSequence(), wanted.track)) return wanted;
    const auto last = std::ranges::find_if(
        addedPictures, [&](const AddedPicture& added) { return added.step.lock() == project.LastStep(); });
    // The last one may have got another track. If the user was quick, this one is still meant for the first.
    const bool continues = last != addedPictures.end() && last->wanted.ms == wanted.ms &&
                           (last->wanted.track == wanted.track || last->clip.track == wanted.track);
    return continues ? Place{last->clip.track, project.Content().SpanOf(last->clip).endMs} : wanted;
}

void TimelineCommands::RememberAdded(const TimelineItem& picture, Place wanted)
{
    std::erase_if(addedPictures, [](const AddedPicture& added) { return added.step.expired(); });
    if (IsStill(picture)) addedPictures.push_back({project.LastStep(), project.Selection(), wanted});
}

void TimelineCommands::PastePicture(const TakenClip& pasted, Element source)
{
    const Place wanted{project.CurrentTrackIndex(), TimeForClip(project.Content(), project.PlayPosition())};
    const auto [firstTrack, ms] = source ? wanted : PlaceBehindLastAdded(wanted, pasted.item);
    const TimelineItem* const moved = project.GetCurrentSequence().GetItem(source.track, source.index);
    const int track = TrackWithRoom(firstTrack, ms, (moved ? *moved : pasted.item).lengthMs, source);
    const Track& row = project.GetCurrentSequence().tracks[track];
    int index = InsertIndexAt(row, ms);
    if (source.track == track && source.index < index) {
        // A clip is put before the one at the play-head. If it is already there, it is put behind that one.
        const bool isInNext =
            index == source.index + 1 && row.HasItem(index) && row.items[index].startMs < ms;
        if (!isInNext) --index;
    }
    const auto paste = [&](ProjectContent& content) {
        return Element{ElementKind::Item,
                       source ? content.sequence.MoveItem(source.track, source.index, track, index, ms)
                              : content.sequence.PasteItem(pasted.item, track, index, ms),
                       track};
    };
    const std::shared_ptr<const ProjectContent> present = project.Snapshot();
    Rearrange(present->sequence, source, paste, source ? nullptr : &pasted);
    if (!source) RememberAdded(pasted.item, wanted);
}

void TimelineCommands::PasteSound(TimelineItem sound, Element source)
{
    if (source) sound = *project.GetCurrentSequence().GetItem(source.track, source.index);
    sound.startMs = project.PlayPosition();
    Element pasted;
    project.Change([&](ProjectContent& content) {
        const ProjectContent before = content;
        if (source) content.Remove(source);
        pasted = content.AddSound(sound, project.CurrentTrackIndex());
        if (!pasted) content = before;
    });
    if (pasted)
        project.Select(pasted);
    else
        AfxMessageBox(IDS_TOO_MANY_TRACKS);
}

void TimelineCommands::AmendClipboard(const TimelineProject::Edit& amend)
{
    lastPasted.reset();
    if (!clipboard) return;
    AmendWithClip(clipboard->content, clipboard->track, clipboard->item, amend);
    if (cutClip) cutClip->Amend(amend);
}

void TimelineCommands::Reset()
{
    marked.reset();
    clipboard.reset();
    cutClip.reset();
    lastPasted.reset();
    answers.clear();
}

void TimelineCommands::FollowProject()
{
    const std::shared_ptr<const ProjectContent> last = project.LastStep();
    if (!clipboard && lastPasted && lastPasted->before == last) {
        clipboard = lastPasted->clip;
        cutClip = lastPasted->cut;
    } else if (lastPasted && lastPasted->after == last) { // the paste was repeated
        clipboard.reset();
        cutClip.reset();
    }
    if (cutClip) cutClip->Follow(last);
    // While an edit asks, its content is already different.
    std::erase_if(answers, [&](const auto& answer) {
        return answer.second.before == last && project.Content() == *last;
    });
}

// Edits that move clips.

void TimelineCommands::Drop(const TimelineDrag& drag)
{
    const auto apply = [&](ProjectContent& content) { return drag.Apply(content); };
    const std::shared_ptr<const ProjectContent> present = project.Snapshot(); // cheaper than another copy
    const Sequence& before = present->sequence;
    if (drag.kind == TimelineDrag::Copy) {
        const TakenClip copied{*before.GetItem(drag.element.track, drag.element.index), drag.element.track,
                               project.Content()};
        return Rearrange(before, {}, apply, &copied);
    }
    if (drag.element.kind == ElementKind::Item) {
        Rearrange(before, drag.element, apply);
        // A picture that was lengthened has pushed the next ones.
        if (drag.kind == TimelineDrag::MoveEnd &&
            HasMovedCover(before, project.GetCurrentSequence(), drag.element.track))
            project.AskToCheckPictures(*before.GetItem(drag.element.track, drag.element.index));
        return;
    }
    Element element;
    project.Change([&](ProjectContent& content) { element = apply(content); });
    project.Select(element);
}

void TimelineCommands::Rearrange(const Sequence& before, Element taken, const ClipEdit& edit,
                                 const TakenClip* copied)
{
    const std::optional<CutClip> cutBefore = cutClip;
    const Element cut = CutItem();
    const TimeSpan cutSpan = project.Content().SpanOf(cut);
    const Element put = PreviewAndSelect(before, taken, edit);
    const TimeSpan putSpan = project.Content().SpanOf(put);
    const ClipShifts shifts = ShiftsOf(before, project.GetCurrentSequence(), taken, put);
    const FollowingSounds following = AskWhatFollows(before, shifts);
    CString leftBehind;
    ProjectContent inSync = CopyContent(project.Content());
    if (HasLockedTrack(before)) {
        SwapLocks(inSync.sequence);
        if (MoveAllAlong(inSync, before, shifts, following, put, copied))
            leftBehind = TracksLeftBehind(project.Content(), inSync);
        inSync = project.Content(); // reuses the memory
    }
    const bool fits = MoveAllAlong(inSync, before, shifts, following, put, copied);
    if (!fits) leftBehind.clear(); // Nothing has followed.
    // The cut clip may also be above the film.
    const ClipShifts allShifts =
        cut ? EditWithClipsAbove(before, project.GetCurrentSequence(), shifts).Shifts() : ClipShifts();
    if (put && !inSync.IsSound(put))
        if (const TimelineItem* moved = inSync.sequence.tracks[put.track].FindItemAt(putSpan.startMs))
            SilenceRepeatedVoice(inSync.sequence, *moved, copied ? copied->content.sequence : before,
                                 copied ? &copied->item : before.GetItem(taken.track, taken.index));
    MoveCoversAlong(before, shifts, put, copied);
    const bool haveFollowed = fits && OfferInSync(std::move(inSync), IDS_KEEP_IN_SYNC);
    const Track* const putRow = project.GetCurrentSequence().GetTrack(put.track);
    if (putRow && project.Content().SpanOf(put) != putSpan) // other clips of its track have followed
        project.Select({put.kind, putRow->FindItemIndexAt(putSpan.startMs), put.track});
    project.Commit();
    KeepCutClip(cutBefore, PlaceAfterEdit(cut, cutSpan, before, project.GetCurrentSequence(),
                                          haveFollowed ? allShifts : shifts, taken, put));
    ReportLeftBehind(leftBehind);
    ReportSilencedWebcam(before);
    OfferWebcamSound(before);
}

void TimelineCommands::KeepCutClip(const std::optional<CutClip>& before, const std::optional<Element>& place)
{
    if (!before || !place) return;
    cutClip = before;
    cutClip->Follow(project.LastStep(), *place);
}

void TimelineCommands::ReportLeftBehind(const CString& tracks)
{
    if (!tracks.empty()) AfxMessageBox(LoadText(IDS_LOCKED_TRACKS_STAY) + tracks);
}

void TimelineCommands::OfferWebcamSound(const Sequence& before)
{
    auto silent = SilentWebcams(project.GetCurrentSequence());
    if (silent.empty()) return;
    for (const auto& [path, sounds] : SilentWebcams(before)) silent.erase(path);
    AskToSwitchOn(silent, before, IDS_WEBCAM_IS_SILENT, MB_YESNO);
}

void TimelineCommands::ReportSilencedWebcam(const Sequence& before)
{
    auto silent = SilentWebcams(project.GetCurrentSequence(), true);
    if (silent.empty()) return;
    for (const bool isVoiceHeard : {false, true})
        for (const auto& [path, sounds] : SilentWebcams(before, isVoiceHeard)) silent.erase(path);
    AskToSwitchOn(silent, before, IDS_WEBCAM_WAS_SILENCED, MB_YESNO | MB_DEFBUTTON2);
}

void TimelineCommands::AskToSwitchOn(const std::map<CString, std::vector<Element>>& sounds,
                                     const Sequence& before, int question, UINT buttons)
{
    const std::shared_ptr<const ProjectContent> asked = project.LastStep();
    if (sounds.empty() || AfxMessageBox(question, buttons) != IDYES || project.LastStep() != asked) return;
    project.Change([&](ProjectContent& content) {
        for (const auto& [path, ofFilm] : sounds)
            for (const Element& element : ofFilm) {
                TimelineItem& sound = *content.sequence.GetItem(element.track, element.index);
                sound.audioLevels.volume = VolumeOf(sound, before);
            }
    });
}

// Selects and returns the inserted clip. If there is none, selects the clip before the removed one.
Element TimelineCommands::PreviewAndSelect(const Sequence& before, Element taken, const ClipEdit& edit)
{
    Element put;
    project.Preview([&](ProjectContent& content) {
        content.sequence = before;
        put = edit(content);
    });
    project.Select(put ? put : Element{ElementKind::Item, std::max(taken.index - 1, 0), taken.track});
    return put;
}

FollowingSounds TimelineCommands::AskWhatFollows(const Sequence& before, const ClipShifts& shifts)
{
    const auto isKnownSpeech = [&](const CString& path) {
        return std::ranges::any_of(before.tracks, [&](const Track& track) {
            return std::ranges::any_of(track.items, [&](const TimelineItem& sound) {
                return sound.sourcePath == path && sound.audioInfo.isSpeech;
            });
        });
    };
    FollowingSounds following = FollowingSounds::All;
    for (const CString& path : SoundsOfUnknownUse(before, project.GetCurrentSequence(), shifts)) {
        const auto known = answers.find(path);
        bool isSpeech = known == answers.end() ? isKnownSpeech(path) : known->second.isSpeech;
        if (known == answers.end() && !isSpeech) {
            const int answer = AfxMessageBox(
                Format(LoadText(IDS_IS_SPEECH).c_str(), GetFileNameOfPath(path).c_str()), MB_YESNOCANCEL);
            isSpeech = answer == IDYES;
            // If the user has only closed the question, the next edit asks again.
            if (answer != IDCANCEL) answers[path] = {isSpeech, project.LastStep()};
        }
        if (isSpeech) following.speech.insert(path);
    }
    return following;
}

// Moves all sounds, clips above the film and other records to the new places of their pictures. Returns false
// if the sounds don't fit there.
bool TimelineCommands::MoveAllAlong(ProjectContent& edited, const Sequence& before, const ClipShifts& shifts,
                                    const FollowingSounds& following, Element put, const TakenClip* copied)
{
    const TimeSpan now = edited.SpanOf(put);
    const EditWithClipsAbove all(before, edited.sequence, shifts);
    all.MoveClips(edited.sequence);
    TakeRecordsAlong(edited, all.Before(), all.Shifts());
    std::vector<TimelineItem> sounds;
    if (copied && put) {
        sounds = SoundsOf(copied->content.sequence, copied->track, copied->item);
        for (TimelineItem& sound : sounds) sound.startMs += now.startMs;
        CopyRecordsAlong(edited, copied->content, {copied->item, copied->track, put.track, now});
    }
    return TakeSoundsAlong(edited.sequence, all.Before(), all.Shifts(), following, std::move(sounds));
}

void TimelineCommands::MoveCoversAlong(const Sequence& before, const ClipShifts& shifts, Element put,
                                       const TakenClip* copied)
{
    const bool areCopied = put && copied && HasCovers(copied->content);
    if (!areCopied && !HasCovers(project.Content())) return;
    project.Preview([&](ProjectContent& edited) {
        TakeRecordsAlong(edited, before, shifts, FollowingRecords::Covers);
        if (areCopied)
            CopyRecordsAlong(edited, copied->content,
                             {copied->item, copied->track, put.track, edited.SpanOf(put)},
                             FollowingRecords::Covers);
    });
}

// While the question is open, the timeline shows the edit of only one track. An answer that comes after
// another edit must not undo that.
bool TimelineCommands::OfferInSync(ProjectContent inSync, int question, UINT buttons)
{
    const std::shared_ptr<const ProjectContent> asked = project.Snapshot();
    TakeRandomNames(inSync.sequence, asked->sequence);
    if (inSync == *asked || AfxMessageBox(question, buttons) != IDYES ||
        (project.Snapshot() != asked && project.Content() != *asked))
        return false;
    project.Preview([&](ProjectContent& content) { std::swap(content, inSync); });
    RecycleContent(std::move(inSync));
    return true;
}

// Deleting and splitting.

void TimelineCommands::Delete()
{
    if (project.GetCurrentItem())
        RemoveItem(*SelectedPart());
    else if (project.Selection())
        RemoveFromTimeline();
    else if (project.GetCurrentTrack() && ShowsNothing(project.Content(), project.CurrentTrackIndex()) &&
             !IsOnlyFilmTrack(project.GetCurrentSequence(), project.CurrentTrackIndex()))
        DeleteCurrentTrack();
    else
        AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" + LoadText(IDS_CLICK_WHAT_TO_DELETE));
}

void TimelineCommands::RemoveFromTimeline()
{
    const Element selection = project.Selection();
    if (selection.kind == ElementKind::Item)
        RemoveItem(project.Content().SpanOf(selection));
    else if (const Track* locked = project.Content().LockOf(selection))
        ReportLock(*locked);
    else
        project.Remove(selection);
}

void TimelineCommands::RemoveItem(TimeSpan part)
{
    const int track = project.CurrentTrackIndex();
    if (!CheckUnlocked(track)) return;
    Sequence cut = project.GetCurrentSequence();
    const Element clip{ElementKind::Item, CutAtMarks(cut, track, part), track};
    if (clip.index < 0) return;
    marked.reset();
    const TimeSpan removed{cut.GetItem(track, clip.index)->startMs, cut.GetItem(track, clip.index)->EndMs()};
    const int64_t position = project.PlayPosition();
    const Element cutBefore = CutItem();
    const std::shared_ptr<const ProjectContent> before = cutBefore ? project.Snapshot() : nullptr;
    Rearrange(cut, clip, [&](ProjectContent& content) {
        content.sequence.tracks[track].PassOnEnds(clip.index);
        content.Remove(clip);
        return Element{};
    });
    // After the marks were set, the play-head is still at the end of the part. The user continues at the cut.
    const bool closesUp = cut.tracks[track].trackType == TrackType::Video && !KeepsTimes(cut, track);
    if (closesUp && position > removed.startMs && position <= cut.FirstFrameFrom(removed.endMs))
        project.SetPlayPosition(std::min(cut.FirstFrameFrom(removed.startMs), project.GetDuration()));
    // The clip may have been split since it was cut. Paste must not repeat the part that is still there.
    if (cutBefore && !CutItem())
        clipboard = {*before->sequence.GetItem(cutBefore.track, cutBefore.index), cutBefore.track, *before};
}

void TimelineCommands::SplitAtPlayHead()
{
    // An effect or a marker may be selected, too.
    const Element clip = project.ClipAtPlayHead();
    if (!project.Selection() || !clip) {
        AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" +
                      LoadText(clip ? IDS_CLICK_WHAT_TO_SPLIT : IDS_NO_CLIP_AT_PLAY_HEAD));
        return;
    }
    if (CheckUnlocked(clip.track) && project.SplitAt(clip.track, {project.PlayPosition()}))
        project.Select(project.ClipAtPlayHead());
}

void TimelineCommands::EditItemProperties()
{
    const ElementKind kind = project.Selection().kind;
    if (kind == ElementKind::None)
        AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" + LoadText(IDS_CLICK_WHAT_TO_CHANGE));
    else if (kind == ElementKind::Transition)
        project.NotifyViews(UWM_SHOW_TRACK_PAGE, WPARAM(-1));
    else if (kind == ElementKind::EffectEntry)
        project.NotifyViews(UWM_SHOW_TRACK_PAGE, WPARAM(TrackType::SpecialEffect));
    else if (kind == ElementKind::Item && project.GetCurrentTrack()->trackType == TrackType::Audio)
        EditSoundProperties();
    else if (kind == ElementKind::Item && project.GetCurrentTrack()->trackType == TrackType::Video)
        EditPictureProperties();
    else if (kind == ElementKind::Item)
        project.NotifyViews(UWM_SHOW_TRACK_PAGE, WPARAM(project.GetCurrentTrack()->trackType));
    else
        project.NotifyViews(UWM_SHOW_TRACK_PAGE, WPARAM(TrackTypeOf(kind)));
}

void TimelineCommands::EditSoundProperties()
{
    const Element clip = project.Selection();
    if (!CheckUnlocked(clip.track)) return;
    AudioItemPropertiesDialog dialog(project.GetCurrentItem()->audioLevels);
    if (dialog.DoModal() != IDOK) return;
    const std::shared_ptr<const ProjectContent> before = project.Snapshot();
    int64_t missingMs = 0;
    project.Change([&](ProjectContent& content) {
        missingMs = content.sequence.tracks[clip.track].SetAudioLevels(clip.index, dialog.settings);
    });
    constexpr int64_t audibleMs = 20;
    if (missingMs > audibleMs)
        AfxMessageBox(Format(LoadText(IDS_SOUND_NEEDS_ROOM).c_str(), double(missingMs) / 1000));
    // Whoever switches off the webcam's own sound wants that.
    const CString& path = before->sequence.GetItem(clip.track, clip.index)->sourcePath;
    if (!SilentWebcams(project.GetCurrentSequence()).contains(path)) OfferWebcamSound(before->sequence);
}

void TimelineCommands::EditPictureProperties()
{
    const Element clip = project.Selection();
    if (!CheckUnlocked(clip.track)) return;
    const std::optional<double> shape =
        AskWithCancel("Loading ...", [item = *project.GetCurrentItem()] { return ShapeOfSource(item); });
    if (!shape) return;
    // Moves to the clip, so that the preview shows the changes.
    const int64_t position = project.PlayPosition();
    if (!project.GetCurrentItem()->Covers(position))
        project.SetPlayPosition(
            project.GetCurrentSequence().FirstFrameFrom(project.GetCurrentItem()->startMs));
    ImagePropertiesDialog dialog(libraries, project.GetCurrentSequence(), clip, project.PlayPosition());
    const ProjectContent before = project.Content();
    bool arePicturesRight = true;
    const auto preview = [&] {
        project.Preview([&](ProjectContent& content) {
            content = before;
            arePicturesRight = ChangePicture(content, clip, dialog.Clip(), *shape);
        });
        dialog.ShowEffects(project.GetCurrentSequence().tracks[clip.track].effectSet);
    };
    if (!RunWithPreview(project, dialog, preview))
        project.SetPlayPosition(position);
    else if (!arePicturesRight)
        project.AskToCheckPictures(*before.sequence.GetItem(clip.track, clip.index));
}

void TimelineCommands::AddMarker()
{
    project.NotifyViews(UWM_SHOW_TASK_PAGE, 0, MarkersTaskPage);
    project.AddMarkerAtPosition();
}

// Tracks.

void TimelineCommands::AddTrackWithDialog()
{
    TrackManagerDialog dialog(project.GetCurrentSequence());
    if (dialog.DoModal() != IDOK) return;
    int index = -1;
    if (project.Change([&](ProjectContent& content) {
            index = content.sequence.AddTrack(dialog.InsertIndex(), dialog.Type(), dialog.trackName);
        }))
        project.SelectTrack(index);
}

void TimelineCommands::DeleteCurrentTrack()
{
    const int track = project.CurrentTrackIndex();
    if (!CheckUnlocked(track)) return;
    const ElementKind kind = RecordKindOf(project.GetCurrentTrack()->trackType);
    const bool withRecords = IsLastToShowRecords(project.Content(), track) &&
                             AfxMessageBox(IDS_DELETE_WITH_TRACK, MB_YESNO | MB_DEFBUTTON2) == IDYES;
    bool arePicturesRight = true;
    const auto withoutTrack = [&](ProjectContent content) {
        arePicturesRight &= RemoveTrackWithCallouts(content, track);
        for (int count = withRecords ? content.Count(kind, -1) : 0; count > 0; --count)
            content.Remove({kind, count - 1});
        return content;
    };
    const ProjectContent before = project.Content(), after = withoutTrack(before);
    const CString leftBehind = TracksLeftBehind(after, withoutTrack(WithoutClips(Unlocked(before), track)));
    project.SelectTrack(-1);
    project.Preview([&](ProjectContent& content) { content = after; });
    OfferInSync(withoutTrack(WithoutClips(before, track)), IDS_DELETE_WITH_CLIPS, MB_YESNO | MB_DEFBUTTON2);
    project.Commit();
    if (!arePicturesRight) project.AskToCheckPictures(before.sequence.tracks[track].trackName);
    ReportLeftBehind(leftBehind);
    OfferWebcamSound(before.sequence);
}

void TimelineCommands::LockCurrentTrack()
{
    project.Change([&](ProjectContent& content) {
        if (Track* track = content.sequence.GetTrack(project.CurrentTrackIndex()))
            track->locked = !track->locked;
    });
}

bool TimelineCommands::CanMoveTrack(int by) const
{
    return project.GetCurrentTrack() &&
           project.GetCurrentSequence().GetTrack(project.CurrentTrackIndex() + by);
}

void TimelineCommands::MoveTrack(int by)
{
    if (!CanMoveTrack(by)) return;
    const int track = project.CurrentTrackIndex();
    project.SelectTrack(track + by);
    project.Change([&](ProjectContent& content) { SwapTracksWithCallouts(content, track, track + by); });
}

int TimelineCommands::TrackFor(ItemKind kind, int current) const
{
    const Sequence& sequence = project.GetCurrentSequence();
    if (const Track* const row = sequence.GetTrack(current); row && row->Takes(kind)) return current;
    const auto takes = [kind](const Track& row) { return row.Takes(kind); };
    auto found =
        std::ranges::find_if(sequence.tracks, [&](const Track& row) { return takes(row) && !row.locked; });
    if (found == sequence.tracks.end()) found = std::ranges::find_if(sequence.tracks, takes);
    return found == sequence.tracks.end() ? -1 : int(found - sequence.tracks.begin());
}

void TimelineCommands::Import(const CString& path, int track, int64_t ms, std::vector<TimelineItem> items,
                              bool hasQuizzes)
{
    if (items.empty()) {
        const std::optional<int> reason = AskWithCancel("Loading ...", [=] {
            return path.size() > TimelineItem::LongestPath ? IDS_MEDIA_PATH_TOO_LONG
                   : !FileExists(path)                     ? IDS_MEDIA_FILE_MISSING
                   : !IsReadableNow(path)                  ? IDS_FILE_NOT_READABLE_NOW
                   : IsEncryptedRecording(path)            ? IDS_ENCRYPTED_RECORDING
                                                           : IDS_NO_MEDIA_FILE;
        });
        if (reason) AfxMessageBox(LoadText(*reason) + "\n" + path);
        return;
    }
    const Track* const row = project.GetCurrentSequence().GetTrack(track);
    const auto sound = std::ranges::find(items, ItemKind::Audio, &TimelineItem::itemKind);
    // An audio track also takes the sound of a film.
    const bool takesSound = row && row->Takes(ItemKind::Audio) && sound != items.end();
    if (takesSound && !CheckUnlocked(track)) return;
    if (takesSound || sound == items.begin()) {
        std::erase_if(items, [](const TimelineItem& item) { return item.itemKind != ItemKind::Audio; });
        return ImportSounds(std::move(items), track, ms);
    }
    track = TrackFor(items.front().itemKind, track);
    if (track < 0)
        project.Preview(
            [&](ProjectContent& content) { track = content.sequence.AddTrack(0, TrackType::Video); });
    if (!CheckUnlocked(track)) return;
    const Place wanted{track, TimeForClip(project.Content(), ms)},
        place = PlaceBehindLastAdded(wanted, items.front());
    ms = place.ms;
    track = TrackWithRoom(place.track, ms, items.front().lengthMs);
    const ProjectContent before = project.Content();
    const std::optional<CutClip> cutBefore = cutClip;
    const Element cut = CutItem();
    // A film's own sound always follows. The question is about everything else.
    ClipShifts shifts, allShifts;
    const auto withAllAlong = [&](ProjectContent content, const FollowingSounds& following) {
        const Element added = content.AddMedia(track, ms, items, following);
        shifts = ShiftsOf(before.sequence, content.sequence, {}, added);
        const EditWithClipsAbove all(before.sequence, content.sequence, shifts);
        TakeRecordsAlong(content, all.Before(), all.Shifts());
        if (cut) allShifts = all.Shifts();
        return content;
    };
    CString leftBehind;
    bool haveFollowed = false;
    const auto takeAlong = [&] {
        const ClipShifts edited =
            ShiftsOf(before.sequence, project.GetCurrentSequence(), {}, project.Selection());
        const FollowingSounds following = AskWhatFollows(before.sequence, edited);
        if (HasLockedTrack(before.sequence))
            leftBehind = TracksLeftBehind(before, withAllAlong(Unlocked(before), following));
        ProjectContent inSync = withAllAlong(before, following);
        TakeRandomNames(inSync.sequence, project.GetCurrentSequence());
        // After the last clip nothing moves. Records beyond the end of the film just become visible.
        if (std::ranges::none_of(shifts, [](auto& shift) { return shift.now.startMs != shift.clip.startMs; }))
            return project.Preview([&](ProjectContent& content) { content = inSync; });
        MoveCoversAlong(before.sequence, edited);
        haveFollowed = OfferInSync(std::move(inSync), IDS_KEEP_IN_SYNC);
    };
    const bool isAdded = project.AddItemsAt(track, ms, items, takeAlong) >= 0;
    if (!isAdded)
        AfxMessageBox(IDS_WRONG_TRACK_TYPE);
    else
        KeepCutClip(cutBefore,
                    PlaceAfterEdit(cut, before.SpanOf(cut), before.sequence, project.GetCurrentSequence(),
                                   haveFollowed ? allShifts : shifts, {}, project.Selection()));
    ReportLeftBehind(leftBehind);
    ReportSilencedWebcam(before.sequence);
    OfferWebcamSound(before.sequence);
    if (isAdded) RememberAdded(items.front(), wanted);
    if (isAdded && hasQuizzes) AfxMessageBox(IDS_QUIZZES_LEFT_OUT);
}

void TimelineCommands::ImportSounds(std::vector<TimelineItem> sounds, int currentTrack, int64_t ms)
{
    Element first;
    const ProjectContent former = project.Content();
    const Element selected = project.Selection();
    const int selectedTrack = project.CurrentTrackIndex();
    const bool isAdded = project.Change([&](ProjectContent& content) {
        const ProjectContent before = content;
        for (TimelineItem& sound : sounds) {
            sound.startMs = ms;
            const Element added = content.AddSound(std::move(sound), currentTrack);
            if (!first) first = added;
            if (added) continue;
            content = before;
            return;
        }
    });
    if (!isAdded) return void(AfxMessageBox(IDS_TOO_MANY_TRACKS));
    const ProjectContent& now = project.Content();
    if (first.track == now.FindTrack(currentTrack, former)) return project.Select(first);
    // The current track stays selected, because the user is editing the film there. A new track for the sound
    // may have moved it.
    project.SelectTrack(now.FindTrack(selectedTrack, former));
    project.Select(now.Find(selected, former));
}
