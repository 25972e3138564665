/*
 * Operates the editor and the recorder from outside, as a user does: with window messages, mouse
 * clicks and keys. Both are other processes that react later, so a step usually waits for a
 * visible effect before the next one begins. Positions on the timeline are computed with the
 * editor's own layout class from the size and DPI of the real window. Results are read back from
 * the saved project file or from controls. A test that records must call PrepareRecorder first,
 * because the scene is shown in exactly that range.
 */
#include "tests/e2e/editing.h"

#include <gtest/gtest.h>

#include "common/files/paths.h"
#include "editor/app/resource.h"
#include "editor/production/resource.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/timelinelayout.h"
#include "framework/wide.h"
#include "editor/panels/resource.h"
#include "editor/project/itempictures.h"
#include "tests/e2e/runningrecorder.h"
#include "tests/support/input.h"
#include "tests/support/testclip.h"

namespace {

constexpr int RecorderRecordButton = 21010; // IDC_RECORD of the recorder, whose header can't be included here

// The window whose pictures are recorded.
class Scene : public CWnd
{
public:
    explicit Scene(std::function<int()> number) : number(std::move(number))
    {
        // The handlers are registered before the window is created, because UpdateWindow paints at
        // once and calls `number`.
        OnMessage(WM_PAINT, &Scene::OnPaint);
        OnMessage(WM_TIMER, &Scene::Invalidate);
        Create({.style = WS_POPUP | WS_VISIBLE, .exStyle = WS_EX_TOPMOST, .rect = RecordedRange});
        UpdateWindow(*this);
        // Ten repaints per second let the picture follow `number`.
        SetTimer(*this, 1, 100, nullptr);
    }

private:
    void OnPaint()
    {
        const int width = RecordedRange.Width(), height = RecordedRange.Height();
        DrawThumbnail(CPaintDC(*this), ClientRect(),
                      {width, height, TestClipPicture(number(), width, height)});
    }

    const std::function<int()> number;
};

// Rebuilds the layout of the editor's timeline in this process. It starts with the default zoom
// level and scroll position, so the coordinates are wrong if the editor has changed them.
struct Timeline
{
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
    // Windows copies the text of WM_GETTEXT between processes, so a local buffer works. Longer
    // texts are cut after 1023 characters.
    wchar_t text[1024] = {};
    SendMessageW(WaitForControl(window, id), WM_GETTEXT, std::size(text), LPARAM(text));
    return Narrow(text);
}

void ChooseFormat(HWND wizard, const CString& extension)
{
    Press(wizard, IDC_FORMAT_SELECTOR);
    GUITHREADINFO thread{sizeof thread};
    // The grid is a window outside the wizard that captures the mouse. Keys pressed before it has
    // done so would go to the wizard.
    WaitUntil("the grid of formats", [&] {
        GetGUIThreadInfo(GetWindowThreadProcessId(wizard, nullptr), &thread);
        return thread.hwndCapture && !IsChild(wizard, thread.hwndCapture);
    });
    PressKey(VK_HOME);
    // From the first cell, ".exe" is one step to the right, ".mp4" two, and any other extension is
    // taken for the format four steps away. The wait below fails if the order of the grid changes.
    for (int cell = extension == ".exe" ? 1 : extension == ".mp4" ? 2 : 4; cell > 0; --cell)
        PressKey(VK_RIGHT);
    PressKey(VK_RETURN);
    WaitUntil("the format " + extension, [&] { return TextOf(wizard, IDC_OUTPUT_EXTENSION) == extension; });
}

// Explorer opens to show the new film, and would cover the windows that the test clicks next.
void CloseExplorer()
{
    HWND explorer = nullptr;
    WaitUntil("Explorer",
              [&] { return IsWindowVisible(explorer = FindWindowW(L"ExplorerWClass", nullptr)); });
    // With a null window, PostMessageW would post to this thread's own queue.
    if (explorer) PostMessageW(explorer, WM_CLOSE, 0, 0);
    WaitUntil("Explorer's end", [&] { return !IsWindowVisible(explorer); });
}

} // namespace

