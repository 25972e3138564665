// How a film may differ from the pictures that it is made of.
#pragma once

#include "framework/geometry.h"

struct FilmChoices
{
    CSize size;         // with even sides; none keeps that of the pictures
    int rateFactor = 1; // each picture becomes so many frames
    bool isCoarse = false;
};
