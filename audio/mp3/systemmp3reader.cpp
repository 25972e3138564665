/*
 * Reads a file through a moving window, picks out complete MP3 frames and has the Audio
 * Compression Manager decode them in batches. Both Open functions set `read` and share Begin,
 * which finds the first frame, opens the decoder and notes the encoder's delay in `bytesToSkip`.
 * Skip adds to that number and passes over most frames undecoded, and Read discards what remains
 * of it. Peek can move the window, so a span from it is valid only until the next Peek or MoveTo.
 */
#include "audio/mp3/systemmp3reader.h"

#include <algorithm>

#include "audio/outputdevice.h"
#include "common/files/fileaccess.h"
#include "framework/file.h"

namespace {

constexpr size_t framesAtOnce = 8;
// Decode sizes its output buffer with this number of samples for each channel.
constexpr size_t mostFrameSamples = 1152;

} // namespace

bool SystemMp3Reader::Open(const CString& path)
{
    // std::function needs something it can copy, so the handle is shared. It stays open as long as
    // `read` refers to it.
    const auto file = std::make_shared<CHandle>(OpenFileForRead(path));
    if (!*file) return false;
    read = [file](int64_t from, void* buffer, size_t count) {
        const bool isThere = SetFilePointerEx(*file, {.QuadPart = from}, nullptr, FILE_BEGIN);
        // A failed read counts as 0 bytes, which Peek takes for the end of the file.
        return isThere ? ReadBytes(*file, buffer, count).value_or(0) : 0;
    };
    return Begin();
}

bool SystemMp3Reader::Open(const EmbeddedFile& file)
{
    read = [file](int64_t from, void* buffer, size_t count) {
        // Behind the end, the difference is negative and becomes 0. With 10 bytes left, a request
        // for 65536 becomes 10.
        count = size_t(std::clamp<int64_t>(file.size - from, 0, int64_t(count)));
        return count > 0 && file.read(from, buffer, count) ? count : 0;
    };
    return Begin();
}

// Skips what precedes the first frame. Some programs write several tags, or leave zeros behind them.
std::optional<Mp3Frame> SystemMp3Reader::FindFirstFrame()
{
    // Bytes of tags don't count towards this limit. It keeps the search from going through the
    // whole of a large file of another type.
    constexpr int mostBytesWithoutTag = 1 << 16;
    for (int skipped = 0; skipped < mostBytesWithoutTag; ++skipped, ++position) {
        while (const size_t tagBytes = Id3TagBytes(Peek(10))) {
            position += tagBytes;
            // Peek needs a position within the window. Moving also avoids loading the rest of the
            // tag.
            if (position > window.size()) MoveTo(windowPlace + int64_t(position)); // A cover can be large.
        }
        if (Peek(1).empty()) break; // The file may end within the tag.
        // Two similar frames in a row are required, because other data can look like a single
        // header.
        const auto first = FrameAt(0), second = first ? FrameAt(first->Bytes()) : std::nullopt;
        if (second && second->SoundsLike(*first)) return first;
    }
    return std::nullopt;
}

bool SystemMp3Reader::Begin()
{
    MoveTo(0);
    const auto first = FindFirstFrame();
    if (!first || !OpenDecoder(*first)) return false;
    // This frame has no sound and isn't given to the decoder. OpenDecoder must have set `format`
    // before, as the delay is stored in bytes: 1105 samples of 16-bit stereo are 4420.
    if (const auto info = ReadMp3InfoFrame(Peek(first->Bytes()))) {
        position += first->Bytes();
        bytesToSkip = size_t(info->delay + Mp3DecoderDelay) * format.FrameBytes();
    }
    return true;
}

bool SystemMp3Reader::OpenDecoder(Mp3Frame frame)
{
    format = {frame.Channels(), 16, frame.SampleRate()};
    WAVEFORMATEX target = WaveFormatOf(format);
    // BitRate is in kbit/s, so a factor of 125 gives bytes per second: 128 becomes 16000.
    MPEGLAYER3WAVEFORMAT source{.wfx = {.wFormatTag = WAVE_FORMAT_MPEGLAYER3,
                                        .nChannels = target.nChannels,
                                        .nSamplesPerSec = target.nSamplesPerSec,
                                        .nAvgBytesPerSec = DWORD(frame.BitRate() * 125),
                                        .nBlockAlign = 1,
                                        .cbSize = MPEGLAYER3_WFX_EXTRA_BYTES},
                                .wID = MPEGLAYER3_ID_MPEG,
                                .fdwFlags = MPEGLAYER3_FLAG_PADDING_OFF,
                                .nBlockSize = WORD(frame.Bytes()),
                                .nFramesPerBlock = 1};
    HACMSTREAM opened = nullptr;
    // Without a given driver, Windows looks for one that can convert between these formats, and
    // the call fails if there is none.
    if (acmStreamOpen(&opened, nullptr, &source.wfx, &target, nullptr, 0, 0, 0) != MMSYSERR_NOERROR)
        return false;
    decoder.Reset(opened);
    return true;
}

