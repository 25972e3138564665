// Adds music to the media library, restarts the editor, and produces a film with it.
#include <gtest/gtest.h>

#include <cmath>

#include "editor/app/resource.h"
#include "editor/dialogs/audio/resource.h"
#include "editor/panels/library/resource.h"
#include "editor/panels/pagehost.h"
#include "editor/panels/resource.h"
#include "framework/file.h"
#include "tests/e2e/editing.h"
#include "tests/support/input.h"
#include "tests/support/media.h"

namespace {

// Decodes a fifth of a second with FFmpeg's tool and returns the largest sample.
double PeakAround(const CString& path, double seconds)
{
    // The file has no header, only samples of 16 bits with the low byte first. The range is
    // centred: for second 1, it goes from 0.9 to 1.1.
    const CString raw = path + ".raw";
    RunFFmpeg(
        Format("-i \"%s\" -ss %g -t 0.2 -vn -f s16le \"%s\"", path.c_str(), seconds - 0.1, raw.c_str()));
    const CString bytes = ReadWholeFile(raw).value_or("");
    int peak = -1;
    // The high byte carries the sign and the low one does not: 0x34 0x12 gives 18 * 256 + 52 =
    // 4660. An odd last byte is left out.
    for (size_t i = 0; i + 1 < bytes.size(); i += 2)
        peak = std::max(peak, std::abs(int8_t(bytes[i + 1]) * 256 + uint8_t(bytes[i])));
    return peak;
}

void ShowLibrary(const RunningEditor& editor)
{
    // The buttons of the pages have consecutive ids, in the order of the page numbers.
    ClickControl(editor, IDC_PAGE_BUTTON + int(PageNumber::MediaLibrary));
}

// Sets the focus to the library's tree by clicking its first row, and presses the keys.
void PressKeys(const RunningEditor& editor, std::initializer_list<WORD> keys)
{
    Click(WaitForControl(editor.Window(), IDC_LIBRARY_TREE), {40, 30});
    for (const WORD key : keys) PressKey(key);
}

} // namespace

// Three runs of the editor share one installation: the first replaces a damaged library and
// imports the music, the second puts it on the timeline and changes its sound, and the third
// produces the film from the reopened project.
TEST(Sounds, MusicOfTheLibraryIsProducedWithItsVolumeSpeedAndFade)
{
    const Installation product;
    const CString music = product.folder.path + "\\Музыка.wav", library = product.path + "\\Medias.mlb";
    ASSERT_EQ(RunFFmpeg("-f lavfi -i sine=440:d=16 -ac 2 \"" + music + "\""), 0);
    ASSERT_TRUE(ReplaceWholeFile(library, CString(2000, 'x')));
    {
        const RunningEditor editor(product);
        editor.CloseWelcome();
        ShowLibrary(editor);
        editor.Answer(IDC_MESSAGE_FIRST); // the message says that the library was damaged
        PressKeys(editor, {VK_HOME});
        editor.Import({music});
        ASSERT_EQ(editor.Exit(), 0);
    }
    EXPECT_EQ(ReadWholeFile(library + ".damaged"), CString(2000, 'x'));
    {
        const RunningEditor editor(product);
        editor.CloseWelcome();
        const CString project = editor.SaveAs(product.folder.path, "Lesson");
        ShowLibrary(editor);
        // Goes to the first row, opens it, and moves down to the music that the first run has
        // imported.
        PressKeys(editor, {VK_HOME, VK_RIGHT, VK_DOWN});
        ClickControl(editor, ID_ADD_TO_TIMELINE);
        WaitForClips(project, 1, 1);
        DoubleClick(GetDesktopWindow(), PointOnTimeline(editor, 1, 8000));
        // The keys go to whatever has the focus, so the dialog must be ready before they are
        // pressed.
        WaitForControl(editor.Dialog(), IDC_AUDIO_ITEM_OK);
        // End moves each of the three controls to its highest value, and Tab goes to the next one.
        // The saved settings below confirm the values and the order.
        for (const WORD key : {VK_END, VK_TAB, VK_END, VK_TAB, VK_END}) PressKey(key);
        editor.Answer(IDC_AUDIO_ITEM_OK);
        ASSERT_EQ(editor.Exit(), 0);
        ASSERT_EQ(SavedProject(project).Clips(1).at(0).audioLevels,
                  (AudioItemSettings{.volume = 200, .speed = 200, .fadeIn = 500}));
    }
    const RunningEditor editor(product);
    editor.Answer(ID_RECENT_PROJECT);
    WaitForTitle("Lesson - ");
    const CString film = Produce(editor, "Lesson");
    EXPECT_EQ(editor.Exit(), 0);
    const double source = PeakAround(music, 1);
    // At double speed, 16 seconds of music last 8, so second 9 is silent. At 6.5 the doubled
    // volume is reached, and at 2.4 the fade is about halfway there. The levels are relative to
    // the peak of the unchanged music.
    for (const auto& [seconds, level] : {std::pair{2.4, 1.0}, {6.5, 2.0}, {9.0, 0.0}})
        EXPECT_NEAR(PeakAround(film, seconds) / source, level, 0.15) << seconds;
}
