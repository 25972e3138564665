#include "common/files/playerwindowsettings.h"

#include <gtest/gtest.h>

#include "common/files/settings.h"
#include "tests/support/folder.h"

TEST(PlayerWindowSettings, ReadsWhatTheDialogStored)
{
    const TestFolder folder;
    const CString path = folder.path + "\\init.dat";
    const PlayerWindowSettings missing = ReadPlayerWindowSettings(path);
    EXPECT_EQ(missing.title, "");
    EXPECT_EQ(missing.mode, PlayerWindowSettings::Maximized);
    EXPECT_EQ(missing.playControls, (std::array<uint8_t, 9>{}));

    const std::vector<ProfileValue> stored{
        {"chuangkoubiaoti", "Übung 教程"}, {"zuidahua", "1"},         {"quanping", "1"},
        {"quchuchuangkoubiankuang", "1"},  {"beijingse", "255"},      {"tupianwenjian", "C:\\图片\\a.png"},
        {"bofangkongzhi1", "1"},           {"bofangkongzhi3", "257"}, {"bofangkongzhi9", "1"}};
    ASSERT_TRUE(WriteProfileStrings(path, "QDEPlaySettings", stored));
    const PlayerWindowSettings settings = ReadPlayerWindowSettings(path);
    EXPECT_EQ(settings.title, "Übung 教程");
    EXPECT_EQ(settings.mode, PlayerWindowSettings::FullScreen);
    EXPECT_TRUE(settings.noBorder);
    EXPECT_EQ(settings.backgroundColor, RGB(255, 0, 0));
    EXPECT_EQ(settings.imageFile, "C:\\图片\\a.png");
    EXPECT_EQ(settings.playControls, (std::array<uint8_t, 9>{1, 0, 1, 0, 0, 0, 0, 0, 1}));
}
