// The layouts of the frame effects' settings in little-endian byte order. Projects store them, so neither
// they nor the meaning of a value may change, and unused fields keep their places. For example, a blur with
// the same level must not become weaker.
#pragma once

#include "editor/effects/overlays/captionstyle.h"

// An integer in a block. It may come from a damaged file, so the value is limited to prevent
// overflows.
struct Setting
{
    constexpr Setting(int32_t value = 0) : stored(value) {}
    constexpr operator int() const { return std::clamp(stored, -(1 << 16), 1 << 16); }

    int32_t stored;
};

// The values are percentages.
struct ZoomSettings
{
    Setting rate; // only for display; drawing uses the rectangle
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

// The strength of an effect.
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
    Setting pattern; // index in EffectLibrary::patterns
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

// A radius of 0 stands for the whole picture.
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
    uint8_t type; // 0 to 3: quarter turns; 4 to 7: the same, then flipped horizontally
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
    Setting centerX, centerY; // percent: the fixed point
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

// Positions count from the corner of the frame, in percent of the rectangle's size.
struct LineSettings
{
    float startX, startY;
    float endX, endY; // for shapes: the width and height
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

// With another size, all projects would lose the chosen settings of these effects.
static_assert(sizeof(ZoomSettings) == 8 && sizeof(WashSettings) == 24 && sizeof(CheckerboardSettings) == 16 &&
              sizeof(GridSettings) == 12 && sizeof(CountSettings) == 4 && sizeof(LevelSettings) == 4 &&
              sizeof(SketchSettings) == 8 && sizeof(GlowSettings) == 12 && sizeof(LightSettings) == 8 &&
              sizeof(FilmStripSettings) == 16 && sizeof(ParticleSettings) == 20 &&
              sizeof(PatternSettings) == 16 && sizeof(ReplaceColorSettings) == 8 &&
              sizeof(PictureSequenceSettings) == 32 && sizeof(MirrorStripSettings) == 8 &&
              sizeof(CircleSettings) == 8 && sizeof(RadialBlurSettings) == 12 && sizeof(FlagSettings) == 8 &&
              sizeof(LightSpotSettings) == 16 && sizeof(BubbleSettings) == 24 && sizeof(RingSettings) == 20 &&
              sizeof(WaveSettings) == 12 && sizeof(FlipSettings) == 4 && sizeof(TurnSettings) == 1 &&
              sizeof(TiltSettings) == 8 && sizeof(SkewSettings) == 20 && sizeof(SqueezeSettings) == 8 &&
              sizeof(RotateSettings) == 4 && sizeof(MagnifySettings) == 12 && sizeof(SphereSettings) == 28 &&
              sizeof(GlassTileSettings) == 12 && sizeof(BadgeSettings) == 44 && sizeof(LineSettings) == 32 &&
              sizeof(ShapeSettings) == 100);
