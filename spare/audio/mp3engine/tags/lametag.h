// Reads the data that the first frame contains instead of sound: the length of the file, and the settings of
// the encoder. Nothing here needs Windows.
#pragma once

#include "audio/mp3/bitreader.h"
#include "framework/text.h"

// Tells how much louder the sound must be played to match others.
struct ReplayGain
{
    enum Name
    {
        None,
        Radio,
        Audiophile
    };

    static ReplayGain From(uint32_t bits);
    bool IsSet() const { return (name == Radio || name == Audiophile) && originator; }
    double Decibels() const { return tenths / 10.0; }

    uint32_t name = None, originator = 0;
    int tenths = 0;
};

const char* ReplayGainOriginatorName(uint32_t originator);

struct LameTag
{
    bool IsKnown() const { return hasXing || hasLame || !encoder.empty(); }

    bool hasXing = false, hasLame = false, isVbr = false;
    CString encoder;

    enum Parts
    {
        Frames = 1,
        Bytes = 2,
        Contents = 4,
        Quality = 8
    };
    uint32_t parts = 0; // the existing parts of the Xing header
    uint32_t frames = 0, bytes = 0, quality = 0;
    uint8_t contents[100]{};

    uint32_t revision = 0, vbrMethod = 0, lowpass = 0, peak = 0; // the peak has 28 fractional bits
    ReplayGain radio, audiophile;
    uint32_t flags = 0, athType = 0, bitRate = 0, startDelay = 0, endPadding = 0, sourceRate = 0,
             stereoMode = 0, noiseShaping = 0, surround = 0, preset = 0, musicLength = 0, musicCrc = 0;
    int gain = 0; // in steps of 1.5 dB
};

// Reads the ancillary data of a file's first frame. Returns false and an empty tag if there is none.
bool TagParse(LameTag& tag, std::span<const uint8_t> frame, BitReader ancillary);
