/*
 * Edits run on `content`, the one working copy, while `snapshot` is a shared, unchanging copy of
 * it, or null after an edit. If `snapshot` is the same object as the present state of the undo
 * history, no preview is pending, and much of the code relies on this cheap comparison of
 * pointers. A normal change goes from Apply through Record, which adds the undo step and calls
 * Write, to FinishEdit, which tells the views. Preview skips Record, so Commit or Revert must
 * follow. Undo, Redo and Revert go the other way and copy a state of the history back into
 * `content`.
 */
#include "editor/project/timelineproject.h"

#include <tuple>
#include <utility>

#include "common/files/paths.h"
#include "editor/project/content/followers.h"
#include "editor/project/content/frameclock.h"
#include "editor/project/content/mainpictures.h"
#include "editor/project/content/shownpictures.h"
#include "editor/project/contentcopies.h"
#include "editor/project/files/companionfiles.h"
#include "editor/project/files/structurefile.h"
#include "editor/project/resource.h"
#include "framework/app.h"
#include "framework/writefault.h"
#include "skin/windows/askwithcancel.h"

namespace {

using enum TrackType;

constexpr char SavingMessage[] = "Saving ...";

} // namespace

TimelineProject::TimelineProject()
{
    // Gives the history a present state from the beginning. The other methods dereference it
    // without a check.
    New({});
}

// Changing.

// A project can have thousands of records, so every edit copies and compares it as rarely as possible.
TimelineProject::SharedContent TimelineProject::Snapshot() const
{
    // Holders see a const object, but the pointer is created for a non-const one, so the deleter
    // can still move the content out of it. It runs on the thread that releases the last
    // reference.
    const auto recycle = [](ProjectContent* used) {
        RecycleContent(std::move(*used));
        delete used;
    };
    if (!snapshot)
        snapshot = std::shared_ptr<ProjectContent>(new ProjectContent(CopyContent(content)), recycle);
    return snapshot;
}

// The first edit after a recorded state stores the selection and the marks with that state, so
// that Undo can restore them. During a drag, the later previews find another snapshot and skip
// this, so they don't overwrite what was selected at the start. The snapshot must be dropped after
// the edit, or Snapshot would return the old content.
void TimelineProject::Apply(const Edit& edit)
{
    if (snapshot == history.Present()) history.Remember({currentTrack, selection, marks});
    edit(content);
    snapshot = nullptr;
}

// Copies nothing if `content` already matches this state. In the end, both share one pointer, so
// no preview counts as pending.
void TimelineProject::Show(const SharedContent& state)
{
    if (snapshot != state) content = *state;
    snapshot = state;
}

// Returns the changed parts.
unsigned TimelineProject::DifferencesFrom(const SharedContent& state)
{
    const unsigned parts = content.Differences(*state);
    // If an edit has restored the old content, this takes the old pointer back. Later comparisons
    // of pointers then find no change, and the next Snapshot needs no copy. Zero parts alone don't
    // count as equality, hence the second comparison.
    if (!parts && content == *state) snapshot = state;
    return parts;
}

bool TimelineProject::Change(const Edit& edit)
{
    // `before` is what the views show, `recorded` is the last undo step. They differ while a
    // preview is pending. If a preview has moved a caption and this edit moves it back, Record
    // finds no change and returns 0, but the views must still be told, so their parts are computed
    // from `before`.
    const SharedContent before = Snapshot(), recorded = history.Present();
    Apply(edit);
    const unsigned parts = Record();
    FinishEdit(*before, before == recorded ? parts : content.Differences(*before));
    return parts != 0;
}

bool TimelineProject::ChangeAroundSelection(const Edit& edit)
{
    const SharedContent before = Snapshot();
    const Element selected = selection;
    const bool changed = Change([&](ProjectContent& edited) {
        edit(edited);
        selection = edited.Find(selected, *before); // before the views get a notice
    });
    // The selection was already replaced within the edit, so Announce compares it with itself and
    // sends no notice about the new index. This line makes up for that.
    if (selection != selected) NotifyViews(UWM_SELECTION_CHANGED);
    return changed;
}

void TimelineProject::ChangeAllStates(const Edit& edit)
{
    const SharedContent before = history.Present();
    AmendAll(edit);
    // Compares the present state before and after the amendment. AmendAll itself saves nothing.
    Write(history.Present()->Differences(*before));
}

