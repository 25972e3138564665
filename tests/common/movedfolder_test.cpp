#include "common/files/movedfolder.h"

#include <gtest/gtest.h>
#include <windows.h>
#include <shlobj.h>

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "tests/support/folder.h"
#include "tests/support/heldfolder.h"

TEST(MovedFolder, FilesAreFoundWhereTheyHaveMovedWithTheirDocument)
{
    const TestFolder drive;
    const auto write = [&](const CString& path) {
        SHCreateDirectoryExW(nullptr, Wide(GetFolderOfPath(drive.path + path)).c_str(), nullptr);
        EXPECT_TRUE(ReplaceWholeFile(drive.path + path, "film"));
    };
    for (const char* path :
         {"\\OneDrive\\Vestrel\\Recorder\\TempZr\\a.wqz", "\\OneDrive\\Vestrel\\Proj\\Tour\\beside.mp4",
          "\\OneDrive\\Films\\b.mp4", "\\OneDrive\\Vestrel\\Proj\\other.mp4", "\\elsewhere\\c.mp4"})
        write(path);
    MovedFiles files(drive.path + "\\OneDrive\\Vestrel\\Proj\\Tour");
    constexpr struct
    {
        const char *stored, *found;
    } cases[] = {
        {"Q:\\Users\\Anna\\Vestrel\\Recorder\\TempZr\\a.wqz", "\\OneDrive\\Vestrel\\Recorder\\TempZr\\a.wqz"},
        {"Q:\\Old name\\Recorder\\TempZr\\a.wqz", "\\OneDrive\\Vestrel\\Recorder\\TempZr\\a.wqz"},
        {"Q:\\Films\\b.mp4", "\\OneDrive\\Films\\b.mp4"},
        {"\\\\gone-server\\share\\Films\\b.mp4", "\\OneDrive\\Films\\b.mp4"},
        {"Q:\\Downloads\\beside.mp4", "\\OneDrive\\Vestrel\\Proj\\Tour\\beside.mp4"},
        {"Q:\\Downloads\\other.mp4", nullptr}, // another film may have this name
        {"Q:\\Downloads\\c.mp4", nullptr},
        {"\\\\.\\NUL", nullptr},
        {"", nullptr},
    };
    for (const auto& [stored, found] : cases)
        EXPECT_EQ(files.Find(stored), found ? drive.path + found : stored) << stored;
    const CString existing = drive.path + "\\elsewhere\\c.mp4";
    EXPECT_EQ(files.Find(existing), existing);
}

TEST(MovedFolder, TheRightFileIsPreferredToOthersWithItsName)
{
    const TestFolder drive;
    const auto write = [&](const CString& path, const char* content) {
        SHCreateDirectoryExW(nullptr, Wide(GetFolderOfPath(drive.path + path)).c_str(), nullptr);
        EXPECT_TRUE(ReplaceWholeFile(drive.path + path, content));
    };
    for (const char* path : {"\\Card\\a.mp4", "\\Card\\b.mp4", "\\Proj\\Tour\\Videos\\c.mp4",
                             "\\Videos\\d.mp4", "\\Videos\\e.mp4", "\\Proj\\Tour\\b.mp4"})
        write(path, "other");
    for (const char* path : {"\\Proj\\Tour\\a.mp4", "\\Videos\\c.mp4"}) write(path, "right");
    const auto isRight = [](const CString& path) { return ReadWholeFile(path) == "right"; };
    MovedFiles files(drive.path + "\\Proj\\Tour");
    const CString here = drive.path;
    const std::pair<CString, CString> cases[] = {
        {here + "\\Card\\a.mp4", here + "\\Card\\a.mp4"}, // was replaced, and an old copy lies elsewhere
        {here + "\\Card\\b.mp4", here + "\\Card\\b.mp4"},
        {"Q:\\Videos\\c.mp4", here + "\\Videos\\c.mp4"},
        {"Q:\\Videos\\d.mp4", "Q:\\Videos\\d.mp4"},                     // the drive isn't connected
        {here + "\\Old name\\Videos\\e.mp4", here + "\\Videos\\e.mp4"}, // was moved and replaced
        {"Q:\\Films\\b.mp4", here + "\\Proj\\Tour\\b.mp4"},
    };
    for (const auto& [stored, found] : cases) EXPECT_EQ(files.Find(stored, isRight), found) << stored;
}

