// The differences between a film and the pictures from which it is made.
#pragma once

#include "framework/geometry.h"

struct FilmChoices
{
    CSize size;             // with even numbers; empty: that of the pictures
    bool stretches = false; // the pictures to another shape, instead of adding bars
    int rateFactor = 1;     // how many frames each picture becomes
    bool isCoarse = false;
};
