// Random numbers and unique names.
#pragma once

#include "framework/text.h"

// Returns a new text each time, such as "6F9619FF-8B86-D011-B42D-00C04FC964FF".
CString NewGuidString();

// Each thread has its own sequence of random numbers.
int RandomInRange(int low, int high); // including both limits
