// Adds captions, callouts and cursor effects on their pages, reopens the project, and checks the frames of an
// MP4 file.
#include <gtest/gtest.h>

#include "audio/captureparams.h"
#include "common/drawing/fitting.h"
#include "editor/app/resource.h"
#include "editor/dialogs/quizzes/resource.h"
#include "editor/panels/markers/resource.h"
#include "editor/panels/pagehost.h"
#include "editor/panels/quizzes/resource.h"
#include "editor/panels/resource.h"
#include "editor/preview/resource.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "playback/quizpresentationwindow.h"
#include "recfile/quiz/quizfile.h"
#include "recfile/recordingwriter.h"
#include "tests/e2e/explaining.h"
#include "tests/support/input.h"
#include "tests/support/media.h"
#include "tests/support/picture.h"

namespace {

// The blue film and the blue recording below must keep to these values: 100 frames of 100 ms are
// ten seconds.
const CSize FrameSize(640, 360);
constexpr int FrameMs = 100, FrameCount = 100;

// Finds the picture in the editor's preview and reads its colours from the screen. Places are in
// percent of the picture, so they don't depend on the window's size. The position is taken once,
// so a Preview is out of date after the layout changes.
struct Preview
{
    explicit Preview(const RunningEditor& editor)
        : canvas(FindWindowExW(GetParent(WaitForControl(editor.Window(), IDC_PLAYER_BUTTON)), nullptr,
                               L"#32770", nullptr))
    {
        GetClientRect(canvas, &picture);
        // The canvas may have another shape than the film. Percentages must count from the fitted
        // picture, not from the margins around it.
        picture = FitInto(FrameSize, picture);
    }
    CPoint At(float x, float y) const
    {
        return picture.TopLeft() + CPoint(int(picture.Width() * x / 100), int(picture.Height() * y / 100));
    }
    bool IsRedAt(float x, float y) const
    {
        CPoint point = At(x, y);
        // The pixel is read from the screen's device context, so the point needs screen
        // coordinates and the canvas must not be covered.
        ClientToScreen(canvas, &point);
        const COLORREF color = GetPixel(CClientDC(nullptr), point.x, point.y);
        return GetRValue(color) > 160 && GetBValue(color) < 60;
    }

    const HWND canvas;
    CRect picture;
};

// Decodes the film with FFmpeg's tool. Returns a character for each frame, which is '#' if any pixel of this
// part passes the test. The part is in percent.
CString FramesWith(const CString& film, const FloatRect& part, bool (*test)(int red, int green, int blue))
{
    // Turns percent into pixels of the frame: 50 percent across is 320, and 50 percent down is
    // 180. The part must cover at least one pixel, or frameBytes below would be 0.
    const PixelRect rect = FloatRect{0, 0, float(FrameSize.cx), float(FrameSize.cy)}.Part(part).Pixels();
    const CString raw = film + ".raw";
    RunFFmpeg(Format("-i \"%s\" -vf format=rgb24,crop=%d:%d:%d:%d -f rawvideo \"%s\"", film.c_str(),
                     rect.Width(), rect.Height(), rect.left, rect.top, raw.c_str()));
    const CString bytes = ReadWholeFile(raw).value_or("");
    const size_t frameBytes = size_t(3) * rect.Width() * rect.Height();
    // Each frame takes three bytes per pixel, without headers between them. A part of 6 by 4
    // pixels takes 72 bytes, so 7200 bytes are 100 frames.
    CString frames(bytes.size() / frameBytes, '.');
    // Steps from pixel to pixel through all frames. With 72 bytes per frame, byte 144 belongs to
    // frame 2. The casts are needed because a char may be signed, which would turn 200 into -56.
    for (size_t i = 0; i < frames.size() * frameBytes; i += 3)
        if (test(uint8_t(bytes[i]), uint8_t(bytes[i + 1]), uint8_t(bytes[i + 2])))
            frames[i / frameBytes] = '#';
    return frames;
}

// Builds the string that FramesWith should return for something visible in this time. The start is
// included and the end isn't: 1000 and 5000 mark frames 10 to 59. A start of 1040 marks frame 11
// first, because frame 10 is shown before it. A duration past the film's end is cut off at 100
// frames.
CString FramesFrom(int64_t startMs, int64_t durationMs)
{
    CString frames;
    for (int ms = 0; ms < FrameCount * FrameMs; ms += FrameMs)
        frames += ms >= startMs && ms < startMs + durationMs ? '#' : '.';
    return frames;
}

// Adds a callout at one second and drags it to another place. The callout covers 10 to 20 percent,
// so (15, 15) is its centre. The drag moves it by 40 and 30 percent, to 50 to 60 across and 40 to
// 50 down.
void MakeCallout(const RunningEditor& editor, const CString& project)
{
    MovePlayHead(editor, 1000);
    AddCallout(editor, "Сюда");
    const Preview preview(editor);
    WaitUntil("the callout in the preview", [&] { return preview.IsRedAt(11.5, 17.5); });
    Drag(preview.canvas, preview.At(15, 15), preview.At(55, 45));
    // The project file is polled, since the editor saves on its own. The left edge goes from 10 to
    // about 50, so 45 tells the new place from the old one.
    WaitUntil("the callout's new place",
              [&] { return SavedProject(project).content.callouts.at(0).rect.x > 45; });
}

// Answers the single question, checks the feedback and closes the quiz. It serves both the
// editor's preview and the produced program, because both show the same controls.
void AnswerQuiz(HWND window)
{
    using Quiz = QuizPresentationWindow;
    Type(WaitForControl(window, Quiz::FirstAnswer), "Darum");
    Press(window, Quiz::CommitButton);
    const HWND feedback = WaitForControl(window, Quiz::FeedbackBox);
    wchar_t text[40]{};
    // WM_GETTEXT may go to another process, because Windows itself copies the text across.
    SendMessageW(feedback, WM_GETTEXT, std::size(text), LPARAM(text));
    EXPECT_EQ(Narrow(text), "Спасибо!");
    // The same button first hands in the answer and then leaves the feedback.
    Press(window, Quiz::CommitButton);
    WaitUntil("the quiz's end", [&] { return !IsWindowVisible(GetParent(feedback)); });
}

} // namespace

