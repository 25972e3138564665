// WAV files as a whole. The results are 1, or 0 for a missing or damaged file and a failed write. Long sounds
// are better read and written in pieces: WavReader, WavWriter.
#pragma once

#include <span>

#include "audio/audioblock.h"
#include "framework/progresscallback.h"
#include "framework/text.h"

struct WavFiles
{
    // Into a single buffer with the channels in turn, or into one for each channel.
    static int LoadWavFile(const CString& path, AudioBlock& block);
    static int LoadWavFileSplit(const CString& path, AudioBlock& block);
    // Gives the block a buffer for each channel from `frameCount` frames of its format.
    static void SplitChannels(AudioBlock& block, const void* interleaved);

    // Only the head for the block's frames, at the start of the file: the caller appends the samples. It has
    // 48 bytes, of which readers take the last four for sound.
    static int SaveWavFile(const CString& path, const AudioBlock& block);
    // Makes the file when it is missing or empty.
    static int AppendWavData(const CString& path, const AudioBlock& block);

    // An end behind the sound's end means that end; 0 for a start behind it.
    static int CopyWavRange(const CString& source, const CString& target, double startSeconds,
                            double endSeconds);
    // The same sound, louder or softer. What would be too loud is clipped.
    static int ScaleWavFile(const CString& source, const CString& target, float gain,
                            const ProgressCallback& onProgress = {});

    // As long as the longest of them. Only samples of 8 and 16 bits are mixed.
    static std::vector<uint8_t> MixBuffers(const std::vector<std::span<const uint8_t>>& buffers, int bits);
};