void TimelineProject::Preview(const Edit& edit)
{
    // Compares with the previous preview and not with the last undo step, so the views update just
    // what this step of a drag has changed.
    const SharedContent before = Snapshot();
    Apply(edit);
    Announce(DifferencesFrom(before));
}

bool TimelineProject::Commit()
{
    // Compares with the last undo step, because the views must get a notification even if they already show
    // the change: Undo is now possible.
    const SharedContent before = history.Present();
    const unsigned parts = Record();
    if (parts) FinishEdit(*before, parts);
    return parts != 0;
}

void TimelineProject::Revert()
{
    // Without a pending preview, nothing differs and the views get no notice. AmendAll and
    // TakeFiles also use this to load the amended present state into `content`.
    const SharedContent before = Snapshot();
    Show(history.Present());
    FinishEdit(*before, content.Differences(*before));
}

bool TimelineProject::Undo()
{
    return MoveInHistory(&UndoHistory::Undo);
}

bool TimelineProject::Redo()
{
    return MoveInHistory(&UndoHistory::Redo);
}

void TimelineProject::ReturnTo(const UndoHistory& former)
{
    // Fetched before the assignment below replaces the history that holds them. AddToClipBox then
    // works on the former history, because `present` is the member `history` itself.
    const auto clips = history.PresentClips();
    MoveInHistory([&](UndoHistory& present) {
        present = former;
        AddToClipBox(*clips); // A recording may have arrived since.
        return true;
    });
}

void TimelineProject::JoinTaps(uint64_t before)
{
    if (LastStep() == before) return; // nothing has changed
    // Suppose one tap led from step 7 to 8 and the next one from 8 to 9. `before` is then 8, which
    // equals the step of the previous tap. With the same element, the same focus and a pause below
    // the limit, step 8 is forgotten, and one Undo leads from 9 to 7. The pause is measured from
    // the previous tap, not from the first, so a long series can be joined as a whole.
    const Tap previous = std::exchange(lastTap, {LastStep(), selection, GetFocus(), GetTickCount64()});
    if (previous.step == before && previous.element == lastTap.element &&
        previous.control == lastTap.control && lastTap.time - previous.time < longestPauseBetweenTaps)
        JoinWithNextStep(before);
}

// Adds an undo step and saves the change. Returns the changed parts.
unsigned TimelineProject::Record()
{
    if (snapshot == history.Present()) return 0;
    // Both functions may alter the content, so they run before the comparison, and a snapshot
    // taken during a preview is then outdated. They are called separately because `||` would skip
    // the second one if the first returned true.
    const bool hadOldEdges = DropOldExactEdges(content), hadCopies = content.sequence.SeparateCopies();
    if (hadOldEdges || hadCopies) snapshot = nullptr;
    const unsigned parts = DifferencesFrom(history.Present());
    if (!parts) return 0;
    history.PushUndoState(Snapshot());
    Write(parts);
    return parts;
}

// Uses two starting points: `written` is the state that was last given to the saver, and `before`
// is what the views show, perhaps with a preview. The files need the differences from the first,
// the views those from the second. The selection is remembered before the step, so that a later
// Redo finds it again. If the step fails, content, files and views stay as they are.
bool TimelineProject::MoveInHistory(const std::function<bool(UndoHistory&)>& step)
{
    const SharedContent written = history.Present(), before = Snapshot();
    const auto clips = history.PresentClips();
    history.Remember({currentTrack, selection, marks});
    if (!step(history)) return false;
    Show(history.Present());
    const SelectionState& selected = history.Remembered();
    // Must come after Show, because SetSelection checks the element against the current content
    // and would drop one that only the restored state has.
    SetSelection(selected.track, selected.element);
    marks = selected.marks;
    // Lists with several selected rows need the notice in any case.
    const unsigned clipBox = *history.PresentClips() == *clips ? 0 : PartClipBox;
    const unsigned parts = content.Differences(*written) | clipBox;
    Write(parts);
    FinishEdit(*before, before == written ? parts : content.Differences(*before) | clipBox);
    NotifyViews(UWM_SELECTION_CHANGED);
    return true;
}

void TimelineProject::Write(unsigned parts)
{
    // Adds the parts that were waiting for the next save, and clears them. The callback runs once
    // per project, after the saver has received the change.
    WriteInto(saver, parts | std::exchange(unsavedParts, 0));
    if (!std::exchange(isChanged, true)) onFirstChange();
}