void PrepareRecorder(const Installation& product)
{
    SetRecordedRange(product, RecordedRange);
    SetRecorderSettings(product, "RecordDest", {{"tingzhiluxianghouzanshi", "1"}});
}

void RecordFromTheWelcomePage(const RunningEditor& editor, int seconds, std::function<int()> number,
                              const std::function<void()>& work)
{
    editor.Answer(ID_RECORD_SCREEN);
    const RecorderUser recorder;
    // The scene is created only when the editor is hidden, so that the editor isn't in the
    // recorded range.
    WaitUntil("the editor to step aside", [&] { return !IsWindowVisible(editor.Window()); });
    const Scene scene(std::move(number));
    recorder.Press(RecorderRecordButton);
    // Runs while the recording goes on, so the time it takes counts towards `seconds`.
    work();
    recorder.WaitForTime(seconds);
    recorder.Press(RecorderRecordButton);
    WaitUntil("the editor to come back", [&] { return IsWindowVisible(editor.Window()); });
}

void WaitForClips(const CString& project, int track, size_t count)
{
    // Reads the file anew on each attempt. It therefore needs a project that has a file already,
    // and waits for the editor to save the change. The count must match exactly.
    WaitUntil(Format("%zu clips", count), [&] { return SavedProject(project).Clips(track).size() == count; });
}

void ClickControl(const RunningEditor& editor, int id)
{
    Click(WaitForControl(editor.Window(), id));
}

void ChooseFromMenu(const RunningEditor& editor, int button, WORD key)
{
    ClickControl(editor, button);
    // "#32768" is the class of menus in Windows. A key pressed before the menu is visible would go
    // to the editor's window.
    WaitUntil("the menu", [] { return IsWindowVisible(FindWindowW(L"#32768", nullptr)); });
    PressKey(key);
}

void MovePlayHead(const RunningEditor& editor, int64_t ms)
{
    const Timeline timeline(editor);
    // Two pixels above the lower edge is still in the ruler, where a click sets the play head
    // instead of selecting a clip.
    Click(timeline.window, {timeline.layout.XOf(ms), int(timeline.layout.Ruler().bottom) - 2});
}

CPoint PointOnTimeline(const RunningEditor& editor, int track, int64_t ms)
{
    const Timeline timeline(editor);
    CPoint point{timeline.layout.XOf(ms), int(timeline.layout.Row(track).Center().y)};
    ClientToScreen(timeline.window, &point);
    return point;
}

void SelectClip(const RunningEditor& editor, int track, int64_t ms)
{
    // The point is already in screen coordinates, so the click is relative to the desktop.
    Click(GetDesktopWindow(), PointOnTimeline(editor, track, ms));
}

CString Produce(const RunningEditor& editor, const CString& name, const CString& extension)
{
    editor.Command(ID_PRODUCE_AND_SHARE);
    const HWND wizard = editor.Dialog();
    Press(wizard, IDC_WIZARD_NEXT);
    ChooseFormat(wizard, extension);
    SendMessageW(WaitForControl(wizard, IDC_OUTPUT_NAME), WM_SETTEXT, 0, LPARAM(Wide(name).c_str()));
    // The folder is read from the wizard while this page is open, since the default settings
    // decide it.
    const CString path = TextOf(wizard, IDC_SAVE_TO) + "\\" + name + extension;
    Press(wizard, IDC_WIZARD_NEXT);
    Press(wizard, IDC_START_PRODUCTION);
    // The message at the end of the production disables the wizard as its owner, which is the sign
    // that the film is finished.
    WaitUntil("the production's end", [&] { return !IsWindowEnabled(wizard); });
    EXPECT_TRUE(FileExists(path)) << path;
    editor.Answer(IDC_MESSAGE_SECOND); // doesn't play the film
    CloseExplorer();
    // The editor is disabled as long as the modal wizard is open.
    WaitUntil("the wizard's end", [&] { return IsWindowEnabled(editor.Window()); });
    SetForegroundWindow(editor.Window()); // like a click on it, after Explorer was in front
    return path;
}