TEST(Overlays, ACalloutAndACaptionAreCreatedSavedReopenedAndProduced)
{
    const Installation product;
    const CString blue = product.folder.path + "\\blue.mp4";
    // Plain blue passes none of the colour tests below: it has hardly any red, and its sum of
    // about 255 lies between the limits for dark, 120, and white, 660. So each mark comes from an
    // overlay.
    ASSERT_EQ(RunFFmpeg("-f lavfi -i color=blue:s=640x360:r=10:d=10 -pix_fmt yuv420p \"" + blue + "\""), 0);
    CString project;
    {
        const RunningEditor editor(product);
        editor.CloseWelcome();
        project = editor.SaveAs(product.folder.path, "Lesson");
        editor.Import({blue});
        editor.Press(ID_ADD_TO_TIMELINE);
        WaitForClips(project, 0, 1);
        MakeCallout(editor, project);
        MovePlayHead(editor, 4000);
        AddCaption(editor, "Grüße, 世界");
        ASSERT_EQ(editor.Exit(), 0);
    }
    const ProjectContent saved = SavedProject(project).content;
    const CalloutItem& callout = saved.callouts.at(0);
    const CaptionItem& caption = saved.captions.at(0);
    EXPECT_EQ(callout.text, "Сюда");
    EXPECT_EQ(caption.style.text, "Grüße, 世界");
    // The play head is placed with the mouse or keys only roughly, so the frames below are
    // compared with the saved start and not with 1000 or 4000.
    EXPECT_NEAR(callout.startMs, 1000, 200);
    EXPECT_NEAR(caption.startMs, 4000, 200);

    const RunningEditor editor(product);
    editor.Answer(ID_RECENT_PROJECT);
    WaitForTitle("Lesson - ");
    MovePlayHead(editor, 5000);
    // This is the point (11.5, 17.5) from before the drag, moved by 40 and 30 percent. A new
    // Preview for each try follows changes of the layout.
    WaitUntil("the callout in the preview", [&] { return Preview(editor).IsRedAt(51.5, 47.5); });
    TakePicture(editor.Window(), "editor-overlays");
    const CString film = Produce(editor, "Lesson");
    EXPECT_EQ(editor.Exit(), 0);

    const auto isRed = [](int red, int, int blue) { return red > 160 && blue < 60; };
    const auto isDark = [](int red, int green, int blue) { return red + green + blue < 120; };
    const auto isWhite = [](int red, int green, int blue) { return red + green + blue > 660; };
    const CString calloutFrames = FramesFrom(callout.startMs, 5000),
                  captionFrames = FramesFrom(caption.startMs, 4000);
    EXPECT_EQ(FramesWith(film, {51, 47, 1, 1}, isRed), calloutFrames);
    EXPECT_EQ(FramesWith(film, {52, 43, 6, 4}, isDark), calloutFrames); // the letters of the text
    // A duration of 0 gives only dots: nothing red may be left in the callout's old place.
    EXPECT_EQ(FramesWith(film, {0, 0, 49, 79}, isRed), FramesFrom(0, 0));
    // This spot lies to the right of the centred text, so it shows the caption's background. The
    // wider part below finds the white letters.
    EXPECT_EQ(FramesWith(film, {85, 84, 2, 2}, isDark), captionFrames);
    EXPECT_EQ(FramesWith(film, {10, 80, 80, 10}, isWhite), captionFrames);
}

