#include "audio/spare/graphrecorddialog.h"

#include "audio/voice/resource.h"
#include "skin/skinhost.h"
#include "tests/audio/sounds.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

namespace {

struct Host : SkinHost
{
    void ShowHelp() override {}
};

struct Dialog : GraphRecordDialog
{
    CString Status() const { return ItemText(IDC_VOICE_STATUS); }
    void Press(int id) { SendMessageW(*this, WM_COMMAND, MAKEWPARAM(id, BN_CLICKED), LPARAM(Item(id))); }
};

using GraphRecording = SoundTest;

} // namespace

// Wine's devices have no pins to record from.
TEST_F(GraphRecording, TheDialogPlaysAndTellsWhatFails)
{
    const Host host;
    Dialog dialog;
    dialog.outputPath = Path("a.wav");
    WaveAudio::AppendWavData(dialog.outputPath, ClickingTone({2, 16, 44100}, 60000));
    ASSERT_TRUE(dialog.Create());
    ShowWindow(dialog, SW_SHOW);
    EXPECT_EQ("Ready", dialog.Status());
    TakePicture(dialog, "graph-record");
    EXPECT_EQ("", LayoutFaults(dialog));

    dialog.Press(IDC_VOICE_RECORD);
    EXPECT_EQ("The audio input device could not be opened.", dialog.Status());
    dialog.Press(IDC_VOICE_PLAY);
    EXPECT_EQ("Playing ...", dialog.Status());
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_VOICE_RECORD)));
    dialog.Press(IDC_VOICE_PAUSE);
    EXPECT_EQ("Paused audio playback", dialog.Status());
    dialog.Press(IDC_VOICE_STOP);
    EXPECT_EQ("Ready", dialog.Status());
}
