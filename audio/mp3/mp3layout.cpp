/*
 * Walks once through a file's bytes and collects views of the frames with sound, without copying
 * them. The first frame that WholeFrame accepts sets the rate and channels for the rest, and the
 * other functions derive their sample counts from `info` and the number of frames.
 */
#include "audio/mp3/mp3layout.h"

#include <algorithm>
#include <cmath>

namespace {

using Bytes = Mp3Layout::Bytes;

Bytes WithoutId3v1Tag(Bytes file)
{
    constexpr size_t tagBytes = 128;
    constexpr uint8_t mark[] = {'T', 'A', 'G'};
    const bool hasTag = file.size() >= tagBytes && std::ranges::equal(file.last(tagBytes).first(3), mark);
    return file.first(file.size() - (hasTag ? tagBytes : 0));
}

// Random bytes can look like a header. So after other data, a frame counts only if another one follows it.
std::optional<Mp3Frame> WholeFrame(Bytes rest, bool followsFrame)
{
    const auto frame = Mp3Frame::At(rest);
    if (!frame || frame->Bytes() > rest.size()) return std::nullopt;
    // The last frame has no successor, so ending exactly with the data also counts.
    if (followsFrame || frame->Bytes() == rest.size()) return frame;
    const auto next = Mp3Frame::At(rest.subspan(frame->Bytes()));
    return next && next->SoundsLike(*frame) ? frame : std::nullopt;
}

} // namespace

Mp3Layout::Mp3Layout(Bytes file)
{
    std::optional<Mp3Frame> first;
    size_t end = 0;
    const Bytes body = WithoutId3v1Tag(file);
    for (size_t at = 0; at < body.size();) {
        const auto frame = WholeFrame(body.subspan(at), first && at == end);
        if (!frame || (first && !frame->SoundsLike(*first))) {
            // Id3TagBytes returns 0 without a tag, so the loop still moves on by one byte.
            at += std::max<size_t>(1, Id3TagBytes(body.subspan(at)));
            continue;
        }
        const Bytes bytes = body.subspan(at, frame->Bytes());
        const auto told = ReadMp3InfoFrame(bytes);
        if (!told) frames.push_back(bytes);
        if (!first) {
            first = frame;
            head = file.first(at);
            info = told;
        }
        end = at += bytes.size();
    }
    // Taken from `file`, not `body`, so it includes a tag that WithoutId3v1Tag cut off. Without
    // any frame, it is the whole file.
    tail = file.subspan(end);
}

int Mp3Layout::LeadSamples() const
{
    // A delay of 576 gives 576 + 529 = 1105 samples.
    return info ? info->delay + Mp3DecoderDelay : 0;
}

int Mp3Layout::TailSamples() const
{
    // If the end of the file was cut off, there is no padding.
    return info && info->frames == std::ssize(frames) ? std::max(0, info->padding - Mp3DecoderDelay) : 0;
}

size_t Mp3Layout::FrameAt(double seconds) const
{
    const double sample = std::round(seconds * First().SampleRate()) + LeadSamples();
    const double index = std::ceil(sample / First().Samples()) - 1;
    return index > 0 ? size_t(std::min(index, double(frames.size()))) : 0;
}
