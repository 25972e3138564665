#include "recorder/app/recordingcontroller.h"

#include <gtest/gtest.h>

#include "common/files/folders.h"
#include "framework/wide.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/libraryimports.h"
#include "tests/support/patterncamera.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

static std::atomic<bool> isDiskHeld = false;
static decltype(&WriteFile) systemWrite;

static BOOL WINAPI WriteToHeldDisk(HANDLE file, LPCVOID data, DWORD count, LPDWORD written,
                                   LPOVERLAPPED place)
{
    wchar_t path[MAX_PATH * 2] = {};
    GetFinalPathNameByHandleW(file, path, std::size(path), 0);
    while (isDiskHeld && Narrow(path).ends_with("_webcam.mp4")) Sleep(5);
    return systemWrite(file, data, count, written, place);
}

// The webcam's film is on a disk that doesn't respond. A recorder that waits for it never gets to the end of
// the test.
TEST(RecordingController, SavesTheScreenAndAWebcamFilmWithoutItsEndAtLogOff)
{
    QuietRecorder recorder;
    const PatternCamera camera;
    recorder.settings.recordWebcam = true;
    const CWnd commander;
    RecorderPanel panel(recorder.settings, commander);
    ASSERT_TRUE(panel.Create());
    RecordingController controller(recorder.settings, panel, [] {});
    controller.Start(false, true);
    const CString film = WithoutExtension(recorder.settings.recordingPath) + "_webcam.mp4";
    ASSERT_TRUE(WaitUntil([&] { return !FrameNumbers(film).empty(); })) << recorder.messages;

    isDiskHeld = true;
    systemWrite = &WriteFile;
    ASSERT_TRUE(ReplaceImports(nullptr, systemWrite, &WriteToHeldDisk));
    const CString recording = controller.FinishAtOnce();
    EXPECT_EQ(recording, recorder.settings.recordingPath + " | " + film);
    EXPECT_FALSE(FrameNumbers(film).empty());
    isDiskHeld = false;
    ReplaceImports(nullptr, &WriteToHeldDisk, systemWrite);
}
