/*
 * Joins MP3 segments into one track without encoding them again. Each added segment is scanned
 * into a list of frames that refer to their source, and the frames for the wanted time are
 * appended to the result. The first frame fixes the format that all others must match. The lead,
 * in samples, is the distance from the start of the result to time zero; the first segment sets it
 * and later ones are aligned with it. Writing comes last, because it needs the format: it adjusts
 * the length, puts an info frame in front and copies the frame data. The sources must exist until
 * then.
 */
#include "recfile/writing/mp3track.h"

#include <cmath>

namespace {

constexpr uint32_t HasNoChecksum = 1 << 16, IsPadded = 1 << 9;
constexpr int64_t MostDelay = 4095;       // the maximum in an info frame
constexpr int64_t SettlingSamples = 1152; // a decoder needs them before its output is correct
constexpr int64_t LongestFrame = 1441, MostTagBytes = 4096, PieceBytes = 256 << 10;
constexpr int64_t MostFrames = 1 << 23; // more than two days
constexpr double LongestSilence = 60;   // at the end, in seconds

} // namespace

bool Mp3Track::Fits(Mp3Frame frame)
{
    // Padding varies from frame to frame, so it isn't part of the format.
    if (!format) format = Mp3Frame{frame.header & ~IsPadded};
    return frame.header & HasNoChecksum && frame.SoundsLike(*format) && frame.Bytes() > frame.DataOffset();
}

// Scans a little more than the given number of seconds.
std::optional<Mp3Track::Stream> Mp3Track::Scan(const ByteSource& source, const SoundSegment& segment,
                                               double seconds)
{
    const int64_t end = segment.position + segment.info.dataBytes;
    uint8_t tag[10]{};
    source.Read(segment.position, tag, sizeof tag);
    const int64_t start = segment.position + Id3TagBytes(tag);
    Stream stream;
    foundDamage = false;
    std::vector<uint8_t> window;
    for (int64_t position = start, windowStart = start; position < end;) {
        // Reads again when the longest possible frame might reach beyond the window. The new
        // window starts at the current frame.
        if (std::min(position + LongestFrame, end) > windowStart + std::ssize(window)) {
            window.resize(size_t(std::min(PieceBytes, end - position)));
            if (!source.Read(windowStart = position, window.data(), std::ssize(window))) return {};
        }
        const auto bytes = std::span<const uint8_t>(window).subspan(position - windowStart);
        const auto frame = Mp3Frame::At(bytes);
        if (!frame || frame->Bytes() > bytes.size()) {
            // A short rest without a valid frame may be a tag at the end, so it is ignored.
            if (end - position <= MostTagBytes) break;
            foundDamage = position > start;
            return {};
        }
        if (!Fits(*frame)) return {};
        // An info frame can only be the first one. It holds no sound, so it supplies the delay and
        // isn't added to the list.
        const auto info = position == start ? ReadMp3InfoFrame(bytes.first(frame->Bytes())) : std::nullopt;
        const size_t borrowed = Mp3ReservoirBytes(bytes);
        if (info)
            stream.lead = info->delay + Mp3DecoderDelay;
        else
            stream.frames.push_back({&source, position, uint16_t(frame->Bytes()), uint16_t(borrowed)});
        position += frame->Bytes();
        if (std::ssize(stream.frames) > FramesFor(Samples(seconds) + stream.lead) + 2) break;
    }
    return stream.frames.empty() ? std::nullopt : std::optional(std::move(stream));
}

// Returns the first frame that contains a part of this frame's sound.
std::optional<int64_t> Mp3Track::FirstReservoirFrame(const Stream& stream, int64_t frame) const
{
    if (frame >= std::ssize(stream.frames)) return frame;
    // Goes back until the earlier frames hold the borrowed bytes. If each has 381 data bytes, 500
    // borrowed bytes need two frames. There is no result if the stream begins too late for that.
    for (int64_t missing = stream.frames[frame].borrowed; missing > 0;) {
        if (--frame < 0) return {};
        missing -= stream.frames[frame].bytes - format->DataOffset();
    }
    return frame;
}

int64_t Mp3Track::Samples(double seconds) const
{
    return std::llround(seconds * format->SampleRate());
}

int64_t Mp3Track::FramesFor(int64_t samples) const
{
    return int64_t(std::ceil(double(samples) / format->Samples()));
}

void Mp3Track::Resize(int64_t count)
{
    // Cuts off surplus frames or adds frames without a source, which are written as silence.
    result.frames.resize(size_t(count), {.bytes = uint16_t(format->Bytes())});
}