void TimelineProject::WriteInto(ProjectSaver& target, unsigned parts) const
{
    // Saves the present state of the history instead of `content`, so a pending preview never
    // reaches the files.
    target.Save(history.Present(), history.PresentClips(), parts, views);
}

// The play position changes only if the project has become shorter. If it shrinks from 10 to 8
// seconds, a position of 9 seconds becomes 8. After other edits, a position beyond the end stays.
void TimelineProject::FinishEdit(const ProjectContent& before, unsigned parts)
{
    // After the end of the project, the next clip would start with a gap.
    if (GetDuration() < before.GetDuration()) playPositionMs = std::min(playPositionMs, GetDuration());
    Announce(parts);
}

// The content must be final when this is called, because views may read it while they handle the
// messages. `replaced` forces the notice about the selection, since an equal index means something
// else in another project.
void TimelineProject::Announce(unsigned parts, bool replaced)
{
    if (!parts) return;
    // Removes the selection of deleted elements before the views get a notice.
    const bool selectionChanged = SetSelection(currentTrack, selection) || replaced;
    NotifyViews(UWM_PROJECT_CHANGED, parts, replaced);
    if (selectionChanged) NotifyViews(UWM_SELECTION_CHANGED);
    NotifyPositionChanged();
}

// If the clips end at 10000 ms, a caption at 9000 ms with a duration of 3000 ms is cut to 1000 ms.
// If it starts on the last frame or later, it keeps its 3000 ms.
int64_t TimelineProject::DurationWithinClips(int64_t startMs, int64_t durationMs) const
{
    if (startMs < 0) return durationMs; // a caption without a start time
    const int64_t endMs = content.sequence.GetDuration();
    // The last picture is where the preview's slider ends, so a record there is meant for the end of the
    // project.
    return startMs < FrameTimeAt(endMs - 1) ? std::min(durationMs, endMs - startMs) : durationMs;
}

template<class Item>
int TimelineProject::InsertAtPosition(ElementKind kind, std::vector<Item> ProjectContent::*list, Item record)
{
    int index = -1;
    // Markers and quiz items have the exact play position. Other records start with a frame, and
    // cursor effects use the last frame if the position is at the end, because they need a picture
    // to act on.
    const bool isPoint = kind == ElementKind::Marker || kind == ElementKind::QuizItem;
    record.startMs = isPoint                             ? playPositionMs
                     : kind == ElementKind::CursorEffect ? ShownPictureMs()
                                                         : ShownFrameMs();
    if constexpr (requires { record.durationMs; })
        record.durationMs = DurationWithinClips(record.startMs, record.durationMs);
    Change([&](ProjectContent& edited) {
        index = InsertByTime(edited.*list, std::move(record));
        // Adds a track for the record, which would otherwise be invisible on the timeline.
        const TrackType row = TrackTypeOf(kind);
        if (row != Marker && edited.sequence.FindTrackOfType(row) < 0)
            edited.sequence.AddTrack(edited.sequence.TrackCount(), row);
    });
    // Comes after Change, because the index is known only then and Select drops elements that the
    // content doesn't have.
    Select({kind, index});
    // At the end of the project, the last picture may still be shown.
    if (!isPoint && ShownFrameMs() < content.SpanOf({kind, index}).startMs) GoToStartOf({kind, index});
    return index;
}

int TimelineProject::AddMarkerAtPosition()
{
    MarkerItem marker;
    // The search starts after the number of markers, not at 1. With three markers, it tries
    // Marker4 first, and if that name is taken, Marker5.
    int number = int(content.markers.size());
    do marker.name = Format("Marker%d", ++number);
    while (std::ranges::count(content.markers, marker.name, &MarkerItem::name));
    return InsertAtPosition(ElementKind::Marker, &ProjectContent::markers, marker);
}

int TimelineProject::InsertCaptionItem(CaptionItem caption)
{
    return InsertAtPosition(ElementKind::Caption, &ProjectContent::captions, std::move(caption));
}

int TimelineProject::InsertCalloutItem(CalloutItem callout)
{
    // Set here so that PutOnPicture gets the callout with its time. InsertAtPosition sets the same
    // value again, because the play position hasn't moved.
    callout.startMs = ShownFrameMs();
    PutOnPicture(content.sequence, callout);
    return InsertAtPosition(ElementKind::Callout, &ProjectContent::callouts, std::move(callout));
}

