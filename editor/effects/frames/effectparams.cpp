/*
 * Converts settings to the bytes in a project and back. The default block determines how many
 * bytes belong to the block; the rest is the picture's path.
 */
#include "editor/effects/frames/effecttype.h"

EffectParams DefaultEffectParams(int id)
{
    const EffectType* type = FindEffectType(id);
    return type ? type->params : EffectParams();
}

std::vector<uint8_t> StoreEffectParams(const EffectParams& params)
{
    std::vector<uint8_t> stored = params.block;
    stored.insert(stored.end(), params.picturePath.begin(), params.picturePath.end());
    return stored;
}

EffectParams ReadEffectParams(int id, std::span<const uint8_t> stored)
{
    EffectParams params = DefaultEffectParams(id);
    const size_t length = params.block.size();
    const bool hasPicture = std::ranges::count(EffectRows(id), EffectRow::ImageFile, &EffectRow::kind) > 0;
    // With a block of 32 bytes, 31 give the defaults, and 40 are accepted only if the effect has a
    // picture, whose path is then 8 bytes.
    if (stored.size() < length || (stored.size() > length && !hasPicture)) return params;
    params.block.assign(stored.begin(), stored.begin() + length);
    params.picturePath.assign(stored.begin() + length, stored.end());
    return params;
}
