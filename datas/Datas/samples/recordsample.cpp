// RecordSample FOLDER SCREEN.png: writes the sample recording, which shows how a task is added to a list. As
// in a real recording, the cursor and its clicks are stored separately from the pictures.
#include <cmath>

#include "audio/captureparams.h"
#include "framework/dc.h"
#include "framework/font.h"
#include "framework/gdiplussession.h"
#include "framework/wide.h"
#include "recfile/overlays/dibcanvas.h"
#include "recfile/recordingwriter.h"

namespace {

constexpr int Rate = 15, Width = 1280, Height = 720;
// In seconds. Typing the 25 letters of Task takes about 2.8 seconds, so the text is complete
// before the cursor leaves the field at 5.
constexpr double FieldClick = 1.5, TypingStart = 2, LettersASecond = 9, ButtonClick = 6, End = 9;
constexpr std::string_view Task = "Record the first tutorial";

// Finds the two points of the way around this time and places the cursor between them. The times
// must rise, and the last one must not be less than the requested time, or the search would run
// past the end. Two equal positions in a row let the cursor rest.
CursorState CursorAt(double time)
{
    constexpr struct
    {
        double time, x, y;
    } way[]{{0, 760, 560},    {FieldClick - 0.2, 720, 156},
            {5, 720, 156},    {ButtonClick - 0.2, 1186, 164},
            {6.6, 1186, 164}, {8, 660, 500},
            {End, 660, 500}};
    const auto* to = way + 1;
    while (to->time < time) ++to;
    const auto* const from = to - 1;
    // Makes the cursor start and stop gently: after a quarter of the time, it has covered only
    // about 0.16 of the distance.
    const double part = (time - from->time) / (to->time - from->time), eased = part * part * (3 - 2 * part);
    CursorState cursor{.shape = 0};
    cursor.x = int(std::lerp(from->x, to->x, eased));
    cursor.y = int(std::lerp(from->y, to->y, eased));
    for (const double click : {FieldClick, ButtonClick})
        if (time >= click && time < click + 0.25) cursor.click = CursorState::LeftClick;
    return cursor;
}

// Draws only what differs from the screenshot. The first click brings the typed text and a caret.
// The second one brings the new list entry instead, so the field looks as in the screenshot again.
void DrawWork(const CDC& dc, double time)
{
    constexpr UINT format = DT_SINGLELINE | DT_VCENTER;
    constexpr COLORREF blue = RGB(74, 99, 240);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, RGB(29, 32, 51));
    if (time >= ButtonClick) {
        dc.FillSolidRect({320, 460, 1220, 528}, RGB(255, 255, 255));
        dc.FillSolidRect({320, 460, 326, 528}, blue);
        dc.DrawText(Task, CRect(350, 460, 1220, 528), format);
    } else if (time >= FieldClick) {
        // Without the lower limit, a time before TypingStart would become a huge length and show
        // the whole text. At 3 seconds, 9 letters are visible.
        const std::string_view typed =
            Task.substr(0, size_t(std::max(0.0, time - TypingStart) * LettersASecond));
        dc.DrawText(typed, CRect(340, 124, 1040, 180), format);
        dc.FillSolidRect(CRect({341 + int(dc.TextSize(typed).cx), 139}, {2, 27}), blue);
    }
}

} // namespace

int wmain(int count, wchar_t** arguments)
{
    const GdiplusSession gdiplus;
    // With a wrong number of arguments, screen stays null, and the program ends before it reads a
    // missing folder.
    const ImagePtr screen = count == 3 ? LoadImageFromFile(Narrow(arguments[2])) : nullptr;
    RecordingWriter writer;
    if (!screen || !writer.Open({.outputPath = Narrow(arguments[1]) + "\\My first recording.wqz",
                                 .frameRate = Rate,
                                 .width = Width,
                                 .height = Height,
                                 .cursorPresent = true}))
        return 1;
    writer.AddCursorPicture(LoadCursorW(nullptr, IDC_ARROW));

    DibCanvas ground(CSize(Width, Height)), canvas(ground.Size());
    DrawImageToDC(ground, screen.get(), 0, 0, Width, Height);
    const CFont font = MakeFont({.face = "Arial", .points = 22}, 72);
    const SelectGuard select(canvas, font);
    // Writes 135 frames. The last one is at about 8.93 seconds, within the way of the cursor.
    for (int frame = 0; frame < End * Rate; ++frame) {
        const double time = double(frame) / Rate;
        // Restores the whole background, so that the previous caret and text don't remain.
        BitBlt(canvas, 0, 0, Width, Height, ground, 0, 0, SRCCOPY);
        DrawWork(CDC(canvas), time);
        // GDI may delay its drawing, so this completes it before the pixels are read directly.
        GdiFlush();
        if (!writer.AddFrame(canvas.Pixels().data(), Width * 4, CursorAt(time))) return 1;
    }
    return writer.Close() ? 0 : 1;
}
