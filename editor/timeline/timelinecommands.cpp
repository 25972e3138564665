/*
 * Carries out the user's editing commands on the project: marking, clipboard, dropping, deleting,
 * splitting, properties, tracks and import. A command first settles which clip or track is meant
 * and whether it is locked, and tells the user if it can't go on. Edits that move clips then pass
 * through Edit, which works on a copy of the content, lets captions and other things follow, and
 * puts the result into the project in one step. Step numbers of the project link later calls to
 * earlier ones: they tell whether a cut clip has been pasted and where the last still picture was
 * added.
 */
#include "editor/timeline/timelinecommands.h"

#include "common/files/paths.h"
#include "editor/dialogs/audio/audioitempropertiesdialog.h"
#include "editor/dialogs/clip/imagepropertiesdialog.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/project/content/clipedits.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/content/filmsounds.h"
#include "editor/project/content/mainpictures.h"
#include "editor/project/content/shownpictures.h"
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

// Splits the clip at the marks and returns the part between them. If the project shows no picture of it,
// tells the user and returns nothing.
std::optional<TimelineItem> CutAtMarks(const Sequence& sequence, const Element& clip, TimeSpan part)
{
    // Works on a track of its own that holds just this clip, so the sequence stays as it is and
    // callers can test a cut before they change anything.
    Track row{.trackType = sequence.tracks[clip.track].trackType,
              .items{*sequence.GetItem(clip.track, clip.index)}};
    const FrameClock clock = FrameClock::OfRate(sequence.FrameRate());
    for (const int64_t ms : {part.startMs, part.endMs}) SplitBetweenPictures(row, clock, ms);
    const TimelineItem* const marked = row.FindItemAt(part.startMs);
    // Both ends must match exactly. If a split wasn't possible at one of the marks, the piece
    // found there is longer than the marked part and must not be taken for it.
    if (marked && marked->startMs == part.startMs && marked->EndMs() == part.endMs) return *marked;
    AfxMessageBox(IDS_NOTHING_BETWEEN_MARKS);
    return {};
}

// Does the same in the sequence, and returns the index of the part.
int CutAtMarks(Sequence& sequence, int track, TimeSpan part)
{
    // Gives no message and doesn't check the result, so callers try the other overload first.
    for (const int64_t ms : {part.startMs, part.endMs}) SplitBetweenPictures(sequence, track, ms);
    return sequence.tracks[track].FindItemIndexAt(part.startMs);
}

bool ShowsNothing(const ProjectContent& content, int track)
{
    const Track& row = content.sequence.tracks[track];
    return row.items.empty() && content.Count(RecordKindOf(row.trackType), track) == 0;
}

bool IsOnlyVideoTrack(const Sequence& sequence, int track)
{
    return sequence.FirstTrackOfType(TrackType::Video) == track &&
           sequence.FindTrackOfType(TrackType::Video) == track;
}

// Returns the width divided by the height.
double ShapeOfSource(const TimelineItem& clip)
{
    const SharedImage picture = clip.itemKind == ItemKind::Picture ? CachedPicture(clip.sourcePath) : nullptr;
    // A still picture is measured from its pixels. Films, and pictures that can't be loaded, use
    // the stored size, and without a usable size the shape counts as square. 1920 by 1080 gives
    // about 1.78.
    const CSize size = picture ? CSize(picture->Width(), picture->Height())
                               : CSize(clip.videoInfo.width, clip.videoInfo.height);
    return size.cx > 0 && size.cy > 0 ? double(size.cx) / size.cy : 1;
}

// Returns where a new clip is put for this time. At the end of the project, it follows the last picture,
// because music may be longer.
int64_t TimeForClip(const ProjectContent& content, int64_t ms)
{
    // Any time but the exact end is taken as it is. If the last video clip ends at 60000 and music
    // at 90000, the time 90000 becomes 60000, so no black gap arises below the music.
    if (ms != content.GetDuration()) return ms;
    int64_t clipsEndMs = 0;
    for (const Track& track : content.sequence.tracks)
        if (track.trackType == TrackType::Video) clipsEndMs = std::max(clipsEndMs, track.GetTrackLength());
    int64_t endMs = clipsEndMs;
    const auto includeShownOnBlack = [&](const auto& records) {
        // A caption from 62000 to 65000 after clips that end at 60000 moves the result to 65000.
        // One that starts before 60000 doesn't count, even if it lasts longer, because it belongs
        // to the pictures.
        for (const auto& record : records)
            if (record.startMs >= clipsEndMs) endMs = std::max(endMs, record.startMs + record.durationMs);
    };
    includeShownOnBlack(content.captions);
    includeShownOnBlack(content.callouts);
    return endMs;
}

