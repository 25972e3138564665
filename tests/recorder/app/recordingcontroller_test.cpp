#include "recorder/app/recordingcontroller.h"

#include <gtest/gtest.h>

#include <io.h>

#include "common/files/folders.h"
#include "media/engine/ffmpeg.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/libraryimports.h"
#include "tests/support/patterncamera.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

static std::atomic<bool> isDiskHeld = false;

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

    int (*const heldWrite)(int, const void*, unsigned) = [](int file, const void* data, unsigned size) {
        while (isDiskHeld) Sleep(5);
        return _write(file, data, size);
    };
    isDiskHeld = true;
    ASSERT_TRUE(
        ReplaceImports(Format("avformat-%d.dll", LIBAVFORMAT_VERSION_MAJOR).c_str(), &_write, heldWrite));
    const CString recording = controller.FinishAtOnce();
    EXPECT_TRUE(recording.ends_with(".wqz")) << recording;
    EXPECT_FALSE(FrameNumbers(film).empty());
    isDiskHeld = false;
}
