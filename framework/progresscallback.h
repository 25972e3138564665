// The function that a long job reports its progress to.
#pragma once

#include <functional>

// Gets the finished share of the work, from 0 to 1. Returns false to stop the work.
using ProgressCallback = std::function<bool(double)>;
