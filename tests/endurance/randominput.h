// Sends random clicks, drags and keys.
#pragma once

#include "tests/endurance/testedprogram.h"

// Returns the number of actions. If the program crashes or hangs, the test fails and prints the last actions.
int SendRandomInput(TestedProgram& tested, unsigned seed, int seconds);
