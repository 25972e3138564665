// An edit box for the text of the selected caption, which is changed when the user presses Enter.
#pragma once

#include "editor/project/timelineproject.h"
#include "framework/controls.h"

class CaptionTextEdit : public CWnd
{
public:
    explicit CaptionTextEdit(TimelineProject& project) : project(project) {}

private:
    bool PreTranslateMessage(MSG& message) override
    {
        if (message.hwnd == *this && message.message == WM_KEYUP && message.wParam == VK_RETURN)
            CommitEditText();
        return false;
    }
    void CommitEditText()
    {
        const int row = project.Selected(ElementKind::Caption);
        if (row < 0 || project.GetCurrentTrack()->locked) return;
        project.Change([&](ProjectContent& content) { content.captions[row].style.text = GetText(); });
    }

    TimelineProject& project;
};
