// Switches the language of the program's texts, dialogs and menus. Only English is shipped, and it is built
// into the program.
#pragma once

#include <windows.h>

#include "framework/text.h"

// The numbers 0 to 7 set the code ("eng", "fre", "ger", "spa", "itl", "jpa", "chs", "cht"); others leave it.
// Returns the library Lang\CODE.dat, which stays loaded, or null if there is none; the language then stays.
// With copyDataFiles, also replaces the program's data files by those of the language.
HMODULE SwitchLanguage(const CString& programFolder, bool copyDataFiles, int language, CString& code);
