// Decodes a stream of MPEG audio and asks its owner's functions at every step. Nothing here needs Windows.
#pragma once

#include <deque>
#include <functional>

#include "audio/mp3/mp3decoder.h"
#include "audio/mp3/bitreader.h"
#include "audio/spare/mp3engine/stream/halfrate.h"
#include "audio/spare/mp3engine/stream/mpegstream.h"

// What such a function wants next.
enum class Flow
{
    Continue,
    Stop,  // the run ends with success
    Break, // the run ends with a failure
    Ignore // the frame is dropped
};

struct MpegFrame
{
    size_t Samples() const { return channels[0].size(); }
    void Mute();

    Mp3Frame header;
    std::span<const uint8_t> bytes; // of the whole frame
    int sampleRate = 0;
    std::vector<float> channels[2]; // 1 is full scale; the second one is empty for a single channel
    std::vector<uint8_t> data;      // the sound as it is stored, and behind it the ancillary data
    BitReader ancillary;            // in `data`
};

class DecoderDriver
{
public:
    // All are optional but for `input`, which gives the stream its next buffer.
    std::function<Flow(MpegStream&)> input;
    // Before a frame is decoded.
    std::function<Flow(Mp3Frame)> header;
    // With this one no frame is decoded.
    std::function<void(const MpegStream&)> skip;
    std::function<Flow(MpegFrame&)> filter, output;
    // Tells how many bytes of the stream have been passed since the last call. The run ends at the first
    // frame that the filter lets through, with the bytes before it.
    std::function<void(size_t bytes)> countBytes;
    // After an error of the stream. Ignore plays a frame with a wrong checksum. Without this function such a
    // frame is played, and silenced when the one before was bad, too.
    std::function<Flow(MpegStream&, MpegFrame&)> error;

    bool endsAtFirstFrame = false; // as with countBytes
    bool ignoresCrc = false, halvesRate = false;

    // Both return 0 or -1. Run decodes a whole stream; RunResumable one buffer, and goes on from there next
    // time.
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
    std::vector<uint8_t> reservoir;              // the stored sound before the frame
    std::deque<std::vector<uint8_t>> notDecoded; // the last frames that were passed over
    HalfRate halves[2];
};
