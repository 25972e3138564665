// Creates unique ids for tracks, effect sets and list entries.
#pragma once

#include "framework/text.h"

// Returns 32 hexadecimal digits.
CString NewRecordId();
// Returns 36 characters including hyphens.
CString NewSetName();
