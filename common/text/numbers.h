// Chance, unique names and small sums.
#pragma once

#include <windows.h>
#include <optional>

#include "framework/text.h"

// A new text each time, such as "6F9619FF-8B86-D011-B42D-00C04FC964FF": names for temporary files.
CString NewGuidString();

// The sequence of random numbers belongs to the thread. It begins at the time of day without a seed.
void SeedRandom(std::optional<int> seed = {});
int RandomInRange(int low, int high); // both included

int FloorPowerIndex(int value, int base); // 3 for 10 and base 2; -1 for a value below 1
double PointDistance(int x1, int y1, int x2, int y2);
bool RectContains(const RECT& inner, const RECT& outer); // edges may touch
