// The settings of the frame effects as their blocks keep them, little-endian. The layouts never change, so
// fields that nothing reads keep their places.
#pragma once

#include "editor/effects/overlays/captionstyle.h"

// A whole number of a block. It may come from a damaged file: what is read stays small enough to be added to
// others.
struct Setting
{
    constexpr Setting(int32_t value = 0) : stored(value) {}
    constexpr operator int() const { return std::clamp(stored, -(1 << 16), 1 << 16); }

    int32_t stored;
};

// The shares are percent.
struct ZoomSettings
{
    Setting rate; // how much of the frame the rectangle takes: the drawing goes by the rectangle
    float tilt;
};

struct WashSettings
{
    uint8_t level, red, green, blue; // percent
    uint8_t brightness;
    uint8_t unused[19];
};

struct CheckerboardSettings
{
    ColorRef first, second;
    Setting squareSize;
    uint8_t opacity; // percent
    uint8_t unused[3];
};

struct GridSettings
{
    Setting circleSize, columns, rows;
};

struct CountSettings
{
    Setting count;
};

// How strong an effect is.
struct LevelSettings
{
    Setting level;
};

struct SketchSettings
{
    Setting penSize, contrast;
};

struct GlowSettings
{
    Setting radius, brightness, contrast;
};

struct LightSettings
{
    Setting brightness, contrast;
};

struct FilmStripSettings
{
    Setting size, speed, vertical, border;
};

using ClockSettings = StoredCaptionStyle;

struct ParticleSettings
{
    int32_t unused[2];
    Setting width, height, count;
};

struct PatternSettings
{
    int32_t unused1[2];
    Setting pattern; // of EffectLibrary::patterns
    int32_t unused2;
};

struct ReplaceColorSettings
{
    Pixel from, to;
};

struct PictureSequenceSettings
{
    Setting left, top, right, bottom;
    int32_t unused1;
    Setting count;
    int32_t unused2[2];
};

struct MirrorStripSettings
{
    uint8_t side;
    uint8_t unused[3];
    Setting depth; // percent
};

// The radius is 0 for all of the picture.
struct CircleSettings
{
    Setting radius, strength;
};

struct RadialBlurSettings
{
    Setting length, offsetX, offsetY; // percent
};

struct FlagSettings
{
    Setting depth, waves;
};

struct LightSpotSettings
{
    Setting opacity, x, y, size; // percent
};

struct BubbleSettings
{
    Setting opacity, unused, speed, smallest, largest, count;
};

struct RingSettings
{
    Setting count, x, largest, speed, shift;
};

struct WaveSettings
{
    Setting wavelength, amplitude, phase;
};

struct FlipSettings
{
    Setting leftToRight;
};

struct TurnSettings
{
    uint8_t type; // 0 to 3 are quarter turns; 4 to 7 the same, then flipped left to right
};

struct TiltSettings
{
    Setting degrees, upright;
};

struct SkewSettings
{
    Setting slopeX, slopeY, pivotX, pivotY, smooth;
};

struct SqueezeSettings
{
    Setting left, top; // percent
};

struct RotateSettings
{
    Setting degrees;
};

struct MagnifySettings
{
    float factor;
    Setting centerX, centerY; // percent: the point that stays in place
};

struct SphereSettings
{
    Setting unused1, coarse;
    int32_t unused2[4];
    Setting share;
};

struct GlassTileSettings
{
    Setting size, curvature, degrees;
};

struct BadgeSettings
{
    int32_t unused1[2];
    Setting degrees, opacity;
    int32_t unused2[3];
    Setting left, top, right, bottom; // percent of the frame
};

// Positions are measured from the frame's corner, in percent of the rectangle's size.
struct LineSettings
{
    float startX, startY;
    float endX, endY; // of the shapes: their width and height
    Setting width;
    ColorRef color;
    Setting opacity; // percent
    int32_t unused;
};

struct ShapeSettings : LineSettings
{
    int32_t unused1[12];
    ColorRef fillColor;
    int32_t unused2[4];
};

static_assert(sizeof(ZoomSettings) == 8 && sizeof(WashSettings) == 24 && sizeof(CheckerboardSettings) == 16 &&
              sizeof(ParticleSettings) == 20 && sizeof(PatternSettings) == 16 &&
              sizeof(PictureSequenceSettings) == 32 && sizeof(MirrorStripSettings) == 8 &&
              sizeof(BubbleSettings) == 24 && sizeof(TurnSettings) == 1 && sizeof(MagnifySettings) == 12 &&
              sizeof(SphereSettings) == 28 && sizeof(BadgeSettings) == 44 && sizeof(LineSettings) == 32 &&
              sizeof(ShapeSettings) == 100);
