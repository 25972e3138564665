// Reads the fields of an ID3v2 tag. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "framework/text.h"

struct Id3Field
{
    CString name; // as in version 2.4
    std::vector<uint8_t> data;
};

// Reads the tag at the start of these bytes, if there is one. Skips compressed and encrypted fields.
std::vector<Id3Field> ReadId3Fields(std::span<const uint8_t> tag);
// Returns the decibels for all channels in an "RVA2" field.
std::optional<double> Id3MasterVolume(std::span<const uint8_t> field);
// Returns by how many decibels the tag changes the volume.
double Id3VolumeAdjustment(std::span<const uint8_t> tag);
