#include "skin/windows/help.h"

#include "skin/skinhost.h"
#include "skin/windows/skinmessagebox.h"

void ShowKeyboardHelp(const CString& version)
{
    SkinMessageBox box(GetActiveWindow());
    box.lines = {
        SkinHost::Get().Look().productName + " " + version,
        "Tab goes to the next control, Shift+Tab to the one before. The arrow keys move within a "
        "list, a slider or a group of choices.",
        "Space presses the control that has the focus, Enter the highlighted button. Esc closes a dialog.",
        "The licences of the libraries lie in the program's folder \"licences\"."};
    box.lineKinds = {SkinMessageBox::Heading};
    box.DoModal();
}
