// Motions move, scale, turn and fade an overlay or a caption. Their time runs from 0 to 1.
#pragma once

#include <optional>
#include <span>

#include "editor/effects/libraryentry.h"
#include "editor/effects/pixels/geometry.h"

struct MotionKey
{
    float time = 0, horizontalScale = 1, verticalScale = 1;
    int angle = 0;     // degrees
    int opacity = 100; // percent
};

// It lasts until the next one starts; the last lasts 1.
struct MotionPathItem
{
    uint8_t kind = 0; // 1 is a path of points; others give no position
    float start = 0;
    std::vector<FloatPoint> points; // fractions of the frame; -1 is the overlay's own place
};

struct MotionPreset : LibraryEntry
{
    std::vector<MotionKey> keys;
    std::vector<MotionPathItem> items;
};

struct MotionPresetLibrary
{
    // Lines of title, key, path and keys. The thumbnails lie in the folder.
    void Load(const CStringArray& lines, const CString& folder);
    // Null for the first preset, which stands for none, and for one that is unknown.
    const MotionPreset* Find(std::string_view key) const { return ChosenEntry(entries, key); }

    std::vector<MotionPreset> entries;
};

// Both give nothing for a time that they do not cover.
std::optional<MotionKey> InterpolateKeyframes(float time, std::span<const MotionKey> keys);
std::optional<FloatPoint> EvaluateMotionPath(float time, std::span<const MotionPathItem> items,
                                             const PixelRect& frame, FloatPoint ownPlace);

// A motion at one moment. From time 1 on its end state holds.
struct MotionState
{
    const MotionPreset* preset = nullptr; // null stands still
    float time = 0;
};
constexpr int overlayMotionMs = 5000; // a caption's motion lasts as long as the caption

// Where a motion has taken an overlay.
struct MovedOverlay
{
    PixelRect rect;    // empty when it is out of sight
    int angle = 0;     // about the rectangle's centre
    int opacity = 255; // 0 to 255
    float scale = 1;   // of its width
};
MovedOverlay ApplyMotion(const MotionState& motion, const PixelRect& rect, const PixelRect& frame);
