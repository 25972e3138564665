// A visible timeline window with its own project. Messages are collected.
#pragma once

#include "editor/effects/libraries.h"
#include "editor/timeline/timelinewindow.h"
#include "media/engine/libraries.h"
#include "tests/editor/project/savedcontent.h"
#include "tests/editor/testeditor.h"
#include "tests/support/input.h"

struct ShownTimeline : TestEditor
{
    explicit ShownTimeline(CSize size = {1000, 380})
    {
        InitFFmpegLibraries(Places().programFolder);
        frame.Create({.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, .rect{CPoint(10, 10), size}});
        timeline.Create(frame);
        timeline.Move(frame.ClientRect());
        SetForegroundWindow(frame);
        PumpMessages();
    }
    // This runs before the members are destroyed, so the last content of each test is also handed
    // to ExpectToBeSaved, even if the test never saves.
    ~ShownTimeline() override { ExpectToBeSaved(project.Content()); }

    int DoMessageBox(const CString& text, UINT) override
    {
        messages.push_back(text);
        // Only a text with one of these phrases gets speechAnswer. Other boxes are answered with
        // OK.
        return text.find("is speech") == text.npos && text.find("speech?") == text.npos ? IDOK : speechAnswer;
    }

    void Load(const ProjectContent& content)
    {
        project.Change([&](ProjectContent& edited) { edited = content; });
    }

    CStringArray messages;
    int speechAnswer = IDNO;
    DrawingLibraries libraries;
    TimelineProject project;
    CWnd frame;
    // It refers to project and libraries and is declared after them, so it is destroyed first.
    TimelineWindow timeline{project, libraries};
};
