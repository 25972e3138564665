// The settings for the preview of a transition.
#pragma once

#include <cstdint>

enum class TransitionPictureMode : int32_t
{
    Center,
    Fit,
    Stretch,
    Tile
};

struct MediaRecord
{
    TransitionPictureMode pictureMode = TransitionPictureMode::Fit;
    int32_t code = 0;
    int32_t duration = 1, hold = 3; // in units of ten ticks
};