// Captions and other records belong to the project and remain visible even without a track.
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
    // A selected clip wins. If something else is selected, such as a marker, the marked clip still
    // counts, as long as its place holds a clip with the same times. An element is just a kind and
    // numbers, so without this comparison it could mean another clip after an edit.
    if (project.GetCurrentItem()) return project.Selection();
    const bool isKept = project.Selection() && project.marks &&
                        project.Content().SpanOf(project.marks->clip) == project.marks->whole;
    return isKept ? project.marks->clip : Element{};
}

std::optional<TimeSpan> TimelineCommands::SelectedPart() const
{
    const Element clip = SelectedClip();
    if (!clip) return {};
    const TimeSpan whole = project.Content().SpanOf(clip);
    const std::optional<MarkedPart>& marks = project.marks;
    // Marks count just for the clip and the times they were set for; otherwise the part is the
    // whole clip. After SelectClip has succeeded, the result has a value, which Cut and Copy rely
    // on.
    return marks && marks->clip == clip && marks->whole == whole ? marks->part : whole;
}

void TimelineCommands::FollowSelection()
{
    if (project.marks && SelectedClip() != project.marks->clip) project.marks.reset();
}

bool TimelineCommands::MoveMarkIn(int64_t ms)
{
    // A start behind the present end drops that end, and SetMarks then limits it to the clip. With
    // a clip from 0 to 9000 and marks at 2000 and 5000, a new start at 6000 gives 6000 to 9000.
    return SelectedPart() && SetMarks({ms, ms < SelectedPart()->endMs ? SelectedPart()->endMs : INT64_MAX});
}

bool TimelineCommands::MoveMarkOut(int64_t ms)
{
    // The mirror image: an end before the present start moves the start back to that of the clip.
    return SelectedPart() && SetMarks({ms > SelectedPart()->startMs ? SelectedPart()->startMs : 0, ms});
}

bool TimelineCommands::SetMarks(TimeSpan part)
{
    // Needs a selected clip, which MoveMarkIn and MoveMarkOut check through SelectedPart. If it
    // returns false, the former marks are unchanged.
    const Element clip = SelectedClip();
    const TimeSpan whole = project.Content().SpanOf(clip);
    part = {std::max(part.startMs, whole.startMs), std::min(part.endMs, whole.endMs)};
    if (!project.Content().IsSound(clip)) {
        // A part between two frames would be invisible, so it belongs to the marked part.
        const FrameClock clock = FrameClock::OfRate(project.GetCurrentSequence().FrameRate());
        // A span is visible if a frame begins in it. At 25 frames per second, frames begin at 1000
        // and 1040, so a rest from 1010 to 1030 shows nothing and is added to the marked part.
        // Sound has no frames and keeps its exact times.
        const auto isVisible = [&](int64_t fromMs, int64_t toMs) {
            return clock.FirstFrom(fromMs) < clock.FirstFrom(toMs);
        };
        if (!isVisible(part.startMs, part.endMs)) return false;
        if (!isVisible(whole.startMs, part.startMs)) part.startMs = whole.startMs;
        if (!isVisible(part.endMs, whole.endMs)) part.endMs = whole.endMs;
    }
    // Also catches marks that lay wholly outside the clip, because limiting them has put the start
    // behind the end.
    if (part.startMs >= part.endMs) return false;
    project.marks = {clip, whole, part};
    return true;
}

void TimelineCommands::SetMark(bool (TimelineCommands::*move)(int64_t))
{
    // After a marker or an effect was added, the user continues with the clip below it.
    if (project.Selection() && !SelectedClip()) project.Select(project.ClipAtPlayHead());
    if (!SelectClip()) return;
    const TimeSpan whole = project.Content().SpanOf(project.Selection());
    // The play-head stands on frames, but a clip may end between two. With an end at 1010 and
    // frames at 1000 and 1040, the position 1040 must still count as the clip's end; SetMarks
    // brings it back to 1010.
    const int64_t ms = project.PlayPosition(),
                  endMs = project.GetCurrentSequence().FirstFrameFrom(whole.endMs);
    if (ms < whole.startMs || ms > endMs || !(this->*move)(ms))
        AfxMessageBox(LoadText(IDS_MARKS_IN_DIFFERENT_PLACES) + "\n" + LoadText(IDS_MOVE_INTO_SELECTED_CLIP));
}

