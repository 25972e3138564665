#include "spare/audio/mp3splicing.h"

#include <algorithm>

#include "audio/mp3/mp3layout.h"

namespace {

using Bytes = Mp3Layout::Bytes;

void Add(std::vector<uint8_t>& to, Bytes bytes)
{
    to.insert(to.end(), bytes.begin(), bytes.end());
}

Bytes DataOf(Bytes frame)
{
    return frame.subspan(std::min(Mp3Frame::At(frame)->DataOffset(), frame.size()));
}

// Returns the bytes that the frame uses from previous frames, or fewer if the file lacks some.
std::vector<uint8_t> Borrowed(const Mp3Layout& layout, size_t index)
{
    std::vector<uint8_t> bytes;
    for (size_t missing = Mp3ReservoirBytes(layout.frames[index]); missing && index;) {
        const Bytes data = DataOf(layout.frames[--index]), part = data.last(std::min(missing, data.size()));
        bytes.insert(bytes.begin(), part.begin(), part.end());
        missing -= part.size();
    }
    return bytes;
}

// Returns the same sound in a frame with a higher bit rate that needs no previous ones, or nothing.
std::vector<uint8_t> Enlarged(const Mp3Layout& layout, size_t index)
{
    const Bytes frame = layout.frames[index];
    std::vector<uint8_t> data = Borrowed(layout, index);
    if (data.size() < Mp3ReservoirBytes(frame)) return {};
    Add(data, DataOf(frame));
    std::vector<uint8_t> larger = MakeMp3FrameHead(frame, data.size());
    if (larger.empty()) return {};
    // Bytes that the next frame needs must stay at the end.
    const size_t reservoir =
        index + 1 < layout.frames.size() ? Mp3ReservoirBytes(layout.frames[index + 1]) : 0;
    const size_t spare = Mp3Frame::At(larger)->Bytes() - larger.size() - data.size();
    data.insert(data.end() - ptrdiff_t(std::min(reservoir, data.size())), spare, 0);
    Add(larger, data);
    return larger;
}

// Returns a silent frame. It keeps the data that the following frames need.
std::vector<uint8_t> Silenced(Bytes frame)
{
    std::vector<uint8_t> silent(frame.begin(), frame.end());
    silent[1] |= 1;
    std::fill(silent.begin() + 4, silent.end() - std::ssize(DataOf(frame)), 0);
    return silent;
}

// Joins frames. After a joint, a frame that needs data from before it would decode wrong bytes as noise.
struct Joiner
{
    void Take(const Mp3Layout& layout, size_t first, size_t end)
    {
        size_t sinceJoint = 0;
        for (size_t index = first; index < end; ++index) {
            starts.push_back(bytes.size());
            const Bytes frame = layout.frames[index];
            if (Mp3ReservoirBytes(frame) <= sinceJoint)
                Add(bytes, frame);
            else if (const auto larger = Enlarged(layout, index); !larger.empty())
                Add(bytes, larger);
            else
                Add(bytes, Silenced(frame));
            sinceJoint += DataOf(Bytes(bytes).subspan(starts.back())).size();
        }
    }

    std::vector<uint8_t> InfoFrame(Mp3Frame like, Mp3Info info) const
    {
        const size_t own = MakeMp3InfoFrame(like, info).size();
        info.frames = std::ssize(starts);
        info.bytes = int64_t(own + bytes.size());
        for (size_t percent = 0; percent < 100; ++percent)
            info.table.push_back(uint8_t((own + starts[percent * starts.size() / 100]) * 256 / info.bytes));
        return MakeMp3InfoFrame(like, info);
    }

    std::vector<uint8_t> bytes;
    std::vector<size_t> starts;
};

// Leaves out frames that are mostly the encoder's silence, since each would delay what follows.
size_t FramesOf(const Mp3Layout& layout, int samples)
{
    const int frameSamples = layout.First().Samples();
    return std::min(size_t((samples + frameSamples / 2) / frameSamples), layout.frames.size() - 1);
}

size_t SoundEnd(const Mp3Layout& layout)
{
    return layout.frames.size() - FramesOf(layout, layout.TailSamples());
}

} // namespace

std::vector<uint8_t> CutMp3(Bytes file, double startSeconds, double endSeconds)
{
    const Mp3Layout layout(file);
    if (layout.frames.empty()) return {};
    Joiner joiner;
    joiner.Take(layout, layout.FrameAt(startSeconds),
                endSeconds > 0 ? layout.FrameAt(endSeconds) : layout.frames.size());
    return std::move(joiner.bytes);
}

std::vector<uint8_t> SpliceMp3(Bytes targetFile, Bytes pieceFile, double seconds)
{
    const Mp3Layout target(targetFile), piece(pieceFile);
    if (target.frames.empty() || piece.frames.empty() || !piece.First().SoundsLike(target.First())) return {};
    // Cuts start up to one frame earlier, so insert there too. A whole file goes to the nearest joint.
    const double halfFrame = 0.5 * target.First().Samples() / target.First().SampleRate();
    const size_t end = SoundEnd(target);
    const size_t at =
        seconds > 0 ? std::min(end, target.FrameAt(seconds + (piece.info ? halfFrame : 0))) : end;

    Joiner joiner;
    joiner.Take(target, 0, at);
    joiner.Take(piece, FramesOf(piece, piece.LeadSamples()),
                at < end ? SoundEnd(piece) : piece.frames.size());
    if (at < end) joiner.Take(target, at, target.frames.size());

    std::vector<uint8_t> file(target.head.begin(), target.head.end());
    if (target.info) {
        const int padding = (at < end ? target : piece).TailSamples() + Mp3DecoderDelay;
        Add(file, joiner.InfoFrame(target.First(), {.delay = target.info->delay, .padding = padding}));
    }
    Add(file, joiner.bytes);
    Add(file, target.tail);
    return file;
}
