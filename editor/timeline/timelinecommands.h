// The edits behind the timeline's buttons and menus. Each adds one undo step, or tells the user why it isn't
// possible.
#pragma once

#include <map>

#include "editor/project/content/clipshifts.h"
#include "editor/project/timelineproject.h"
#include "editor/timeline/cutclip.h"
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
    // Follows the clip that was cut, which can be pasted again after Undo, and forgets the answers to
    // questions of an edit that was undone. Call it when the project has changed.
    void FollowProject();

    // Cut only makes the marked part a separate clip. Paste then moves it.
    void Cut();
    void Copy();
    void Paste();
    bool CanPaste() const { return clipboard.has_value(); }
    // Returns the clip that the next Paste will move, if there is one.
    Element CutItem() const { return cutClip ? cutClip->FindIn(project.Content()) : Element{}; }
    // See UWM_HISTORY_AMENDED.
    void AmendClipboard(const TimelineProject::Edit& amend);
    // Call it when another project was opened.
    void Reset();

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
    struct Marked
    {
        Element item;
        TimeSpan whole, part;
    };
    // A clip or a part of it, and the content of its project.
    struct TakenClip
    {
        TimelineItem item;
        int track = -1;
        ProjectContent content;
    };

    // A clip that was cut and pasted, and the undo steps before and after that.
    struct PastedClip
    {
        std::shared_ptr<const ProjectContent> before, after;
        TakenClip clip;
        CutClip cut;
    };

    struct Place
    {
        int track = -1;
        int64_t ms = 0;
    };

    // A still picture that was added or pasted, and the place for which the user has added it.
    struct AddedPicture
    {
        std::weak_ptr<const ProjectContent> step; // the content after that
        Element clip;
        Place wanted;
    };

    // Whether a sound is speech.
    struct Answer
    {
        bool isSpeech = false;
        std::shared_ptr<const ProjectContent> before; // the edit that has asked for it
    };

    Element SelectedClip() const;
    bool SelectClip();
    void ReportLock(const Track& track) const;
    bool CheckUnlocked(int track) const;
    void SetMark(bool (TimelineCommands::*move)(int64_t));
    bool SetMarks(TimeSpan part);
    // A clip above the main film belongs to the pictures below it, and may hide something there. So if a new
    // clip would push it away, returns a track above it with enough room, and adds one if necessary.
    // Otherwise, returns `track`. `taken` is the clip itself if it is moved.
    int TrackWithRoom(int track, int64_t ms, int64_t lengthMs, Element taken = {});
    // Above the main film, still pictures that are added one after another for the same place follow each
    // other. If the last undo step has added such a picture, returns the place behind it, and otherwise
    // `wanted`. There may be too little room.
    Place PlaceBehindLastAdded(Place wanted, const TimelineItem& picture) const;
    // Call it after `picture` was added and selected.
    void RememberAdded(const TimelineItem& picture, Place wanted);
    void PastePicture(const TakenClip& pasted, Element source);
    void PasteSound(TimelineItem sound, Element source);
    void RemoveItem(TimeSpan part);
    // Adds an edit that moves, copies or removes one clip as one undo step. If sounds, captions or other
    // records can follow the clips, asks the user whether they shall. `edit` removes the clip `taken`, if
    // there is one, and returns the clip that it has inserted, which may be a copy of `copied`. The other
    // clips must stay in their order. Otherwise, a blur would follow the wrong one.
    using ClipEdit = std::function<Element(ProjectContent&)>;
    void Rearrange(const Sequence& before, Element taken, const ClipEdit& edit,
                   const TakenClip* copied = nullptr);
    Element PreviewAndSelect(const Sequence& before, Element taken, const ClipEdit& edit);
    // Asks the user once for each sound whether it is speech, if the edit has moved its pictures apart.
    FollowingSounds AskWhatFollows(const Sequence& before, const ClipShifts& shifts);
    static bool MoveAllAlong(ProjectContent& edited, const Sequence& before, const ClipShifts& shifts,
                             const FollowingSounds& following, Element put, const TakenClip* copied);
    // Moves what hides something to the new places of its pictures. A password must stay hidden whatever the
    // user lets follow.
    void MoveCoversAlong(const Sequence& before, const ClipShifts& shifts, Element put = {},
                         const TakenClip* copied = nullptr);
    // Asks whether the content shall become `inSync`, and returns the answer. There is no question if it is
    // the same already.
    bool OfferInSync(ProjectContent inSync, int question, UINT buttons = MB_YESNO);
    // After an edit that knows where it has put the cut clip. Otherwise, FollowProject has found it.
    void KeepCutClip(const std::optional<CutClip>& before, const std::optional<Element>& place);
    // Names the locked tracks whose content no longer fits the pictures, if there is any.
    static void ReportLeftBehind(const CString& tracks);
    // If the edit has separated a webcam film from its recording, whose voice was heard instead.
    void OfferWebcamSound(const Sequence& before);
    // If the edit has switched off the sound of a webcam film.
    void ReportSilencedWebcam(const Sequence& before);
    void AskToSwitchOn(const std::map<CString, std::vector<Element>>& sounds, const Sequence& before,
                       int question, UINT buttons);
    void EditSoundProperties();
    void EditPictureProperties();
    void ImportSounds(std::vector<TimelineItem> sounds, int currentTrack, int64_t ms);

    TimelineProject& project;
    const DrawingLibraries& libraries;
    std::optional<Marked> marked;
    std::optional<TakenClip> clipboard;
    std::optional<CutClip> cutClip; // if the clipboard was cut and not copied
    std::optional<PastedClip> lastPasted;
    std::vector<AddedPicture> addedPictures; // by the undo steps that still exist
    std::map<CString, Answer> answers;       // by the source file, until another project is opened
};
