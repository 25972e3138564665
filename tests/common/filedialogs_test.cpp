#include "common/files/filedialogs.h"

#include <gtest/gtest.h>
#include <commdlg.h>
#include <shlobj.h>

#include "common/files/paths.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "tests/support/folder.h"
#include "tests/support/libraryimports.h"
#include "tests/support/waiting.h"

namespace {

const FileFilters Pictures{{"Jpeg(*.jpg)", "*.jpg;*.jpeg"}, {"Png(*.png)", "*.png"}, {"All", "*.*"}};

// Replaces the file dialogs and returns these answers in turn.
class Answers
{
public:
    explicit Answers(std::vector<FileAnswer> answers)
    {
        AskForFiles = [this, answers = std::move(answers)](const FileQuestion& question) {
            questions.push_back(question);
            return answers.at(questions.size() - 1);
        };
    }
    ~Answers() { AskForFiles = usual; }

    std::vector<FileQuestion> questions;

private:
    const std::function<FileAnswer(const FileQuestion&)> usual = AskForFiles;
};

} // namespace

TEST(FileDialogs, SavedNamesGetTheirExtensionOnce)
{
    const struct
    {
        const char* chosen;
        size_t filter;
        const char* name;
    } cases[] = {{"C:\\录制\\a", 0, "C:\\录制\\a.jpg"}, {"C:\\x\\a.JPEG", 0, "C:\\x\\a.JPEG"},
                 {"C:\\x\\a.jpg", 1, "C:\\x\\a.jpg"},   {"C:\\x\\a.gif", 1, "C:\\x\\a.gif.png"},
                 {"C:\\x\\a", 2, "C:\\x\\a"},           {"C:\\x\\a", 3, "C:\\x\\a"}};
    for (const auto& [chosen, filter, name] : cases) {
        const Answers answers({{{chosen}, filter}});
        EXPECT_EQ(ChooseSaveFile(nullptr, Pictures), name);
    }
    {
        const Answers answers({{{"C:\\x\\a.srt"}}, {{"C:\\x\\a.txt"}}, {}, {}});
        EXPECT_EQ(ChooseSaveFileWithExt(nullptr, {{"Captions", "*.srt"}}, ".srt"), "C:\\x\\a.srt");
        EXPECT_EQ(ChooseSaveFileWithExt(nullptr, {{"Captions", "*.srt"}}, ".srt"), "C:\\x\\a.txt.srt");
        EXPECT_EQ(ChooseSaveFileWithExt(nullptr, {{"Captions", "*.srt"}}, ".srt"), "");
        EXPECT_EQ(ChooseSaveFile(nullptr, Pictures), "");
    }
}

TEST(FileDialogs, NoFileIsReplacedWithoutAQuestion)
{
    const TestFolder folder;
    const CString typed = folder.path + "\\a.gif", complete = typed + ".png";
    ASSERT_TRUE(ReplaceWholeFile(complete, "precious"));
    const Answers answers({{{typed}, 1}, {{complete}, 1}, {{typed}, 1}, {}});
    EXPECT_EQ(ChooseSaveFile(nullptr, Pictures), complete);
    ASSERT_EQ(answers.questions.size(), 2u);
    EXPECT_EQ(answers.questions[1].path, complete);
    EXPECT_EQ(answers.questions[1].filter, 1u);
    EXPECT_EQ(ChooseSaveFile(nullptr, Pictures), "");
}

// These tests open the real dialogs of Windows and use the keyboard.
namespace {

HWND FindDialog()
{
    HWND dialog = nullptr;
    EnumWindows(
        [](HWND window, LPARAM found) -> BOOL {
            DWORD process;
            GetWindowThreadProcessId(window, &process);
            wchar_t name[8]{};
            GetClassNameW(window, name, 8);
            if (process != GetCurrentProcessId() || !IsWindowVisible(window) || wcscmp(name, L"#32770") != 0)
                return TRUE;
            *reinterpret_cast<HWND*>(found) = window;
            return FALSE;
        },
        LPARAM(&dialog));
    return dialog;
}

CThread User(std::function<void(HWND dialog)> hands)
{
    return CThread([=](std::stop_token) {
        HWND dialog = nullptr;
        if (WaitUntil("the dialog", [&] { return (dialog = FindDialog()) != nullptr; })) hands(dialog);
    });
}

void TypeName(HWND dialog, const CString& name)
{
    const int nameBox = 0x47C;
    SendDlgItemMessageW(dialog, nameBox, WM_SETTEXT, 0, LPARAM(Wide(name).c_str()));
    PostMessageW(dialog, WM_COMMAND, IDOK, 0);
}

} // namespace

