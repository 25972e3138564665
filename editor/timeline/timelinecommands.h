// What the timeline's buttons and menus do to the project. Each is one step of its history, or tells the user
// why it cannot be done.
#pragma once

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

    // The marked part of the selected clip: all of it until a mark is set. None without such a clip.
    std::optional<TimeSpan> Marks() const;
    // False when nothing of the clip would be left between the marks.
    bool MoveMarkIn(int64_t ms);
    bool MoveMarkOut(int64_t ms);
    void SetMarkIn() { SetMark(&TimelineCommands::MoveMarkIn); }
    void SetMarkOut() { SetMark(&TimelineCommands::MoveMarkOut); }
    void ClearMarks() { marked.reset(); }

    // Cut leaves the marked part in its place, as a clip of its own, until Paste moves it.
    void Cut();
    void Copy();
    void Paste();
    bool CanPaste() const { return clipboard.has_value(); }
    // The clip that the next Paste moves, if any.
    Element CutItem() const;
    // For another project.
    void Reset();

    // The release of a drag.
    void Drop(const TimelineDrag& drag);

    // The marked part, or what else is selected, or else the current track when it is empty.
    void Delete();
    // What is selected, whole.
    void RemoveFromTimeline();
    void SplitAtPlayHead();
    void EditItemProperties();
    void AddMarker();

    void AddTrackWithDialog();
    void DeleteCurrentTrack();
    void LockCurrentTrack(); // or unlocks it
    bool CanMoveTrack(int by) const;
    void MoveTrack(int by);

    // Puts what was built of a media file on a track.
    void Import(const CString& path, int track, int64_t ms, std::vector<TimelineItem> items);

private:
    struct Marked
    {
        Element item;
        TimeSpan whole, part;
    };
    // A clip, or a part of one, and the project that it was taken from.
    struct TakenClip
    {
        TimelineItem item;
        int track = -1;
        ProjectContent content;
    };

    bool CheckMarkTarget() const;
    bool CheckUnlocked(int track) const;
    void SetMark(bool (TimelineCommands::*move)(int64_t));
    bool SetMarks(TimeSpan part);
    void RemoveItem(TimeSpan part);
    // The edit takes that clip of the sequence from its place, if any, and returns the one it has put in.
    // That may be a copy.
    void Rearrange(const Sequence& before, Element taken, const std::function<Element(ProjectContent&)>& edit,
                   const TakenClip* copied = nullptr);
    void OfferInStep(const ProjectContent& inStep);
    void EditSoundProperties();
    void EditPictureProperties();
    void ImportSound(TimelineItem sound, int64_t ms);

    TimelineProject& project;
    const DrawingLibraries& libraries;
    std::optional<Marked> marked;
    std::optional<TakenClip> clipboard;
    bool clipboardWasCut = false;
};
