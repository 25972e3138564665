#include "common/paths.h"

#include <gtest/gtest.h>
#include <algorithm>

#include "common/drives.h"
#include "common/folders.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "framework/wnd.h"
#include "tests/support/folder.h"

TEST(Paths, WhatExists)
{
    const TestFolder folder;
    ASSERT_TRUE(ReplaceWholeFile(folder.path + "\\тур.mp4", "x"));
    const struct
    {
        CString path;
        bool exists;
    } cases[] = {{folder.path, true},
                 {folder.path + "\\", false},
                 {folder.path + "\\тур.mp4", true},
                 {folder.path + "\\*.mp4", true},
                 {folder.path + "\\*.avi", false},
                 {folder.path + "\\missing\\a.mp4", false},
                 {"\\\\?\\" + folder.path + "\\missing", false},
                 {"http://example.com/a.mp4", true},
                 {"C:\\", false},
                 {"C:\\nothing here", false},
                 {"", false}};
    for (const auto& [path, exists] : cases) EXPECT_EQ(FileExists(path), exists) << path;
    EXPECT_TRUE(IsFolder(folder.path));
    EXPECT_FALSE(IsFolder(folder.path + "\\тур.mp4"));
    EXPECT_FALSE(IsFolder(folder.path + "\\missing"));
}

TEST(Paths, Parts)
{
    const struct
    {
        const char *path, *name, *folder, *title, *extension;
    } cases[] = {{"C:\\录制\\Tour.2.mp4", "Tour.2.mp4", "C:\\录制", "Tour.2", ".mp4"},
                 {"C:\\a.b\\tour", "tour", "C:\\a.b", "tour", ""},
                 {"C:\\a.mp4", "a.mp4", "C:", "a", ".mp4"},
                 {"tour", "tour", "tour", "tour", ""},
                 {"C:\\a\\", "", "C:\\a", "", ""}};
    for (const auto& [path, name, folder, title, extension] : cases) {
        EXPECT_EQ(GetFileNameOfPath(path), name);
        EXPECT_EQ(GetFolderOfPath(path), folder);
        EXPECT_EQ(GetFileTitleOfPath(path), title);
        EXPECT_EQ(GetFileExtension(path), extension);
    }
    EXPECT_EQ(GetParentFolder("C:\\录制\\a.mp4"), "C:\\录制");
    EXPECT_EQ(GetParentFolder("C:\\windows"), "C:\\windows");
    EXPECT_EQ(GetParentFolder("C:\\nothing here"), "");
    EXPECT_EQ(GetParentFolder("a"), "");
    EXPECT_EQ(GetModuleTitle(), "common_tests");
    EXPECT_TRUE(FileExists(GetModuleFolder() + "\\common_tests.exe"));
}

TEST(Paths, WaitingKeepsWindowsAlive)
{
    const TestFolder folder;
    const CString path = folder.path + "\\result.dat";
    CWnd window;
    ASSERT_TRUE(window.Create({.style = WS_POPUP}));
    // The window itself makes the file: it could not while it is frozen.
    window.Post([&] { ReplaceWholeFile(path, "x"); });
    EXPECT_TRUE(WaitForFile(path));

    PostQuitMessage(7);
    EXPECT_FALSE(WaitForFile(path + ".missing"));
    MSG message;
    EXPECT_TRUE(PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE));
    EXPECT_EQ(message.wParam, 7u);
}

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

    // Says so when something is left.
    const CHandle held = OpenFileHandle(source + "\\held.txt", GENERIC_WRITE, 0, CREATE_ALWAYS);
    EXPECT_FALSE(DeleteFolderTree(source));
    EXPECT_EQ(ListSubfolders(source), CStringArray());
    EXPECT_EQ(ListFilesInFolder(source), CStringArray{"held.txt"});
}

TEST(Drives, OfThisMachine)
{
    const char system = GetSystemDriveLetter();
    EXPECT_EQ(system, 'C');
    EXPECT_TRUE(IsDriveOfType("C:\\windows", DRIVE_FIXED));
    EXPECT_FALSE(IsDriveOfType("C:\\windows", DRIVE_CDROM));
    EXPECT_NE(ListDriveLetters({DRIVE_FIXED}).find('C'), CString::npos);
    EXPECT_EQ(ListDriveLetters({}), "");
    const CStringArray drives = ListDrivesWithTypes();
    EXPECT_EQ(std::ranges::count(drives, "C:\\    硬盘"), 1);
    EXPECT_EQ(ListDrives().size(), ListDriveLetters({DRIVE_CDROM}).size());

    ULARGE_INTEGER free;
    ASSERT_TRUE(GetDiskFreeSpaceExW(L"C:\\", nullptr, nullptr, &free));
    EXPECT_NEAR(GetDiskFreeMB("C:\\windows"), double(free.QuadPart) / 1048576, 2000);
    EXPECT_EQ(GetDiskFreeMB("C:\\nothing here"), 0);
    EXPECT_EQ(GetDriveDeviceNumber('!'), -1);
}
