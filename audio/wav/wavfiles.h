// Reads and writes whole WAV files. The functions return 1, or 0 if a file is missing or damaged, or writing
// fails. Use WavReader and WavWriter for long sounds.
#pragma once

#include <span>

#include "audio/audioblock.h"
#include "framework/progresscallback.h"
#include "framework/text.h"

struct WavFiles
{
    // Loads the file into a single interleaved buffer, or into one buffer for each channel.
    static int LoadWavFile(const CString& path, AudioBlock& block);
    static int LoadWavFileSplit(const CString& path, AudioBlock& block);
    // Creates a buffer for each channel from `frameCount` frames in the block's format.
    static void SplitChannels(AudioBlock& block, const void* interleaved);

    // Copies the sound with another volume. Moments that would be too loud for 16 bits become quieter.
    static int ScaleWavFile(const CString& source, const CString& target, float gain,
                            const ProgressCallback& onProgress = {});

    // The result is as long as the longest buffer. Only 8-bit and 16-bit samples are mixed.
    static std::vector<uint8_t> MixBuffers(const std::vector<std::span<const uint8_t>>& buffers, int bits);

    // Only tests and unused code call these.

    // An end after the end of the sound is adjusted. Returns 0 if the start is after it.
    static int CopyWavRange(const CString& source, const CString& target, double startSeconds,
                            double endSeconds);
};