bool TimelineCommands::SelectClip()
{
    const Element clip = SelectedClip();
    // Selects the clip again, because it may be known just from its marks while a marker is
    // selected. The callers read the project's selection afterwards.
    if (clip)
        project.Select(clip);
    else
        AfxMessageBox(IDS_SELECT_VIDEO_OR_AUDIO);
    return bool(clip);
}

void TimelineCommands::ReportLock(const Track& track) const
{
    // Compares addresses, so callers must pass the track inside the project and not a copy. A copy
    // would always be reported as another track.
    AfxMessageBox(&track == project.GetCurrentTrack()
                      ? LoadText(IDS_TRACK_IS_LOCKED)
                      : LoadText(IDS_OTHER_TRACK_IS_LOCKED) + "\n" + track.trackName);
}

bool TimelineCommands::CheckUnlocked(int track) const
{
    const Track* row = project.GetCurrentSequence().GetTrack(track);
    // A missing track also gives false, but without a message.
    if (row && row->locked) ReportLock(*row);
    return row && !row->locked;
}

// Cut, Copy and Paste.

// Changes a clip together with its content. It may only be a part of the clip that is there.
static void AmendWithClip(ProjectContent& content, int track, TimelineItem& clip,
                          const TimelineProject::Edit& amend)
{
    ProjectContent alone = content; // Beside the original, what lies on the clip would move twice.
    alone.sequence.tracks[track].items = {clip};
    // The clip may be a shortened part that exists nowhere in the content, so the edit runs twice:
    // once with the clip alone on its track, to get the changed clip, and once on the content it
    // came from. The edit must leave the clip first on that track.
    amend(alone);
    amend(content);
    clip = alone.sequence.tracks[track].items.front();
}

void TimelineCommands::Cut()
{
    if (!SelectClip() || !CheckUnlocked(project.CurrentTrackIndex())) return;
    const Element clip = project.Selection();
    const TimeSpan part = *SelectedPart();
    // Tried before the change, so marks that can't be cut leave no step in the project.
    if (!CutAtMarks(project.GetCurrentSequence(), clip, part)) return;
    int index = -1;
    project.Change([&](ProjectContent& content) { index = CutAtMarks(content.sequence, clip.track, part); });
    project.Select({ElementKind::Item, index, clip.track});
    // The clip stays in the timeline until it is pasted. The clipboard also takes the whole
    // content, because what lies on the clip is found there when it is pasted.
    clipboard = Clipboard{{*project.GetCurrentItem(), clip.track, project.Content()}, true};
}

void TimelineCommands::Copy()
{
    if (!SelectClip()) return;
    const Element clip = project.Selection();
    // The marked part is cut out of a copy, so the project isn't split and a locked track is no
    // obstacle.
    if (const auto marked = CutAtMarks(project.GetCurrentSequence(), clip, *SelectedPart()))
        clipboard = Clipboard{{*marked, clip.track, project.Content()}};
}

Element TimelineCommands::CutItem() const
{
    if (!CanPaste() || !clipboard->isCut) return {};
    const TimelineItem& cut = clipboard->clip.item;
    // The clip may have been moved, split or trimmed since it was cut, so its old place means
    // nothing. It is recognised by its number and by a source range within the one that was cut.
    const auto isPart = [&](const TimelineItem& item) {
        return item.identity.Number() == cut.identity.Number() && item.trimInMs >= cut.trimInMs &&
               item.trimInMs + item.sourceRangeMs <= cut.trimInMs + cut.sourceRangeMs;
    };
    // Of several pieces, the one that begins earliest in the source is taken. If a clip with the
    // source range 2000 to 8000 was split at 5000, both halves match and the one from 2000 is
    // returned. An empty result lets Paste insert a copy.
    Element first;
    const std::vector<Track>& tracks = project.GetCurrentSequence().tracks;
    for (int track = 0; track < int(tracks.size()); ++track)
        for (int i = 0; i < tracks[track].ItemCount(); ++i)
            if (const TimelineItem& item = tracks[track].items[i];
                isPart(item) && (!first || item.trimInMs < tracks[first.track].items[first.index].trimInMs))
                first = {ElementKind::Item, i, track};
    return first;
}

