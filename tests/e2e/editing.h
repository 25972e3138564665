// Steps of end-to-end tests: recording the screen, editing the recording and producing a film.
#pragma once

#include "editor/project/files/projectfiles.h"
#include "framework/geometry.h"
#include "tests/e2e/runningeditor.h"

inline const CRect RecordedRange({100, 100}, CSize(640, 360));
// Sets this range in the recorder. The editor gets the recording without opening the previewer.
void PrepareRecorder(const Installation& product);
// Records test clip pictures. `number` is called ten times per second and returns the number of the picture.
void RecordFromTheWelcomePage(
    const RunningEditor& editor, int seconds, std::function<int()> number,
    const std::function<void()>& work = [] {});

// The project as the editor has saved it.
struct SavedProject
{
    explicit SavedProject(const CString& path) { ProjectFiles(path).Read(content, clipBox); }
    std::vector<TimelineItem> Clips(int track) const
    {
        return content.sequence.GetTrack(track) ? content.sequence.tracks[track].items
                                                : std::vector<TimelineItem>();
    }

    ProjectContent content;
    std::vector<ClipboxRecord> clipBox;
};

void WaitForClips(const CString& project, int track, size_t count);

// Clicks with the real mouse.
void ClickControl(const RunningEditor& editor, int id);
// Opens a menu with a button and chooses an item with its key.
void ChooseFromMenu(const RunningEditor& editor, int button, WORD key);

// These functions click on the timeline. It must have the normal zoom level and be at most two minutes long.
// Then a pixel is about 100 ms.
void MovePlayHead(const RunningEditor& editor, int64_t ms);
CPoint PointOnTimeline(const RunningEditor& editor, int track, int64_t ms); // of the screen
void SelectClip(const RunningEditor& editor, int track, int64_t ms);

// Produces a film with "Produce and share..." and the default settings of ".mp4", ".wmv" or ".exe". Returns
// its path when the wizard is closed.
CString Produce(const RunningEditor& editor, const CString& name, const CString& extension = ".mp4");
