#include "common/files/paths.h"

#include <gtest/gtest.h>
#include <algorithm>

#include "common/system/waiting.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "spare/common/fileaccess.h"
#include "spare/common/process.h"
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
    EXPECT_TRUE(IsFolder("C:\\"));
    EXPECT_FALSE(IsFolder(folder.path + "\\тур.mp4"));
    EXPECT_FALSE(IsFolder(folder.path + "\\missing"));
}

TEST(Paths, AFileIsTheSameInAnySpelling)
{
    const TestFolder folder;
    const CString film = folder.path + "\\Übung.mp4", link = folder.path + "\\link.mp4",
                  copy = folder.path + "\\copy.mp4";
    ASSERT_TRUE(ReplaceWholeFile(film, "x") && ReplaceWholeFile(copy, "x"));
    ASSERT_TRUE(CreateHardLinkW(Wide(link).c_str(), Wide(film).c_str(), nullptr));
    CString slashes = film;
    std::ranges::replace(slashes, '\\', '/');
    const struct
    {
        CString other;
        bool isSame;
    } cases[] = {{film, true},
                 {slashes, true},
                 {folder.path + "\\.\\sub\\..\\üBUNG.MP4", true},
                 {"\\\\?\\" + film, true},
                 {link, true},
                 {copy, false},
                 {folder.path, false},
                 {folder.path + "\\missing.mp4", false},
                 {"", false}};
    for (const auto& [other, isSame] : cases) {
        EXPECT_EQ(IsSameFile(film, other), isSame) << other;
        EXPECT_EQ(IsSameFile(other, film), isSame) << other;
    }
    EXPECT_TRUE(IsSameFile(folder.path + "\\new.mp4", folder.path + "/NEW.mp4"));
    EXPECT_FALSE(IsSameFile("", ""));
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

TEST(Paths, WaitsForAFileOfAnotherThread)
{
    const TestFolder folder;
    const CString path = folder.path + "\\result.dat";
    EXPECT_FALSE(FileExists(path));
    const CThread writer([&](std::stop_token) {
        Sleep(200);
        EXPECT_TRUE(ReplaceWholeFile(path, "x"));
    });
    EXPECT_TRUE(WaitForFile(path));
}
