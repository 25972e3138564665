/*
 * Plays PCM through the waveOut functions of Windows. OpenSoundCard hands an open handle to a
 * SoundCard, which owns it from then on. Write queues buffers and PlayedFrames takes back the
 * finished ones, so they pile up in memory if nobody asks for the position. That position is the
 * bytes of the finished pieces plus what the device reports beyond them.
 */
#include "audio/outputdevice.h"

#include <mmreg.h>
#include <algorithm>
#include <deque>

namespace {

// Its position is polled. There are no callbacks, which could wait for a lock and block the program.
class SoundCard : public OutputDevice
{
public:
    SoundCard(HWAVEOUT device, size_t frameBytes) : hWaveOut(device), frameBytes(int64_t(frameBytes)) {}
    ~SoundCard() override
    {
        // The reset gives all queued buffers back. Before that they can't be unprepared, and
        // closing the device would fail.
        waveOutReset(hWaveOut);
        for (Piece& piece : pieces) waveOutUnprepareHeader(hWaveOut, &piece.header, sizeof(WAVEHDR));
        waveOutClose(hWaveOut);
    }

    bool Write(std::vector<uint8_t> frames) override
    {
        // The device uses the header and the data at these addresses until it is done. A deque
        // doesn't move its elements when others are added at the end or removed at the front.
        Piece& piece = pieces.emplace_back(WAVEHDR{}, std::move(frames));
        piece.header.lpData = reinterpret_cast<char*>(piece.frames.data());
        piece.header.dwBufferLength = DWORD(piece.frames.size());
        // If a device is paused before its first samples, it may play them immediately.
        return waveOutPrepareHeader(hWaveOut, &piece.header, sizeof(WAVEHDR)) == MMSYSERR_NOERROR &&
               waveOutWrite(hWaveOut, &piece.header, sizeof(WAVEHDR)) == MMSYSERR_NOERROR &&
               (!isPaused || SetPaused(true));
    }

    bool SetPaused(bool paused) override
    {
        isPaused = paused;
        return (paused ? waveOutPause(hWaveOut) : waveOutRestart(hWaveOut)) == MMSYSERR_NOERROR;
    }

    std::optional<int64_t> PlayedFrames() override
    {
        TakeBackPieces();
        MMTIME time{TIME_BYTES};
        if (waveOutGetPosition(hWaveOut, &time, sizeof time) != MMSYSERR_NOERROR) return std::nullopt;
        // The device's counter overflows after 4 GB.
        const int32_t beyond = time.wType == TIME_BYTES ? int32_t(time.u.cb - DWORD(doneBytes)) : 0;
        // The subtraction is modulo 2^32: with 4294967000 bytes done, a counter that has wrapped
        // to 704 gives 1000. A counter behind the finished pieces gives a negative number, which
        // counts as 0.
        return (doneBytes + std::max(beyond, 0)) / frameBytes;
    }

private:
    void TakeBackPieces()
    {
        // The driver changes this flag from outside, hence the volatile read. Pieces finish in the
        // order of the queue, so looking at the front is enough.
        while (!pieces.empty() && (static_cast<volatile DWORD&>(pieces.front().header.dwFlags) & WHDR_DONE)) {
            waveOutUnprepareHeader(hWaveOut, &pieces.front().header, sizeof(WAVEHDR));
            doneBytes += int64_t(pieces.front().frames.size());
            pieces.pop_front();
        }
    }

    struct Piece
    {
        WAVEHDR header;
        std::vector<uint8_t> frames;
    };

    const HWAVEOUT hWaveOut;
    const int64_t frameBytes;
    std::deque<Piece> pieces;
    int64_t doneBytes = 0;
    bool isPaused = false;
};

} // namespace

WAVEFORMATEX WaveFormatOf(const PcmFormat& format)
{
    return {.wFormatTag = WAVE_FORMAT_PCM,
            .nChannels = WORD(format.channels),
            .nSamplesPerSec = DWORD(format.sampleRate),
            .nAvgBytesPerSec = DWORD(format.sampleRate * format.FrameBytes()),
            .nBlockAlign = WORD(format.FrameBytes()),
            .wBitsPerSample = WORD(format.bitsPerSample)};
}

std::unique_ptr<OutputDevice> OpenSoundCard(const PcmFormat& format, UINT device)
{
    WAVEFORMATEXTENSIBLE wave{WaveFormatOf(format)};
    if (format.channels > 2 || format.bitsPerSample > 16) { // Windows needs the longer structure
        wave.Format.wFormatTag = WAVE_FORMAT_EXTENSIBLE;
        wave.Format.cbSize = sizeof wave - sizeof wave.Format;
        wave.Samples.wValidBitsPerSample = wave.Format.wBitsPerSample;
        // One bit for each speaker: 6 channels give 0x3F. With 0, no channel is assigned to a
        // speaker.
        wave.dwChannelMask = format.channels > 1 && format.channels <= 8 ? (1u << format.channels) - 1 : 0;
        wave.SubFormat = {WAVE_FORMAT_PCM, 0, 0x10, {0x80, 0, 0, 0xaa, 0, 0x38, 0x9b, 0x71}};
    }
    HWAVEOUT handle = nullptr;
    if (waveOutOpen(&handle, device, &wave.Format, 0, 0, CALLBACK_NULL) != MMSYSERR_NOERROR) return nullptr;
    return std::make_unique<SoundCard>(handle, format.FrameBytes());
}
