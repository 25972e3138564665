// Where the engine's sound goes: the sound card, or a file of one of several formats. Nothing here needs
// Windows but the sound card.
#pragma once

#include <memory>

#include "audio/audioblock.h"
#include "audio/spare/mp3engine/output/pcmconverters.h"
#include "framework/text.h"

// Its functions are called in their order, all but the first and the last any number of times. They return
// whether they worked; `error` says why not.
class OutputModule
{
public:
    virtual ~OutputModule() = default;

    // Without a path, and for "-", a file module writes to the standard output.
    virtual bool Init(const CString&) { return true; }
    virtual bool WritesFile() const { return false; }
    // The module changes the format into the one that it takes. 0 bits leave their number to it.
    virtual bool Config(PcmFormat& format) = 0;
    virtual bool Play(const FixedSound& sound, AudioStatistics& statistics) = 0;
    // Until the next Play. With `flush`, what has not been heard yet is dropped.
    virtual bool Stop([[maybe_unused]] bool flush) { return true; }
    // Returns when all has been heard or written.
    virtual bool Finish() { return true; }

    CString error;
};

std::unique_ptr<OutputModule> MakeWaveOutModule();

// By the type before a colon, which is taken off the name, or else by the file's extension. Null for a name
// that tells neither.
std::unique_ptr<OutputModule> SelectOutputModule(CString& name);

// The bits of a sample that devices and raw files take for a wanted number.
int WholeBytesOf(int bits);
// Samples of so many bytes.
const PcmEncoding& EncodingOf(size_t sampleBytes, bool isBigEndian = false);
