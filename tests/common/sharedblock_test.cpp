#include "common/system/sharedblock.h"

#include <gtest/gtest.h>

#include "framework/thread.h"

TEST(SharedBlock, PassesARecordingOnce)
{
    SharedBlock editor, recorder;
    EXPECT_FALSE(recorder.Open());
    ASSERT_TRUE(editor.Create());
    ASSERT_TRUE(recorder.Open());
    editor.SetEditorWindow(GetDesktopWindow());
    EXPECT_EQ(recorder.TakeEditorWindow(), GetDesktopWindow());
    EXPECT_EQ(recorder.TakeEditorWindow(), nullptr);
    ASSERT_TRUE(recorder.HandOver("C:\\a.wqz"));
    EXPECT_EQ(recorder.TakeEditorWindow(), nullptr);
    EXPECT_EQ(editor.TakeRecording(), "C:\\a.wqz");

    EXPECT_EQ(editor.TakeRecording(), std::nullopt);
    EXPECT_TRUE(recorder.HandOver("C:\\录制\\Übung.wqz"));
    EXPECT_EQ(editor.TakeRecording(), "C:\\录制\\Übung.wqz");
    EXPECT_EQ(editor.TakeRecording(), std::nullopt);

    EXPECT_TRUE(recorder.HandOver(CString(510, 'x')));
    EXPECT_EQ(editor.TakeRecording(), CString(510, 'x'));
    EXPECT_FALSE(recorder.HandOver(CString(511, 'x')));
    EXPECT_EQ(editor.TakeRecording(), std::nullopt);
}

TEST(SharedBlock, ABusyEditorReadsOnlyCompletePaths)
{
    SharedBlock editor, recorder;
    ASSERT_TRUE(editor.Create() && recorder.Open());
    const auto pathOf = [](int round) { return CString(1 + round * 509 / 199, char('a' + round % 26)); };
    std::atomic<int> taken = 0;
    const CThread handing([&](std::stop_token) {
        for (int round = 0; round < 200; ++round) {
            recorder.HandOver(pathOf(round));
            while (taken == round) Sleep(0);
        }
    });
    while (taken < 200)
        if (const std::optional<CString> path = editor.TakeRecording()) {
            EXPECT_EQ(*path, pathOf(taken));
            ++taken;
        }
}
