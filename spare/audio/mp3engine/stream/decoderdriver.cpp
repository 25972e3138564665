/*
 * Takes buffers from `input`, lets the stream cut them into frames and asks the owner's functions
 * what to do with them. Run and RunResumable share RunBuffer, which goes on until the buffer is
 * used up or a function ends the run. Feed keeps the decoder and the reservoir in step, also for
 * skipped frames that are decoded late.
 */
#include "spare/audio/mp3engine/stream/decoderdriver.h"

#include <algorithm>
#include <utility>

#include "spare/audio/mp3engine/stream/framecontent.h"

namespace {

// An empty result lets the run go on. It covers both Continue and Ignore, so callers that treat
// Ignore differently must test it themselves.
std::optional<int> ResultOf(Flow flow)
{
    if (flow == Flow::Stop) return 0;
    return flow == Flow::Break ? std::optional(-1) : std::nullopt;
}

Mp3Frame WithBitRateIndex(Mp3Frame frame, uint32_t index)
{
    return {(frame.header & ~0xf000u) | index << 12};
}

void PutHeader(std::vector<uint8_t>& bytes, Mp3Frame frame)
{
    for (int i = 0; i < 4; ++i) bytes[size_t(i)] = uint8_t(frame.header >> (24 - 8 * i));
}

} // namespace

void MpegFrame::Mute()
{
    for (std::vector<float>& channel : channels) std::ranges::fill(channel, 0.0f);
}

int DecoderDriver::Run()
{
    if (!input) return 0;
    if (!Begin()) return -1;
    do {
        const Flow flow = input(stream);
        if (const auto result = ResultOf(flow)) return *result;
        // This jumps to the loop condition, so another buffer is requested only if the previous
        // one ended with BufferEnd.
        if (flow == Flow::Ignore) continue;
        if (const auto result = RunBuffer()) return *result;
    } while (stream.error == MpegStream::BufferEnd);
    return -1;
}

int DecoderDriver::RunResumable()
{
    // A later call must not begin again, because that would drop the reservoir and the stream's
    // position.
    if (!isBegun && !Begin()) return -1;
    if (input) input(stream);
    return RunBuffer().value_or(0);
}

bool DecoderDriver::Begin()
{
    stream = {};
    // Must follow the reset of the stream, which clears it. A later change of `readsAncillary` has
    // no effect until the next Begin.
    stream.needsNextHeader = readsAncillary;
    reservoir.clear();
    notDecoded.clear();
    halves[0] = halves[1] = {};
    wasBad = false;
    return isBegun = decoder.Open();
}

std::optional<int> DecoderDriver::RunBuffer()
{
    // Frames depend on previous ones, so the decoder first gets this many.
    constexpr size_t runUp = 32;
    // Copies the frame, because the buffer belongs to the caller and may change before the frame
    // is decoded. After 40 skipped frames, the last 32 remain.
    const auto passOver = [&] {
        notDecoded.emplace_back(stream.Frame().begin(), stream.Frame().end());
        if (notDecoded.size() > runUp) notDecoded.pop_front();
    };
    for (;;) {
        if (!stream.Next()) {
            if (stream.error == MpegStream::BufferEnd) break;
            if (const auto result = ResultOf(HandleError())) return result;
            continue;
        }
        Flow flow = header ? header(stream.Header()) : Flow::Continue;
        if (const auto result = ResultOf(flow)) return result;
        if (flow == Flow::Ignore || skip) {
            if (flow != Flow::Ignore) skip(stream);
            passOver();
            continue;
        }
        if (DecodeFrame()) {
            wasBad = false;
        } else {
            flow = HandleError();
            if (const auto result = ResultOf(flow)) return result;
            // After an error, Ignore keeps the frame and Continue drops it, unlike after the other
            // functions.
            if (flow != Flow::Ignore) continue;
        }
        flow = filter ? filter(frame) : Flow::Continue;
        if (const auto result = ResultOf(flow)) return result;
        if (flow == Flow::Ignore) continue;
        if (countBytes) countBytes(stream.Offset());
        if (countBytes || endsAtFirstFrame) return 0;
        if (output)
            if (const auto result = ResultOf(output(frame))) return result;
    }
    if (countBytes) countBytes(stream.Consumed());
    return std::nullopt;
}

Flow DecoderDriver::HandleError()
{
    if (error) return error(stream, frame);
    if (stream.error != MpegStream::BadCrc) return Flow::Continue;
    // The first bad frame is played as it is. Further ones are muted until a frame decodes without
    // an error.
    if (std::exchange(wasBad, true)) frame.Mute();
    return Flow::Ignore;
}

