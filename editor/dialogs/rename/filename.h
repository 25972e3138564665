// Names that the user gives to files.
#pragma once

#include "framework/text.h"

// False, after a message, for a name that is empty or would lead out of its folder.
bool CheckFileName(const CString& name);
