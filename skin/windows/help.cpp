/*
 * Shows the keyboard help in a modal message box and lets other code close it while the box's own
 * loop is still running.
 */
#include "skin/windows/help.h"

#include <utility>

#include "skin/skinhost.h"
#include "skin/windows/skinmessagebox.h"

static SkinMessageBox* shownHelp = nullptr; // the frontmost one, which can open another one with its "?"

void ShowKeyboardHelp(const CString& version)
{
    SkinMessageBox box(GetActiveWindow());
    box.lines = {
        SkinHost::Get().Look().productName + " " + version,
        "Tab goes to the next control, Shift+Tab to the one before. The arrow keys move within a "
        "list, a slider or a group of choices.",
        "Space presses the control that has the focus, Enter the highlighted button. Esc closes a dialog.",
        "F10 opens the main menu, and F6 goes from the page to the preview and the timeline. There the up "
        "and down keys choose a track, Enter what is at the play-head, and the menu key what to do with it.",
        LicenceNote};
    // Gives a kind only to the first line; the box treats the rest as wrapped text.
    box.lineKinds = {SkinMessageBox::Heading};
    // The pointer is to a local box, so the one below must be back in place before this function
    // returns.
    SkinMessageBox* const below = std::exchange(shownHelp, &box);
    box.DoModal();
    shownHelp = below;
}

void CloseKeyboardHelp()
{
    if (shownHelp) shownHelp->EndDialog(IDCANCEL);
}
