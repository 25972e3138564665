// Decodes a stream of MPEG audio and calls functions of its owner at every step. Nothing here needs Windows.
#pragma once

#include <deque>
#include <functional>

#include "audio/mp3/mp3decoder.h"
#include "audio/mp3/bitreader.h"
#include "spare/audio/mp3engine/stream/halfrate.h"
#include "spare/audio/mp3engine/stream/mpegstream.h"

// Tells the driver how to continue after such a function.
enum class Flow
{
    Continue,
    Stop,  // ends successfully
    Break, // ends with an error
    Ignore // drops the frame
};

struct MpegFrame
{
    size_t Samples() const { return channels[0].size(); }
    void Mute();

    Mp3Frame header;
    std::span<const uint8_t> bytes; // the whole frame
    int sampleRate = 0;
    std::vector<float> channels[2]; // 1 is full scale; the second one is empty for mono
    std::vector<uint8_t> data;      // the encoded sound, followed by the ancillary data
    BitReader ancillary;            // refers to `data`
};

class DecoderDriver
{
public:
    // All functions are optional except `input`, which provides the next buffer.
    std::function<Flow(MpegStream&)> input;
    // Called before a frame is decoded.
    std::function<Flow(Mp3Frame)> header;
    // If it is set, frames are skipped without decoding.
    std::function<void(const MpegStream&)> skip;
    std::function<Flow(MpegFrame&)> filter, output;
    // Gets the number of bytes since the last call. The run ends at the first frame that the filter accepts,
    // with the bytes before it.
    std::function<void(size_t bytes)> countBytes;
    // Called after an error in the stream. Return Ignore to play a frame with a wrong checksum. Without this
    // function, such a frame is played, unless the previous one was also bad.
    std::function<Flow(MpegStream&, MpegFrame&)> error;

    bool endsAtFirstFrame = false; // as with countBytes
    bool readsAncillary = false;   // needs the next frame to find the end of the ancillary data
    bool ignoresCrc = false, halvesRate = false;

    // Both return 0 or -1. Run decodes a whole stream. RunResumable decodes one buffer and continues with the
    // next one when it is called again.
    int Run();
    int RunResumable();

private:
    bool Begin();
    std::optional<int> RunBuffer();
    bool DecodeFrame();
    bool Feed(MpegStream::Bytes bytes);
    std::vector<uint8_t> WithBitRate(MpegStream::Bytes bytes, size_t soundBytes) const;
    void SetAncillary(size_t soundBits);
    Flow HandleError();

    bool isBegun = false, wasBad = false;
    MpegStream stream;
    Mp3Decoder decoder;
    MpegFrame frame;
    std::vector<uint8_t> reservoir;              // encoded sound before the frame
    std::deque<std::vector<uint8_t>> notDecoded; // the last frames that were skipped
    HalfRate halves[2];
};
