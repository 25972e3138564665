#include <gtest/gtest.h>

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "spare/common/fileaccess.h"
#include "tests/recorder/testrecorder.h"

TEST(RecorderSettings, AnyFileGivesValidSettings)
{
    using Settings = const RecorderSettings&;
    const auto keys = [](int first) {
        return Format("[Shortcut]\nkaishitingzhiluxiang=%d\nzantingjixuluxiang=1\nzantingshidanzhenglu=2\n"
                      "dakaiguanbipingmu=3\nyincangtuopantubiao=4\npingmuhuabangongjuxiang=12\nAlt6=1\n"
                      "zailuxiangshizengjiabiaoji=6",
                      first);
    };
    const auto isUsual = [](Settings s) {
        return s.frameRate == 15 && s.hotKeys == DefaultHotKeys() && s.sampleRate == 44100 &&
               s.Channels() == 2 && s.splitValue == 60 && s.outputFolder.ends_with("\\TempZr") &&
               IsFolder(s.outputFolder);
    };
    const std::pair<CString, std::function<bool(Settings)>> cases[] = {
        {"missing", isUsual},
        {"", isUsual},
        {"[BaseSettings]\nluzhipinlv=nan\nlinshiwenjianjia=C:\\gone\n[SoundSettings]\nweishu=7\npinlv=-1",
         isUsual},
        {"[BaseSettings]\nluzhipinlv=12.5", [](Settings s) { return s.frameRate == 12.5f; }},
        {"[BaseSettings]\nluzhipinlv=500", [](Settings s) { return s.frameRate == 60; }},
        {"[BaseSettings]\nMP4=1\nAVI=1", [](Settings s) { return s.outputFormat == OutputFormat::Mp4; }},
        {"[RecordDest]\nzhidingpingmuquyu=1\nzhenggepingmu=1\nzuoshangjiaoX=-5\nY1=2\nyouxiajiaoX=30\nY2=40",
         [](Settings s) { return s.captureMode == CaptureRange && s.range == CRect(-5, 2, 30, 40); }},
        {"[WQZRecordSettings]\nwusunyasuo=1\nyasuo=1", [](Settings s) { return s.compression == 0; }},
        {keys(1), [](Settings s) { return s.hotKeys == DefaultHotKeys(); }},
        {"[Shortcut]\nkaishitingzhiluxiang=8",
         [](Settings s) {
             return s.hotKeys[StartStopKey].Name() == "F9" && s.hotKeys[MarkKey].Name() == "F2";
         }},
        // The user has given the default key of a newer action to another one.
        {"[Shortcut]\nkaishitingzhiluxiang=1",
         [](Settings s) {
             return s.hotKeys[StartStopKey].Name() == "F2" && s.hotKeys[PauseKey].Name() == "F7" &&
                    s.hotKeys[MarkKey].Name() == "F1";
         }},
        {keys(-3), [](Settings s) { return s.hotKeys[StartStopKey].Name() == "F1"; }},
        {keys(99),
         [](Settings s) {
             return s.hotKeys[StartStopKey].Name() == "Ctrl+Shift+Z" &&
                    s.hotKeys[ToolboxKey].Name() == "Alt+A" && s.hotKeys[TrayIconKey].Name() == "F5";
         }},
        {"[SoundSettings]\nweishu=0\npinlv=2\nyinliang=-1",
         [](Settings s) { return s.bitsPerSample == 8 && s.sampleRate == 22050 && s.volume == 100; }},
        {"[SplitFile]\ngenjuwenjiandaxiao=1\nwenjiandaxiao=3",
         [](Settings s) { return s.splitBySize && s.splitValue == 5; }},
    };
    const TestRecorder recorder;
    for (const auto& [text, isRight] : cases) {
        const CString& path = recorder.settings.iniPath;
        text == "missing" ? ForceDeleteFile(path) : WriteTextToFile(path, text);
        RecorderSettings settings = recorder.StoredSettings();
        settings.RepairSettings();
        if (!IsFolder(settings.outputFolder)) settings.UseFolderInstead(settings.FolderBesideSettings());
        EXPECT_TRUE(isRight(settings)) << text;
    }
}

// The panel and the file round the rate. After an hour, the pictures would be half a second late.
TEST(RecorderSettings, TheRatesOfTelevisionStayExact)
{
    const TestRecorder recorder;
    for (const auto& [typed, exact] :
         {std::pair(23.976f, 24000 / 1001.0), {29.97f, 30000 / 1001.0}, {12.5f, 12.5}, {25, 25}}) {
        RecorderSettings settings = recorder.settings;
        settings.frameRate = typed;
        EXPECT_TRUE(settings.SaveBaseSettings());
        settings = recorder.StoredSettings();
        settings.RepairSettings();
        EXPECT_NEAR(settings.frameRate, exact, 1e-5);
    }
}

TEST(RecorderSettings, ANewRecordingNeverTakesTheNameOfAnother)
{
    const TestFolder folder;
    for (const char* ending : {".wqz.part", ".part.mkv", ".wqz", ".exe", ".mp4"}) {
        const CString name = WithoutExtension(NewRecordingPath(folder.path, OutputFormat::Exe));
        EXPECT_FALSE(FileExists(name + ".*")) << name;
        EXPECT_EQ(name.find('_', folder.path.size()), name.rfind('_')) << "It seems to be a further part.";
        EXPECT_TRUE(CreateEmptyFile(name + ending));
    }
}
