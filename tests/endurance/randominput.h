// Random clicks, drags and keys.
#pragma once

#include "tests/endurance/testedprogram.h"

// Returns the number of its deeds. A crash or a hang fails the test and names the last ones.
int SendRandomInput(TestedProgram& tested, unsigned seed, int seconds);
