// The interface for the engine's output: the sound card, or a file of one of several formats. Only the sound
// card needs Windows.
#pragma once

#include <memory>

#include "audio/audioblock.h"
#include "spare/audio/mp3engine/output/pcmconverters.h"
#include "framework/text.h"

// Call the functions in this order. All except the first and the last one can be called repeatedly. They
// return whether they worked, and `error` describes a failure.
class OutputModule
{
public:
    virtual ~OutputModule() = default;

    // With an empty path or "-", a file module writes to stdout.
    virtual bool Init(const CString&) { return true; }
    virtual bool WritesFile() const { return false; }
    // Changes the format to the closest supported one. With 0 bits, the module chooses them.
    virtual bool Config(PcmFormat& format) = 0;
    virtual bool Play(const FixedSound& sound, AudioStatistics& statistics) = 0;
    // Pauses until the next Play. With `flush`, drops what hasn't been played yet.
    virtual bool Stop([[maybe_unused]] bool flush) { return true; }
    // Returns when everything has been played or written.
    virtual bool Finish() { return true; }

    CString error;
};

std::unique_ptr<OutputModule> MakeWaveOutModule();

// Uses the type before a colon, which is removed from the name, or otherwise the extension. Without a name,
// returns the sound card. Returns null if the type or the extension is missing or unknown.
std::unique_ptr<OutputModule> SelectOutputModule(CString& name);

// Returns how many bits a sample takes in devices and raw files.
int WholeBytesOf(int bits);
// Returns the encoding for samples of this many bytes.
const PcmEncoding& EncodingOf(size_t sampleBytes, bool isBigEndian = false);
