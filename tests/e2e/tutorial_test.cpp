// Creates a whole tutorial like a new user: records it with a voice, cuts it, adds overlays, restarts the
// editor, and produces it in three formats.
#include <gtest/gtest.h>

#include "audio/waveinput.h"
#include "editor/app/resource.h"
#include "editor/dialogs/audio/resource.h"
#include "editor/dialogs/effects/resource.h"
#include "editor/panels/effects/resource.h"
#include "editor/panels/pagehost.h"
#include "editor/panels/resource.h"
#include "editor/timeline/resource.h"
#include "tests/e2e/explaining.h"
#include "tests/e2e/runningrecorder.h"
#include "tests/support/colorpictures.h"
#include "tests/support/input.h"
#include "tests/support/loopdevice.h"
#include "tests/support/media.h"
#include "tests/support/picture.h"
#include "tests/support/speech.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

namespace {

// The voice and the music have different pitches, so that ToneMilliseconds can measure each of
// them alone in a film where they overlap.
constexpr int VoiceHertz = 1500, MusicHertz = 2300;
// Positions in the finished film. The title fills 0 to 5000, so the recording starts there.
// ExpectTheTutorial looks at moments on both sides of 8000 and 10'000, so its times have to be
// moved together with these.
constexpr int TitleMs = 5000, OverlaysMs = 8000, ZoomMs = 10'000;

// The pictures have small numbers, so except for the left fifth their upper half is black and their lower
// half is white. The mouse is in the white part.
void RecordWithVoice(const RunningEditor& editor)
{
    // Has to live until the function returns, because the recording is made while it exists.
    const MicrophoneTone voice(VoiceHertz);
    int ticks = 0;
    // Counts 1, 2 and so on up to 15, then 0 again. Numbers below 16 keep the upper half of the
    // pictures black, which the colour checks and the zoom rely on.
    RecordFromTheWelcomePage(
        editor, 9, [&] { return ++ticks % 16; },
        [] { MoveMouse(GetDesktopWindow(), RecordedRange.TopLeft() + CPoint(386, 219)); });
}

void CutOutAMistake(const RunningEditor& editor, const CString& project)
{
    // Everything from 1000 to 3000 is deleted, so two seconds are missing and two clips remain.
    // The first one ends at 1000 of the recording, and the second one begins at 3000.
    MovePlayHead(editor, 1000);
    editor.Press(IDC_TOOL_MARK_IN);
    MovePlayHead(editor, 3000);
    editor.Press(IDC_TOOL_MARK_OUT);
    editor.Press(IDC_TOOL_DELETE);
    // Track 1 is cut along with track 0. Waiting for its two clips makes sure that the cut is
    // complete before the next file is inserted.
    WaitForClips(project, 1, 2);
}

void AddAtTheStart(const RunningEditor& editor, const CString& file)
{
    // The file is added at the play head, which the cut has left elsewhere.
    editor.Command(ID_GO_TO_START);
    editor.Import({file});
    editor.Press(ID_ADD_TO_TIMELINE);
}

// Fades out the last five seconds.
void FadeOut(const RunningEditor& editor, int track)
{
    // 2000 is inside the music, which runs from 0 to 6000. The double click opens the dialog of
    // that clip.
    DoubleClick(GetDesktopWindow(), PointOnTimeline(editor, track, 2000));
    editor.Dialog();
    // Three tabs lead to the control for fading out, and End moves it to its last position. With
    // six seconds of music, the fade begins at 1000.
    for (const WORD key : {VK_TAB, VK_TAB, VK_TAB, VK_END}) PressKey(key);
    editor.Answer(IDC_AUDIO_ITEM_OK);
}

void ZoomIntoTheWhite(const RunningEditor& editor)
{
    // The buttons of the pages have consecutive identifiers in the order of PageNumber.
    ClickControl(editor, IDC_PAGE_BUTTON + int(PageNumber::Effects));
    ClickControl(editor, ID_ADD_EFFECT);
    // These values put the zoomed area into the white lower half. A point at 50, 25 therefore
    // turns from black to white, which ExpectTheTutorial checks at 9000 and 11'000.
    for (const auto& [id, text] :
         {std::pair{IDC_EFFECT_WIDTH, "30"}, {IDC_EFFECT_X, "70"}, {IDC_EFFECT_Y, "60"}}) {
        const HWND box = WaitForControl(editor.Dialog(), id);
        // The double click selects the number that is already in the box, so that the typed one
        // replaces it instead of being added to it.
        DoubleClick(box, {8, 8});
        Type(box, text);
    }
    editor.Answer(IDOK);
}

// Checks the frames between the end of the title and the first overlay. They must show the recording without
// the part that was cut out.
void ExpectTheRecording(const std::vector<int>& produced, const std::vector<TimelineItem>& clips)
{
    // Clips 1 and 2 are the two parts of one recording, so one list of numbers serves for both.
    // Clip 0 is the title.
    const std::vector<int> recorded = RecordedNumbers(clips.at(1).sourcePath);
    const double rate = clips[1].videoInfo.frameRate;
    // The loop reads produced without a check of its own. It ends before 7700 ms, so a film longer
    // than 10'000 ms has all these frames. If the film is shorter, the function returns here.
    ASSERT_GT(produced.size(), ZoomMs * rate / 1000);
    // Stops 300 ms before the overlays, so that they can't hide a number. At 15 frames per second,
    // it checks the frames 75 to 115.
    for (int frame = int(TitleMs * rate / 1000); frame < (OverlaysMs - 300) * rate / 1000; ++frame) {
        const double ms = frame * 1000 / rate;
        // Clip positions are whole milliseconds, but frame times are not. At 15 frames per second,
        // frame 91 is at 6066.67. If clip 2 starts at 6067, the tolerance of 1 ms still assigns
        // the frame to it.
        const TimelineItem& clip = clips.at(ms < clips.at(2).startMs - 1 ? 1 : 2);
        // The added millisecond keeps the same rounding from choosing the previous frame. With a
        // start of 6067 and a trim of 3000, frame 91 would give 44.995 and be cut to 44. With it,
        // the result is 45.01, so 45.
        const size_t source = size_t((ms - clip.startMs + clip.trimInMs + 1) * rate / 1000);
        EXPECT_EQ(produced[frame], recorded.at(source)) << "frame " << frame;
    }
}

void ExpectTheTutorial(const CString& film, const Sequence& sequence)
{
    SCOPED_TRACE(film);
    ExpectTheRecording(FrameNumbers(film), sequence.tracks.at(0).items);
    // The rows mostly come in pairs that look at one point before and after an overlay or the zoom
    // begins. The wipe is checked at a single moment instead: halfway through, the left side is
    // already black and the right side still yellow.
    ExpectColors(film, {{"the title", 500, 25, 25, Colors::Yellow},
                        {"wiped", 3000, 25, 25, Colors::Black},
                        {"not yet wiped", 3000, 75, 25, Colors::Yellow},
                        {"before the caption", 7000, 85, 85, Colors::White},
                        {"the caption", 9000, 85, 85, Colors::Black},
                        {"the callout", 9000, 11, 18, Colors::Red},
                        {"before the highlight", 7000, 60, 60, Colors::White},
                        {"the highlight", 9000, 60, 60, Colors::Yellow},
                        {"before the zoom", 9000, 50, 25, Colors::Black},
                        {"in the zoom", 11'000, 50, 25, Colors::White}});

    // Nobody speaks during the title, so the voice should fill the rest of the film.
    const int64_t speechMs = sequence.GetDuration() - TitleMs;
    EXPECT_GT(ToneMilliseconds(film, VoiceHertz), speechMs * 9 / 10);
    // The upper limit finds a voice that is also heard under the title. For seven seconds of
    // speech, the result must be between 6300 and 7100.
    EXPECT_LT(ToneMilliseconds(film, VoiceHertz), speechMs + 100);
    // The music is six seconds long, but too quiet to be detected after the fourth one.
    EXPECT_NEAR(ToneMilliseconds(film, MusicHertz), 4000, 500);
}

} // namespace

TEST(Tutorial, IsRecordedCutExplainedAndProducedInThreeFormats)
{
    const Installation product;
    const CString title = product.folder.path + "\\Title.bmp", music = product.folder.path + "\\Music.wav";
    ASSERT_TRUE(WritePlain(title, Colors::Yellow));
    ASSERT_EQ(0, RunFFmpeg(Format("-f lavfi -i \"aevalsrc=0.183*sin(2*PI*%d*t):d=6\" \"%s\"", MusicHertz,
                                  music.c_str())));
    PrepareRecorder(product);
    // The recorder has to listen to the loop device, or it would not hear the tone of
    // RecordWithVoice. This must be set before the recorder is started.
    SetRecorderSettings(product, "SoundSettings",
                        {{"morenluyinshebei", WaveInput::ListInputDevices().at(LoopInput())}});
    // Outlives the first editor, because the saved project is read again after the second one has
    // ended.
    CString project;
    {
        const RunningEditor editor(product);
        RecordWithVoice(editor);
        project = editor.SaveAs(product.folder.path, "Lesson");
        editor.Press(ID_ADD_TO_TIMELINE);
        WaitForClips(project, 0, 1);
        CutOutAMistake(editor, project);
        AddAtTheStart(editor, title);
        // The title and the two parts of the recording.
        WaitForClips(project, 0, 3);
        AddAtTheStart(editor, music);
        WaitForClips(project, 2, 1);
        FadeOut(editor, 2);
        // The wipe belongs to the selected clip, and at 2000 that is the title.
        SelectClip(editor, 0, 2000);
        AddWipe(editor);
        MovePlayHead(editor, OverlaysMs);
        AddCallout(editor, "Here");
        AddCaption(editor, "Look");
        HighlightCursor(editor);
        // At this time the second part of the recording is on track 0. It must be selected, and
        // the play head must be where the zoom should begin.
        SelectClip(editor, 0, ZoomMs);
        MovePlayHead(editor, ZoomMs);
        ZoomIntoTheWhite(editor);
        // The first editor has to be gone before the second one opens the same project.
        ASSERT_EQ(editor.Exit(), 0);
    }
    const RunningEditor editor(product);
    editor.Answer(ID_RECENT_PROJECT);
    WaitForTitle("Lesson - ");
    MovePlayHead(editor, 9000);
    TakePicture(editor.Window(), "editor-tutorial");
    const CString mp4 = Produce(editor, "Lesson"), wmv = Produce(editor, "Lesson", ".wmv"),
                  exe = Produce(editor, "Lesson", ".exe");
    EXPECT_EQ(editor.Exit(), 0);

    const Sequence sequence = SavedProject(project).content.sequence;
    const std::vector<TimelineItem>& clips = sequence.tracks.at(0).items;
    // Clip 1 keeps the first 1000 ms and clip 2 begins at 3000 of the recording, so the difference
    // is the length of the cut. The tolerance allows for play head positions that are not exact.
    EXPECT_NEAR(clips.at(2).trimInMs - clips[1].lengthMs, 2000, 250);
    ExpectTheTutorial(mp4, sequence);
    ExpectTheTutorial(wmv, sequence);
    ExpectTheRecording(RecordedNumbers(exe), clips);

    const Program player(exe);
    // Reads the pixel in the middle of the player's window again and again, because the window can
    // exist before its first picture is drawn.
    WaitUntil("the title in the self-playing file", [&] {
        CRect place;
        GetWindowRect(player.WaitForWindow(), &place);
        return GetPixel(CClientDC(nullptr), place.Center().x, place.Center().y) == RGB(255, 255, 0);
    });
}