void TimelineCommands::Paste()
{
    if (!CanPaste()) return;
    const int track = project.CurrentTrackIndex();
    if (track < 0 || !project.GetCurrentTrack()->Takes(clipboard->clip.item.itemKind)) {
        AfxMessageBox(IDS_WRONG_TRACK_TYPE);
        return;
    }
    if (!CheckUnlocked(track)) return;
    const Element source = CutItem();
    // Moving a clip also changes the track it leaves, so that one must be unlocked as well.
    if (source && !CheckUnlocked(source.track)) return;
    CopiedClip pasted = clipboard->clip;
    const VideoStreamInfo &frame = project.GetCurrentSequence().videoFormat,
                          &former = pasted.content.sequence.videoFormat;
    // The frame size may have changed since the clip was copied. The clip and its content are
    // brought to the present size together, and the clipboard itself keeps the former one.
    if (frame.width != former.width || frame.height != former.height)
        AmendWithClip(pasted.content, pasted.track, pasted.item,
                      [&](ProjectContent& content) { ChooseFrameSize(content, frame.width, frame.height); });
    const uint64_t before = project.LastStep();
    if (pasted.item.itemKind == ItemKind::Audio)
        PasteSound(pasted.item, source);
    else
        PastePicture(pasted, source);
    // An unchanged step number means that the paste was refused or cancelled, so the cut clip
    // remains to be pasted. Otherwise both numbers are kept for FollowProject.
    if (!clipboard->isCut || project.LastStep() == before) return;
    clipboard->isPasted = true;
    clipboard->beforePaste = before;
    clipboard->afterPaste = project.LastStep();
}

int TimelineCommands::TrackWithRoom(Sequence& sequence, int track, int64_t ms, int64_t lengthMs,
                                    Element taken)
{
    // A track that doesn't keep times moves its clips aside, so there is always room on it.
    if (!KeepsTimes(sequence, track)) return track;
    Track row = sequence.tracks[track];
    // The clip that is being moved must not block its own place. It is taken out of a copy of the
    // track, because its index is still needed in the sequence.
    if (taken.track == track) row.items.erase(row.items.begin() + taken.index);
    if (row.HasRoom(ms, lengthMs)) return track;
    const int above = TrackAbove(sequence, track, ms, lengthMs);
    return above < 0 ? track : above;
}

// Lets still pictures that are added one after another line up, although the play-head doesn't
// move. If a picture of 5000 ms was put at 10000 and the next is wanted there too, that one gets
// 15000.
TimelineCommands::Place TimelineCommands::PlaceBehindLastAdded(Place wanted,
                                                               const TimelineItem& picture) const
{
    if (wanted.track < 0 || !IsStill(picture) || !KeepsTimes(project.GetCurrentSequence(), wanted.track))
        return wanted;
    // Looked up by the project's last step, so any edit in between ends the row, and going back to
    // an earlier step finds the picture that was added there.
    const auto found = addedPictures.find(project.LastStep());
    if (found == addedPictures.end()) return wanted;
    const AddedPicture& last = found->second;
    // The last one may have got another track. If the user was quick, this one is still meant for the first.
    const bool continues =
        last.wanted.ms == wanted.ms && (last.wanted.track == wanted.track || last.clip.track == wanted.track);
    return continues ? Place{last.clip.track, project.Content().SpanOf(last.clip).endMs} : wanted;
}

void TimelineCommands::RememberAdded(const TimelineItem& picture, Place wanted)
{
    // Call it right after a successful Edit, while the last step and the selection are those of
    // the new picture. The place is the wanted one, not the final one, so that the next picture's
    // wish can be compared with it.
    if (IsStill(picture)) addedPictures[project.LastStep()] = {project.Selection(), wanted};
}

// Lets everything follow an edit that has put a clip somewhere. Returns that clip.
static Element Follow(ProjectContent& content, const Sequence& before, const Element& put,
                      const CopiedClip* copied, Followed& followed)
{
    if (!put) return {};
    // Clips may get other indices while the rest follows, so the clip is found again by its start
    // time.
    const int64_t startMs = content.SpanOf(put).startMs;
    followed = copied && !content.IsSound(put) ? FollowPictures(content, before, *copied, put)
                                               : FollowPictures(content, before);
    return {put.kind, content.sequence.tracks[put.track].FindItemIndexAt(startMs), put.track};
}

