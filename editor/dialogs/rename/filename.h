// Checks file names that the user has typed.
#pragma once

#include "framework/text.h"

// Shows a message and returns false if the name is empty or refers to another folder.
bool CheckFileName(const CString& name);