bool Mp3Track::Add(const ByteSource& source, const SoundSegment& segment, double from, double at,
                   double until)
{
    const std::optional<Stream> stream = Scan(source, segment, from + until - at);
    // A recording with a tiny frame rate can claim to last for years.
    if (!stream || FramesFor(Samples(until)) > MostFrames) return false;
    const bool isFirst = result.lead == 0;
    const int64_t size = format->Samples(), begin = Samples(from) + stream->lead;
    // The first segment starts earlier by the settling samples, if it has them. Later segments
    // begin directly with the wanted frame.
    const int64_t firstHeard = std::max<int64_t>(begin - (isFirst ? SettlingSamples : 0), 0) / size;
    const std::optional<int64_t> first = FirstReservoirFrame(*stream, firstHeard);
    if (!first) return false;
    // The difference between a frame's number in the stream and in the result.
    const int64_t shift = isFirst ? std::max(-*first, FramesFor(Mp3DecoderDelay + Samples(at) - begin))
                                  : std::llround(double(Samples(at) + result.lead - begin) / size);
    if (isFirst) result.lead = begin + shift * size - Samples(at);
    if (result.lead > MostDelay + Mp3DecoderDelay || *first + shift < 0) return false;

    // Frames of the segment before are cut where this one begins, and a gap is filled with
    // silence.
    Resize(*first + shift);
    const int64_t end = std::min(FramesFor(Samples(until) + result.lead) - shift, std::ssize(stream->frames));
    // Decoders drop data that a frame doesn't use, so muted frames must pass on as much as possible.
    size_t reservoir = 0;
    for (int64_t number = *first; number < end; ++number) {
        Frame& frame = result.frames.emplace_back(stream->frames[number]);
        // The frames before the first heard one are there for the data that later frames borrow.
        if (number >= firstHeard) continue;
        frame.isMuted = true;
        // The value must fit into its field in the frame: with 9 bits, at most 511.
        frame.borrowed = uint16_t(std::min<size_t>(reservoir, (1 << ReservoirBits()) - 1));
        reservoir += frame.bytes - format->DataOffset();
    }
    return true;
}

// Reads frames that are adjacent in their source at once. Returns their number, or 0 if it fails.
size_t Mp3Track::AppendRun(CString& piece, size_t first) const
{
    const std::vector<Frame>& frames = result.frames;
    const Frame& frame = frames[first];
    size_t end = first + 1, bytes = frame.bytes;
    // A muted frame can begin a run but not continue it, because only the run's first frame is
    // changed below.
    for (; frame.source && end < frames.size() && bytes < PieceBytes; bytes += frames[end++].bytes)
        if (frames[end].source != frame.source || frames[end].isMuted ||
            frames[end].position != frame.position + int64_t(bytes))
            break;
    const size_t at = piece.size();
    piece.resize(at + bytes);
    // A silent frame consists of the header and zeros, which the resizing has already written.
    if (!frame.source)
        for (int i = 0; i < 4; ++i) piece[at + i] = char(format->header >> (24 - 8 * i));
    else if (!frame.source->Read(frame.position, &piece[at], bytes))
        return 0;
    if (frame.isMuted) {
        // Clears everything between the header and the sound data, so the decoder finds no sound
        // to play in this frame.
        std::fill(&piece[at + 4], &piece[at + format->DataOffset()], 0);
        // The field occupies the highest bits after the header. With 9 bits, 511 becomes 0xFF80.
        const int firstBits = frame.borrowed << (16 - ReservoirBits());
        piece[at + 4] = char(firstBits >> 8), piece[at + 5] = char(firstBits);
    }
    return end - first;
}

bool Mp3Track::Write(double seconds, const std::function<bool(std::string_view, double)>& take)
{
    // Fills the track up to its length, but with no more than a minute of silence.
    Resize(std::min(FramesFor(Samples(seconds) + result.lead),
                    std::ssize(result.frames) + FramesFor(Samples(LongestSilence))));
    Mp3Info info{.frames = std::ssize(result.frames), .delay = int(result.lead - Mp3DecoderDelay)};
    // The samples to drop at the end: 100 frames of 1152 samples with a delay of 1105 and 112000
    // wanted samples give 2095.
    info.padding = int(std::max<int64_t>(info.frames * format->Samples() - info.delay - Samples(seconds), 0));
    // The info frame is made twice, because the byte count in it includes its own size.
    info.bytes = std::ssize(MakeMp3InfoFrame(*format, info));
    for (const Frame& frame : result.frames) info.bytes += frame.bytes;
    const std::vector<uint8_t> head = MakeMp3InfoFrame(*format, info);
    CString piece(head.begin(), head.end());
    for (size_t done = 0; done < result.frames.size();) {
        const size_t count = AppendRun(piece, done);
        if (count == 0) return false;
        done += count;
        if (piece.size() < PieceBytes && done < result.frames.size()) continue;
        if (!take(piece, double(done) / result.frames.size())) return false;
        piece.clear();
    }
    return true;
}