void TimelineCommands::PastePicture(const CopiedClip& pasted, Element source)
{
    const Place wanted{project.CurrentTrackIndex(), TimeForClip(project.Content(), project.PlayPosition())};
    // A cut clip goes exactly where the user wants it. Just copies line up behind the last added
    // picture.
    const Place place = source ? wanted : PlaceBehindLastAdded(wanted, pasted.item);
    const int64_t ms = place.ms;
    const bool isPasted = Edit([&](ProjectContent& content, Followed& followed) {
        Sequence& sequence = content.sequence;
        const TimelineItem* const moved = sequence.GetItem(source.track, source.index);
        int64_t roomMs = (moved ? *moved : pasted.item).lengthMs;
        // The main track closes up, so what is above its later clips also needs this place.
        if (moved && !KeepsTimes(sequence, source.track) && moved->startMs < ms + roomMs) roomMs *= 2;
        const int track = TrackWithRoom(sequence, place.track, ms, roomMs, source);
        const Track& row = sequence.tracks[track];
        int index = InsertIndexAt(row, ms);
        // Taking the clip out moves all later ones down by one: from index 1 to 3, it must be put
        // at 2. With the play-head inside its direct neighbour, that would leave it where it is,
        // so the index stays and it lands behind the neighbour.
        if (source.track == track && source.index < index) {
            // A clip is put before the one at the play-head. If it is already there, it is put behind that
            // one.
            const bool isInNext =
                index == source.index + 1 && row.HasItem(index) && row.items[index].startMs < ms;
            if (!isInNext) --index;
        }
        // Still the state before the edit, because Edit hands over a copy and replaces the
        // project's content after this function has returned.
        const Sequence& before = project.GetCurrentSequence();
        if (source) {
            index = MoveItem(sequence, source.track, source.index, track, index, ms);
        } else {
            TimelineItem copy = pasted.item;
            // A copy must not keep the number of its original, because CutItem would take one for
            // the other.
            copy.identity = {};
            index = PasteItem(sequence, std::move(copy), track, index, ms);
        }
        return Follow(content, before, {ElementKind::Item, index, track}, source ? nullptr : &pasted,
                      followed);
    });
    if (isPasted && !source) RememberAdded(pasted.item, wanted);
}

void TimelineCommands::PasteSound(TimelineItem sound, Element source)
{
    Edit([&](ProjectContent& content, Followed& followed) {
        const Sequence& before = project.GetCurrentSequence();
        // A cut sound is read from the project and not from the clipboard, so changes made since
        // it was cut are kept. Copied anew on each call, because Edit may repeat this.
        TimelineItem pasted = sound;
        if (source)
            pasted = *before.GetItem(source.track, source.index);
        else
            pasted.identity = {};
        pasted.startMs = project.PlayPosition();
        // Removed first, so that it doesn't take up room where it is going. If no track can take
        // it then, Edit drops the whole copy and the sound stays at its old place.
        if (source) content.Remove(source);
        const Element put = content.AddSound(std::move(pasted), project.CurrentTrackIndex());
        followed.hasRoom = bool(put);
        HearVoicesOnce(content.sequence, before);
        return put;
    });
}

void TimelineCommands::AmendClipboard(const TimelineProject::Edit& amend)
{
    if (clipboard) AmendWithClip(clipboard->clip.content, clipboard->clip.track, clipboard->clip.item, amend);
}

void TimelineCommands::FollowProject()
{
    if (!clipboard) return;
    // If the paste led from step 7 to step 8, being back at 7 makes the cut clip available again,
    // and returning to 8 uses it up again. Other steps leave it as it is.
    if (project.LastStep() == clipboard->beforePaste) clipboard->isPasted = false;
    if (project.LastStep() == clipboard->afterPaste) clipboard->isPasted = true;
}

// Edits that move clips.

bool TimelineCommands::Edit(const ClipEdit& edit)
{
    ProjectContent edited;
    Followed followed;
    Element selected;
    do {
        // Each round starts from a fresh copy, because the answers about unknown sounds change
        // what the edit does. The edit may therefore run several times and must not use up what it
        // has captured.
        edited = CopyContent(*project.Snapshot());
        followed = {};
        selected = edit(edited, followed);
        for (const CString& path : followed.unknownSounds) {
            const CString question = Format(LoadText(IDS_IS_SPEECH).c_str(), GetFileNameOfPath(path).c_str());
            const int answer = AfxMessageBox(question, MB_YESNOCANCEL);
            // Cancelling drops the edited copy. Answers given before it are already stored and
            // won't be asked for again.
            if (answer == IDCANCEL) return false;
            project.ChangeAllStates([&](ProjectContent& state) {
                SetUse(state.sequence, path, answer == IDYES ? SoundUse::Speech : SoundUse::Music);
            });
        }
    } while (!followed.unknownSounds.empty());
    if (!followed.hasRoom) {
        AfxMessageBox(IDS_TOO_MANY_TRACKS);
        return false;
    }
    const CStringArray locked(followed.leftBehind.begin(), followed.leftBehind.end());
    const CString message = Joined({Listed(IDS_LOCKED_TRACKS_STAY, locked),
                                    followed.hasRemovedBlurs ? LoadText(IDS_BLURS_REMOVED) : CString()});
    // Swapping saves another copy of the whole content. Afterwards the local variable holds what
    // was replaced, and that is handed on for reuse.
    const bool hasChanged = project.Change([&](ProjectContent& content) { std::swap(content, edited); });
    RecycleContent(std::move(edited));
    if (hasChanged) project.marks.reset(); // Another clip may have the number and the time of the marked one.
    project.Select(selected);
    if (!message.empty()) AfxMessageBox(message);
    return hasChanged;
}

