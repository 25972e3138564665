/*
 * Starts the recorder for a minimal editor window and operates its panel. A shared block connects
 * the two sides: the editor's window is stored in it before the recorder starts, and the
 * recording's path is taken from it afterwards. The waiting editor must therefore exist before the
 * recorder is constructed. The panel is found among the top-level windows by one of its controls,
 * and the other steps send their messages to it or look for dialogs that it owns.
 */
#include "tests/e2e/runningrecorder.h"

#include <gtest/gtest.h>

#include "framework/wide.h"
#include "recorder/app/resource.h"
#include "tests/support/input.h"

HWND WaitForTopWindow(const CString& what, const std::function<bool(HWND)>& fits)
{
    HWND window = nullptr;
    WaitUntil(what, [&] {
        window = GetTopWindow(nullptr);
        while (window && !(IsWindowVisible(window) && fits(window))) window = GetWindow(window, GW_HWNDNEXT);
        return window != nullptr;
    });
    return window;
}

namespace {

// Is called while the argument for the base class is computed, so the window is in the block
// before the process starts.
CString Called(const Installation& product, WaitingEditor& editor)
{
    editor.block.SetEditorWindow(editor.window);
    return product.path + "\\Recorder\\Vestrel.exe";
}

} // namespace

WaitingEditor::WaitingEditor()
{
    block.Create();
    window.Create({.style = WS_OVERLAPPEDWINDOW});
}

CString WaitingEditor::WaitForRecording()
{
    std::optional<CString> recording;
    // An empty path also ends this wait, because only a missing value means that nothing was
    // handed back.
    WaitUntil("the recording", [&] { return (recording = block.TakeRecording()).has_value(); });
    return recording.value_or("nothing was handed back");
}

void SetRecorderSettings(const Installation& product, const char* section,
                         const std::vector<ProfileValue>& values)
{
    WriteProfileStrings(product.path + "\\Recorder\\init.dat", section, values);
}

// Writes the edges, not a size: CRect(10, 20, 650, 500) gives 10, 20, 650 and 500.
void SetRecordedRange(const Installation& product, const CRect& range)
{
    SetRecorderSettings(product, "RecordDest",
                        {{"zhidingpingmuquyu", "1"},
                         {"zuoshangjiaoX", std::to_string(range.left)},
                         {"Y1", std::to_string(range.top)},
                         {"youxiajiaoX", std::to_string(range.right)},
                         {"Y2", std::to_string(range.bottom)}});
}

RecorderUser::RecorderUser()
    : panel(WaitForTopWindow("the recorder's panel",
                             [](HWND window) { return GetDlgItem(window, IDC_STATE_LINE); }))
{
}

// CB_SETCURSEL does not notify the parent, so the panel is told separately, in the order that a
// user causes: the list opens, the selection changes, the list closes.
void RecorderUser::Choose(int listId, int index) const
{
    const auto tell = [&](int notice) {
        SendMessageW(panel, WM_COMMAND, MAKEWPARAM(listId, notice), LPARAM(GetDlgItem(panel, listId)));
    };
    tell(CBN_DROPDOWN);
    SendDlgItemMessageW(panel, listId, CB_SETCURSEL, index, 0);
    tell(CBN_SELCHANGE);
    tell(CBN_CLOSEUP);
}

CString RecorderUser::Text(int id) const
{
    wchar_t text[256] = {};
    SendDlgItemMessageW(panel, id, WM_GETTEXT, std::size(text), LPARAM(text));
    return Narrow(text);
}

void RecorderUser::WaitForState(const CString& beginning) const
{
    WaitUntil("the state " + beginning, [&] { return Text(IDC_STATE_LINE).starts_with(beginning); });
}

// Compares texts, which works because minutes and seconds have two digits each: 75 seconds give
// "0:01:15", and "0:01:16" is enough too if that second was missed. The hour is fixed, so the
// number must be below 3600.
void RecorderUser::WaitForTime(int seconds) const
{
    const CString time = Format("0:%02d:%02d", seconds / 60, seconds % 60);
    WaitUntil("the time " + time, [&] { return Text(IDC_RECORDED_TIME) >= time; });
}

HWND RecorderUser::Dialog() const
{
    return WaitForTopWindow("a dialog of the recorder", [this](HWND window) {
        return GetWindow(window, GW_OWNER) == panel && !IsWindowEnabled(panel) && ShowsControls(window) &&
               !GetDlgItem(window, IDC_PROGRESS_BAR); // is shown while a disk is slow
    });
}

void RecorderUser::LogOff() const
{
    const DWORD thread = GetWindowThreadProcessId(panel, nullptr);
    const auto logOff = [](HWND window, LPARAM) -> BOOL {
        // Messages to one window can destroy others of the same thread, or the window itself while
        // it is being asked. A window that has gone does not count as a refusal.
        EXPECT_TRUE(!IsWindow(window) || SendMessageW(window, WM_QUERYENDSESSION, 0, ENDSESSION_LOGOFF) ||
                    !IsWindow(window));
        SendMessageW(window, WM_ENDSESSION, TRUE, ENDSESSION_LOGOFF);
        return TRUE;
    };
    EnumThreadWindows(thread, logOff, 0);
}

void Answer(HWND dialog, int buttonId)
{
    // Needs no visible or enabled button, unlike Press, because the command goes directly to the
    // dialog.
    PostMessageW(dialog, WM_COMMAND, buttonId, LPARAM(GetDlgItem(dialog, buttonId)));
    WaitUntil("the dialog's end", [=] { return !IsWindow(dialog); });
}

HWND PressInPreviewer(const CString& text)
{
    HWND button = nullptr;
    const HWND previewer = WaitForTopWindow("the previewer", [&](HWND window) {
        // Leaves the button in the outer variable for the click below. The mark of the access key
        // is removed first, so "&Save" matches "Save".
        for (button = GetTopWindow(window); button; button = GetWindow(button, GW_HWNDNEXT)) {
            CString label = WindowText(button);
            std::erase(label, '&');
            if (label == text) break;
        }
        return button != nullptr;
    });
    if (previewer) Click(button);
    return previewer;
}

// The base classes are constructed in the order of their declaration: first the process starts,
// then its panel is awaited.
RunningRecorder::RunningRecorder(const Installation& product, WaitingEditor& editor)
    : Program(Called(product, editor))
{
}
