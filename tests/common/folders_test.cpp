#include "common/files/folders.h"

#include <gtest/gtest.h>
#include <algorithm>

#include "common/files/paths.h"
#include "common/system/waiting.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "spare/common/fileaccess.h"
#include "spare/common/process.h"
#include "tests/support/folder.h"
#include "tests/support/libraryimports.h"

namespace {

CStringArray Sorted(CStringArray names)
{
    std::ranges::sort(names);
    return names;
}

void MakeFolder(const CString& path)
{
    ASSERT_TRUE(CreateDirectoryW(WidePath(path).c_str(), nullptr)) << path;
}

} // namespace

TEST(Folders, ListsByPattern)
{
    const TestFolder folder;
    EXPECT_TRUE(IsFolderEmpty(folder.path));
    for (const char* name : {"\\b.txt", "\\тур.mp4", "\\a.txt"})
        ASSERT_TRUE(ReplaceWholeFile(folder.path + name, "x"));
    MakeFolder(folder.path + "\\sub.txt");
    EXPECT_EQ(Sorted(ListFilesInFolder(folder.path)), (CStringArray{"a.txt", "b.txt", "тур.mp4"}));
    EXPECT_EQ(Sorted(ListFilesInFolder(folder.path, "*.txt")), (CStringArray{"a.txt", "b.txt"}));
    EXPECT_EQ(ListFilesInFolder(folder.path, ""), CStringArray());
    EXPECT_EQ(ListSubfolders(folder.path, ""), CStringArray{"sub.txt"});
    EXPECT_EQ(ListSubfolders(folder.path, "*.mp4"), CStringArray());
    EXPECT_EQ(CountMatchingFiles(folder.path + "\\*.txt"), 3);
    EXPECT_FALSE(IsFolderEmpty(folder.path));
    EXPECT_TRUE(IsFolderEmpty(folder.path + "\\missing"));
    EXPECT_TRUE(IsFolderEmpty(""));

    EXPECT_TRUE(DeleteFilesInFolder(folder.path, "*.txt"));
    EXPECT_EQ(ListFilesInFolder(folder.path), CStringArray{"тур.mp4"});
    EXPECT_EQ(ListSubfolders(folder.path), CStringArray{"sub.txt"});
}

TEST(Folders, WhatCannotBeReadIsNotEmpty)
{
    const TestFolder folder;
    const CString missing = folder.path + "\\missing";
    EXPECT_TRUE(CanReadFolder(folder.path) && CanReadFolder(missing));
    // Not constant, or the compiler would read the replaced import again.
    HANDLE(WINAPI* volatile find)(const wchar_t*, WIN32_FIND_DATAW*) = FindFirstFileW;
    HANDLE(WINAPI* const refuse)
    (const wchar_t*, WIN32_FIND_DATAW*) = [](auto, auto) {
        SetLastError(ERROR_ACCESS_DENIED);
        return INVALID_HANDLE_VALUE;
    };
    ASSERT_TRUE(ReplaceImports(nullptr, find, refuse));
    EXPECT_FALSE(CanReadFolder(folder.path) || IsFolderEmpty(folder.path));
    ASSERT_TRUE(ReplaceImports(nullptr, refuse, find));
    EXPECT_TRUE(IsFolderEmpty(folder.path));
}

TEST(Folders, DeepTreesAreCopiedAndDeleted)
{
    const TestFolder folder;
    const CString source = folder.path + "\\source", target = folder.path + "\\target";
    MakeFolder(source);
    CString deep = source, inner;
    while (deep.size() < 500) {
        inner += "\\Übungen und 教程";
        deep = source + inner;
        MakeFolder(deep);
    }
    ASSERT_TRUE(ReplaceWholeFile(deep + "\\данные.txt", "deep"));
    SetFileAttributesW(WidePath(deep + "\\данные.txt").c_str(), FILE_ATTRIBUTE_READONLY);
    ASSERT_TRUE(ReplaceWholeFile(source + "\\top.txt", "new"));

    MakeFolder(target);
    ASSERT_TRUE(ReplaceWholeFile(target + "\\top.txt", "old"));
    EXPECT_TRUE(CopyFolderTree(source, target));
    EXPECT_EQ(ReadWholeFile(target + inner + "\\данные.txt"), "deep");
    EXPECT_EQ(ReadWholeFile(target + "\\top.txt"), "new");
    EXPECT_EQ(ReadWholeFile(source + "\\top.txt"), "new");

    EXPECT_TRUE(CopyFolderTree(source, folder.path + "\\moved", true));
    EXPECT_EQ(ReadWholeFile(folder.path + "\\moved" + inner + "\\данные.txt"), "deep");
    EXPECT_TRUE(FileExists(deep));
    EXPECT_FALSE(FileExists(deep + "\\данные.txt"));
    EXPECT_FALSE(CopyFolderTree(source, folder.path + "\\missing\\target"));

    EXPECT_TRUE(EmptyFolder(target));
    EXPECT_TRUE(FileExists(target) && IsFolderEmpty(target));
    EXPECT_TRUE(DeleteFolderTree(folder.path + "\\moved"));
    EXPECT_FALSE(FileExists(folder.path + "\\moved"));
    EXPECT_TRUE(DeleteFolderTree(folder.path + "\\moved"));
    EXPECT_FALSE(DeleteFolderTree(""));

    // Returns false if something could not be deleted.
    const CHandle held = OpenFileHandle(source + "\\held.txt", GENERIC_WRITE, 0, CREATE_ALWAYS);
    EXPECT_FALSE(DeleteFolderTree(source));
    EXPECT_EQ(ListSubfolders(source), CStringArray());
    EXPECT_EQ(ListFilesInFolder(source), CStringArray{"held.txt"});
}

TEST(Folders, CopyIntoTheCopiedFolderEnds)
{
    const TestFolder folder;
    MakeFolder(folder.path + "\\films");
    MakeFolder(folder.path + "\\films\\old");
    ASSERT_TRUE(ReplaceWholeFile(folder.path + "\\films\\old\\tour.mp4", "x"));
    const CString target = folder.path + "\\films\\old\\copy";
    EXPECT_TRUE(CopyFolderTree(folder.path + "\\films", target));
    EXPECT_EQ(ReadWholeFile(target + "\\old\\tour.mp4"), "x");
    EXPECT_FALSE(FileExists(target + "\\old\\copy"));
}

TEST(Folders, LinksAreNotFollowed)
{
    const TestFolder folder;
    const CString target = folder.path + "\\target", tree = folder.path + "\\tree", link = tree + "\\link";
    MakeFolder(target);
    MakeFolder(tree);
    ASSERT_TRUE(ReplaceWholeFile(target + "\\precious.txt", "x"));
    // Wine can't create links itself.
    wchar_t command[] = L"/bin/ln -s ../target link";
    STARTUPINFOW start{sizeof start};
    PROCESS_INFORMATION process{};
    CreateProcessW(nullptr, command, nullptr, nullptr, FALSE, 0, nullptr, Wide(tree).c_str(), &start,
                   &process);
    const CHandle owners[] = {CHandle(process.hProcess), CHandle(process.hThread)};
    ASSERT_TRUE(WaitForFile(link));
    ASSERT_TRUE(FileExists(link + "\\precious.txt"));

    EXPECT_TRUE(CopyFolderTree(tree, folder.path + "\\copy", true));
    DeleteFolderTree(link);
    DeleteFolderTree(tree);
    EXPECT_EQ(ReadWholeFile(target + "\\precious.txt"), "x");
}
