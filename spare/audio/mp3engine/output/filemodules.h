// The output modules that write files. The sizes in the header of a file are correct when it is finished.
#pragma once

#include "spare/audio/mp3engine/output/outputmodule.h"
#include "media/engine/output/localfile.h"

class FileModule : public OutputModule
{
public:
    bool Init(const CString& path) override;
    bool WritesFile() const override { return true; }
    bool Config(PcmFormat& wanted) override;
    bool Play(const FixedSound& sound, AudioStatistics& statistics) override;
    bool Finish() override;

protected:
    // Returns the format of the file, which doesn't change after the first call of Config.
    virtual PcmFormat Choose(const PcmFormat& wanted) const = 0;
    virtual std::vector<uint8_t> Head(uint32_t) const { return {}; } // for this many bytes of samples
    virtual std::vector<uint8_t> Convert(const FixedSound& sound, AudioStatistics& statistics);
    // Returns how many zeros follow the sound.
    virtual size_t TailBytes() const { return dataBytes % 2; }
    bool Write(std::span<const uint8_t> bytes);

    PcmFormat format;
    int bits = 0; // in the header; samples are padded to whole bytes
    PcmConverter converter;
    uint64_t dataBytes = 0;

private:
    bool Fail(const char* call);

    FilePtr file{nullptr, nullptr};
};

struct RawModule : FileModule
{
    PcmFormat Choose(const PcmFormat& wanted) const override;
    size_t TailBytes() const override { return 0; }
};

struct SndModule : FileModule
{
    PcmFormat Choose(const PcmFormat& wanted) const override;
    std::vector<uint8_t> Head(uint32_t soundBytes) const override;
    std::vector<uint8_t> Convert(const FixedSound& sound, AudioStatistics& statistics) override;
    size_t TailBytes() const override { return 0; }
};

struct WaveModule : FileModule
{
    PcmFormat Choose(const PcmFormat& wanted) const override;
    std::vector<uint8_t> Head(uint32_t soundBytes) const override;
};

struct AiffModule : WaveModule
{
    std::vector<uint8_t> Head(uint32_t soundBytes) const override;
    std::vector<uint8_t> Convert(const FixedSound& sound, AudioStatistics& statistics) override;
};

// CD audio, padded to whole sectors.
struct CddaModule : FileModule
{
    PcmFormat Choose(const PcmFormat& wanted) const override;
    std::vector<uint8_t> Convert(const FixedSound& sound, AudioStatistics& statistics) override;
    size_t TailBytes() const override;
};

// Writes one line of hexadecimal digits for each sample.
struct HexModule : FileModule
{
    bool Config(PcmFormat& wanted) override;
    PcmFormat Choose(const PcmFormat& wanted) const override;
    std::vector<uint8_t> Convert(const FixedSound& sound, AudioStatistics& statistics) override;
    size_t TailBytes() const override { return 0; }
};
