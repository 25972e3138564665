#include "common/files/downloaded.h"

#include <gtest/gtest.h>

TEST(Downloaded, WhichPathsLeadToOtherComputers)
{
    const CString disk = "D:\\Tour", server = "\\\\Studio\\films\\Tour";
    const struct
    {
        CString path, folder;
        bool isElsewhere;
    } cases[] = {{"", disk, false},
                 {"C:\\a.mp4", disk, false},
                 {"films\\a.mp4", disk, false},
                 {"\\films\\a.mp4", disk, false},
                 {"\\\\?\\C:\\a.mp4", disk, false},
                 {"//?/C:/../../UNC/host/share/a.mp4", disk, true},
                 {"\\\\?/C:\\..\\..\\UNC\\host\\share\\a.mp4", disk, true},
                 {"\\\\?\\C:..\\a.mp4", disk, true},
                 {"\\\\host\\share\\a.mp4", disk, true},
                 {"//host/share/a.mp4", disk, true},
                 {"/\\host@80\\share\\a.mp4", disk, true},
                 {"\\\\?\\UNC\\host\\share\\a.mp4", disk, true},
                 {"\\??\\UNC\\host\\share\\a.mp4", disk, true},
                 {"\\\\.\\UNC\\host\\share\\a.mp4", "\\\\.\\C:", true},
                 {"\\\\studio\\music\\a.mp3", server, false},
                 {"//STUDIO/music/a.mp3", server, false},
                 {"\\\\studio2\\music\\a.mp3", server, true}};
    for (const auto& [path, folder, isElsewhere] : cases)
        EXPECT_EQ(IsOnOtherComputer(path, folder), isElsewhere) << path;
}
