// Motions move, scale, rotate and fade an overlay or a caption. Their time ranges from 0 to 1.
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

// Lasts until the next one starts, or until time 1.
struct MotionPathItem
{
    uint8_t kind = 0; // 1: a path of points; others set no position
    float start = 0;
    std::vector<FloatPoint> points; // fractions of the frame; -1 is the place of the overlay
};

struct MotionPreset : LibraryEntry
{
    std::vector<MotionKey> keys;
    std::vector<MotionPathItem> items;
};

struct MotionPresetLibrary
{
    // Each line contains a title, a key, a path and keyframes. The thumbnails are in the folder.
    void Load(const CStringArray& lines, const CString& folder);
    // Returns null for the first preset, which means "none", and for an unknown one.
    const MotionPreset* Find(std::string_view key) const { return ChosenEntry(entries, key); }

    std::vector<MotionPreset> entries;
};

// Both return nothing for a time outside their range.
std::optional<MotionKey> InterpolateKeyframes(float time, std::span<const MotionKey> keys);
std::optional<FloatPoint> EvaluateMotionPath(float time, std::span<const MotionPathItem> items,
                                             const PixelRect& frame, FloatPoint ownPlace);

// A motion at a given time. After time 1, it stays in its final state.
struct MotionState
{
    const MotionPreset* preset = nullptr; // null: no motion
    float time = 0;
};
constexpr int overlayMotionMs = 5000; // A caption's motion lasts as long as the caption.

// An overlay after the motion has been applied.
struct MovedOverlay
{
    PixelRect rect;    // empty if it isn't visible
    int angle = 0;     // around the centre of the rectangle
    int opacity = 255; // 0 to 255
    float scale = 1;   // the change of its width
};
MovedOverlay ApplyMotion(const MotionState& motion, const PixelRect& rect, const PixelRect& frame);
