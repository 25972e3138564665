// Shows the help of the skinned dialogs' "?": the name of the program, and how to use the keyboard.
#pragma once

#include "framework/text.h"

void ShowKeyboardHelp(const CString& version);
