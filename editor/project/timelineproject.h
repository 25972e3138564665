// The document of the editor: the content, its files, the undo history, the play position, the selection, and
// the windows that show them. Use it on the window's thread. Other threads get a copy of the content.
//
// All changes are made like this:
//
//     project.Change([&](ProjectContent& content) { content.captions[row].style = chosen; });
//
// The project detects what has changed, adds an undo step, saves the affected files, and notifies its views.
#pragma once

#include <functional>

#include "editor/project/content/projectcontent.h"
#include "editor/project/files/replacedsources.h"
#include "editor/project/notices.h"
#include "editor/project/projectsaver.h"
#include "editor/project/undohistory.h"

class TimelineProject
{
public:
    using Edit = std::function<void(ProjectContent&)>;

    // Has no files until New, Open or SaveAs sets a path.
    TimelineProject();

    const ProjectContent& Content() const { return content; }
    // Returns a copy that never changes, also for other threads. It is the same object until the content
    // changes, so compare the pointers.
    std::shared_ptr<const ProjectContent> Snapshot() const;
    const Sequence& GetCurrentSequence() const { return content.sequence; }
    int64_t GetDuration() const { return content.GetDuration(); }

    // Changing.

    // Returns false and does nothing else if the edit has changed nothing.
    bool Change(const Edit& edit);
    // The same for an edit that may remove or divide other records than the selected one. That one stays
    // selected, although its index may change.
    bool ChangeAroundSelection(const Edit& edit);
    // Changes all states of the undo history, also those that can be redone. This is no undo step, and Undo
    // doesn't take it back. Use it for what the user only tells the program, such as that a track is locked.
    void ChangeAllStates(const Edit& edit);
    // Shows a change in the views without an undo step and without saving it, until Commit is called. Revert
    // removes all changes since the last Commit. Use it for drags and for dialogs with a live preview.
    void Preview(const Edit& edit);
    bool Commit();
    void Revert();

    bool CanUndo() const { return history.CanUndo(); }
    bool CanRedo() const { return history.CanRedo(); }
    bool Undo();
    bool Redo();
    UndoHistory History() const
    {
        UndoHistory copy = history;
        copy.Remember({currentTrack, selection, marks});
        return copy;
    }
    // Undoes all changes since this copy of the history was made. Unlike after Undo, they can't be redone,
    // but what could be redone before them can be redone again.
    void ReturnTo(const UndoHistory& former);
    // Joins an earlier step with the one after it.
    void JoinWithNextStep(uint64_t step) { history.Forget(step); }
    // Call it after the user has pressed an arrow key once to change the selected element, with the LastStep
    // before that. Joins the change with the previous one if that was made in the same way a moment ago.
    // Otherwise, moving something by ten pixels would use up the undo history.
    void JoinTaps(uint64_t before);
    DWORD longestPauseBetweenTaps = 2000; // in milliseconds
    // Returns the number of the last step that wasn't undone. After an undo, it is the same as before the
    // undone step.
    uint64_t LastStep() const { return history.PresentNumber(); }

    // These functions add a record at the current frame, select it and return its index. If there is no track
    // for it, one is added. Captions and callouts end with the last clip at the latest, unless they begin
    // after it: the project then continues on black.
    int AddMarkerAtPosition();
    int InsertCaptionItem(CaptionItem caption);
    int InsertCalloutItem(CalloutItem callout);
    int InsertCursorEffectItem(CursorEffectItem effect);
    int InsertQuizItem(QuizItem quiz);
    // Returns how long a caption or a callout lasts if it begins at this time. Otherwise, the project would
    // continue on black because of it.
    int64_t DurationWithinClips(int64_t startMs, int64_t durationMs) const;
    // Adds it to the current track. Returns -1 if that isn't a video track or is locked.
    int AddEffectAtPosition(int effectId, const CString& name);

    // Removes an element. The selection stays on the same element.
    bool Remove(const Element& element);
    // Splits the clips of one track, or with -1 of all tracks, at these times. Locked tracks stay unchanged.
    // The first part of the selected clip stays selected.
    bool SplitAt(int track, const std::vector<int64_t>& times);
    // Adds a file to the timeline. The timeline window reads it on a worker thread, and tells the user if it
    // can't be added.
    void DropMedia(const CString& path);

    // The play position.

    int64_t PlayPosition() const { return playPositionMs; }
    // Sets it and sends UWM_POSITION_CHANGED.
    void SetPlayPosition(int64_t ms);
    // Sets it during playback and sends UWM_RENDER_POSITION instead.
    void SetPlayedPosition(int64_t ms);
    // Returns the start of the frame that is visible at this time.
    int64_t FrameTimeAt(int64_t ms) const;
    int64_t ShownFrameMs() const { return FrameTimeAt(playPositionMs); }
    // The same for records that change a picture. At the end of the project, the preview shows the last
    // frame.
    int64_t ShownPictureMs() const;
    // Goes to the first frame that shows the element. It may start slightly later than the element.
    void GoToStartOf(const Element& element);
    // Returns the clip on the current track, if there is one.
    Element ClipAtPlayHead() const;

    // The selection consists of a current track and at most one element. Both are always valid. Undo restores
    // it, also the marks.

