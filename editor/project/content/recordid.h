// Names that no other track, effect set or list entry has.
#pragma once

#include "framework/text.h"

// 32 hexadecimal digits.
CString NewRecordId();
// 36 characters, with hyphens.
CString NewSetName();
