// Decodes an MP3 file from start to end with Windows' own decoder, for programs that are installed without
// the libraries.
#pragma once

#include <windows.h>
#include <mmreg.h>
#include <mmsystem.h>
#include <msacm.h>
#include <map>

#include "audio/audioblock.h"
#include "audio/mp3/mp3frames.h"
#include "framework/handles.h"
#include "media/engine/embeddedfile.h"

class SystemMp3Reader
{
public:
    // Returns false for other types of files, and if Windows lacks the decoder.
    bool Open(const CString& path);
    bool Open(const EmbeddedFile& file);
    const PcmFormat& Format() const { return format; }

    // Call it directly after Open. Skips this many samples of each channel, mostly without decoding.
    void Skip(int64_t samples);
    // Where frames start in the file, after the number of samples before them: one for each second that was
    // read. With those of another reader of this file, Skip doesn't read everything from the start.
    std::map<int64_t, int64_t> places;

    // Returns the next interleaved samples without those that the encoder has added, or none at the end.
    std::vector<uint8_t> Read();

private:
    bool Begin();
    std::optional<Mp3Frame> FindFirstFrame();
    bool OpenDecoder(Mp3Frame frame);
    void MoveTo(int64_t place);
    std::span<const uint8_t> Peek(size_t bytes);
    std::optional<Mp3Frame> FrameAt(size_t offset);
    std::vector<uint8_t> TakeFrames();
    std::vector<uint8_t> Decode(std::vector<uint8_t> frames);
    static void CloseDecoder(HACMSTREAM decoder) { acmStreamClose(decoder, 0); }

    // Returns how many bytes it has read from this place in the file, and 0 at the end.
    std::function<size_t(int64_t from, void* buffer, size_t count)> read;
    std::vector<uint8_t> window; // a part of the file
    int64_t windowPlace = 0;     // where it starts there
    size_t position = 0;         // within the window
    bool isAtEnd = false;        // The window reaches to the end of the file.
    int64_t samplesTaken = 0;    // in the frames before the position
    Owner<HACMSTREAM, CloseDecoder> decoder;
    PcmFormat format;
    std::vector<uint8_t> undecoded; // what the decoder left of its last input: the start of its next one
    bool isStart = true;
    size_t bytesToSkip = 0;
};
