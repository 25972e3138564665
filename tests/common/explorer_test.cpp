#include "common/files/explorer.h"

#include <gtest/gtest.h>

#include <shlobj.h>

#include "framework/file.h"
#include "framework/wide.h"
#include "tests/support/folder.h"
#include "tests/support/waiting.h"

namespace {

// Returns whether Explorer shows the folder with this name. Closes its window.
bool IsShown(const CString& name)
{
    const auto find = [&] { return FindWindowW(L"ExplorerWClass", Wide(name).c_str()); };
    if (!WaitUntil("Explorer", [&] { return find() != nullptr; })) return false;
    PostMessageW(find(), WM_CLOSE, 0, 0);
    return WaitUntil("Explorer's end", [&] { return find() == nullptr; });
}

TEST(Explorer, ShowsFoldersWithAnyName)
{
    const TestFolder folder;
    const CString films = folder.path + "\\Films, new & old", film = films + "\\a, b.mp4";
    CreateDirectoryW(Wide(films).c_str(), nullptr);
    EXPECT_TRUE(OpenFolderInExplorer(films));
    EXPECT_TRUE(IsShown("Films, new & old"));

    EXPECT_FALSE(OpenFolderSelectFile(film));
    EXPECT_TRUE(ReplaceWholeFile(film, "film"));
    EXPECT_TRUE(OpenFolderSelectFile(film));
    EXPECT_TRUE(IsShown("Films, new & old"));
    EXPECT_FALSE(OpenFolderInExplorer(films + "\" /e,\"C:\\"));
}

TEST(Explorer, PrefersTheCopyOfTheUser)
{
    const TestFolder folder; // on drive C:
    PWSTR data = nullptr;
    ASSERT_TRUE(SUCCEEDED(SHGetKnownFolderPath(FOLDERID_LocalAppData, 0, nullptr, &data)));
    const CString copy = Narrow(data) + "\\VirtualStore\\" + folder.path.substr(3) + "\\Output";
    CoTaskMemFree(data);
    SHCreateDirectoryExW(nullptr, Wide(copy).c_str(), nullptr);
    EXPECT_TRUE(ReplaceWholeFile(copy + "\\film.mp4", "film"));

    EXPECT_TRUE(OpenFolderInExplorer(folder.path + "\\Output"));
    EXPECT_TRUE(IsShown("Output"));
    EXPECT_TRUE(OpenFolderSelectFile(folder.path + "\\Output\\film.mp4"));
    EXPECT_TRUE(IsShown("Output"));
    DeleteFileW(Wide(copy + "\\film.mp4").c_str());
}

} // namespace
