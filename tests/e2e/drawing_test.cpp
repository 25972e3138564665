// Tests drawing on the screen while the real recorder records it.
#include <gtest/gtest.h>

#include "recfile/recordingreader.h"
#include "recorder/app/resource.h"
#include "recorder/drawing/resource.h"
#include "recorder/drawing/stroke.h"
#include "tests/e2e/runningrecorder.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

namespace {

// Red is the colour of the default style, so strokes before the first choice of a colour are
// expected in it. Green is what the third colour button must give.
constexpr COLORREF Ground = RGB(90, 90, 120), Red = DrawingStyle().color, Green = RGB(30, 185, 70);

// A plain area of 400 x 300 pixels in a single colour, so that everything drawn on it stands out.
struct Scene : CWnd
{
    Scene()
    {
        OnMessage(WM_PAINT, &Scene::Paint);
        Create({.style = WS_POPUP | WS_VISIBLE, .rect = {300, 300, 700, 600}});
        UpdateWindow(*this);
    }
    void Paint() { CPaintDC(*this).FillSolidRect(ClientRect(), Ground); }
};

// Points on the pen's line, the straight line, the rectangle, the ellipse and the arrowhead, and points
// inside the rectangle and the ellipse.
const CPoint Places[] = {{60, 40}, {200, 60}, {40, 170}, {160, 170}, {348, 244}, {80, 170}, {200, 170}};

// Gives one letter for each of the places, in their order: red, green, ground or, for other
// colours, a question mark. The screen and the decoded frames are described in the same way, so
// both can be compared with the same strings.
CString Describe(const std::function<COLORREF(CPoint)>& colorAt)
{
    CString seen;
    for (const CPoint place : Places) {
        const COLORREF color = colorAt(place);
        seen += color == Red ? 'r' : color == Green ? 'g' : color == Ground ? '.' : '?';
    }
    return seen;
}

struct ScreenDrawing : testing::Test
{
    void Begin(bool wholeScreen)
    {
        if (!wholeScreen) SetRecordedRange(product, scene.WindowRect());
        // The silent sound device of the tests would be reported after some seconds.
        SetRecorderSettings(product, "BaseSettings", {{"luzhipinlv", "10"}, {"tongshiluzhishengyin", "0"}});
        SetRecorderSettings(product, "RecordDest", {{"tingzhiluxianghouzanshi", "1"}});
        // The recorder is started only here because its settings must be written before. That is
        // why it is optional.
        recorder.emplace(product, editor);
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(recorder->Panel(), IDC_DRAW)));
        recorder->Press(IDC_RECORD);
        recorder->WaitForState("Recording");
    }
    // Finds the toolbox by a button that only it should have, going through the top-level windows
    // from front to back. Returns null if there is none.
    HWND Toolbox() const
    {
        HWND window = GetTopWindow(nullptr);
        while (window && !GetDlgItem(window, IDC_CLEAR_DRAWING)) window = GetWindow(window, GW_HWNDNEXT);
        return window;
    }
    // Draws on the overlay above the scene, and waits until the line is finished. Otherwise, the next click
    // would belong to it. The points are in the scene's client area.
    void Draw(CPoint from, CPoint to) const
    {
        // The overlay has captured the mouse while a line is drawn. This can be asked from outside
        // through its thread, which is the same as the toolbox's.
        const auto isDrawing = [thread = GetWindowThreadProcessId(Toolbox(), nullptr)] {
            GUITHREADINFO info{sizeof info};
            return GetGUIThreadInfo(thread, &info) && info.hwndCapture;
        };
        // The mouse is moved relative to the desktop, so both points are converted to screen
        // coordinates first.
        for (CPoint* const point : {&from, &to}) ClientToScreen(scene, point);
        MoveMouse(GetDesktopWindow(), from);
        PressMouse();
        WaitUntil("the line to begin", isDrawing);
        MoveMouse(GetDesktopWindow(), to);
        ReleaseMouse();
        WaitUntil("the line to end", [&] { return !isDrawing(); });
    }
    void Draw(DrawingStyle::Tool tool, CPoint from, CPoint to) const
    {
        // The tool buttons have consecutive numbers in the order of the enumeration.
        Click(GetDlgItem(Toolbox(), IDC_DRAWING_TOOL + tool));
        Draw(from, to);
    }
    void WaitToSee(const CString& description) const
    {
        // `place` is a copy, so converting it doesn't change the shared list of places.
        const auto colorAt = [&](CPoint place) {
            ClientToScreen(scene, &place);
            return GetPixel(CClientDC(nullptr), place.x, place.y);
        };
        WaitUntil("the screen to show " + description, [&] { return Describe(colorAt) == description; });
    }
    // Waits until the screen shows this, and gives the recording time to capture it.
    void WaitFor(const CString& description) const
    {
        WaitToSee(description);
        // The seconds are read from the sixth character on. A text such as "0:00:07" gives 7, and
        // the wait ends at 9.
        recorder->WaitForTime(std::atoi(recorder->Text(IDC_RECORDED_TIME).substr(5).c_str()) + 2);
    }

    const Installation product;
    WaitingEditor editor;
    Scene scene;
    // Members are destroyed in reverse order, so the recorder goes first, while the scene, the
    // waiting editor and the installation still exist.
    std::optional<RunningRecorder> recorder;
};

} // namespace

