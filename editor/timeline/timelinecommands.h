// The edits behind the timeline's buttons and menus. Each adds one undo step, or tells the user why it isn't
// possible.
#pragma once

#include <map>

#include "editor/project/content/followers.h"
#include "editor/project/timelineproject.h"
#include "editor/timeline/timelinedrag.h"

struct DrawingLibraries;

class TimelineCommands
{
public:
    TimelineCommands(TimelineProject& project, const DrawingLibraries& libraries)
        : project(project), libraries(libraries)
    {
    }

    // Returns the part of the selected clip between its marks, or the whole clip if it has none, or nothing
    // if no clip is selected. A clip with marks also counts as selected if a marker, an effect or a similar
    // record was selected after it.
    std::optional<TimeSpan> SelectedPart() const;
    // Return false if nothing would remain between the marks.
    bool MoveMarkIn(int64_t ms);
    bool MoveMarkOut(int64_t ms);
    void SetMarkIn() { SetMark(&TimelineCommands::MoveMarkIn); }
    void SetMarkOut() { SetMark(&TimelineCommands::MoveMarkOut); }
    // Removes the marks if their clip was deselected. Call it when the selection has changed.
    void FollowSelection();
    // A clip that was cut can be pasted again after Undo. Call it when the project has changed.
    void FollowProject();

    // Cut only makes the marked part a separate clip. Paste then moves it.
    void Cut();
    void Copy();
    void Paste();
    bool CanPaste() const { return clipboard && !clipboard->isPasted; }
    // Returns the clip that the next Paste will move, if there is one. If it was divided, that is its first
    // part.
    Element CutItem() const;
    // See UWM_HISTORY_AMENDED.
    void AmendClipboard(const TimelineProject::Edit& amend);
    // Call it when another project was opened.
    void Reset() { clipboard.reset(); }

    // Applies a drag when the mouse button is released.
    void Drop(const TimelineDrag& drag);

    // Deletes the marked part, or else the selected element, or else the current track if it is empty.
    void Delete();
    // Deletes the whole selected element.
    void RemoveFromTimeline();
    void SplitAtPlayHead();
    void EditItemProperties();
    void AddMarker();

    void AddTrackWithDialog();
    void DeleteCurrentTrack();
    void LockCurrentTrack(); // or unlocks it
    bool CanMoveTrack(int by) const;
    void MoveTrack(int by);

    // Returns the track for a new clip: the current one if it accepts this kind, and otherwise the first one
    // that does, if possible an unlocked one. Returns -1 if there is none.
    int TrackFor(ItemKind kind, int current) const;
    // Adds the items of a media file to a track, or to the TrackFor them. Tells the user that the quizzes of
    // a recording are left out.
    void Import(const CString& path, int track, int64_t ms, std::vector<TimelineItem> items,
                bool hasQuizzes = false);

private:
    // What was cut or copied: a clip or a part of it.
    struct Clipboard
    {
        CopiedClip clip;
        bool isCut = false; // Paste moves it once.
        bool isPasted = false;
        uint64_t beforePaste = 0, afterPaste = 0; // undo steps
    };

    struct Place
    {
        int track = -1;
        int64_t ms = 0;
    };

    // A still picture that was added or pasted, and the place for which the user has added it.
    struct AddedPicture
    {
        Element clip;
        Place wanted;
    };

    Element SelectedClip() const;
    bool SelectClip();
    void ReportLock(const Track& track) const;
    bool CheckUnlocked(int track) const;
    void SetMark(bool (TimelineCommands::*move)(int64_t));
    bool SetMarks(TimeSpan part);
    // A clip above the main track belongs to the pictures below it, and may hide something there. So if a new
    // clip would push it away, returns a track above it with enough room, and adds one if necessary.
    // Otherwise, returns `track`. `taken` is the clip itself if it is moved.
    static int TrackWithRoom(Sequence& sequence, int track, int64_t ms, int64_t lengthMs, Element taken = {});
    // Above the main track, still pictures that are added one after another for the same place follow each
    // other. If the last undo step has added such a picture, returns the place behind it, and otherwise
    // `wanted`. There may be too little room.
    Place PlaceBehindLastAdded(Place wanted, const TimelineItem& picture) const;
    // Call it after `picture` was added and selected.
    void RememberAdded(const TimelineItem& picture, Place wanted);
    void PastePicture(const CopiedClip& pasted, Element source);
    void PasteSound(TimelineItem sound, Element source);
    void RemoveItem(TimeSpan part);
    // Makes an edit as one undo step. `edit` changes the clips, lets everything on them follow, and returns
    // the element to select. It may be called twice, because the user is asked once whether a sound is speech
    // when an edit would cut it. Returns false if nothing has changed.
    using ClipEdit = std::function<Element(ProjectContent&, Followed&)>;
    bool Edit(const ClipEdit& edit);
    void EditSoundProperties();
    void EditPictureProperties();
    void ImportSounds(std::vector<TimelineItem> sounds, int currentTrack, int64_t ms);

    TimelineProject& project;
    const DrawingLibraries& libraries;
    std::optional<Clipboard> clipboard;
    std::map<uint64_t, AddedPicture> addedPictures; // by their undo steps
};
