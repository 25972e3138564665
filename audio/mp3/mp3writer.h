// Writes sound into an MP3 file as it comes. One thread at a time calls it.
//
// The file's first frame tells readers the encoder's delay and the sound's length, so that FFmpeg and
// MediaFileGraph give every sample back at its time. It is kept up to date: a file that was never closed
// lacks only its last tenth of a second.
#pragma once

#include "audio/mp3/mp3encoder.h"
#include "audio/mp3/mp3frames.h"
#include "framework/handles.h"

class Mp3Writer
{
public:
    ~Mp3Writer() { Close(); }

    // Set before Open.
    CString folder;   // of lame_enc.dll; empty: the program's
    int channels = 2; // 1 or 2
    int bits = 16;    // 8 or 16

    // The bit rate is in kbit/s; a resample rate of 0 leaves the file's rate to the encoder. False, and no
    // file, without the library or for a format that it does not take.
    bool Open(const CString& path, int bitRate, int sampleRate, int resampleRate = 0);
    // The channels in turn; a frame may be split between two calls. False from the first failure on. After
    // Close it goes on at the end of the same file.
    bool WritePcm(const void* samples, size_t bytes);
    // Writes what the encoder still holds. Whether everything since Open is in the file.
    bool Close();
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
    std::vector<uint8_t> unencoded, unwritten; // less than a frame of each between calls
    std::optional<Mp3Frame> firstFrame;
    Mp3Info info;
    int64_t streamSamples = 0, framesBeforeStream = 0;
    bool failed = false;
};