bool DecoderDriver::DecodeFrame()
{
    while (!notDecoded.empty()) {
        Feed(notDecoded.front());
        notDecoded.pop_front();
    }
    frame.header = stream.Header();
    frame.bytes = stream.Frame();
    frame.sampleRate = frame.header.SampleRate();
    const FrameContent content(frame.header, stream.Frame());
    // Must be checked before Feed, which adds this frame to the reservoir.
    const bool hasData = content.reservoirBytes <= reservoir.size();
    const bool isDecoded = Feed(stream.Frame());
    SetAncillary(content.soundBits);
    stream.error = !hasData              ? MpegStream::BadDataPointer
                   : !isDecoded          ? MpegStream::BadFrame
                   : !content.isCrcWrong ? MpegStream::NoError
                   : ignoresCrc          ? MpegStream::NoError
                                         : MpegStream::BadCrc;
    for (int channel = 0; channel < 2; ++channel) {
        const std::span<const float> samples = decoder.Samples(channel);
        frame.channels[channel].assign(samples.begin(), samples.end());
        // Runs even for faulty frames, so the filter's history has no gaps.
        if (halvesRate) frame.channels[channel] = halves[channel](samples);
    }
    if (halvesRate) frame.sampleRate /= 2;
    return stream.error == MpegStream::NoError;
}

// Copies the frame's stored sound to `frame.data`.
bool DecoderDriver::Feed(MpegStream::Bytes bytes)
{
    // Layer 3 states this distance in 9 bits, so a frame can't reach further back.
    constexpr size_t mostReservoir = 511;
    const Mp3Frame own = *Mp3Frame::OfAnyLayerAt(bytes);
    const FrameContent content(own, bytes);
    // Uses the newest bytes: if 100 of 400 are needed, the last 100. If there are too few, takes
    // them all.
    frame.data.assign(reservoir.end() - ptrdiff_t(std::min(content.reservoirBytes, reservoir.size())),
                      reservoir.end());
    const MpegStream::Bytes data = bytes.subspan(std::min(content.dataOffset, bytes.size()));
    frame.data.insert(frame.data.end(), data.begin(), data.end());
    if (own.Layer() == 3) reservoir.insert(reservoir.end(), data.begin(), data.end());
    if (reservoir.size() > mostReservoir) reservoir.erase(reservoir.begin(), reservoir.end() - mostReservoir);
    // WithBitRate reads `frame.data`, so this must come after it is filled. The temporary vector
    // lives until Decode returns.
    return decoder.Decode(own.BitRate() ? bytes
                                        : MpegStream::Bytes(WithBitRate(bytes, (content.soundBits + 7) / 8)));
}

// The decoder needs frames that state their size. Returns nothing if no bit rate is high enough.
std::vector<uint8_t> DecoderDriver::WithBitRate(MpegStream::Bytes bytes, size_t soundBytes) const
{
    std::vector<uint8_t> known(bytes.begin(), bytes.end());
    const Mp3Frame own = *Mp3Frame::OfAnyLayerAt(bytes);
    if (own.Layer() == 3) {
        PutHeader(known, WithBitRateIndex(own, 1));
        known = MakeMp3FrameHead(known, soundBytes);
        if (known.empty()) return {};
        known.insert(known.end(), frame.data.begin(),
                     frame.data.begin() + ptrdiff_t(std::min(soundBytes, frame.data.size())));
        known.resize(Mp3Frame::At(known)->Bytes());
        return known;
    }
    // Lower bit rates use other tables in layer 2.
    constexpr uint32_t leastIndex = 10, mostIndex = 14;
    // Takes the first bit rate whose frame is large enough. The bytes added at the end are zeros.
    for (uint32_t index = leastIndex; index <= mostIndex; ++index)
        if (const Mp3Frame larger = WithBitRateIndex(own, index); larger.Bytes() >= known.size()) {
            PutHeader(known, larger);
            known.resize(larger.Bytes());
            return known;
        }
    return {};
}

// Data of the next frame isn't ancillary data.
void DecoderDriver::SetAncillary(size_t soundBits)
{
    const bool isLayer3 = frame.header.Layer() == 3, isFollowed = isLayer3 && Mp3Frame::At(stream.Rest());
    const size_t kept = isFollowed ? Mp3ReservoirBytes(stream.Rest()) : 0;
    // If 400 bytes were stored and the next frame uses 150 of them, the ancillary data ends at
    // byte 250. It starts right after the bits of the sound.
    const size_t end = frame.data.size() - std::min(kept, frame.data.size());
    frame.ancillary = {std::span(frame.data).first(end), soundBits};
}
