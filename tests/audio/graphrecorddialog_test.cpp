/*
 * Drives the real dialog window through button messages and reads its status line, progress bar
 * and lists to see what it did. The fixture sets the public fields of the dialog, then creates and
 * shows it; fields such as the device and the length are set before that. Playback uses a prepared
 * WAV file, whereas recording uses a simulated microphone, whose object has to live as long as the
 * recording. The recorded file is then examined both with FFmpeg's probe and byte by byte.
 */
#include "spare/audio/graphrecorddialog.h"

#include "audio/voice/resource.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "skin/skinhost.h"
#include "spare/audio/resource.h"
#include "tests/audio/sounds.h"
#include "tests/support/media.h"
#include "tests/support/patterncamera.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

namespace {

struct Host : SkinHost
{
    void ShowHelp() override {}
};

struct Dialog : GraphRecordDialog
{
    int Progress() const { return int(SendMessageW(Item(IDC_VOICE_PROGRESS), PBM_GETPOS, 0, 0)); }
    CString Status() const { return ItemText(IDC_VOICE_STATUS); }
    LRESULT Count(int list) const { return SendMessageW(Item(list), LB_GETCOUNT, 0, 0); }
    // SendMessageW returns only after the dialog has handled the click, so the status can be
    // checked on the next line. It also reaches the dialog if the button is disabled.
    void Press(int id) { SendMessageW(*this, WM_COMMAND, MAKEWPARAM(id, BN_CLICKED), LPARAM(Item(id))); }
};

struct GraphRecording : SoundTest
{
    void Open()
    {
        dialog.outputPath = Path("a.wav");
        ASSERT_TRUE(dialog.Create());
        dialog.Show();
    }

    // Declared before the dialog, so it is constructed first and destroyed last.
    const Host host;
    Dialog dialog;
};

} // namespace

// Wine's capture devices have no pins, so nothing can be recorded.
TEST_F(GraphRecording, TheDialogPlaysAndReportsFailures)
{
    // A minute of sound can't end while the checks below are still running.
    WaveAudio::AppendWavData(Path("a.wav"), ClickingTone({2, 16, 44100}, 60000));
    Open();
    EXPECT_EQ("Ready", dialog.Status());
    TakePicture(dialog, "graph-record");
    EXPECT_EQ("", LayoutFaults(dialog));

    dialog.Press(IDC_VOICE_RECORD);
    EXPECT_EQ("The audio input device could not be opened.", dialog.Status());
    dialog.Press(IDC_VOICE_PLAY);
    EXPECT_EQ("Playing ...", dialog.Status());
    EXPECT_EQ(3, dialog.Count(IDC_GRAPH_FILTERS));
    // The one pin may be an input or an output, so only the sum of both lists is fixed.
    EXPECT_EQ(1, dialog.Count(IDC_GRAPH_INPUT_PINS) + dialog.Count(IDC_GRAPH_OUTPUT_PINS));
    TakePicture(dialog, "graph-record-playing");
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_VOICE_RECORD)));
    dialog.Press(IDC_VOICE_PAUSE);
    EXPECT_EQ("Paused audio playback", dialog.Status());
    dialog.Press(IDC_VOICE_STOP);
    EXPECT_EQ("Ready", dialog.Status());
    EXPECT_EQ(0, dialog.Count(IDC_GRAPH_FILTERS));
}

TEST_F(GraphRecording, ARecordingEndsAfterItsTime)
{
    const PatternMicrophone microphone;
    dialog.deviceName = PatternMicrophone::Name;
    dialog.lengthMs = 2000;
    Open();
    CheckRadioButton(dialog, IDC_VOICE_MONO, IDC_VOICE_STEREO, IDC_VOICE_MONO);

    dialog.Press(IDC_VOICE_RECORD);
    ASSERT_EQ("Auditioning/recording audio...", dialog.Status());
    // Pausing at once could leave nothing recorded before the pause. A fifth of the two seconds
    // makes sure that the recording has two parts.
    ASSERT_TRUE(WaitUntil([&] { return dialog.Progress() >= 20; }));
    dialog.Press(IDC_VOICE_PAUSE);
    EXPECT_EQ("Paused audio recording", dialog.Status());
    EXPECT_LT(dialog.Progress(), 100);
    TakePicture(dialog, "graph-record-timed");
    // While paused, the same button continues the recording instead of starting a new one.
    dialog.Press(IDC_VOICE_RECORD);
    ASSERT_TRUE(WaitUntil([&] { return dialog.Status() == "Ready"; }));
    EXPECT_EQ(100, dialog.Progress());

    EXPECT_EQ("codec_name=pcm_s16le\nsample_rate=44100\nchannels=1\n",
              Probe(Path("a.wav"), "stream=codec_name,sample_rate,channels"));
    const CString file = *ReadWholeFile(Path("a.wav"));
    // Both bytes of a heard sample have this value, hence the division by two.
    const size_t samples = size_t(std::ranges::count(file, char(PatternMicrophone::Heard))) / 2;
    // Holds only if the data after the 44 bytes of the header consists entirely of heard samples.
    // Two full seconds would be 88200 samples and 176444 bytes.
    EXPECT_EQ(44 + 2 * samples, file.size());
    EXPECT_NEAR(2000, double(samples) / 44.1, 1000) << "the machine may be slow";
}

TEST_F(GraphRecording, ARemovedDeviceEndsIt)
{
    const PatternMicrophone microphone;
    dialog.deviceName = PatternMicrophone::Name;
    Open();
    dialog.Press(IDC_VOICE_RECORD);
    ASSERT_EQ("Auditioning/recording audio...", dialog.Status());

    CString told;
    // The dialog reports the removal in a modal box, which blocks this thread until somebody
    // answers. A second thread therefore plays the user.
    CThread user([&](std::stop_token stop) {
        constexpr int textOfBox = 0xFFFF;
        for (; !stop.stop_requested(); Sleep(20))
            if (const HWND box = FindWindowW(L"#32770", L""); GetDlgItem(box, textOfBox)) {
                wchar_t text[200]{};
                GetDlgItemTextW(box, textOfBox, text, int(std::size(text)));
                // The box can be found before its text is set, so an empty text is not kept.
                if (*text) told = Narrow(text);
                // Posted rather than sent, so this thread doesn't wait for the box to close.
                PostMessageW(box, WM_COMMAND, IDOK, 0);
            }
    });
    // The event is created unsignalled and nothing here sets it, so its mere existence under this
    // name is the sign of the removal.
    const CHandle unplugged(CreateEventW(nullptr, TRUE, FALSE, PatternCamera::Unplugged));
    EXPECT_TRUE(WaitUntil([&] { return dialog.Status() == "Ready"; }));
    user.RequestStop();
    // `told` is written by the other thread without a lock and may be read only after the join.
    user.Join();
    EXPECT_EQ("The selected input device was removed!", told);
    EXPECT_TRUE(IsWindowEnabled(GetDlgItem(dialog, IDC_VOICE_RECORD)));
}
