// The editor's document: the content, its files, its history, the play position, the selection, and the
// windows that show them. It belongs to the window's thread; other threads get a copy of the content.
//
// Every change takes one way, whoever makes it:
//
//     project.Change([&](ProjectContent& content) { content.captions[row].style = chosen; });
//
// The project sees what has changed, takes the snapshot for Undo, writes those files and tells its views.
#pragma once

#include <functional>

#include "editor/project/content/projectcontent.h"
#include "editor/project/files/projectfiles.h"
#include "editor/project/notices.h"
#include "editor/project/undohistory.h"

class TimelineProject
{
public:
    using Edit = std::function<void(ProjectContent&)>;

    // Without files until New, Open or SaveAs gives it a path.
    TimelineProject();

    const ProjectContent& Content() const { return content; }
    const Sequence& GetCurrentSequence() const { return content.sequence; }
    int64_t GetDuration() const { return content.sequence.GetDuration(); }

    // Changing.

    // False when the edit left everything as it was: nothing more happens then.
    bool Change(const Edit& edit);
    // For drags and for dialogs whose effect is seen at once: the views show the edit, but it is no step of
    // the history and in no file until Commit. Revert takes back all that was not committed.
    void Preview(const Edit& edit);
    bool Commit();
    void Revert();

    bool CanUndo() const { return history.CanUndo(); }
    bool CanRedo() const { return history.CanRedo(); }
    bool Undo();
    bool Redo();

    // Each is a change at the frame that is shown, selects what it made and returns its index. A project
    // without a track for the record gets one.
    int AddMarkerAtPosition();
    int InsertCaptionItem(CaptionItem caption);
    int InsertCalloutItem(CalloutItem callout);
    int InsertCursorEffectItem(CursorEffectItem effect);
    int InsertQuizItem(QuizItem quiz);
    // On the current track; -1 when that is no video track or locked.
    int AddEffectAtPosition(int effectId, const CString& name);
    // What BuildItemsFromMedia made of a file: its picture and its sound, or what the track takes of them. -1
    // when it takes nothing. What `amend` previews, with the new clip selected, belongs to the same step.
    int AddItemsAt(
        int track, int64_t ms, std::vector<TimelineItem> items, const std::function<void()>& amend = [] {});

    // Takes an element out and keeps the selection on what it was on.
    bool Remove(Element element);
    // On one track, or with -1 on all that are not locked.
    bool SplitTrackAt(int track, int64_t ms);
    // "Add to timeline": the timeline window probes the file on a worker, places it or says why not.
    void DropMedia(const CString& path);

    // The play position.

    int64_t playPositionMs = 0;
    // Sets it and tells the views.
    void SetPlayPosition(int64_t ms);
    // A time may lie between two frames of the film. This is the start of the one that is shown then.
    int64_t FrameTimeAt(int64_t ms) const;
    int64_t ShownFrameMs() const { return FrameTimeAt(playPositionMs); }
    // To the first frame that shows the element, which may begin a little after it.
    void GoToStartOf(const Element& element);

    // The selection: a current track, and one element or none. Both always exist.

    int CurrentTrack() const { return currentTrack; } // -1 when there is none
    const Element& Selection() const { return selection; }
    // The index of the selected element when it is of this kind, else -1.
    int Selected(ElementKind kind) const { return selection.kind == kind ? selection.index : -1; }
    const Track* GetCurrentTrack() const { return content.sequence.GetTrack(currentTrack); }
    const TimelineItem* GetCurrentItem() const;
    // The element's track, or one that shows its kind, becomes the current one.
    void Select(Element element);
    // With nothing selected on it.
    void SelectTrack(int track);

    // Files. A path is that of the ".umproj" file.

    const ProjectFiles& Files() const { return files; }
    // An empty project with five tracks. Its files and their folder are made by the first change.
    void New(const CString& path);
    // When it cannot be opened, the open project stays as it is.
    OpenReport Open(const CString& path);
    // Both write every file. After a failure the old files are whole and the path is the old one.
    bool Save();
    bool SaveAs(const CString& path);
    // A change is in no file because writing failed.
    bool HasUnsavedChanges() const { return unsaved != 0 || clipBoxUnsaved; }
    // The items of one media file as a project without files, for playing it. False when there are none.
    bool OpenMediaAsProject(std::vector<TimelineItem> items);

    // The recordings list. It is saved with the project but is no part of the film, nor of its history.
    std::vector<ClipboxRecord> clipBoxEntries;
    bool SaveClipBox();

    // Views: windows that get the messages of notices.h.

    void RegisterView(HWND view);
    void UnregisterView(HWND view);
    const std::vector<HWND>& Views() const { return views; }
    // Returns the number of views.
    int NotifyViews(UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
    int NotifyPositionChanged() { return NotifyViews(UWM_POSITION_CHANGED); }

private:
    template<class Item>
    int InsertAtPosition(ElementKind kind, std::vector<Item> ProjectContent::*list, Item record);
    void Start(ProjectContent fresh, ProjectFiles newFiles, std::vector<ClipboxRecord> clips);
    bool SaveInto(ProjectFiles target);
    bool Record();
    bool MoveInHistory(bool (UndoHistory::*step)());
    void Write(unsigned parts);
    void NoteSaved();
    void FinishEdit(const ProjectContent& before);
    void Announce(const ProjectContent& before, bool replaced = false);
    bool SetSelection(int track, Element element); // true when that is another one

    ProjectContent content;
    UndoHistory history;
    ProjectFiles files;
    unsigned unsaved = 0; // ProjectParts
    bool clipBoxUnsaved = false;
    int currentTrack = 0;
    Element selection;
    std::vector<HWND> views;
};
