// Writes how each test ends to the file named in RESULTS_FILE, line by line: tests/summary finds out from it
// what a program that died has left undone.
#pragma once

void StartResultLog();
