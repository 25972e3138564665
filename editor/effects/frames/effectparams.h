// The settings of one effect of the timeline, as projects keep them: a block of bytes whose layout depends on
// the effect. It holds no addresses. effectsettings.h names its fields.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <span>
#include <vector>

#include "editor/effects/frames/effectid.h"
#include "framework/text.h"

struct EffectParams
{
    // The block as the effect's record of effectsettings.h. What a shorter block lacks is 0, or is not
    // written.
    template<class Settings>
    Settings As() const
    {
        std::array<uint8_t, sizeof(Settings)> bytes{};
        std::copy_n(block.begin(), std::min(block.size(), bytes.size()), bytes.begin());
        return std::bit_cast<Settings>(bytes);
    }
    template<class Settings>
    void Store(const Settings& settings)
    {
        const auto bytes = std::bit_cast<std::array<uint8_t, sizeof(Settings)>>(settings);
        std::copy_n(bytes.begin(), std::min(block.size(), bytes.size()), block.begin());
    }

    // One field, for the rows of effectrows.h. Beyond the block's end there are zeros, and nothing is
    // written.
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
