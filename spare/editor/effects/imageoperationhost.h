// Runs the numbered commands of an image editor on one image.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "spare/editor/effects/colorreduction.h"
#include "spare/editor/effects/resampling.h"

struct ImageOperationHost
{
    // Does nothing for an unknown number.
    void RunOperation(int operation);

    PixelImage image;
    std::vector<FloatPoint> points; // are moved when the image is rotated by a right angle
    // The colour of the image that stands for transparent pixels, as in a GIF file.
    std::optional<Pixel> transparentColor;

    // The parameters of the operations.
    struct
    {
        int bits = 8;           // 1, 4 or 8
        bool ownPalette = true; // not for 1 bit; otherwise the standard colours for this number of bits
        Diffusion diffusion = Diffusion::None;
        int colors = 256;
    } reduction;
    int raisedBits = 32; // 32 bits give the image an alpha channel
    // When converting to black and white. None draws dots in a regular pattern.
    Diffusion dithering = Diffusion::FloydSteinberg;
    struct
    {
        int level = 128;
        bool keepsDark = false; // only brighter pixels become white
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
        std::vector<int> weights{0, 0, 0, 0, 1, 0, 0, 0, 0}; // 3 x 3 or 5 x 5, in rows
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
        bool usesTransparentColor = false; // instead of the background, if the image has one
        // Pixels to add on each side, or to remove if negative. Replaces the numbers above.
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
            Averaged, // used if both sides become smaller
            // The values of Interpolation follow in their order.
            FirstInterpolation
        };
        int mode = Smooth;
    } size;
    int64_t seed = 0; // for operations that use random numbers
};
