// The commands of a picture editor, by their numbers, on one image.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "editor/effects/spare/resampling.h"

struct ImageOperationHost
{
    // Does nothing for a number that stands for no operation.
    void RunOperation(int operation);

    PixelImage image;
    std::vector<FloatPoint> points; // go along when the image is turned by a right angle
    // The colour of the image that stands for nothing, as in a GIF.
    std::optional<Pixel> transparentColor;

    // What some of the operations are to do.
    struct
    {
        int bits = 8;           // 1, 4 or 8
        bool ownPalette = true; // else the usual colours of so many bits
        bool diffuse = false;   // spreads what a colour is off over its neighbours
        int colors = 256;
    } reduction;
    int raisedBits = 32;      // 32 give the image an alpha channel
    bool orderedDots = false; // when the image becomes black and white; else the same spreading
    struct
    {
        int level = 128;
        bool keepsDark = false; // only what is brighter becomes white
    } threshold;
    enum ColorMode
    {
        ShiftColors,
        ColorizeImage,
        Solarize
    };
    struct
    {
        ColorMode mode = ShiftColors;
        int hue = 0, saturation = 0, blend = 100; // percent
        int level = 128;
        bool linked = true;
        int red = 0, green = 0, blue = 0;
    } color;
    struct
    {
        std::vector<int> weights{0, 0, 0, 0, 1, 0, 0, 0, 0}; // 3 x 3 or 5 x 5, row by row
        int divisor = 1, offset = 0;
    } kernel;
    std::array<double, 3> gamma{1, 1, 1}; // red, green, blue
    struct
    {
        double gainX = 0, gainY = 0;
        int pivotX = 0, pivotY = 0;
        bool interpolate = true;
    } skew;
    struct
    {
        int width = 0, height = 0;
        bool centerX = true, centerY = true;
        Pixel background = opaqueBlack;
        bool usesTransparentColor = false; // in place of the background, where the image has one
        // What each side gets or, below 0, loses; the four numbers above then don't count.
        std::optional<PixelRect> margins;
    } canvas;
    Rotation rotation;
    struct
    {
        int width = 0, height = 0;
        enum
        {
            Fast,
            Smooth,
            Averaged, // when both sides shrink
            // The interpolations follow in their order.
            FirstInterpolation
        };
        int mode = Smooth;
    } size;
    int64_t seed = 0; // of the operations that use random numbers
};
