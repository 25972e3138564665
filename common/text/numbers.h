// Random numbers, unique names and small calculations.
#pragma once

#include <windows.h>
#include <optional>

#include "framework/text.h"

// Returns a new text each time, such as "6F9619FF-8B86-D011-B42D-00C04FC964FF".
CString NewGuidString();

// Each thread has its own sequence of random numbers. Without a seed, the current time is used.
void SeedRandom(std::optional<int> seed = {});
int RandomInRange(int low, int high); // including both limits

int FloorPowerIndex(int value, int base); // 3 for 10 and base 2; -1 for a value below 1
double PointDistance(int x1, int y1, int x2, int y2);
bool RectContains(const RECT& inner, const RECT& outer); // The edges may touch.