TEST_F(ScreenDrawing, IsInTheRecordingUntilItIsClearedOrClosed)
{
    Begin(false);
    Click(GetDlgItem(recorder->Panel(), IDC_DRAW));
    recorder->WaitForState("Drawing");
    ASSERT_TRUE(IsWindowVisible(Toolbox())) << "there is room beside the area";
    // No tool is chosen before the first line, so this also checks that the pen is the default.
    Draw({20, 40}, {100, 40});
    Draw(DrawingStyle::Line, {160, 20}, {240, 100});
    Click(GetDlgItem(Toolbox(), IDC_DRAWING_COLOR + 2));
    // Dragged from the lower right to the upper left, to check that the corners are put in order.
    // The left edge at x = 40 then passes through {40, 170}.
    Draw(DrawingStyle::Rectangle, {120, 220}, {40, 120});
    Draw(DrawingStyle::Ellipse, {160, 120}, {240, 220});
    Click(GetDlgItem(Toolbox(), IDC_DRAWING_WIDTH + 2));
    // {348, 244} is 8 pixels beside the shaft and 36 above the tip, so only the arrowhead can
    // colour it.
    Draw(DrawingStyle::Arrow, {340, 100}, {340, 280});
    WaitFor("rrggg..");
    TakePicture(GetDesktopWindow(), "recorder-drawing");
    Click(GetDlgItem(Toolbox(), IDC_CLEAR_DRAWING));
    // A click without movement must leave a dot. It is green because clearing keeps the chosen
    // colour.
    Draw(DrawingStyle::Pen, {60, 40}, {60, 40});
    WaitFor("g......");
    PressKey(VK_ESCAPE);
    recorder->WaitForState("Recording");
    WaitFor(".......");
    recorder->Press(IDC_RECORD);

    RecordingReader reader;
    ASSERT_TRUE(reader.Open(editor.WaitForRecording()));
    CStringArray story;
    for (int frame = 0; frame < reader.video.frameCount; ++frame) {
        const DecodedFrame decoded = reader.DecodeFrame(frame);
        // The recorded range is exactly the scene's window, so the places can be used in the frame
        // without conversion.
        story.push_back(Describe([&](CPoint place) {
            Gdiplus::Color color;
            decoded.bitmap->GetPixel(place.x, place.y, &color);
            return color.ToCOLORREF();
        }));
        EXPECT_EQ(decoded.marks.key, -1) << "Esc was meant for the recorder";
    }
    // Each search starts where the last one ended, so the stages must appear in this order. Frames
    // with half-finished drawings between them are skipped. A missing stage leaves `seen` at the
    // end, and the later ones fail too.
    auto seen = story.begin();
    for (const char* stage : {"rrggg..", "g......", "......."})
        EXPECT_NE(seen = std::find(seen, story.end(), stage), story.end()) << stage;
}

TEST_F(ScreenDrawing, IsControlledByKeysAndEndsWithTheRecording)
{
    Begin(true);
    // The panel would be in the picture if the whole screen is recorded, so the recorder hides it
    // and the test goes on with keys.
    WaitUntil("the panel to make way", [&] { return !IsWindowVisible(recorder->Panel()); });
    PressKey(VK_F5);
    recorder->WaitForState("Drawing");
    EXPECT_FALSE(IsWindowVisible(Toolbox())) << "it would be recorded here";
    PressKey(VK_F3);
    WaitUntil("the toolbox", [&] { return IsWindowVisible(Toolbox()); });
    Draw(DrawingStyle::Line, {160, 20}, {240, 100});
    Draw(DrawingStyle::Rectangle, {40, 120}, {120, 220}); // works because the toolbox is above the drawing
    WaitFor(".rr....");
    // Ends the recording while the drawing is still visible; nothing clears it before.
    PressKey(VK_F8);

    RecordingReader reader;
    ASSERT_TRUE(reader.Open(editor.WaitForRecording()));
    Gdiplus::Color color;
    // The scene begins at {300, 300} of the screen, so {500, 360} is the place {200, 60} on the
    // straight line. A frame shortly before the end shows that the drawing stayed until then.
    reader.DecodeFrame(reader.video.frameCount - 5).bitmap->GetPixel(500, 360, &color);
    EXPECT_EQ(color.ToCOLORREF(), Red);
}
