/*
 * Converts PCM to 16-bit stereo, encodes it, and appends whole frames behind an information frame
 * at the start of the file. WritePcm sends each piece through TakeStereo, the encoder and
 * WriteFrames, and Close flushes the encoder and records the padding. `info.bytes` is both the
 * size of the file and the place of the next frame. After a failure, `failed` blocks further
 * writing until the next Open.
 */
#include "audio/mp3/mp3writer.h"

#include <algorithm>

#include "framework/file.h"

bool Mp3Writer::Open(const CString& newPath, int newBitRate, int newSampleRate, int newResampleRate)
{
    // Must come before the new values, because WritePadding still needs the old path's sample
    // rate.
    std::ignore = Close();
    path = newPath;
    bitRate = newBitRate;
    sampleRate = newSampleRate;
    resampleRate = newResampleRate;
    firstFrame.reset();
    info = {.delay = Mp3Encoder::Delay};
    failed = (channels != 1 && channels != 2) || (bits != 8 && bits != 16) || !LoadLameEncoder(folder) ||
             !BeginStream(CREATE_ALWAYS);
    return !failed;
}

bool Mp3Writer::BeginStream(DWORD disposition)
{
    unencoded.clear();
    unwritten.clear();
    streamSamples = 0;
    // The encoder starts anew, so WritePadding must count just the frames of this stream, while
    // `info` goes on counting for the whole file.
    framesBeforeStream = info.frames;
    info.padding = 0;
    // The encoder comes first, so an unsupported format doesn't empty an existing file.
    if (encoder.Init(bitRate, sampleRate, resampleRate))
        file = OpenFileHandle(path, GENERIC_WRITE, FILE_SHARE_READ, disposition);
    return bool(file);
}

bool Mp3Writer::WritePcm(const void* samples, size_t bytes)
{
    if (failed || (!file && !BeginStream(OPEN_EXISTING))) return !(failed = true);
    constexpr size_t pieceBytes = 1 << 16;
    const auto first = static_cast<const uint8_t*>(samples);
    for (size_t at = 0; at < bytes && !failed; at += pieceBytes) {
        unencoded.insert(unencoded.end(), first + at, first + std::min(at + pieceBytes, bytes));
        failed = !encoder.EncodeChunk(TakeStereo(), unwritten) || !WriteFrames();
    }
    return !failed;
}

std::vector<int16_t> Mp3Writer::TakeStereo()
{
    const size_t sampleBytes = size_t(bits / 8), frameBytes = sampleBytes * size_t(channels);
    // With 16-bit stereo, 10 bytes give 2 frames, and the other 2 bytes wait for the next call.
    const size_t frames = unencoded.size() / frameBytes;
    std::vector<int16_t> stereo(2 * frames);
    for (size_t i = 0; i < stereo.size(); ++i) {
        const uint8_t* sample = &unencoded[(channels == 1 ? i / 2 : i) * sampleBytes];
        // 8-bit samples are unsigned: 0 becomes -32768, 128 becomes 0 and 255 becomes 32512.
        // 16-bit ones have the low byte first.
        stereo[i] = int16_t(bits == 8 ? (sample[0] - 128) * 256 : sample[0] | sample[1] << 8);
    }
    unencoded.erase(unencoded.begin(), unencoded.begin() + ptrdiff_t(frames * frameBytes));
    streamSamples += int64_t(frames);
    return stereo;
}

bool Mp3Writer::WriteFrames()
{
    size_t whole = 0;
    while (const auto frame = Mp3Frame::At(std::span(unwritten).subspan(whole))) {
        if (whole + frame->Bytes() > unwritten.size()) break;
        whole += frame->Bytes();
        ++info.frames;
        if (firstFrame) continue;
        firstFrame = frame;
        // Reserves room for the information frame, so that the sound is written behind it.
        info.bytes = std::ssize(MakeMp3InfoFrame(*frame, info));
    }
    if (!whole) return true;
    // The sound goes first. If the program stops before the information frame is updated, that
    // frame counts too few frames rather than too many.
    if (!WriteAt(info.bytes, std::span(unwritten).first(whole))) return false;
    info.bytes += int64_t(whole);
    unwritten.erase(unwritten.begin(), unwritten.begin() + ptrdiff_t(whole));
    return WriteAt(0, MakeMp3InfoFrame(*firstFrame, info));
}

// How many samples of the last frames are padding is known only at the end.
bool Mp3Writer::WritePadding()
{
    if (!firstFrame) return true;
    const int64_t encoded = (info.frames - framesBeforeStream) * firstFrame->Samples();
    // The encoder may resample, so the input is converted to the file's rate: 48000 samples at 48
    // kHz are 44100 at 44.1 kHz.
    const int64_t sound = streamSamples * firstFrame->SampleRate() / sampleRate;
    info.padding = int(std::clamp<int64_t>(encoded - info.delay - sound, 0, 4095));
    return WriteAt(0, MakeMp3InfoFrame(*firstFrame, info));
}

bool Mp3Writer::WriteAt(int64_t position, std::span<const uint8_t> bytes)
{
    return SetFilePointerEx(file, {.QuadPart = position}, nullptr, FILE_BEGIN) &&
           WriteBytes(file, bytes.data(), bytes.size()) == bytes.size();
}

bool Mp3Writer::Close()
{
    // Finish can still produce frames, so the padding is calculated after those are written. A
    // second Close finds no file and returns the same result.
    if (file && !failed) failed = !encoder.Finish(unwritten) || !WriteFrames() || !WritePadding();
    file.Reset();
    return !failed;
}
