/*
 * Checks where the editor keeps results, projects, settings and the list of recent projects, and
 * when it changes these places. A start of the program is imitated by SetFolders, followed by
 * KeepResultsForUser where the user's own folders matter. What is remembered between two starts
 * lies in the LogConfig file, so the tests edit, copy or delete that file in between. Some of them
 * touch real folders and the registry of the current user and have to tidy up after themselves.
 */
#include "editor/places.h"

#include <gtest/gtest.h>
#include <windows.h>
#include <shlobj.h>

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "common/files/textfile.h"
#include "common/files/writablefolder.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "tests/support/folder.h"

TEST(Places, ResultsGoToTheUsersFoldersUnlessThereAreOlderOnes)
{
    const auto folderOfUser = [](int place) {
        wchar_t path[MAX_PATH] = {};
        SHGetFolderPathW(nullptr, place, nullptr, 0, path);
        return Narrow(path) + "\\Vestrel";
    };
    const CString videos = folderOfUser(CSIDL_MYVIDEO), documents = folderOfUser(CSIDL_PERSONAL);
    const TestFolder program, writable;
    EditorPlaces places;
    places.SetFolders(program.path, writable.path);
    EXPECT_EQ(places.OutputFolder(), writable.path + "\\Output");
    places.KeepResultsForUser();
    EXPECT_EQ(places.OutputFolder(), videos);
    EXPECT_EQ(places.ProjectsFolder(), documents);
    EXPECT_EQ(GetFolderOfPath(places.NewClipPath(".mp3")), videos);
    EXPECT_EQ(places.TempFolder(), writable.path + "\\Temp");

    // Parents come first, as CreateDirectoryW makes just the last folder of a path.
    for (const char* folder : {"\\Output", "\\Proj", "\\Proj\\Lesson"})
        CreateDirectoryW(WidePath(writable.path + folder).c_str(), nullptr);
    ASSERT_TRUE(ReplaceWholeFile(writable.path + "\\Output\\film.mp4", "film"));
    // A second start, with the calls in the same order. The LogConfig file exists by now, so the
    // user's folders stay in use although results have turned up in the old ones.
    places.SetFolders(program.path, writable.path);
    places.KeepResultsForUser();
    EXPECT_EQ(places.OutputFolder(), videos) << "results of a day without the user's folders change nothing";
    EXPECT_EQ(places.ProjectsFolder(), documents);

    // Without this file the next start counts as the first one, and the contents found in Output
    // and Proj keep those folders in use.
    ASSERT_TRUE(DeleteFileW(WidePath(places.LogConfigPath()).c_str())); // as after an earlier version
    places.SetFolders(program.path, writable.path);
    places.KeepResultsForUser();
    EXPECT_EQ(places.OutputFolder(), writable.path + "\\Output");
    EXPECT_EQ(places.ProjectsFolder(), writable.path + "\\Proj");
}

TEST(Places, ProjectsAreSavedElsewhereWhileTheServerIsAway)
{
    constexpr wchar_t key[] = L"Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders";
    wchar_t documents[MAX_PATH] = {};
    DWORD bytes = sizeof documents;
    // RRF_NOEXPAND leaves variables such as %USERPROFILE% as text, so that the value written back
    // later is the one read here. If reading fails, the test stops before it changes the registry.
    ASSERT_EQ(RegGetValueW(HKEY_CURRENT_USER, key, L"Personal",
                           RRF_RT_REG_SZ | RRF_RT_REG_EXPAND_SZ | RRF_NOEXPAND, nullptr, documents, &bytes),
              ERROR_SUCCESS);
    const auto move = [&](const std::wstring& folder) {
        // The size is in bytes and includes the final null: Q:\Documents has 12 characters, which
        // makes (12 + 1) * 2 = 26.
        RegSetKeyValueW(HKEY_CURRENT_USER, key, L"Personal", REG_EXPAND_SZ, folder.c_str(),
                        DWORD(folder.size() + 1) * sizeof(wchar_t));
    };
    const TestFolder writable;
    // From here to move(documents) a setting of the real user is changed. Checks in between must
    // be EXPECT and not ASSERT, or a failure would leave it so. The test relies on there being no
    // drive Q.
    move(L"Q:\\Documents");
    EditorPlaces places;
    places.SetFolders(writable.path, writable.path);
    places.KeepResultsForUser();
    EXPECT_EQ(places.ProjectsFolder(), writable.path + "\\Proj");
    EXPECT_EQ(places.missingProjectsFolder, "Q:\\Documents\\Vestrel") << "the user isn't told";
    move(documents);
    EditorPlaces later;
    later.SetFolders(writable.path, writable.path);
    later.KeepResultsForUser();
    EXPECT_NE(later.ProjectsFolder(), places.ProjectsFolder());
    EXPECT_EQ(later.missingProjectsFolder, "");
}

