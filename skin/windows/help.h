// Shows the help of the skinned dialogs' "?": the name of the program, and how to use the keyboard.
#pragma once

#include "framework/text.h"

// For the programs that are in the product's folder.
inline constexpr char LicenceNote[] =
    "Vestrel is free software under the GNU General Public License, version 3 or later (LICENSE.txt). Its "
    "source code is in \"source.zip\" of Vestrel's folder, and \"licences\" has the licences of the "
    "libraries.";

void ShowKeyboardHelp(const CString& version);
void CloseKeyboardHelp(); // if it is open
