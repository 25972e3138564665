// A view that paints the pictures of its host and stores their numbers and its notifications.
#pragma once

#include "spare/editor/effects/framecanvas.h"
#include "editor/render/renderhost.h"
#include "framework/wnd.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/waiting.h"

struct Screen : CWnd
{
    explicit Screen(ProjectFixture& fixture, CSize size = {160, 120}) : project(fixture.project), size(size)
    {
        // Both notices of the host, playing and stopped, come in by this one message, so positions
        // and stops stay empty without it.
        OnMessage(UWM_RENDER_POSITION, &Screen::OnPosition);
        Create({.style = WS_POPUP, .rect = {0, 0, 400, 300}});
        project.RegisterView(*this);
        host.onFrame = [this] { numbers.push_back(Paint()); };
        host.onSourceFault = [this](const CString& message) { faults.push_back(message); };
        // The number of this first picture is dropped, so numbers holds only what onFrame has
        // painted.
        Paint();
    }
    ~Screen() { project.UnregisterView(*this); }

    // Paints the picture and returns its number in the test clip.
    int Paint()
    {
        host.DrawFrame(canvas.Dc(), CRect({}, size));
        return FrameNumber(canvas.Image().Row(0), size.cx, size.cy);
    }
    // The first Paint makes the host look for the current picture, which may be ready only later.
    // Only the second one, after the wait, returns its number and not that of an earlier picture.
    int Still()
    {
        Paint();
        WaitUntil([this] { return host.IsFrameCurrent(); });
        return Paint();
    }
    void AwaitEnd()
    {
        WaitUntil([this] { return !host.IsStarted(); });
    }

    LRESULT OnPosition(WPARAM state, LPARAM ms)
    {
        if (state == RenderPlaying) {
            positions.push_back(ms);
        } else {
            // Each state other than RenderPlaying counts as a stop.
            ++stops;
        }
        return 0;
    }

    TimelineProject& project;
    const CSize size;
    FrameCanvas canvas{size.cx, size.cy};
    std::vector<int> numbers;
    std::vector<int64_t> positions;
    int stops = 0;
    CStringArray faults;
    // Declared last and so destroyed first: its callbacks write to numbers and faults and paint on
    // canvas, which must still exist.
    RenderHost host{project, ProjectFixture::Libraries()};
};