TEST(FileDialogs, WindowsOwnOnes)
{
    const TestFolder folder;
    const CString first = folder.path + "\\тур.jpg", second = folder.path + "\\教程.jpg";
    ASSERT_TRUE(ReplaceWholeFile(first, "x"));
    ASSERT_TRUE(ReplaceWholeFile(second, "x"));
    {
        const CThread user = User([&](HWND dialog) { TypeName(dialog, first); });
        EXPECT_EQ(ChooseOpenFile(nullptr, Pictures), first);
    }
    {
        const CThread user = User([&](HWND dialog) { TypeName(dialog, "\"тур.jpg\" \"教程.jpg\""); });
        EXPECT_EQ(ChooseOpenFilesInFolder(Pictures, folder.path, false), (CStringArray{first, second}));
    }
    {
        const CThread user = User([&](HWND dialog) { TypeName(dialog, first); });
        EXPECT_EQ(ChooseOpenFiles(nullptr, Pictures), CStringArray{first});
    }
    {
        wchar_t cache[MAX_PATH];
        ASSERT_EQ(SHGetFolderPathW(nullptr, CSIDL_INTERNET_CACHE | CSIDL_FLAG_CREATE, nullptr, 0, cache),
                  S_OK);
        const CString lent = Narrow(cache) + "\\phone.jpg";
        ASSERT_TRUE(ReplaceWholeFile(lent, "x"));
        const CThread user = User([&](HWND dialog) { TypeName(dialog, lent); });
        const CString kept = ChooseOpenFile(nullptr, Pictures);
        EXPECT_TRUE(kept.ends_with("\\Vestrel\\phone.jpg")) << kept;
        EXPECT_TRUE(FileExists(kept));
    }
    {
        const CThread user = User([&](HWND dialog) { TypeName(dialog, folder.path + "\\новый"); });
        EXPECT_EQ(ChooseSaveFile(nullptr, Pictures), folder.path + "\\новый.jpg");
    }
    {
        const CThread user = User([&](HWND dialog) { TypeName(dialog, folder.path + "\\a.jpg"); });
        EXPECT_EQ(ChooseSaveFile(nullptr, Pictures, folder.path + "\\a long suggestion.jpg"),
                  folder.path + "\\a.jpg");
    }
    {
        const CThread user = User([&](HWND dialog) { PostMessageW(dialog, WM_COMMAND, IDCANCEL, 0); });
        EXPECT_EQ(ChooseSaveFile(nullptr, Pictures), "");
    }
    {
        const CThread user = User([&](HWND dialog) {
            SendMessageW(dialog, BFFM_SETSELECTIONW, TRUE, LPARAM(Wide(folder.path).c_str()));
            PostMessageW(dialog, WM_COMMAND, IDOK, 0);
        });
        EXPECT_EQ(BrowseForFolder(nullptr, "Select Folder"), folder.path);
    }
    {
        const CThread user = User([](HWND dialog) { PostMessageW(dialog, WM_COMMAND, IDOK, 0); });
        EXPECT_EQ(BrowseForFolder(nullptr, "Select Folder", folder.path), folder.path);
    }
}

static BOOL WINAPI ChooseInSeveralFolders(OPENFILENAMEW* dialog)
{
    constexpr wchar_t chosen[] = L"C:\\Films\0D:\\тур.jpg\0\\\\server\\b.jpg\0c.jpg\0";
    std::ranges::copy(chosen, dialog->lpstrFile);
    return TRUE;
}

// Wine's dialog can't do this.
TEST(FileDialogs, FoundFilesCanBeInSeveralFolders)
{
    const auto usual = &GetOpenFileNameW;
    ASSERT_TRUE(ReplaceImports(nullptr, usual, &ChooseInSeveralFolders));
    EXPECT_EQ(ChooseOpenFiles(nullptr, Pictures),
              (CStringArray{"D:\\тур.jpg", "\\\\server\\b.jpg", "C:\\Films\\c.jpg"}));
    ReplaceImports(nullptr, &ChooseInSeveralFolders, usual);
}
