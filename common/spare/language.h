// Makes another language that of the program's texts, dialogs and menus. Only English is shipped, which is
// the program's own.
#pragma once

#include <windows.h>

#include "framework/text.h"

// The numbers 0 to 7 set the code ("eng", "fre", "ger", "spa", "itl", "jpa", "chs", "cht"); with any other it
// stays. Gives the library Lang\CODE.dat, which stays loaded; null when there is none, and the texts stay
// then. The language's data files take the place of those that the program reads, if that is asked for.
HMODULE SwitchLanguage(const CString& programFolder, bool copyDataFiles, int language, CString& code);
