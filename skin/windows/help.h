// What the "?" of the skinned dialogs shows: which program this is and how the keyboard leads through it.
#pragma once

#include "framework/text.h"

void ShowKeyboardHelp(const CString& version);