void SystemMp3Reader::Skip(int64_t samples)
{
    // Adds to the encoder's delay that Begin has stored. The places also count from the first
    // frame with sound, so both can be subtracted below.
    bytesToSkip += size_t(samples) * format.FrameBytes();
    const auto first = FrameAt(0);
    if (!first) return;
    // Frames depend on previous ones. So the decoder first gets the last of those, and their samples are
    // discarded.
    const size_t step = framesAtOnce * first->Samples() * format.FrameBytes();
    // Leaves four batches before the target. For a short skip this is negative, no place matches,
    // and reading goes on from the first frame.
    const int64_t wanted = (int64_t(bytesToSkip) - 4 * int64_t(step)) / int64_t(format.FrameBytes());
    // upper_bound finds the first place after the wanted sample, so the one before it is the last
    // that isn't too late.
    if (const auto later = places.upper_bound(wanted); later != places.begin()) {
        const auto& [samplesBefore, place] = *std::prev(later);
        MoveTo(place);
        bytesToSkip -= size_t(samplesBefore) * format.FrameBytes();
        // Keeps the sample numbers right for the places that TakeFrames adds from here on.
        samplesTaken = samplesBefore;
    }
    // With 10.5 batches to skip, seven are only read, the next three are decoded and discarded,
    // and Read drops the remaining half.
    for (; bytesToSkip >= step; bytesToSkip -= step) {
        std::vector<uint8_t> frames = TakeFrames();
        if (frames.empty()) return;
        if (bytesToSkip < 4 * step) Decode(std::move(frames));
    }
}

std::vector<uint8_t> SystemMp3Reader::Read()
{
    // Decode may return nothing, or only samples to skip. So an empty result means the end only
    // when TakeFrames has no more frames.
    for (std::vector<uint8_t> frames; decoder && !(frames = TakeFrames()).empty();) {
        std::vector<uint8_t> samples = Decode(std::move(frames));
        const size_t skipped = std::min(bytesToSkip, samples.size());
        bytesToSkip -= skipped;
        samples.erase(samples.begin(), samples.begin() + ptrdiff_t(skipped));
        if (!samples.empty()) return samples;
    }
    return {};
}

// Reads nothing itself: the next Peek loads the window from the new place.
void SystemMp3Reader::MoveTo(int64_t place)
{
    window.clear();
    position = 0;
    windowPlace = place;
    isAtEnd = false;
}

// Returns fewer bytes at the end of the file.
std::span<const uint8_t> SystemMp3Reader::Peek(size_t bytes)
{
    if (position + bytes > window.size() && !isAtEnd) {
        constexpr size_t more = 1 << 16;
        // Must come before `position` is reset. At position 60000 of 65536 bytes, the last 5536
        // are kept and up to 65536 are added behind them.
        windowPlace += int64_t(position);
        window.erase(window.begin(), window.begin() + ptrdiff_t(std::exchange(position, 0)));
        const size_t had = window.size();
        window.resize(had + more);
        window.resize(had + read(windowPlace + int64_t(had), &window[had], more));
        // A short read means the end, so `read` must return the full count wherever the file has
        // enough bytes.
        isAtEnd = window.size() < had + more;
    }
    return std::span(window).subspan(position, std::min(bytes, window.size() - position));
}

// Returns the frame at this distance if it is complete.
std::optional<Mp3Frame> SystemMp3Reader::FrameAt(size_t offset)
{
    // At least `offset` bytes must remain, or subspan would start beyond the end. FindFirstFrame
    // ensures this by passing the size of a complete frame.
    const auto frame = Mp3Frame::At(Peek(offset + 4).subspan(offset));
    return frame && Peek(offset + frame->Bytes()).size() == offset + frame->Bytes() ? frame : std::nullopt;
}

// Passes only complete frames of the right format to the decoder, and skips tags and damaged parts.
std::vector<uint8_t> SystemMp3Reader::TakeFrames()
{
    std::vector<uint8_t> frames;
    for (size_t count = 0; count < framesAtOnce && !Peek(1).empty();) {
        const auto frame = FrameAt(0);
        if (frame && frame->SampleRate() == format.sampleRate && frame->Channels() == format.channels) {
            const auto bytes = Peek(frame->Bytes());
            // Adds a place once a full second has passed since the last one. At 44100 Hz with 1152
            // samples per frame, the second place is at 44928, after 39 frames.
            if (places.empty() || samplesTaken >= places.rbegin()->first + format.sampleRate)
                places[samplesTaken] = windowPlace + int64_t(position);
            samplesTaken += frame->Samples();
            frames.insert(frames.end(), bytes.begin(), bytes.end());
            position += bytes.size();
            ++count;
        } else {
            // Moves by a single byte, because the next frame can start anywhere after damaged
            // data.
            ++position;
        }
    }
    return frames;
}

std::vector<uint8_t> SystemMp3Reader::Decode(std::vector<uint8_t> frames)
{
    frames.insert(frames.begin(), undecoded.begin(), undecoded.end());
    // Four times the output of a full batch, since the input can also contain what the last call
    // left over.
    std::vector<uint8_t> samples(4 * framesAtOnce * mostFrameSamples * format.FrameBytes());
    ACMSTREAMHEADER header{.cbStruct = sizeof header,
                           .pbSrc = frames.data(),
                           .cbSrcLength = DWORD(frames.size()),
                           .pbDst = samples.data(),
                           .cbDstLength = DWORD(samples.size())};
    undecoded.clear();
    if (acmStreamPrepareHeader(decoder, &header, 0) != MMSYSERR_NOERROR) return {};
    // The flag marks the start of a stream, so only the first conversion gets it. Later ones rely
    // on what the decoder remembers of previous frames.
    const DWORD start = std::exchange(isStart, false) ? ACM_STREAMCONVERTF_START : 0;
    const bool done =
        acmStreamConvert(decoder, &header, start | ACM_STREAMCONVERTF_BLOCKALIGN) == MMSYSERR_NOERROR;
    // This only shrinks the vector, so its memory stays where the header points until it is
    // unprepared.
    samples.resize(done ? header.cbDstLengthUsed : 0);
    // Input that produced no samples is dropped. Otherwise, data that can't be decoded would be
    // passed again and grow with each batch.
    if (!samples.empty() && header.cbSrcLengthUsed < frames.size())
        undecoded.assign(frames.begin() + header.cbSrcLengthUsed, frames.end());
    acmStreamUnprepareHeader(decoder, &header, 0);
    return samples;
}
