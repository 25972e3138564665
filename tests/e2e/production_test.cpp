// Records the screen, splits the recording, deletes a part and produces an MP4 file.
#include <gtest/gtest.h>

#include <set>

#include "editor/panels/resource.h"
#include "editor/timeline/resource.h"
#include "editor/app/resource.h"
#include "tests/e2e/editing.h"
#include "tests/support/media.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

TEST(Production, ARecordingIsCutAndBecomesAnMp4)
{
    const Installation product;
    PrepareRecorder(product);
    const RunningEditor editor(product);
    int ticks = 0;
    RecordFromTheWelcomePage(editor, 4, [&] { return ++ticks; });
    const CString project = editor.SaveAs(product.folder.path, "Tour");
    editor.Press(ID_ADD_TO_TIMELINE);
    WaitForClips(project, 0, 1);
    const TimelineItem whole = SavedProject(project).Clips(0).at(0);

    // Deletes the picture and the sound of the first one and a half seconds.
    SelectClip(editor, 0, 2500);
    MovePlayHead(editor, 1500);
    editor.Press(IDC_TOOL_SPLIT);
    WaitForClips(project, 0, 2);
    SelectClip(editor, 0, 700);
    editor.Press(IDC_TOOL_DELETE);
    WaitForClips(project, 0, 1);
    TakePicture(editor.Window(), "editor-cut");
    const CString film = Produce(editor, "Урок 1");
    EXPECT_EQ(editor.Exit(), 0);

    const SavedProject saved(project);
    const int64_t cutMs = saved.Clips(0).at(0).trimInMs;
    const double rate = whole.videoInfo.frameRate, seconds = saved.content.sequence.GetDuration() / 1000.0;
    EXPECT_NEAR(cutMs, 1500, 200);
    EXPECT_EQ(saved.Clips(1).at(0).trimInMs, cutMs);
    EXPECT_NEAR(seconds * 1000, whole.lengthMs - cutMs, 300); // the sound may be slightly longer
    EXPECT_EQ(Probe(film, "stream=codec_name,width,height,pix_fmt"),
              "codec_name=h264\nwidth=640\nheight=360\npix_fmt=yuv420p\ncodec_name=aac\n");
    EXPECT_NEAR(ProbeNumber(film, "a", "stream=duration"), seconds, 0.1);

    // Each frame must be the picture that was on the screen at its time.
    const std::vector<int> recorded = RecordedNumbers(whole.sourcePath), produced = FrameNumbers(film);
    EXPECT_NEAR(produced.size(), seconds * rate, 0.99);
    // The project stores whole milliseconds, so the first frame may start up to one millisecond later.
    std::vector<int> expected(recorded.begin() + std::min(size_t((cutMs + 1) * rate / 1000), recorded.size()),
                              recorded.end());
    expected.resize(std::min(expected.size(), produced.size()));
    ASSERT_GT(std::set(expected.begin(), expected.end()).size(), 2u) << "The scene stood still.";
    EXPECT_EQ(std::vector(produced.begin(), produced.begin() + expected.size()), expected);
}