int TimelineProject::InsertCursorEffectItem(CursorEffectItem effect)
{
    return InsertAtPosition(ElementKind::CursorEffect, &ProjectContent::cursorEffects, std::move(effect));
}

int TimelineProject::InsertQuizItem(QuizItem quiz)
{
    return InsertAtPosition(ElementKind::QuizItem, &ProjectContent::quizItems, std::move(quiz));
}

int TimelineProject::AddEffectAtPosition(int effectId, const CString& name)
{
    if (!GetCurrentTrack() || GetCurrentTrack()->locked) return -1;
    const EffectEntry entry{.startMs = ShownPictureMs(),
                            .effectId = effectId,
                            .effectName = CString(WholeCharacters(name, EffectEntry::LongestName)),
                            .params = DefaultEffectParams(effectId)};
    int index = -1;
    // The index comes from InsertEffectEntry. If the content hasn't changed, the selection stays
    // as it was.
    if (Change([&](ProjectContent& edited) { index = edited.InsertEffectEntry(currentTrack, entry); }))
        Select({ElementKind::EffectEntry, index, currentTrack});
    return index;
}

bool TimelineProject::Remove(const Element& element)
{
    return ChangeAroundSelection([&](ProjectContent& edited) { edited.Remove(element); });
}

bool TimelineProject::SplitAt(int track, const std::vector<int64_t>& times)
{
    const Element before = selection;
    // Taken before the split, because the indexes change afterwards but the times don't. If a clip
    // from 1000 to 5000 ms is split at 3000 ms, the search at 1000 ms finds the first part. For a
    // transition, it looks at 4999 ms and finds the last one. The end itself no longer belongs to
    // the clip, hence the 1.
    const TimeSpan span = content.SpanOf(before);
    const bool changed = Change([&](ProjectContent& edited) {
        for (int i = 0; i < edited.sequence.TrackCount(); ++i)
            if ((track < 0 || i == track) && !edited.sequence.tracks[i].locked)
                for (const int64_t ms : times) SplitBetweenPictures(edited.sequence, i, ms);
    });
    if (before.kind != ElementKind::Item && before.kind != ElementKind::Transition) return changed;
    // A transition belongs to the last part.
    const int64_t ms = before.kind == ElementKind::Item ? span.startMs : span.endMs - 1;
    const Track* const row = content.sequence.GetTrack(before.track);
    Select({before.kind, row ? row->FindItemIndexAt(ms) : -1, before.track});
    return changed;
}

void TimelineProject::DropMedia(const CString& path)
{
    // Lives on the stack. The message is sent and not posted, so the pointer is valid until the
    // views return, and they must copy what they need for longer.
    const MediaDropPayload payload{path};
    NotifyViews(UWM_MEDIA_DROP, 0, LPARAM(&payload));
}

// Play position and selection.

void TimelineProject::SetPlayPosition(int64_t ms)
{
    // Negative times become 0, but times after the end are allowed, so that records can be placed
    // there.
    playPositionMs = std::max<int64_t>(ms, 0);
    NotifyPositionChanged();
}

void TimelineProject::SetPlayedPosition(int64_t ms)
{
    playPositionMs = ms;
    NotifyViews(UWM_RENDER_POSITION, RenderPlaying, LPARAM(ms));
}

int64_t TimelineProject::FrameTimeAt(int64_t ms) const
{
    // There is no frame at or after the end, so such times stay unchanged. Otherwise, the time is
    // rounded down to its frame: at 25 frames per second, 50 ms becomes 40 ms. The clock counts in
    // thousandths of a millisecond, hence the division.
    if (ms >= GetDuration()) return ms;
    return FrameClock::OfRate(content.sequence.FrameRate()).TimeAt(std::max<int64_t>(ms, 0)) / 1000;
}

int64_t TimelineProject::ShownPictureMs() const
{
    const int64_t end = GetDuration();
    // With an end of 10000 ms at 25 frames per second, this returns 9960 ms, where ShownFrameMs
    // would return 10000 ms, which is after the last picture. Positions beyond the end are not
    // moved back.
    return end > 0 && playPositionMs == end ? FrameTimeAt(end - 1) : ShownFrameMs();
}

void TimelineProject::GoToStartOf(const Element& element)
{
    const auto [startMs, endMs] = content.SpanOf(element);
    // Elements without a start time leave the play position alone. Those without a duration are
    // reached at their exact time, the others at the first frame from their start.
    if (startMs < 0) return;
    const int64_t ms = startMs < endMs ? content.sequence.FirstFrameFrom(startMs) : startMs;
    if (ms != playPositionMs) SetPlayPosition(ms);
}

