// The settings of one effect of the timeline: a block of bytes whose layout depends on the effect's id. It
// holds no addresses. The rows of effectrows.h say what the user can change in it.
#pragma once

#include <cstring>
#include <span>
#include <vector>

#include "framework/text.h"

constexpr int effectCount = 109, zoomEffectId = 0, closeUpEffectId = 6, particlesEffectId = 21;

struct EffectParams
{
    // Beyond the block's end there are zeros, and nothing is written.
    template<class Value = int32_t>
    Value Get(size_t offset) const
    {
        Value value{};
        if (offset + sizeof value <= block.size()) std::memcpy(&value, &block[offset], sizeof value);
        return value;
    }
    template<class Value>
    void Set(size_t offset, const Value& value)
    {
        if (offset + sizeof value <= block.size()) std::memcpy(&block[offset], &value, sizeof value);
    }
    bool operator==(const EffectParams&) const = default;

    std::vector<uint8_t> block; // empty for an effect without settings
    CString picturePath;        // of the particles
};

// What a new effect gets; nothing for an id that has no settings or does not exist.
EffectParams DefaultEffectParams(int id);

// The bytes that follow the effect's record in the project's file: the block, then the picture's path.
std::vector<uint8_t> StoreEffectParams(const EffectParams& params);
// Bytes that do not fit the id give its defaults.
EffectParams ReadEffectParams(int id, std::span<const uint8_t> stored);
