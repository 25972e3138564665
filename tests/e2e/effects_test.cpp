// Adds a zoom, a picture in a picture and a transition with the mouse, reopens the project, and checks the
// frames of an MP4 file.
#include <gtest/gtest.h>

#include "editor/app/resource.h"
#include "editor/panels/effects/resource.h"
#include "editor/panels/pagehost.h"
#include "editor/panels/resource.h"
#include "editor/timeline/resource.h"
#include "tests/e2e/explaining.h"
#include "tests/support/colorpictures.h"
#include "tests/support/input.h"
#include "tests/support/media.h"
#include "tests/support/picture.h"

namespace {

// Makes a film that shows one still picture of four coloured quarters. The picture is kept beside
// it, for example as "first.mp4.bmp". The checks use EXPECT because ASSERT can't be used in a
// function that returns a value.
CString MakeFilm(const CString& path, const std::array<uint32_t, 4>& quarters, int seconds)
{
    EXPECT_TRUE(WriteQuarters(path + ".bmp", quarters));
    EXPECT_EQ(0, RunFFmpeg(Format("-loop 1 -r 10 -i \"%s.bmp\" -t %d -pix_fmt yuv420p \"%s\"", path.c_str(),
                                  seconds, path.c_str())));
    return path;
}

void Add(const RunningEditor& editor, const CString& film, int64_t ms)
{
    // The play head is set first because the command to add the clip isn't given a time.
    MovePlayHead(editor, ms);
    editor.Import({film});
    ClickControl(editor, ID_ADD_TO_TIMELINE);
}

// Drags the upper left corner of the zoom's frame, so that it shows the white quarter.
void AddZoom(const RunningEditor& editor, const CString& project)
{
    SelectClip(editor, 0, 5000);
    MovePlayHead(editor, 1000);
    ClickControl(editor, IDC_PAGE_BUTTON + int(PageNumber::Effects));
    DoubleClick(WaitForControl(editor.Window(), IDC_EFFECT_CHOOSER), {40, 40});
    const HWND view = WaitForControl(editor.Window(), IDC_EFFECT_AREA);
    CRect place;
    GetWindowRect(view, &place);
    // Reads the screen, since the picture belongs to another process. The limits leave a margin
    // for colours changed by the video's compression, but exclude the green, blue and white
    // quarters.
    const auto isRed = [&](CPoint point) {
        const COLORREF color = GetPixel(CClientDC(nullptr), place.left + point.x, place.top + point.y);
        return GetRValue(color) > 160 && GetGValue(color) < 60;
    };
    CPoint corner(place.Width() * 2 / 5, place.Height() / 4);
    WaitUntil("the picture to zoom in", [&] { return isRed(corner); });
    // Goes left and then up in steps of two pixels as long as the colour stays red. The last red
    // point is the inner corner of the frame, wherever the size of the window has put it.
    for (const CPoint step : {CPoint(-2, 0), CPoint(0, -2)})
        while (isRed(corner + step)) corner = corner + step;
    // The frame's handle is just outside the red point. The target is beyond the middle in both
    // directions, so only the white quarter at the lower right remains in the frame.
    Drag(view, corner - CPoint(2, 2), {place.Width() * 3 / 5, place.Height() * 3 / 5});
    WaitUntil("the zoom's frame", [&] {
        // A left edge beyond 50 shows that the dragging has reached the saved project, and not
        // just that the effect was added.
        const auto effects = SavedProject(project).content.sequence.tracks.at(0).effectSet.entries;
        return !effects.empty() && effects[0].rect.left > 50;
    });
}

} // namespace

TEST(Effects, AZoomAPictureInPictureAndATransitionAreCreatedSavedReopenedAndProduced)
{
    const Installation product;
    const CString folder = product.folder.path;
    {
        // The editor is closed at the end of this block, so everything checked later must come
        // from the project file.
        const RunningEditor editor(product);
        editor.CloseWelcome();
        const CString project = editor.SaveAs(folder, "Lesson");
        Add(editor,
            MakeFilm(folder + "\\first.mp4", {Colors::Red, Colors::Green, Colors::Blue, Colors::White}, 12),
            0);
        WaitForClips(project, 0, 1);
        Add(editor,
            MakeFilm(folder + "\\second.mp4",
                     {Colors::Yellow, Colors::Yellow, Colors::Yellow, Colors::Yellow}, 8),
            15000);
        WaitForClips(project, 0, 2);
        // Posted because the command opens a dialog: SendMessageW would not return until it is
        // closed, and the answer below would never be given.
        PostMessageW(GetParent(WaitForControl(editor.Window(), IDC_TOOL_TRACKS)), WM_COMMAND, ID_TRACK_ADD,
                     0);
        editor.Answer(IDOK);
        Add(editor,
            MakeFilm(folder + "\\camera.mp4",
                     {Colors::Magenta, Colors::Magenta, Colors::Magenta, Colors::Magenta}, 3),
            15000);
        WaitForClips(project, 1, 1);
        // The zoom changes the selected clip on track 0, so it is added after the clips are in
        // place.
        AddZoom(editor, project);
        AddWipe(editor);
        ASSERT_EQ(editor.Exit(), 0);
    }
    const RunningEditor editor(product);
    editor.Answer(ID_RECENT_PROJECT);
    WaitForTitle("Lesson - ");
    // The camera film is visible from 15000 to 18000 ms, so the picture taken here shows it.
    MovePlayHead(editor, 16000);
    TakePicture(editor.Window(), "editor-effects");
    const CString film = Produce(editor, "Lesson");
    EXPECT_EQ(editor.Exit(), 0);

    // The point 25, 25 is in the red quarter and turns white only while the zoom enlarges the
    // white one. At 10000 ms, the left side is already yellow and the right still green, so the
    // wipe is halfway. At 16500 ms, the centre is magenta but 10, 10 is yellow, so the camera
    // covers just a part of the picture.
    ExpectColors(film, {{"before the zoom", 500, 25, 25, Colors::Red},
                        {"in the zoom", 3500, 25, 25, Colors::White},
                        {"after the zoom", 7000, 25, 25, Colors::Red},
                        {"wiped", 10000, 25, 25, Colors::Yellow},
                        {"not yet wiped", 10000, 75, 25, Colors::Green},
                        {"before the camera", 14000, 50, 50, Colors::Yellow},
                        {"the camera", 16500, 50, 50, Colors::Magenta},
                        {"beside the camera", 16500, 10, 10, Colors::Yellow},
                        {"after the camera", 19000, 50, 50, Colors::Yellow}});
}