void TimelineCommands::Drop(const TimelineDrag& drag)
{
    // Markers, captions and the like move alone; nothing has to follow them, so they don't need
    // Edit.
    if (drag.element.kind != ElementKind::Item) {
        Element element;
        project.Change([&](ProjectContent& content) { element = drag.Apply(content); });
        return project.Select(element);
    }
    std::optional<CopiedClip> copied;
    // Takes the content from before the drop, so that the copy can bring along what lies on its
    // original.
    if (drag.kind == TimelineDrag::Copy)
        copied = {*project.GetCurrentSequence().GetItem(drag.element.track, drag.element.index),
                  drag.element.track, project.Content()};
    Edit([&](ProjectContent& content, Followed& followed) {
        const Sequence& before = project.GetCurrentSequence();
        const Element put = drag.Apply(content);
        if (drag.kind == TimelineDrag::MoveEnd) {
            followed = FollowPictures(content, before, {}, true);
            return put;
        }
        // If the clip could not be put anywhere, the dragged one stays selected.
        return put ? Follow(content, before, put, copied ? &*copied : nullptr, followed) : drag.element;
    });
}

// Deleting and splitting.

void TimelineCommands::Delete()
{
    // With marks, just the marked part of the clip is deleted. A track is deleted only if nothing
    // is selected, it shows nothing and another video track remains if it is one.
    if (project.GetCurrentItem())
        RemoveItem(*SelectedPart());
    else if (project.Selection())
        RemoveFromTimeline();
    else if (project.GetCurrentTrack() && ShowsNothing(project.Content(), project.CurrentTrackIndex()) &&
             !IsOnlyVideoTrack(project.GetCurrentSequence(), project.CurrentTrackIndex()))
        DeleteCurrentTrack();
    else
        AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" + LoadText(IDS_CLICK_WHAT_TO_DELETE));
}

void TimelineCommands::RemoveFromTimeline()
{
    // Unlike Delete, this removes the whole clip, even if a part of it is marked.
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
    const Element clip = project.Selection();
    const int track = clip.track;
    if (!CheckUnlocked(track)) return;
    // The times of the part that is really there are needed below, and a failed cut must end the
    // command before anything changes.
    const std::optional<TimelineItem> removed = CutAtMarks(project.GetCurrentSequence(), clip, part);
    if (!removed) return;
    const int64_t position = project.PlayPosition(),
                  startMs = project.GetCurrentSequence().FirstFrameFrom(removed->startMs),
                  endMs = project.GetCurrentSequence().FirstFrameFrom(removed->EndMs());
    // Where the gap stays open, the play-head stays as well. Where the track closes up, a
    // play-head at 5000 after removing 2000 to 5000 goes to 2000, since 5000 would now show
    // something 3 seconds further on.
    const bool closesUp =
        removed->itemKind != ItemKind::Audio && !KeepsTimes(project.GetCurrentSequence(), track);
    const bool isRemoved = Edit([&](ProjectContent& content, Followed& followed) {
        const Sequence& before = project.GetCurrentSequence();
        const int index = CutAtMarks(content.sequence, track, part);
        // Must come before the removal, after which the index belongs to the next clip.
        content.sequence.tracks[track].PassOnEnds(index);
        content.Remove({ElementKind::Item, index, track});
        followed = FollowPictures(content, before);
        // Selects the clip before the gap, or the first one if there is none before it.
        return Element{ElementKind::Item, std::max(index - 1, 0), track};
    });
    // After the marks were set, the play-head is still at the end of the part. The user continues at the cut.
    if (isRemoved && closesUp && position > removed->startMs && position <= endMs)
        project.SetPlayPosition(std::min(startMs, project.GetDuration()));
}

