// The fields of an ID3v2 tag. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "framework/text.h"

struct Id3Field
{
    CString name; // as version 2.4 calls it
    std::vector<uint8_t> data;
};

// Of the tag that begins with these bytes; none when none does. What is compressed or encrypted is left out.
std::vector<Id3Field> ReadId3Fields(std::span<const uint8_t> tag);
// What a field "RVA2" says about all channels together, in decibels.
std::optional<double> Id3MasterVolume(std::span<const uint8_t> field);
// The decibels by which that tag wants the whole sound louder.
double Id3VolumeAdjustment(std::span<const uint8_t> tag);