Element TimelineProject::ClipAtPlayHead() const
{
    const int index = GetCurrentTrack() ? GetCurrentTrack()->FindItemIndexAt(playPositionMs) : -1;
    return index < 0 ? Element{} : Element{ElementKind::Item, index, currentTrack};
}

const TimelineItem* TimelineProject::GetCurrentItem() const
{
    return content.sequence.GetItem(selection.track, Selected(ElementKind::Item));
}

void TimelineProject::Select(Element element)
{
    int track = element.track;
    // Such elements belong to the whole project, and the track is just the row that shows them.
    // The current track is kept if it has the right type or if no such row exists. The element's
    // own track is cleared, so that the same caption compares equal wherever it was selected.
    if (!BelongsToTrack(element.kind)) {
        const TrackType row = TrackTypeOf(element.kind);
        const bool onItsRow = GetCurrentTrack() && GetCurrentTrack()->trackType == row;
        if (track < 0 && element && !onItsRow) track = content.sequence.FindTrackOfType(row);
        element.track = -1;
    }
    if (SetSelection(track < 0 ? currentTrack : track, element)) NotifyViews(UWM_SELECTION_CHANGED);
}

void TimelineProject::SelectTrack(int track)
{
    if (SetSelection(track, {})) NotifyViews(UWM_SELECTION_CHANGED);
}

// The other methods rely on the result: the track exists or is -1, and the element exists or is
// empty. It sends no notice, so the callers must do that if it returns true.
bool TimelineProject::SetSelection(int track, Element element)
{
    if (!content.sequence.GetTrack(track)) track = -1;
    if (!content.Has(element)) element = {};
    const bool changed = track != currentTrack || element != selection;
    currentTrack = track;
    selection = element;
    return changed;
}

// The clip box.

void TimelineProject::RemoveFromClipBox(int index)
{
    // The clip box isn't part of the content, so Record would not see this change. The method does
    // the same steps itself: remember the selection, add the undo step, save and notify. The index
    // must be valid.
    history.Remember({currentTrack, selection, marks});
    UndoHistory::Clips clips = ClipBox();
    clips.erase(clips.begin() + index);
    history.PushClips(std::move(clips));
    Write(PartClipBox);
    Announce(PartClipBox);
}

void TimelineProject::AddToClipBox(const std::vector<ClipboxRecord>& clips)
{
    // Checks against the growing list, so a path that occurs twice in `clips` is also added once.
    history.AmendClips([&](UndoHistory::Clips& present) {
        for (const ClipboxRecord& clip : clips)
            if (clip.path.size() <= TimelineItem::LongestPath &&
                !std::ranges::count(present, clip.path, &ClipboxRecord::path))
                present.push_back(clip);
    });
}

// Files.

void TimelineProject::New(const CString& path)
{
    Start({Sequence::WithTracks({Video, Audio, Text, Callout, Cursor})}, ProjectFiles(path), {});
}

OpenReport TimelineProject::Open(const CString& path)
{
    // Changes to this file may still be on their way to the disk, and reading it now could return
    // the older state.
    if (IsSameFile(path, saver.Path())) std::ignore = FinishSaving();
    return Open(StoredProject(path));
}

OpenReport TimelineProject::Open(StoredProject stored)
{
    if (stored.report.opened) {
        Start(std::move(stored.content), std::move(stored.files), std::move(stored.clipBox));
        // Must follow Start, which resets these members. The replaced sources are in the content
        // but not yet in the files, so the next Write adds both parts.
        if (!stored.report.replacedSources.empty()) unsavedParts = PartStructure | PartCallouts;
        missingFiles = stored.report.missingFiles;
        formerFolder = stored.report.formerFolder;
    }
    return std::move(stored.report);
}

