// The editor with a lesson that has several tracks and every kind of record. Tests use all of its controls,
// and compare what a viewer sees and hears.
#pragma once

#include "editor/timeline/timelinewindow.h"
#include "tests/editor/panels/editorwithclips.h"

// What a viewer sees and hears, and the texts that the player or the editor's lists show.
struct Outcome
{
    std::vector<std::vector<uint32_t>> pictures;
    std::vector<int16_t> sound;
    std::vector<CString> texts;
    bool operator==(const Outcome&) const = default;
};

class LessonEditor : public EditorWithClips
{
protected:
    enum TrackIndex
    {
        Lesson,
        Voice,
        Overlay
    };
    static constexpr int64_t LessonMs = 8000, RecordMs = 500; // length, and where the records begin

    LessonEditor();
    ~LessonEditor() override;

    TimelineWindow& Timeline() { return *Find<TimelineWindow>(Window()); }
    std::vector<uint32_t> PictureAt(const std::shared_ptr<const ProjectContent>& content, int64_t ms);
    Outcome OutcomeOf(const ProjectContent& content);

    // Gives a control another value with the keyboard, and does the same in dialogs that it opens.
    void Use(HWND control, HWND dialog);
    // From now on, takes another value in each dialog that opens above this window, and accepts it.
    void AnswerDialogsAbove(HWND window);
    void StopAnswering() { KillTimer(nullptr, answering); }

    const CString picture = folder.path + "\\yellow.bmp"; // the text to type, which can also be a file
    ProjectContent original;
    Outcome before;

private:
    void Answer();

    static inline LessonEditor* current = nullptr;
    UINT_PTR answering = 0;
    HWND above = nullptr, answered = nullptr;
    SourceFaults faults;
    LayerReader reader{faults};
};
