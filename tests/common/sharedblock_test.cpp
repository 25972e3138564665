#include "common/system/sharedblock.h"

#include <gtest/gtest.h>

TEST(SharedBlock, HandsARecordingOverOnce)
{
    SharedBlock editor, recorder;
    EXPECT_FALSE(recorder.Open());
    ASSERT_TRUE(editor.Create());
    ASSERT_TRUE(recorder.Open());
    editor.SetEditorWindow(GetDesktopWindow());
    EXPECT_EQ(recorder.TakeEditorWindow(), GetDesktopWindow());
    EXPECT_EQ(recorder.TakeEditorWindow(), nullptr);

    EXPECT_EQ(editor.TakeRecording(), std::nullopt);
    EXPECT_TRUE(recorder.HandOver("C:\\录制\\Übung.wqz"));
    EXPECT_EQ(editor.TakeRecording(), "C:\\录制\\Übung.wqz");
    EXPECT_EQ(editor.TakeRecording(), std::nullopt);

    EXPECT_TRUE(recorder.HandOver(CString(510, 'x')));
    EXPECT_EQ(editor.TakeRecording(), CString(510, 'x'));
    EXPECT_FALSE(recorder.HandOver(CString(511, 'x')));
    EXPECT_EQ(editor.TakeRecording(), std::nullopt);
}
