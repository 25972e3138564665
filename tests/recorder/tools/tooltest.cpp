#include "tests/recorder/tools/tooltest.h"

#include "common/files/explorer.h"
#include "framework/resources.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "framework/writefault.h"
#include "recorder/app/tooltable.h"
#include "tests/support/heldfolder.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

namespace {

decltype(AskForFiles) realFileDialog;
decltype(StartExplorer) realExplorer;
CWnd* owner = nullptr;

// Runs the function on the window's thread, after everything that was posted before, and waits for its end.
void OnWindowThread(const std::function<void()>& work)
{
    std::atomic<bool> isDone = false;
    owner->Post([&] {
        work();
        isDone = true;
    });
    WaitUntil([&] { return isDone.load(); });
}

} // namespace

UsedDialog::UsedDialog(int controlId)
{
    WaitUntil("the dialog", [=, this] {
        for (HWND top = GetTopWindow(nullptr); top; top = GetWindow(top, GW_HWNDNEXT))
            if (IsWindowVisible(top) && IsWindowEnabled(top) && GetDlgItem(top, controlId)) window = top;
        return window != nullptr;
    });
}

void UsedDialog::Press(int id) const
{
    EXPECT_TRUE(IsWindowEnabled(GetDlgItem(window, id))) << id;
    SendMessageW(GetDlgItem(window, id), BM_CLICK, 0, 0);
    OnWindowThread([] {});
}

void UsedDialog::PressAndContinue(int id) const
{
    PostMessageW(window, WM_COMMAND, id, 0);
}

// Sends both messages without a pause, during which the real mouse could drag the button.
void UsedDialog::Click(CPoint point) const
{
    OnWindowThread([&] {
        for (const UINT message : {WM_LBUTTONDOWN, WM_LBUTTONUP})
            SendMessageW(window, message, 0, MAKELPARAM(point.x, point.y));
    });
}

void UsedDialog::Type(int id, const CString& text) const
{
    SendDlgItemMessageW(window, id, WM_SETTEXT, 0, LPARAM(Wide(text).c_str()));
}

CString UsedDialog::Text(int id) const
{
    return WindowText(GetDlgItem(window, id));
}

void UsedDialog::Look(const char* pictureName) const
{
    OnWindowThread([&] {
        HandleMessages(200);
        TakePicture(window, pictureName);
        EXPECT_EQ("", LayoutFaults(window));
    });
}

ToolTest::ToolTest()
{
    realFileDialog = std::exchange(AskForFiles, [this](const FileQuestion&) {
        if (choices.empty()) return FileAnswer();
        const FileAnswer answer{choices.front()};
        choices.pop_front();
        return answer;
    });
    realExplorer = std::exchange(StartExplorer, [this](const char*, const CString& path) {
        shownInExplorer = path;
        return true;
    });
}

ToolTest::~ToolTest()
{
    AskForFiles = realFileDialog;
    StartExplorer = realExplorer;
    EXPECT_EQ("", NamesIn(recorder.TempFolder()));
}

CString ToolTest::Use(int command, const CString& selected, const std::function<void()>& script)
{
    CWnd window;
    window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 20, 20}});
    owner = &window;
    const SlowFolder disk(files.path);
    const CThread user([&](std::stop_token) { script(); });
    result = RunTool(*FindTool(command), {window, recorder.settings, recorder.TempFolder(), selected});
    while (user.IsRunning()) HandleMessages(10);
    return std::exchange(recorder.messages, {});
}

CString Said(int textId)
{
    return LoadText(textId) + "\n";
}

CString SaidAside(const CString& file, const CString& renamed)
{
    NoteRenamedFile(file, renamed);
    return TakeKeptFiles().substr(1) + "\n";
}
