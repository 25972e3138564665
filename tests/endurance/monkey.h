// Random clicks, drags and keys.
#pragma once

#include "tests/endurance/subject.h"

// Returns the number of its deeds. A crash or a hang fails the test and names the last ones.
int LetMonkeyLoose(Subject& subject, unsigned seed, int seconds);
