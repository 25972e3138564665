// The settings of an effect on the timeline, as projects store them: a block of bytes whose layout depends on
// the effect. It contains no pointers. effectsettings.h defines the layouts.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <span>
#include <vector>

#include "framework/text.h"

struct EffectParams
{
    // Read and write the block as one of the structs in effectsettings.h. If the block is too short, missing
    // fields read as 0 and aren't written.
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

    // Read and write a single field for effectrows.h. Fields after the end of the block read as 0 and aren't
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
    CString picturePath;        // only for effects with an EffectRow::ImageFile
};

// Returns the settings of a new effect, or nothing for an id without settings.
EffectParams DefaultEffectParams(int id);

// Returns the bytes that follow the effect in the project's file: the block and the path of the picture.
std::vector<uint8_t> StoreEffectParams(const EffectParams& params);
// Returns the defaults if the bytes don't match the effect.
EffectParams ReadEffectParams(int id, std::span<const uint8_t> stored);
