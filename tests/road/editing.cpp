/*
 * Plays the user of a running editor with simulated clicks, keys and window messages. Clicks on
 * the timeline are aimed by time and track: a Timeline finds the window and computes its layout,
 * and the click goes where that layout puts the time. ProduceMp4 takes the wizard from its command
 * to its end, and waits for a visible sign of progress before a step that depends on it.
 */
#include "tests/road/editing.h"

#include <gtest/gtest.h>

#include "common/files/paths.h"
#include "editor/app/resource.h"
#include "editor/production/resource.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/timelinelayout.h"
#include "framework/wide.h"
#include "tests/support/input.h"

namespace {

struct Timeline
{
    // The layout is a copy computed from the size and DPI of this moment. It doesn't follow a
    // later resize, so every click makes a new Timeline.
    explicit Timeline(const RunningEditor& editor)
        : window(GetParent(WaitForControl(editor.Window(), IDC_TOOL_TRACKS)))
    {
        CRect client;
        GetClientRect(window, &client);
        layout.SetSize(client.Size(), int(GetDpiForWindow(window)));
    }

    const HWND window;
    TimelineLayout layout;
};

CString TextOf(HWND window, int id)
{
    wchar_t text[1024] = {};
    // WM_GETTEXT also reads a control of another process, which GetWindowText doesn't. Longer
    // texts are cut to 1023 characters and the final null.
    SendMessageW(WaitForControl(window, id), WM_GETTEXT, std::size(text), LPARAM(text));
    return Narrow(text);
}

// The third cell of the grid.
void ChooseMp4(HWND wizard)
{
    Press(wizard, IDC_FORMAT_SELECTOR);
    GUITHREADINFO thread{sizeof thread};
    WaitUntil("the grid of formats", [&] {
        // The open grid holds the mouse capture and is no child of the wizard. Keys pressed before
        // that would go to the wizard.
        GetGUIThreadInfo(GetWindowThreadProcessId(wizard, nullptr), &thread);
        return thread.hwndCapture && !IsChild(wizard, thread.hwndCapture);
    });
    for (const WORD key : {VK_RIGHT, VK_RIGHT, VK_RETURN}) PressKey(key);
    WaitUntil("the format MP4", [&] { return TextOf(wizard, IDC_FORMAT_SELECTOR) == "MP4"; });
}

// It shows the new film, in front of whatever the journey wants to click next.
void CloseExplorer()
{
    HWND explorer = nullptr;
    // FindWindowW returns null until there is such a window, and null counts as not visible, so
    // the wait goes on.
    WaitUntil("Explorer",
              [&] { return IsWindowVisible(explorer = FindWindowW(L"ExplorerWClass", nullptr)); });
    if (explorer) PostMessageW(explorer, WM_CLOSE, 0, 0);
    WaitUntil("Explorer's end", [&] { return !IsWindowVisible(explorer); });
}

} // namespace

void MovePlayHead(const RunningEditor& editor, int64_t ms)
{
    const Timeline timeline(editor);
    Click(timeline.window, {timeline.layout.XOf(ms), int(timeline.layout.Ruler().bottom) - 2});
}

void SelectClip(const RunningEditor& editor, int track, int64_t ms)
{
    const Timeline timeline(editor);
    Click(timeline.window, {timeline.layout.XOf(ms), int(timeline.layout.Row(track).Center().y)});
}

CString ProduceMp4(const RunningEditor& editor, const CString& name)
{
    editor.Command(ID_PRODUCE_AND_SHARE);
    const HWND wizard = editor.Dialog();
    Press(wizard, IDC_WIZARD_NEXT);
    ChooseMp4(wizard);
    SendMessageW(WaitForControl(wizard, IDC_OUTPUT_NAME), WM_SETTEXT, 0, LPARAM(Wide(name).c_str()));
    const CString path = TextOf(wizard, IDC_SAVE_TO) + "\\" + name + ".mp4";
    Press(wizard, IDC_WIZARD_NEXT);
    Press(wizard, IDC_START_PRODUCTION);
    // A message box disables its owner, so a disabled wizard means that the question at the end is
    // there.
    WaitUntil("the production's end", [&] { return !IsWindowEnabled(wizard); });
    EXPECT_TRUE(FileExists(path)) << path;
    CloseExplorer();
    editor.Answer(IDC_MESSAGE_SECOND); // not to play it
    WaitUntil("the wizard's end", [&] { return IsWindowEnabled(editor.Window()); });
    return path;
}
