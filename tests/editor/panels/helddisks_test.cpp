// A disk that doesn't respond must not stop the editor. Each test holds a file that the user has chosen, and
// lets go of it only after a window has offered to cancel.
#include "editor/dialogs/cursors/resource.h"
#include "editor/panels/callouts/resource.h"
#include "editor/panels/cursors/resource.h"
#include "editor/panels/resource.h"
#include "editor/timeline/resource.h"
#include "framework/thread.h"
#include "tests/editor/panels/listeditor.h"
#include "tests/support/heldfolder.h"

namespace {

class HeldDisks : public EditorWithClips
{
protected:
    // Calls the function while the disk doesn't respond. The user cancels, or waits for the disk.
    void Use(bool waits, const std::function<void()>& function)
    {
        HeldFolder disk(picture);
        WhenItTakesLong([&](ProgressDialog& progress) {
            if (waits) return disk.Release();
            TakePicture(progress, "loading");
            progress.job->isCancelled = true;
        });
        function();
    }

    const CString picture = folder.path + "\\quarters.bmp"; // of the first clip
};

} // namespace

TEST_F(HeldDisks, DelayThePictureOfACallout)
{
    Window().TaskPane().ChoosePage(PageNumber::Callouts);
    PageCommand(ID_ADD_CALLOUT);
    for (const bool waits : {false, true}) {
        chosenFiles = {picture};
        Use(waits, [&] { PageCommand(ID_IMAGE_FILLING); });
        EXPECT_EQ(Project().Content().callouts.at(0).imagePath, waits ? picture : "");
    }
    EXPECT_EQ(TakeMessages(), "");
}

TEST_F(HeldDisks, DelayTheCursorFromAFile)
{
    Window().TaskPane().ChoosePage(PageNumber::CursorEffects);
    PageCommand(ID_ADD_CURSOR_EFFECT);
    for (const bool waits : {false, true}) {
        WhenDialogOpens([&](CWnd& dialog) {
            Click(dialog.Item(IDC_IMPORTED_CURSOR));
            chosenFiles = {picture};
            Use(waits, [&] { dialog.Send(WM_COMMAND, IDC_IMPORT_CURSOR); });
            dialog.Send(WM_COMMAND, IDOK);
        });
        PageCommand(ID_EDIT_CURSOR_EFFECT);
        EXPECT_EQ(Project().Content().cursorEffects.at(0).cursorImage.IsEmpty(), !waits);
    }
    EXPECT_EQ(TakeMessages(), "");
}

TEST_F(HeldDisks, DelayThePropertiesOfAPicture)
{
    Project().Select({ElementKind::Item, 0, 0});
    bool isOpen = false;
    for (const bool waits : {false, true})
        Use(waits, [&] {
            if (waits)
                WhenDialogOpens([&](CWnd& dialog) {
                    isOpen = true;
                    dialog.Send(WM_COMMAND, IDCANCEL);
                });
            Find<TimelineWindow>(Window())->Send(WM_COMMAND, IDC_TOOL_PROPERTIES);
            EXPECT_EQ(isOpen, waits);
        });
}
