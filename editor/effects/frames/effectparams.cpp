#include "editor/effects/frames/effectparams.h"

#include <algorithm>
#include <bit>

namespace {

constexpr int32_t Real(float value)
{
    return std::bit_cast<int32_t>(value);
}

constexpr int32_t magenta = 0xFF00FF;

// The block begins with the words; the rest of it is zero.
struct DefaultBlock
{
    std::vector<int> ids;
    size_t length;
    std::vector<int32_t> words;
};

const std::vector<DefaultBlock>& DefaultBlocks()
{
    static const std::vector<DefaultBlock> blocks{
        {{0}, 8, {100}},
        {{1}, 24, {100 | 100 << 8 | 90 << 16 | 85 << 24, 80 | 255 << 8}},
        {{4}, 16, {0x7C8976, 0xFFFFFF, 16, 40}},
        {{5}, 12, {5, 8, 8}},
        {{8, 71}, 4, {250}},
        {{10}, 8, {5, 5}},
        {{11}, 12, {10, 10, 10}},
        {{12}, 12, {10, 20, 50}},
        {{13, 69}, 4, {10}},
        {{17}, 16, {11}},
        {{18}, 428, {}},
        {{19}, 4, {14}},
        {{21}, 20, {0, 0, 10, 10, 500}},
        {{22, 33, 61, 62, 63, 64, 72}, 16, {}},
        {{23}, 8, {int32_t(0xFF000000), -1}},
        {{26}, 32, {40, 40, 60, 60, 0, 3}},
        {{29}, 4, {100}},
        {{34}, 4, {32}},
        {{35}, 4, {6}},
        {{36}, 4, {4}},
        {{37}, 4, {50}},
        {{39, 40}, 4, {60}},
        {{47}, 8, {47, 30}},
        {{48}, 8, {48, 30}},
        {{50, 51, 89}, 8, {0, 200}},
        {{54}, 12, {10}},
        {{55}, 8, {20, 20}},
        {{56}, 8, {-50}},
        {{65}, 16, {30, 10, 10, 20}},
        {{66}, 8, {200}},
        {{68}, 4, {80}},
        {{70}, 24, {10, 0, 5, 2, 20, 500}},
        {{73}, 20, {500, 10, 5, 20, 10}},
        {{74}, 12, {30, 10, 1}},
        {{75}, 12, {10, 20, 1}},
        {{78}, 8, {2, -10}},
        {{80}, 4, {}},
        {{81}, 1, {1}},
        {{82}, 8, {30}},
        {{83}, 20, {10, -10, 0, 0, 1}},
        {{84}, 8, {30, 30}},
        {{85}, 4, {30}},
        {{86}, 4, {3}},
        {{87}, 12, {Real(2), 50, 50}},
        {{88}, 8, {0, 30}},
        {{90, 91}, 12, {20, 20, 1}},
        {{92}, 28, {}},
        {{93}, 8, {0, 100}},
        {{94}, 12, {20, 20, 45}},
        {{96}, 44, {0, 0, 0, 100, 0, 0, 0, 10, 10, 30, 30}},
        {{97}, 32, {Real(10), Real(10), Real(70), Real(15), 6, magenta, 100}},
        {{98, 99, 100, 101, 102, 103, 104, 105, 106, 107},
         100,
         {Real(10), Real(10), Real(20), Real(20), 6, magenta, 100, 0, 0, 0,      0,
          0,        0,        0,        0,        0, 0,       0,   0, 0, magenta}},
        {{108}, 32, {Real(10), Real(10), Real(80), Real(80), 20, magenta, 100}},
    };
    return blocks;
}

} // namespace

EffectParams DefaultEffectParams(int id)
{
    EffectParams params;
    for (const auto& [ids, length, words] : DefaultBlocks()) {
        if (std::ranges::count(ids, id) == 0) continue;
        params.block.resize(std::max(length, sizeof(int32_t)));
        for (size_t i = 0; i < words.size(); ++i) params.Set(i * sizeof(int32_t), words[i]);
        params.block.resize(length);
    }
    return params;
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
    if (stored.size() < length || (stored.size() > length && id != particlesEffectId)) return params;
    params.block.assign(stored.begin(), stored.begin() + length);
    params.picturePath.assign(stored.begin() + length, stored.end());
    return params;
}