TEST(Overlays, ACursorEffectAMarkerAndAQuizAreCreatedSavedReopenedAndProduced)
{
    const Installation product;
    const CString recording = product.folder.path + "\\blue.wqz";
    {
        RecordingWriter writer;
        ASSERT_TRUE(writer.Open(
            {.outputPath = recording, .frameRate = 10, .width = 640, .height = 360, .cursorPresent = true}));
        CursorState cursor;
        cursor.shape = int8_t(writer.AddCursorPicture(LoadCursorW(nullptr, IDC_ARROW)));
        // The cursor stands still in the middle of the frame, at 50 percent both ways, so that the
        // place of its effect is known.
        cursor.x = 320;
        cursor.y = 180;
        const std::vector<uint32_t> blue(640 * 360, 0x0000FF);
        // Pixels are 0xRRGGBB in four bytes each, so a row takes 640 * 4 bytes.
        for (int frame = 0; frame < FrameCount; ++frame) writer.AddFrame(blue.data(), 640 * 4, cursor);
        ASSERT_TRUE(writer.Close());
    }
    CString project;
    {
        const RunningEditor editor(product);
        editor.CloseWelcome();
        project = editor.SaveAs(product.folder.path, "Lesson");
        editor.Import({recording});
        editor.Press(ID_ADD_TO_TIMELINE);
        WaitForClips(project, 0, 1);

        MovePlayHead(editor, 3000);
        HighlightCursor(editor);

        MovePlayHead(editor, 6000);
        ChooseFromMenu(editor, IDC_PAGE_BUTTON + 6, 'M');
        ClickControl(editor, ID_ADD_MARKER_ROW);
        // Splitting at the marker makes two clips, and the second must start exactly where the
        // marker is.
        ClickControl(editor, ID_SPLIT_ALL_BY_SELECTED);
        WaitForClips(project, 0, 2);

        // The quiz is placed early, so that playing the reopened project soon reaches it.
        MovePlayHead(editor, 1000);
        ChooseFromMenu(editor, IDC_PAGE_BUTTON + 6, 'Q');
        ClickControl(editor, ID_ADD_QUIZ);
        Click(WaitForControl(editor.Dialog(), IDC_ANSWER_SIMPLE));
        editor.Answer(IDOK);
        Type(WaitForControl(editor.Dialog(), IDC_QUIZ_NAME), "Prüfung");
        Press(editor.Dialog(), IDC_QUIZ_SHOW_FEEDBACK);
        Type(WaitForControl(editor.Dialog(), IDC_QUIZ_FEEDBACK), "Спасибо!");
        editor.Answer(IDOK);
        ClickControl(editor, ID_ADD_QUESTION);
        Type(WaitForControl(editor.Dialog(), IDC_QUESTION_TEXT), "为什么?");
        editor.Answer(IDOK);
        ASSERT_EQ(editor.Exit(), 0);
    }
    const ProjectContent saved = SavedProject(project).content;
    EXPECT_EQ(saved.markers.at(0).startMs, saved.sequence.tracks[0].items.at(1).startMs);
    EXPECT_EQ(saved.quizItems.at(0).questions.at(0).text, "为什么?");

    const RunningEditor editor(product);
    editor.Answer(ID_RECENT_PROJECT);
    WaitForTitle("Lesson - ");
    editor.Press(IDC_PLAYER_BUTTON);
    WaitForControl(editor.Window(), QuizPresentationWindow::FirstAnswer);
    TakePicture(editor.Window(), "editor-quiz");
    AnswerQuiz(editor.Window());
    const CString film = Produce(editor, "Lesson"), selfPlaying = Produce(editor, "Lesson", ".exe");
    EXPECT_EQ(editor.Exit(), 0);
    const auto isYellow = [](int red, int green, int blue) { return red > 200 && green > 170 && blue < 80; };
    // This part lies just left of and above the cursor's tip, where the arrow itself doesn't cover
    // the square. The long duration means that the effect must last until the final frame.
    EXPECT_EQ(FramesWith(film, {49, 48.5, 0.5, 0.8}, isYellow),
              FramesFrom(saved.cursorEffects.at(0).startMs, 10000));

    // The quiz is read back from the produced program file and must equal the one in the project,
    // before that program is started and answered as a viewer would.
    std::vector<QuizItem> carried;
    ReadRecordingQuiz(selfPlaying, carried, "");
    EXPECT_EQ(carried, saved.quizItems);
    const Program player(selfPlaying);
    AnswerQuiz(player.WaitForWindow());
}