TEST(MovedFolder, WhatHappenedToTheDocumentTellsWhichFilesAreItsOwn)
{
    const TestFolder drive;
    const CString here = drive.path;
    for (const char* path : {"\\Proj\\Tour\\a.mp4", "\\Proj\\Tour\\Films\\b.mp4", "\\Pictures\\logo.png",
                             "\\Copy\\Tour\\a.mp4", "\\Copy\\Tour\\Films\\b.mp4", "\\Copy\\Tour\\c.png",
                             "\\Proj\\d.mp4", "\\Copy\\d.mp4", "\\Copy\\e.png"}) {
        SHCreateDirectoryExW(nullptr, Wide(GetFolderOfPath(here + path)).c_str(), nullptr);
        EXPECT_TRUE(ReplaceWholeFile(here + path, path));
    }
    const CString original = here + "\\Proj\\Tour", copy = here + "\\Copy\\Tour",
                  logo = "\\Pictures\\logo.png";
    const struct
    {
        CString folder, former, stored, found;
        bool isUnclear = false;
    } cases[] = {
        {copy, original, original + "\\a.mp4", copy + "\\a.mp4"},
        {copy, original, original + "\\Films\\b.mp4", copy + "\\Films\\b.mp4"},
        // The folder above was copied, with the document in a folder of its own.
        {copy, original, here + "\\Proj\\d.mp4", here + "\\Copy\\d.mp4"},
        // Only the document was moved, and the file was deleted.
        {copy, original, here + "\\Proj\\e.png", here + "\\Copy\\e.png", true},
        {copy, original, here + logo, here + logo},
        {original, copy, copy + "\\c.png", copy + "\\c.png"}, // wasn't copied
        {copy, copy, original + "\\a.mp4", original + "\\a.mp4"},
        {copy, "", original + "\\a.mp4", original + "\\a.mp4"},
        // The drive isn't connected, and this is another picture with its name.
        {original, original, "Q:" + logo, "Q:" + logo},
        // Was copied beside the document, or is another one.
        {copy, copy, "Q:\\Pictures\\c.png", copy + "\\c.png", true},
        {copy, copy, here + "\\Archived\\Films\\b.mp4", copy + "\\Films\\b.mp4", true},
        {copy, "", here + "\\Archived\\Films\\b.mp4", copy + "\\Films\\b.mp4", true},
        // An older document has moved with the folder above it.
        {copy, "", here + "\\Former\\Tour\\Films\\b.mp4", copy + "\\Films\\b.mp4"},
        // The drive has another letter now.
        {original, "Q:\\Proj\\Tour", "Q:" + logo, here + logo},
        {original, "Q:\\Other\\Tour", "Q:" + logo, here + logo, true},
        {original, "", "Q:" + logo, here + logo, true},
    };
    for (const auto& [folder, former, stored, found, isUnclear] : cases) {
        MovedFiles files(folder, former.empty() ? 0 : HashOfFolder(former));
        EXPECT_EQ(files.Find(stored), found) << folder << " was " << former;
        EXPECT_EQ(files.IsUnclear(stored), isUnclear) << folder << former;
    }
}

static CString OnFormerDrive(const CString& path)
{
    return "Q" + path.substr(1);
}

// The former disk may still be connected.
TEST(MovedFolder, ACopyOfAWholeDiskUsesItsOwnFiles)
{
    const TestFolder folder;
    const CString file = NamedFolder(L"SystemRoot") + "\\system32\\kernel32.dll"; // in no common folder
    const MovedFiles files(folder.path, HashOfFolder(OnFormerDrive(folder.path)));
    EXPECT_EQ(files.FindCopy(OnFormerDrive(file)), file);
}

TEST(MovedFolder, FilesFollowTheNewLetterOfTheirDisk)
{
    const TestFolder disk;
    const CString film = disk.path + "\\film.mp4", other = disk.path + "\\other.mp4",
                  logo = disk.path + "\\logo.png", early = disk.path + "\\early.png";
    for (const CString& path : {film, other, logo, early}) ASSERT_TRUE(ReplaceWholeFile(path, path));
    const auto isFilm = [&](const CString& path) { return ReadWholeFile(path) == film; };
    MovedFiles files("Y:\\Proj\\Tour");
    EXPECT_EQ(files.Find(OnFormerDrive(early)), OnFormerDrive(early)) << "it may belong to another disk";
    EXPECT_EQ(files.Find(OnFormerDrive(other), isFilm), OnFormerDrive(other));
    EXPECT_EQ(files.Find(OnFormerDrive(film), isFilm), film);
    EXPECT_EQ(files.Find(OnFormerDrive(logo)), logo);
    EXPECT_FALSE(files.IsUnclear(OnFormerDrive(logo)));
}

TEST(MovedFolder, ADriveThatDoesntRespondIsOnlyWaitedForOnce)
{
    const TestFolder disk;
    const auto isRight = [](const CString&) { return true; };
    HeldFolder held(disk.path);
    MovedFiles files("Y:\\Proj\\Tour");
    const ULONGLONG start = GetTickCount64();
    for (const char* name : {"\\a.mp4", "\\b.mp4", "\\c.mp4"})
        EXPECT_EQ(files.Find(OnFormerDrive(disk.path + name), isRight), OnFormerDrive(disk.path + name));
    EXPECT_LT(GetTickCount64() - start, 9000);
}

TEST(MovedFolder, PathsInSettingsFollowTheirFolder)
{
    const TestFolder folder;
    const CString settings = folder.path + "\\settings.dat";
    EXPECT_EQ(TakeFormerFolder(settings), "");
    EXPECT_EQ(TakeFormerFolder(settings), "");
    const TestFolder copy;
    ASSERT_TRUE(CopyFileW(Wide(settings).c_str(), Wide(copy.path + "\\settings.dat").c_str(), FALSE));
    EXPECT_EQ(TakeFormerFolder(copy.path + "\\settings.dat"), folder.path);
    EXPECT_EQ(TakeFormerFolder(copy.path + "\\settings.dat"), "");

    EXPECT_EQ(PathAfterMove("D:\\Vestrel\\Output", "d:\\vestrel", "E:\\New"), "E:\\New\\Output");
    EXPECT_EQ(PathAfterMove("D:\\Vestrel", "D:\\Vestrel", "E:\\New"), "E:\\New");
    EXPECT_EQ(PathAfterMove("D:\\Vestrel 2\\Output", "D:\\Vestrel", "E:\\New"), "D:\\Vestrel 2\\Output");
    EXPECT_EQ(PathAfterMove("D:\\Films", "", "E:\\New"), "D:\\Films");
}