// Reads a file into a state of the undo history. There may be other records, which the user has created since
// the project was opened.
static void AddRecords(const CompanionFormat& format, std::string_view bytes, ProjectContent& state)
{
    const ProjectContent before = state;
    // Names every member, so that no new one is forgotten. The editor creates none of the last two.
    const auto& [sequence, markers, callouts, captions, cursorEffects, quizItems, furtherSequences,
                 transitions] = before;
    if (!format.load(bytes, state)) return;
    // Relies on `load` replacing the list. If the list is unchanged, the file has nothing else for
    // it, and adding the records again would double them. Otherwise, a caption that the user has
    // created at 5 seconds goes between loaded ones at 1 and 9 seconds.
    const auto keep = [](auto& list, const auto& created) {
        if (list == created) return; // The file has other records.
        for (const auto& record : created) InsertByTime(list, record);
    };
    keep(state.markers, markers);
    keep(state.callouts, callouts);
    keep(state.captions, captions);
    keep(state.cursorEffects, cursorEffects);
    keep(state.quizItems, quizItems);
    // Uses the same index in both states, so `load` must not change the number of tracks.
    for (int i = 0; i < state.sequence.TrackCount(); ++i)
        keep(state.sequence.tracks[i].effectSet.entries, sequence.tracks[i].effectSet.entries);
}

void TimelineProject::TakeFiles(const std::map<CString, CString>& found,
                                const std::map<CString, CString>& moved)
{
    std::vector<ClipboxRecord> none;
    const SharedContent before = history.Present();
    std::map<CString, CString> taken;
    for (const CompanionFormat& format : CompanionFormats()) {
        const auto file = found.find(Files().CompanionPath(format.extension));
        if (file == found.end() || !std::erase(missingFiles, file->first)) continue;
        // Tries the file on a copy of the present state first, so that an unreadable one leaves
        // the history alone. It is also skipped if the present state already has records of this
        // kind. Other states may still have some, for example after an Undo, and AddRecords merges
        // those.
        ProjectContent read = *history.Present();
        if (FilledPartsOf(read) & format.part || !format.load(file->second, read)) continue;
        taken.insert(*file);
        history.Amend([&](ProjectContent& state) {
            AddRecords(format, file->second, state);
            MoveSources(state, none, moved);
        });
    }
    unsigned parts = history.Present()->Differences(*before);
    const auto clips = found.find(Files().CompanionPath(ClipBoxExtension));
    if (clips != found.end() && std::erase(missingFiles, clips->first) && ClipBox().empty())
        if (auto entries = LoadClipBox(clips->second)) {
            // MoveSources needs a content and a clip list, so the one that doesn't matter is an
            // empty dummy.
            ProjectContent nothing;
            MoveSources(nothing, *entries, moved);
            AddToClipBox(*entries);
            taken.insert(*clips);
            parts |= PartClipBox;
        }
    if (taken.empty()) return;
    saver.TakeFiles(taken);
    Revert();
    // Revert compares just the content and therefore doesn't report a changed clip box.
    if (parts & PartClipBox) NotifyViews(UWM_PROJECT_CHANGED, PartClipBox);
    if (isChanged) Write(parts); // Otherwise, the files already contain this.
}

// Changes every state of the undo history, so that Undo doesn't bring back what is no longer true. The
// callers wait until the user has closed a dialog or ended a drag, so there is no preview to keep.
void TimelineProject::AmendAll(const Edit& edit)
{
    // Sent first, so that a window with its own copy from History can apply the same edit to it.
    // The pointer is valid only during the call.
    NotifyViews(UWM_HISTORY_AMENDED, 0, LPARAM(&edit));
    history.Amend(edit);
    Revert();
}

void TimelineProject::FollowMovedFolder()
{
    const auto moves = saver.TakeMoves();
    if (moves.empty()) return;
    const auto follow = [&](ProjectContent& state, std::vector<ClipboxRecord>& clipBox) {
        // The moves are applied in their order, so a folder that went from A to B and then to C is
        // followed to the end.
        for (const auto& [former, folder] : moves) MoveSources(state, clipBox, former, folder);
    };
    AmendAll([&](ProjectContent& state) {
        std::vector<ClipboxRecord> none;
        follow(state, none);
    });
    history.AmendClips([&](UndoHistory::Clips& clips) {
        ProjectContent none;
        follow(none, clips);
    });
    NotifyViews(UWM_PROJECT_CHANGED, PartClipBox);
    Write(AllParts | PartClipBox);
}

void TimelineProject::TakeReplaced(const ReplacedSources& replaced)
{
    AmendAll([&](ProjectContent& state) { TakeReplacedSources(state, replaced); });
    unsavedParts |= PartStructure | PartCallouts;
}