TEST(Places, ANewVersionKeepsTheSettings)
{
    const TestFolder program;
    const CString shipped = program.path + "\\LogConfig.default.txt";
    EditorPlaces places;
    ASSERT_TRUE(ReplaceWholeFile(shipped, "[LogConfig]\r\nProductName=One\r\n"));
    places.SetFolders(program.path, program.path);
    EXPECT_EQ(places.productName, "One");
    // The user's value goes into the file at LogConfigPath. The default of Two, shipped later,
    // must not replace it.
    ASSERT_TRUE(WriteProfileString(places.LogConfigPath(), "LogConfig", "ProductName", "Mine"));
    ASSERT_TRUE(ReplaceWholeFile(shipped, "[LogConfig]\r\nProductName=Two\r\n"));
    places.SetFolders(program.path, program.path);
    EXPECT_EQ(places.productName, "Mine");
}

TEST(Places, ACopyOfTheProductUsesItsOwnFolders)
{
    const TestFolder original, copy;
    EditorPlaces places;
    places.SetFolders(original.path, original.path);
    for (const CString& folder : {original.path, copy.path})
        for (const char* inner : {"\\Proj", "\\Proj\\Lesson"})
            CreateDirectoryW(WidePath(folder + inner).c_str(), nullptr);
    const CString project = "\\Proj\\Lesson\\Lesson.umproj";
    for (const CString& folder : {original.path, copy.path})
        ASSERT_TRUE(ReplaceWholeFile(folder + project, "project"));
    ASSERT_TRUE(WriteProfileString(places.LogConfigPath(), "Creation", "Saveto", original.path + "\\Output"));
    ASSERT_TRUE(
        WriteTextToFile(copy.path + "\\Proj\\lstprj.dat", original.path + project + "\r\nD:\\Other.umproj"));
    // The copied file still names a folder of the original. SetFolders has to turn such paths into
    // ones below the copy, but leave D:\Other.umproj, which lies outside the original.
    ASSERT_TRUE(CopyFileW(WidePath(places.LogConfigPath()).c_str(),
                          WidePath(copy.path + "\\LogConfig.dat").c_str(), TRUE));

    places.SetFolders(copy.path, copy.path);
    EXPECT_EQ(ReadProfileString(places.LogConfigPath(), "Creation", "Saveto"), copy.path + "\\Output");
    EXPECT_EQ(ReadTextFile(places.RecentProjectsPath()), copy.path + project + "\r\nD:\\Other.umproj");
}

TEST(Places, TheListOfProjectsFollowsTheUsersDocuments)
{
    const TestFolder writable;
    EditorPlaces places;
    places.SetFolders(writable.path, writable.path);
    places.KeepResultsForUser();
    const CString documents = places.ProjectsFolder(), lesson = documents + "\\Moved lesson.umproj",
                  former = "Q:\\Documents\\Vestrel",
                  others = "\r\n" + former + "\\Gone.umproj\r\nD:\\Other.umproj";
    ASSERT_EQ(ReadProfileString(places.LogConfigPath(), "Place", "Projects"), documents);
    ASSERT_TRUE(ReplaceWholeFile(lesson, "project") &&
                WriteProfileString(places.LogConfigPath(), "Place", "Projects", former) &&
                WriteTextToFile(places.RecentProjectsPath(), former + "\\Moved lesson.umproj" + others));
    // The recorded folder now differs from the user's present one. An entry changes over if its
    // project exists in the new folder: Moved lesson does, while Gone doesn't and keeps its old
    // path.
    places.SetFolders(writable.path, writable.path);
    places.KeepResultsForUser();
    EXPECT_EQ(ReadTextFile(places.RecentProjectsPath()), lesson + others);
    // The lesson lies in the user's real documents folder, which no TestFolder clears away.
    DeleteFileW(WidePath(lesson).c_str());
}

TEST(Places, ProgramFilesCountAsProtected)
{
    wchar_t programs[MAX_PATH] = {};
    SHGetFolderPathW(nullptr, CSIDL_PROGRAM_FILES, nullptr, 0, programs);
    const CString program = Narrow(programs) + "\\Vestrel";
    CreateDirectoryW(WidePath(program).c_str(), nullptr);
    // FindWritableFolder has to pass over this folder even though files can be written there, so
    // the test needs the rights to do that.
    ASSERT_TRUE(TakesFiles(program)) << "like for an administrator";
    EXPECT_TRUE(FindWritableFolder(program, "Editor").ends_with("\\Vestrel\\Editor"));
    EXPECT_NE(GetFolderOfPath(FindWritableFolder(program, "Editor")), program);
    const TestFolder own;
    EXPECT_EQ(FindWritableFolder(own.path, "Editor"), own.path);
    // RemoveDirectoryW deletes a folder only if it is empty, so an installed program stays.
    RemoveDirectoryW(WidePath(program).c_str());
}
