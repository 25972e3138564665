// The values of the DVD settings, in the order of the lists on the DVD page.
#pragma once

struct TvStandard
{
    const char* name;
    int width, height;
    double frameRate;
};

inline constexpr TvStandard TvStandards[]{{"ntsc", 720, 480, 29.97}, {"pal", 720, 576, 25}};
inline constexpr const char* DvdAspects[]{"16:9", "4:3"};
inline constexpr int DvdVideoBitrates[]{9800, 8000, 6000}, DvdAudioBitrate = 128; // kbit/s
inline constexpr int DvdCapacitiesMB[]{4700, 8500};