void TimelineCommands::SplitAtPlayHead()
{
    // An effect or a marker may be selected, too.
    const Element clip = project.ClipAtPlayHead();
    // The clip at the play-head is the one that is split, but something must be selected. The
    // message depends on which of the two is missing.
    if (!project.Selection() || !clip) {
        AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\n" +
                      LoadText(clip ? IDS_CLICK_WHAT_TO_SPLIT : IDS_NO_CLIP_AT_PLAY_HEAD));
        return;
    }
    // Asks for the clip again, because splitting has changed the indices.
    if (CheckUnlocked(clip.track) && project.SplitAt(clip.track, {project.PlayPosition()}))
        project.Select(project.ClipAtPlayHead());
}

void TimelineCommands::EditItemProperties()
{
    // Clips on audio and video tracks have their own dialogs. Everything else is edited on a page
    // of another view, so this just asks the views to show it.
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
    int64_t missingMs = 0;
    project.Change([&](ProjectContent& content) {
        // A real copy, not a reference, because the next line changes the sequence and the
        // comparison needs both states.
        const Sequence before = content.sequence;
        missingMs = content.sequence.tracks[clip.track].SetAudioLevels(clip.index, dialog.settings);
        HearVoicesOnce(content.sequence, before);
    });
    // Shorter losses can't be heard, so they are not reported. A lack of 1500 ms is shown as 1.5
    // seconds.
    constexpr int64_t audibleMs = 20;
    if (missingMs > audibleMs)
        AfxMessageBox(Format(LoadText(IDS_SOUND_NEEDS_ROOM).c_str(), double(missingMs) / 1000));
}

void TimelineCommands::EditPictureProperties()
{
    const Element clip = project.Selection();
    if (!CheckUnlocked(clip.track)) return;
    // Loading a large picture may take long. The clip is captured by value, so the work doesn't
    // depend on the project, and an empty result means that the user cancelled.
    const std::optional<double> shape =
        AskWithCancel("Loading ...", [item = *project.GetCurrentItem()] { return ShapeOfSource(item); });
    if (!shape) return;
    // Moves to the clip, so that the preview shows the changes.
    const int64_t position = project.PlayPosition();
    if (!project.GetCurrentItem()->Covers(position))
        project.SetPlayPosition(
            project.GetCurrentSequence().FirstFrameFrom(project.GetCurrentItem()->startMs));
    ImagePropertiesDialog dialog(libraries, project.GetCurrentSequence(), clip, project.PlayPosition());
    // Each preview starts again from this state. Otherwise every change in the dialog would be
    // added to the one before.
    const ProjectContent before = project.Content();
    const auto preview = [&] {
        project.Preview([&](ProjectContent& content) {
            content = before;
            ChangePicture(content, clip, dialog.Clip(), *shape);
        });
        dialog.ShowEffects(project.GetCurrentSequence().tracks[clip.track].effectSet);
    };
    // Cancelling also brings the play-head back to where it was before the dialog.
    if (!RunWithPreview(project, dialog, preview)) project.SetPlayPosition(position);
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
    Edit([&](ProjectContent& content, Followed& followed) {
        const Sequence& before = project.GetCurrentSequence();
        // Emptied but not yet removed, so that the track numbers still agree with the former
        // sequence while captions and other things follow. The track itself goes last.
        content.sequence.tracks[track].items.clear();
        followed = FollowPictures(content, before);
        if (IsLastToShowRecords(content, track)) {
            const ElementKind kind = RecordKindOf(before.tracks[track].trackType);
            // Counts down and removes the last record each time, so the numbers of the others stay
            // valid.
            for (int count = content.Count(kind, -1); count > 0; --count) content.Remove({kind, count - 1});
        }
        RemoveTrackAndFillFrame(content, track);
        return Element{};
    });
    project.SelectTrack(-1);
}

