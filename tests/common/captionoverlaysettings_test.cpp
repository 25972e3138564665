/*
 * Checks that the settings of the caption and its picture are read from a profile file into the
 * right fields. The file is written with WriteProfileStrings, then read twice into the same
 * object: once from the right path, and once from a path that doesn't exist. The second call shows
 * which fields are reset and which are kept.
 */
#include "common/files/captionoverlaysettings.h"

#include <gtest/gtest.h>

#include "common/files/settings.h"
#include "framework/wide.h"
#include "tests/support/folder.h"

TEST(CaptionOverlaySettings, ReadsWhatTheDialogStored)
{
    const TestFolder folder;
    const CString path = folder.path + "\\globalconfig.dat";
    // The line breaks, the brackets and the equals sign must come back as text, not as a new
    // section or key. The long last line must not be cut off.
    const CString text = "© Übung 教程\r\n[second line]\r\nthird=" + CString(300, 'x');
    // The numbers 1 to 11 are spread over the positions, sizes, colours and times, so that two
    // exchanged fields are noticed. In the font, the first number is the height, the fifth is the
    // weight, and the name is at the end.
    ASSERT_TRUE(WriteProfileStrings(path, "UserInfoEdit",
                                    {{"xianshiwenzi", "1"},
                                     {"Xzuobiao1", "1"},
                                     {"Yzuobiao1", "2"},
                                     {"shuipingjuli", "3"},
                                     {"chuizhijuli", "4"},
                                     {"ZiTi", "-16,0,0,0,700,1,0,0,0,0,0,0,0,Arial"},
                                     {"ZiTiyanse", "5"},
                                     {"beijingse", "6"},
                                     {"xianshineirong", text},
                                     {"xianshituxing", "1"},
                                     {"Xzuobiao2", "7"},
                                     {"Yzuobiao2", "8"},
                                     {"suijibianhuashijian", "9"},
                                     {"toumingdu", "10"},
                                     {"toumingse", "11"},
                                     {"tuxingwenjian", "C:\\图片\\a.png"}}));
    CaptionOverlaySettings settings;
    ReadCaptionOverlaySettings(path, settings);
    EXPECT_TRUE(settings.showText && settings.showImage);
    EXPECT_EQ(settings.textX, 1);
    EXPECT_EQ(settings.textY, 2);
    EXPECT_EQ(settings.textWidth, 3);
    EXPECT_EQ(settings.textHeight, 4);
    EXPECT_EQ(settings.font.lfHeight, -16);
    EXPECT_EQ(settings.font.lfWeight, 700);
    EXPECT_EQ(Narrow(settings.font.lfFaceName), "Arial");
    EXPECT_EQ(settings.fontColor, 5u);
    EXPECT_EQ(settings.backgroundColor, 6u);
    EXPECT_EQ(settings.text, text);
    EXPECT_EQ(settings.imageX, 7);
    EXPECT_EQ(settings.imageY, 8);
    EXPECT_EQ(settings.changeInterval, 9);
    EXPECT_EQ(settings.transparency, 10);
    EXPECT_EQ(settings.transparentColor, 11u);
    EXPECT_EQ(settings.imageFile, "C:\\图片\\a.png");

    // If the file is missing, the font and the picture don't change.
    ReadCaptionOverlaySettings(path + ".missing", settings);
    EXPECT_FALSE(settings.showText || settings.showImage);
    EXPECT_EQ(settings.text, "");
    EXPECT_EQ(settings.font.lfHeight, -16);
    EXPECT_EQ(settings.imageFile, "C:\\图片\\a.png");
}