bool TimelineProject::OpenMediaAsProject(std::vector<TimelineItem> items)
{
    ProjectContent fresh{Sequence::WithTracks({Video, Audio})};
    // Tries the video track first, and the audio track only if that fails. Until one succeeds, the
    // current project is untouched.
    if (!AddMedia(fresh, 0, 0, items) && !AddMedia(fresh, 1, 0, items)) return false;
    Start(std::move(fresh), ProjectFiles(), {});
    return true;
}

void TimelineProject::Start(ProjectContent fresh, ProjectFiles newFiles, std::vector<ClipboxRecord> clips)
{
    content = std::move(fresh);
    snapshot = nullptr;
    // Resets the history with the new snapshot itself, so that both share one pointer and no
    // preview seems to be pending. The views are told at the end, when all members belong to the
    // new project.
    history.Reset(Snapshot(), std::move(clips));
    saver = ProjectSaver(std::move(newFiles));
    isChanged = false;
    unsavedParts = 0;
    missingFiles.clear();
    playPositionMs = 0;
    marks.reset();
    SetSelection(0, {});
    Announce(AllParts, true);
}

// After Cancel, nobody waits for this saver any more, although it continues.
static bool WaitFor(ProjectSaver& saver)
{
    const HANDLE settled = saver.Finish();
    const bool isCancelled = !WaitOrCancel(settled, SavingMessage);
    if (isCancelled) SetEvent(settled);
    // Checked even after Cancel, because the last write may have finished in the meantime. That
    // counts as success.
    if (saver.IsSaved()) return true;
    NoteWriteError(isCancelled ? ERROR_CANCELLED : saver.LastError());
    return false;
}

bool TimelineProject::FinishSaving()
{
    return WaitFor(saver);
}

bool TimelineProject::FinishSavingWithin(DWORD milliseconds)
{
    // The result of the wait isn't needed: IsSaved is false after a timeout as well as after a
    // failure.
    WaitForSingleObject(saver.Finish(), milliseconds);
    return saver.IsSaved();
}

bool TimelineProject::Save()
{
    Write(AllParts | PartClipBox);
    // Without a path, there is no file to wait for, so this returns false at once.
    return !saver.Path().empty() && FinishSaving();
}

bool TimelineProject::SaveAs(const CString& path)
{
    // Has three results: the same file, another file, or empty if the user has cancelled the
    // comparison, for example on a slow disk.
    const std::optional<bool> isSame =
        AskWithCancel(SavingMessage, [path, old = saver.Path()] { return IsSameFile(path, old); });
    if (isSame == true) return Save();
    // The last changes also belong to the old project. If its disk fails, they can be saved elsewhere.
    if (isSame)
        WriteInto(saver, PartFolder);
    else
        SetEvent(saver.Finish()); // The user doesn't want to wait for it.
    // If the old disk fails, the copy is made without a question. After Cancel, the user is asked
    // first, with No as the default, because the old project may lack the last changes.
    const bool isSaved = isSame && FinishSaving();
    if (!isSaved && (!isSame || TakeWriteError() == ERROR_CANCELLED) &&
        AfxMessageBox(saver.IsSaved() ? IDS_SAVE_COPY_SLOWLY : IDS_SAVE_COPY_ONLY,
                      MB_YESNO | MB_DEFBUTTON2) != IDYES) {
        NoteWriteError(ERROR_CANCELLED);
        return false;
    }
    // The last save may have found that the folder was moved. The copy must get the new paths, and
    // the old project is then written once more, so it is waited for again.
    FollowMovedFolder();
    if (isSaved) std::ignore = FinishSaving();
    ProjectSaver other{ProjectFiles(path)};
    WriteInto(other, AllParts | PartClipBox);
    if (path.empty() || !WaitFor(other)) {
        other.Cancel(); // It may be about to replace another project.
        return false;
    }
    // Replaced only after the copy is complete. Until then, a failure leaves the project with its
    // old path and saver.
    saver = std::move(other);
    return true;
}

// Views.

void TimelineProject::RegisterView(HWND view)
{
    views.push_back(view);
}

void TimelineProject::UnregisterView(HWND view)
{
    std::erase(views, view);
}

// Each view has handled the message when this returns, and it may have called the project again
// meanwhile. A view that was removed during the call is skipped, and one that was added doesn't
// get this message.
int TimelineProject::NotifyViews(UINT message, WPARAM wParam, LPARAM lParam)
{
    // Uses a copy, because views may be added or removed during the call.
    for (const HWND view : std::vector(views))
        if (std::ranges::count(views, view)) SendMessageW(view, message, wParam, lParam);
    return int(views.size());
}
