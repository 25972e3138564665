// Imports films with different aspect ratios and checks the frames of an MP4 file.
#include <gtest/gtest.h>

#include "editor/timeline/resource.h"
#include "editor/panels/resource.h"
#include "tests/e2e/explaining.h"
#include "tests/support/colorpictures.h"
#include "tests/support/media.h"
#include "tests/support/picture.h"

TEST(Shapes, FilmsKeepTheirAspectRatioInAnyFrame)
{
    const Installation product;
    const CString folder = product.folder.path;
    // The first two films have square pixels. The third has 720 x 576 pixels, a ratio of 1.25, but
    // is marked to be shown as 16:9, so an editor that only counts pixels would show it too
    // narrow.
    const struct
    {
        const char *name, *color, *options;
    } films[]{{"wide.mp4", "red", "-vf scale=640:360,setsar=1"},
              {"phone.mp4", "yellow", "-vf scale=360:640,setsar=1"},
              {"television.mpg", "magenta", "-vf scale=720:576 -aspect 16:9 -c:v mpeg2video"}};
    const RunningEditor editor(product);
    editor.CloseWelcome();
    const CString project = editor.SaveAs(folder, "Shapes");
    for (size_t i = 0; i < std::size(films); ++i) {
        const CString path = folder + "\\" + films[i].name;
        ASSERT_EQ(RunFFmpeg(Format("-f lavfi -i color=%s:s=64x36:r=25:d=4 %s -pix_fmt yuv420p \"%s\"",
                                   films[i].color, films[i].options, path.c_str())),
                  0);
        // Gives 500, 4500 and 8500, each within the four seconds that the next film is to fill.
        MovePlayHead(editor, int64_t(i) * 4000 + 500);
        editor.Import({path});
        ClickControl(editor, ID_ADD_TO_TIMELINE);
        // The next film must not be added before this one is in the project, or the order would be
        // uncertain.
        WaitForClips(project, 0, i + 1);
    }
    MovePlayHead(editor, 6000);
    TakePicture(editor.Window(), "editor-shapes");
    const CString film = Produce(editor, "Shapes");
    EXPECT_EQ(editor.Exit(), 0);

    // The times are the middles of the three films. A portrait film leaves black at its sides but
    // reaches the top, while the television film has to reach the left edge and the top.
    ExpectColors(film, {{"the first film", 2000, 3, 50, Colors::Red},
                        {"beside the phone's", 6000, 25, 50, Colors::Black},
                        {"the phone's", 6000, 50, 3, Colors::Yellow},
                        {"of television", 10000, 2, 50, Colors::Magenta},
                        {"of television", 10000, 50, 2, Colors::Magenta}});
}
