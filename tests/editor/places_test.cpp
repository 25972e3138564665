#include "editor/places.h"

#include <gtest/gtest.h>
#include <windows.h>
#include <shlobj.h>

#include "common/files/paths.h"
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

    for (const char* folder : {"\\Output", "\\Proj", "\\Proj\\Lesson"})
        CreateDirectoryW(WidePath(writable.path + folder).c_str(), nullptr);
    ASSERT_TRUE(ReplaceWholeFile(writable.path + "\\Output\\film.mp4", "film"));
    places.SetFolders(program.path, writable.path);
    places.KeepResultsForUser();
    EXPECT_EQ(places.OutputFolder(), writable.path + "\\Output");
    EXPECT_EQ(places.ProjectsFolder(), writable.path + "\\Proj");
}
