// Writes an MP3 file continuously. Only one thread may use it at a time.
//
// The first frame contains the delay of the encoder and the length of the sound, so that FFmpeg and
// MediaFileGraph return every sample at the right time. It is updated regularly: if the file is never closed,
// only the last tenth of a second is missing.
#pragma once

#include <tuple>

#include "audio/mp3/mp3encoder.h"
#include "audio/mp3/mp3frames.h"
#include "framework/handles.h"

class Mp3Writer
{
public:
    ~Mp3Writer() { std::ignore = Close(); }

    // Set these members before you call Open.
    CString folder;   // with lame_enc.dll; empty: the program's folder
    int channels = 2; // 1 or 2
    int bits = 16;    // 8 or 16

    // The bit rate is in kbit/s. With a resample rate of 0, the encoder chooses the rate of the file. Returns
    // false and creates no file if the library is missing or doesn't support the format.
    bool Open(const CString& path, int bitRate, int sampleRate, int resampleRate = 0);
    // Takes interleaved samples, and may split a frame between two calls. Returns false after the first
    // failure. After Close, it appends to the same file.
    bool WritePcm(const void* samples, size_t bytes);
    // Flushes the encoder. Returns whether everything since Open was written.
    [[nodiscard]] bool Close();
    int64_t BytesWritten() const { return info.bytes; }

private:
    bool BeginStream(DWORD disposition);
    std::vector<int16_t> TakeStereo();
    bool WriteFrames();
    bool WritePadding();
    bool WriteAt(int64_t position, std::span<const uint8_t> bytes);

    CString path;
    int bitRate = 0, sampleRate = 0, resampleRate = 0;
    Mp3Encoder encoder;
    CHandle file;
    std::vector<uint8_t> unencoded, unwritten; // between the calls, each has less than one frame
    std::optional<Mp3Frame> firstFrame;
    Mp3Info info;
    int64_t streamSamples = 0, framesBeforeStream = 0;
    bool failed = false;
};
