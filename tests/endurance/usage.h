// Measures the resources that a process uses.
#pragma once

#include "tests/e2e/program.h"

struct Usage
{
    int megabytes = 0, gdiObjects = 0, handles = 0, threads = 0;
};

Usage UsageOf(const Program& program);