void TimelineCommands::LockCurrentTrack()
{
    // A copy, because the present state is changed along with the others and each of them is
    // compared with it.
    const ProjectContent present = project.Content();
    const int track = project.CurrentTrackIndex();
    const bool locked = !project.GetCurrentTrack()->locked;
    // A lock is no editing step: it is set in the other states too, so undoing an edit doesn't
    // bring back the former lock. The track may have another index there or not exist at all.
    project.ChangeAllStates([&](ProjectContent& state) {
        if (const int same = state.FindTrack(track, present); same >= 0)
            state.sequence.tracks[same].locked = locked;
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
    // The two tracks change places and those between them stay, so this is meant for steps of 1 or
    // -1.
    project.Change([&](ProjectContent& content) { SwapTracksWithCallouts(content, track, track + by); });
    project.SelectTrack(track + by);
}

int TimelineCommands::TrackFor(ItemKind kind, int current) const
{
    const Sequence& sequence = project.GetCurrentSequence();
    // The current track is kept even if it is locked, so the caller reports the lock instead of
    // silently using another track.
    if (const Track* const row = sequence.GetTrack(current); row && row->Takes(kind)) return current;
    const auto takes = [kind](const Track& row) { return row.Takes(kind); };
    auto found =
        std::ranges::find_if(sequence.tracks, [&](const Track& row) { return takes(row) && !row.locked; });
    // A locked track is better than none, because the caller can then name the obstacle. With -1,
    // Import adds a video track.
    if (found == sequence.tracks.end()) found = std::ranges::find_if(sequence.tracks, takes);
    return found == sequence.tracks.end() ? -1 : int(found - sequence.tracks.begin());
}

void TimelineCommands::Import(const CString& path, int track, int64_t ms, std::vector<TimelineItem> items,
                              bool hasQuizzes)
{
    if (items.empty()) {
        // The first reason that applies is reported, so the general one comes last. The tests
        // touch the file and may be slow, so the user can cancel them, and then no message
        // appears.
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
    // The list has its pictures first and its sounds after them, so the first sound also marks the
    // end of the pictures.
    const auto sound = std::ranges::find(items, ItemKind::Audio, &TimelineItem::itemKind);
    // An audio track also takes the sound of a film.
    const bool takesSound = row && row->Takes(ItemKind::Audio) && sound != items.end();
    if (takesSound && !CheckUnlocked(track)) return;
    // Applies if the user chose an audio track or the file has no picture. The pictures are
    // dropped then, and the sounds go their own way.
    if (takesSound || sound == items.begin()) {
        std::erase_if(items, [](const TimelineItem& item) { return item.itemKind != ItemKind::Audio; });
        return ImportSounds(std::move(items), track, ms);
    }
    track = TrackFor(items.front().itemKind, track);
    if (track >= 0 && !CheckUnlocked(track)) return;
    const Place wanted{track, TimeForClip(project.Content(), ms)},
        place = PlaceBehindLastAdded(wanted, items.front());
    // Not empty if the file has several pictures. The first one takes the wanted place, and these
    // are put on tracks above it.
    const std::vector<TimelineItem> furtherPictures(items.begin() + 1, sound);
    Element added;
    const bool isAdded = Edit([&](ProjectContent& content, Followed& followed) {
        Sequence& sequence = content.sequence;
        const int row = track < 0 ? sequence.AddTrack(0, TrackType::Video) : place.track;
        added = AddMedia(content, TrackWithRoom(sequence, row, place.ms, items.front().lengthMs), place.ms,
                         items, &followed);
        // Combined with the earlier result, so that a lack of room found by AddMedia isn't
        // forgotten.
        if (added) followed.hasRoom &= AddPicturesAbove(sequence, added.track, added.index, furtherPictures);
        return added;
    });
    // Tells a wrong track type from an edit that was cancelled or refused, for which Edit has
    // already said what was needed.
    if (!added) return void(AfxMessageBox(IDS_WRONG_TRACK_TYPE));
    if (!isAdded) return;
    RememberAdded(items.front(), wanted);
    if (hasQuizzes) AfxMessageBox(IDS_QUIZZES_LEFT_OUT);
}

void TimelineCommands::ImportSounds(std::vector<TimelineItem> sounds, int currentTrack, int64_t ms)
{
    // Noted before the edit, because Edit selects the new sound.
    Element first, selected = project.Selection();
    int selectedTrack = project.CurrentTrackIndex();
    const bool isAdded = Edit([&](ProjectContent& content, Followed& followed) {
        for (TimelineItem& sound : sounds) {
            // All sounds of a file start together, so each may need a track of its own.
            sound.startMs = ms;
            sound.identity = {};
            // Shows whether AddSound has inserted a track. If one was inserted at 1, a selected
            // track 2 is now 3, and the noted numbers must follow.
            const int tracks = content.sequence.TrackCount();
            const Element added = content.AddSound(sound, currentTrack);
            followed.hasRoom &= bool(added);
            if (!first) first = added;
            // A new track for the sound may have moved the others.
            if (content.sequence.TrackCount() > tracks)
                for (int* const track : {&currentTrack, &selectedTrack, &selected.track})
                    if (*track >= added.track) ++*track;
        }
        return first;
    });
    // The current track stays selected, because the user is working there.
    if (!isAdded || first.track == currentTrack) return;
    project.SelectTrack(selectedTrack);
    project.Select(selected);
}
