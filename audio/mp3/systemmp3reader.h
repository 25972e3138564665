// Decodes an MP3 file from start to end with the decoder that comes with Windows: for programs that have no
// libraries beside them.
#pragma once

#include <windows.h>
#include <mmreg.h>
#include <mmsystem.h>
#include <msacm.h>

#include "audio/audioblock.h"
#include "audio/mp3/mp3frames.h"
#include "framework/handles.h"
#include "framework/text.h"

class SystemMp3Reader
{
public:
    // False for another kind of file, and on a Windows without the decoder.
    bool Open(const CString& path);
    const PcmFormat& Format() const { return format; }

    // Right after Open: passes over so many samples of each channel, most of them without decoding.
    void Skip(int64_t samples);

    // The next samples with the channels in turn, without what the encoder has added; none at the end.
    std::vector<uint8_t> Read();

private:
    bool OpenDecoder(Mp3Frame frame);
    std::span<const uint8_t> Peek(size_t bytes);
    std::optional<Mp3Frame> FrameAt(size_t offset);
    std::vector<uint8_t> TakeFrames();
    std::vector<uint8_t> Decode(std::vector<uint8_t> frames);
    static void CloseDecoder(HACMSTREAM decoder) { acmStreamClose(decoder, 0); }

    CHandle file;
    std::vector<uint8_t> window; // of the file
    size_t position = 0;         // in the window
    Owner<HACMSTREAM, CloseDecoder> decoder;
    PcmFormat format;
    std::vector<uint8_t> undecoded; // what the decoder has left for its next call
    bool isStart = true;
    size_t bytesToSkip = 0;
};
