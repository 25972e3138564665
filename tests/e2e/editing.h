// Steps of a test through the real editor: from the recorder over the timeline to a film.
#pragma once

#include "editor/project/files/projectfiles.h"
#include "framework/geometry.h"
#include "tests/e2e/runningeditor.h"

inline const CRect RecordedRange({100, 100}, CSize(640, 360));
// The recorder will take that range, and hand its recording back without the previewer.
void PrepareRecorder(const Installation& product);
// The screen shows test clip pictures meanwhile: their number is asked for ten times a second.
void RecordFromTheWelcomePage(
    const RunningEditor& editor, int seconds, std::function<int()> number,
    const std::function<void()>& work = [] {});

// What the editor has written of its project.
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

// With the real mouse.
void ClickControl(const RunningEditor& editor, int id);
// By its key in the menu that the button opens.
void ChooseFromMenu(const RunningEditor& editor, int button, WORD key);

// Clicks on a timeline that has its first zoom and is shorter than two minutes. A pixel is some 100 ms there.
void MovePlayHead(const RunningEditor& editor, int64_t ms);
CPoint PointOnTimeline(const RunningEditor& editor, int track, int64_t ms); // of the screen
void SelectClip(const RunningEditor& editor, int track, int64_t ms);

// "Produce and share..." with the defaults of ".mp4", ".wmv" or ".exe", up to the editor's return. The path
// of the film.
CString Produce(const RunningEditor& editor, const CString& name, const CString& extension = ".mp4");
