// While the recorder waits for a disk, nothing else may begin, because it could change what the waiting
// command works on.
#include <map>

#include "common/files/filedialogs.h"
#include "framework/inputpause.h"
#include "framework/resources.h"
#include "recorder/app/recordermaindialog.h"
#include "recorder/resource.h"
#include "recorder/settings/resource.h"
#include "recorder/tools/resource.h"
#include "skin/lists/listrows.h"
#include "skin/windows/progressdialog.h"
#include "spare/skin/listrows.h"
#include "tests/recorder/capture/capturefixture.h"
#include "tests/support/heldfolder.h"
#include "tests/support/input.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

namespace {

using Entries = std::map<int, CString>; // the texts for the fields of all dialogs

std::vector<HWND> OpenWindows()
{
    std::vector<HWND> open;
    const auto add = [](HWND window, LPARAM list) -> BOOL {
        if (IsWindowVisible(window)) reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
        return TRUE;
    };
    EnumThreadWindows(GetCurrentThreadId(), add, LPARAM(&open));
    return open;
}

// Chooses commands and fills in their dialogs. The folder doesn't respond when a command begins, nor when a
// dialog is confirmed. The user then tries everything else, and after that, the folder responds.
class ImpatientUser : public CWnd
{
public:
    ImpatientUser(CWnd& recorder, const CString& folder) : recorder(recorder), folder(folder)
    {
        OnMessage(WM_TIMER, &ImpatientUser::Look);
        Create({.style = 0, .parent = HWND_MESSAGE});
        SetTimer(*this, 1, 10, nullptr);
    }

    // Selects the recording, whose picture the list then reads, and chooses the command. Returns how often
    // the recorder has waited for the folder.
    int Choose(const char* recording, int command, const Entries& texts)
    {
        entries = texts;
        auto& list = static_cast<CListCtrl&>(*FromHandle(recorder.Item(IDC_RECORDINGS_LIST)));
        EXPECT_TRUE(SelectRowByPrefix("other", 1, list));
        disk.emplace(folder);
        EXPECT_TRUE(SelectRowByPrefix(recording, 1, list));
        recorder.Send(WM_COMMAND, WPARAM(command));
        disk.reset();
        return std::exchange(waits, 0);
    }

private:
    void Look()
    {
        if (isActing) {
            // One of the user's actions waits for the folder, too.
            if (disk && ++ticks == 500) {
                ADD_FAILURE() << "Something else has begun, after " << tried;
                disk.reset();
            }
            return;
        }
        isActing = true;
        ticks = 0;
        const std::vector<HWND> windows = OpenWindows();
        if (disk && std::ranges::any_of(windows, InputPause::Includes)) {
            ++waits;
            UseEverything();
            EXPECT_EQ(OpenWindows(), windows);
            disk.reset();
        } else {
            for (const HWND window : windows)
                if (auto* const dialog = dynamic_cast<SkinDialog*>(FromHandle(window));
                    dialog && !dynamic_cast<ProgressDialog*>(dialog) && IsWindowEnabled(window) &&
                    !std::ranges::count(usual, window))
                    Confirm(*dialog);
        }
        isActing = false;
    }

    void UseEverything()
    {
        const auto isProgress = [](HWND window) { return dynamic_cast<ProgressDialog*>(FromHandle(window)); };
        // Its button, which has the focus, would ask whether to cancel.
        if (std::ranges::none_of(OpenWindows(), isProgress))
            for (const WORD key : {VK_RETURN, VK_SPACE, VK_DOWN, VK_DELETE, VK_ESCAPE})
                PressKey(WORD(tried = key));
        for (const int command : {ID_START_STOP, ID_SET_AREA, ID_PARAMETER_SETTINGS, ID_RECORDINGS, ID_RENAME,
                                  ID_ENCRYPT, ID_USE_IN_EDITOR, ID_EXIT, int(IDC_PLAY_SELECTED), IDOK})
            recorder.Send(WM_COMMAND, WPARAM(tried = command));
        for (const int key : {StartStopKey, PauseKey, DrawingKey})
            recorder.Send(WM_HOTKEY, WPARAM(tried = key + 1));
        recorder.Send(WM_CLOSE); // from the taskbar
    }

