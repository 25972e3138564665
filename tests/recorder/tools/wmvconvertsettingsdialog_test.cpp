#include "recorder/tools/wmv/wmvconvertsettingsdialog.h"

#include "common/files/fileaccess.h"
#include "recorder/tools/wmv/resource.h"
#include "tests/recorder/tools/tooltest.h"
#include "tests/support/fulldisk.h"
#include "tests/support/media.h"

using WmvConverting = ToolTest;

TEST_F(WmvConverting, FollowsTheSettingsAndKeepsThem)
{
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(In("take.wqz")));
    const auto convert = [&](const CString& name, const std::function<void(const UsedDialog&)>& set) {
        choices = {{In(name)}};
        const auto script = [&] {
            const UsedDialog dialog(IDC_WMV_CONVERT);
            set(dialog);
            dialog.PressAndContinue(IDC_WMV_CONVERT);
        };
        EXPECT_EQ(Use(ID_CONVERT_TO_WMV, In("take.wqz"), script), Said(IDS_CONVERTED));
        return Probe(In(name), "stream=width,height,r_frame_rate", "-select_streams v");
    };
    const char* const halfAndTwice = "width=160\nheight=120\nr_frame_rate=50/1\n";
    EXPECT_EQ(convert("fine.wmv",
                      [](const UsedDialog& dialog) {
                          dialog.Press(IDC_ZOOM_OUT);
                          dialog.Press(IDC_EXTEND_FRAME);
                          dialog.Look("recorder-wmv-settings");
                      }),
              halfAndTwice);
    std::vector<int> doubled;
    for (int frame = 0; frame < 50; ++frame) doubled.push_back(frame / 2);
    EXPECT_EQ(FrameNumbers(In("fine.wmv")), doubled);
    EXPECT_TRUE(AreNear(ClickTimes(In("fine.wmv")), {500}, 50));

    EXPECT_EQ(convert("coarse.wmv", [](const UsedDialog& dialog) { dialog.Press(IDC_QUALITY_FIRST); }),
              halfAndTwice);
    EXPECT_LT(GetFileSizeByName(In("coarse.wmv")), GetFileSizeByName(In("fine.wmv")));

    const auto close = [] { UsedDialog(IDC_WMV_CONVERT).PressAndContinue(IDC_WMV_CONVERT_CLOSE); };
    EXPECT_EQ(Use(ID_CONVERT_TO_WMV, In("take.wqz"), close) + result, "");
}

// The note about WMV blames Windows.
TEST_F(WmvConverting, ShowsNoNoteAboutWindowsIfTheDiskIsFull)
{
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(In("take.wqz")));
    choices = {{In("film.wmv")}};
    const FullDisk disk(files.path, 1000);
    EXPECT_EQ(Use(ID_CONVERT_TO_WMV, In("take.wqz"),
                  [] { UsedDialog(IDC_WMV_CONVERT).PressAndContinue(IDC_WMV_CONVERT); }),
              Said(IDS_CONVERSION_FAILED) + "The disk is full.\n");
}

TEST(WmvConvertSettings, GiveEvenSizesForTheEncoder)
{
    using Settings = WmvConvertSettings;
    const std::pair<Settings, CSize> cases[] = {
        {{}, {1000, 150}},
        {{.sizeMode = Settings::ZoomOut, .zoomFactor = "1/10"}, {100, 16}},
        {{.sizeMode = Settings::FixedSize, .width = 720, .height = 405}, {720, 108}},
        {{.sizeMode = Settings::FixedSize, .width = 720, .height = 405, .fullyZoom = true}, {720, 404}}};
    for (const auto& [settings, size] : cases) EXPECT_EQ(settings.ChoicesFor({1001, 151}).size, size);
}