    int CurrentTrackIndex() const { return currentTrack; } // -1 if there is none
    const Element& Selection() const { return selection; }
    // Returns the index of the selected element if it has this kind, and otherwise -1.
    int Selected(ElementKind kind) const { return selection.kind == kind ? selection.index : -1; }
    const Track* GetCurrentTrack() const { return content.sequence.GetTrack(currentTrack); }
    const TimelineItem* GetCurrentItem() const;
    // Also selects the track of the element, or one that shows its kind.
    void Select(Element element);
    // Selects the track and no element.
    void SelectTrack(int track);
    std::optional<MarkedPart> marks; // set by the timeline

    // The files. The path is that of the ".umproj" file. A worker thread saves every change.

    ProjectFiles Files() const { return ProjectFiles(saver.Path()); }
    // Creates an empty project with five tracks. Its folder and files are created by the first change.
    void New(const CString& path);
    // If it couldn't be read, the current project stays open.
    OpenReport Open(StoredProject stored);
    // These functions wait while the windows keep working, so disable the main window. After a failure, the
    // old files are intact, the path is unchanged, and TakeWriteFault returns the cause. After Cancel, the
    // changes are saved as soon as the disk responds, and TakeWriteError returns ERROR_CANCELLED.
    //
    // Waits until all changes are on the disk. Call it before the project is left or another program takes
    // over.
    [[nodiscard]] bool FinishSaving();
    // Doesn't handle messages, and gives up after this time.
    [[nodiscard]] bool FinishSavingWithin(DWORD milliseconds);
    // Both write all files.
    [[nodiscard]] bool Save();
    [[nodiscard]] bool SaveAs(const CString& path);
    // Returns true while changes are being saved, and if that has failed.
    bool HasUnsavedChanges() const { return !saver.IsSaved(); }
    // The files that were missing when the project was opened. The user may rename them as the message says.
    const CStringArray& MissingFiles() const { return missingFiles; }
    // Adds the records of such files, also to the undo history, so that Undo doesn't remove them. Maps their
    // paths to their bytes. Records that the user has created since are kept instead. `moved` is the result
    // of FindSourcesOf, which needs the FormerFolder.
    void TakeFiles(const std::map<CString, CString>& found, const std::map<CString, CString>& moved = {});
    uint32_t FormerFolder() const { return formerFolder; }
    // If the user has moved or renamed the folder of the project, its films, sounds and pictures have moved,
    // too. Call it after UWM_SAVE_REPORT.
    void FollowMovedFolder();
    // The clips continue with these files, also after Undo.
    void TakeReplaced(const ReplacedSources& replaced);
    // Returns what the user must know about the last changes, after UWM_SAVE_REPORT.
    CString TakeSaveReport() { return saver.TakeReport(); }
    // Opens the items of a media file as a project without files, to play them. Returns false if there are
    // none.
    bool OpenMediaAsProject(std::vector<TimelineItem> items);

    // Called when the first change of a project is being saved.
    std::function<void()> onFirstChange = [] {};

    // The clip box. It is saved with the project, but it isn't part of its content.

    const std::vector<ClipboxRecord>& ClipBox() const { return *history.PresentClips(); }
    // Adds an undo step.
    void RemoveFromClipBox(int index);
    // Adds the files that aren't in it yet, except those with too long paths. Saves nothing. Undo keeps them,
    // because a recording may arrive at any time.
    void AddToClipBox(const std::vector<ClipboxRecord>& clips);
    void SaveClipBox() { Write(PartClipBox); }

    // The views are windows that get the messages in notices.h.

    void RegisterView(HWND view);
    void UnregisterView(HWND view);
    // Returns the number of views.
    int NotifyViews(UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
    int NotifyPositionChanged() { return NotifyViews(UWM_POSITION_CHANGED); }

    // Only tests and unused code call these.

    // Waits for the disk.
    OpenReport Open(const CString& path);
    const std::vector<HWND>& Views() const { return views; }
    // Undone changes can't be redone any more.
    void ClearRedoList() { history.ClearRedoList(); }

private:
    template<class Item>
    int InsertAtPosition(ElementKind kind, std::vector<Item> ProjectContent::*list, Item record);
    void Start(ProjectContent fresh, ProjectFiles newFiles, std::vector<ClipboxRecord> clips);
    using SharedContent = std::shared_ptr<const ProjectContent>;
    struct Tap
    {
        uint64_t step = 0;
        Element element;
        HWND control = nullptr;
        ULONGLONG time = 0; // GetTickCount64
    };

    void Apply(const Edit& edit);
    void AmendAll(const Edit& edit);
    void Show(const SharedContent& state);
    unsigned DifferencesFrom(const SharedContent& state);
    unsigned Record();
    bool MoveInHistory(const std::function<bool(UndoHistory&)>& step);
    void Write(unsigned parts);
    void WriteInto(ProjectSaver& target, unsigned parts) const;
    void FinishEdit(const ProjectContent& before, unsigned parts);
    void Announce(unsigned parts, bool replaced = false);
    bool SetSelection(int track, Element element); // returns whether it has changed

    ProjectContent content;
    mutable SharedContent snapshot; // null if the content has changed since the last one
    UndoHistory history;
    Tap lastTap;
    ProjectSaver saver;
    bool isChanged = false; // since it was created or opened
    // Have followed replaced films. The next edit must save both, or the callouts would lose their films.
    unsigned unsavedParts = 0;
    CStringArray missingFiles;
    uint32_t formerFolder = 0;
    int64_t playPositionMs = 0;
    int currentTrack = 0;
    Element selection;
    std::vector<HWND> views;
};