    void Confirm(CWnd& dialog)
    {
        usual.push_back(dialog); // It closes now.
        if (dialog.Item(IDC_ADD_FILES)) dialog.Send(WM_COMMAND, IDC_ADD_FILES);
        for (const auto& [id, text] : entries)
            if (dialog.Item(id)) dialog.SetItemText(id, text);
        disk.emplace(folder);
        PostMessageW(dialog, WM_COMMAND, IDOK, 0);
    }

    CWnd& recorder;
    const CString folder;
    std::optional<HeldFolder> disk;
    Entries entries;
    std::vector<HWND> usual = OpenWindows();
    int waits = 0, ticks = 0;
    int tried = 0; // the latest action
    bool isActing = false;
};

} // namespace

TEST(WaitingRecorder, EveryWaitingCommandDoesItsWorkAndNothingElse)
{
    QuietRecorder recorder;
    const CString folder = recorder.settings.outputFolder;
    for (const char* name : {"\\other.wqz", "\\take.wqz"})
        ASSERT_TRUE(TestRecording{.seconds = 1}.Write(folder + name));
    std::deque<CStringArray> choices;
    const auto realFileDialog = std::exchange(AskForFiles, [&](const FileQuestion&) {
        const FileAnswer answer{choices.empty() ? CStringArray() : choices.front()};
        if (!choices.empty()) choices.pop_front();
        return answer;
    });
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    ImpatientUser user(dialog, folder);
    const struct
    {
        int command, leastWaits;
        Entries entries;
        std::deque<CStringArray> choices;
        int message; // 0: none
        const char* files;
    } commands[]{
        {ID_RECORDINGS, 1, {}, {}, 0, "other.wqz take.wqz"},
        {ID_PARAMETER_SETTINGS, 1, {}, {}, 0, "other.wqz take.wqz"},
        {ID_SET_COPYRIGHT, 2, {{IDC_NEW_NAME, "us"}}, {}, IDS_CHANGED, "other.wqz take.wqz"},
        {ID_PLAYBACK_SETTINGS, 2, {{IDC_PLAYER_TITLE, "Tour"}}, {}, IDS_CHANGED, "other.wqz take.wqz"},
        {ID_CONVERT_TO_MP4, 1, {}, {{folder + "\\a.mp4"}}, IDS_CONVERTED, "a.mp4 other.wqz take.wqz"},
        {ID_MERGE_RECORDINGS,
         2,
         {},
         {{folder + "\\other.wqz", folder + "\\take.wqz"}, {folder + "\\b.wqz"}},
         IDS_MERGED,
         "a.mp4 b.wqz other.wqz take.wqz"},
        {ID_ENCRYPT,
         2,
         {{IDC_NEW_PASSWORD, "pw"}, {IDC_CONFIRMATION, "pw"}},
         {},
         IDS_ENCRYPTED,
         "a.mp4 b.wqz other.wqz take.wqz"},
        {ID_RENAME, 2, {{IDC_NEW_NAME, "tour"}}, {}, 0, "a.mp4 b.wqz other.wqz tour.wqz"},
    };
    for (const auto& [command, leastWaits, entries, chosen, message, files] : commands) {
        SCOPED_TRACE(command);
        choices = chosen;
        EXPECT_GE(user.Choose("take", command, entries), leastWaits);
        EXPECT_EQ(std::exchange(recorder.messages, {}), message ? LoadText(message) + "\n" : "");
        EXPECT_EQ(NamesIn(folder), files);
    }
    AskForFiles = realFileDialog;
    dialog.Send(WM_COMMAND, ID_EXIT);
    EXPECT_FALSE(dialog.Exists());
}
