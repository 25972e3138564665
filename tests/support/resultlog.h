// Writes the result of each test to the file in RESULTS_FILE. If the program crashes, tests/summary finds out
// with it which tests are missing.
#pragma once

void StartResultLog();
