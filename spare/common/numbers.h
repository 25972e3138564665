// Small calculations, and the start of random numbers.
#pragma once

#include <windows.h>
#include <optional>

// Each thread has its own sequence of random numbers. Without a seed, the current time is used.
void SeedRandom(std::optional<int> seed = {});

int FloorPowerIndex(int value, int base); // 3 for 10 and base 2; -1 for a value below 1
double PointDistance(int x1, int y1, int x2, int y2);
bool RectContains(const RECT& inner, const RECT& outer); // The edges may touch.
