/*
 * Loads LAME at run time and encodes one stream per Mp3Encoder. LoadLameEncoder must succeed
 * first; then come Init, the calls of EncodeChunk and one Finish, which append MP3 data to the
 * caller's buffer. All encoders share the function pointers, and one mutex covers loading and the
 * start of streams. Samples are amplified beforehand to make up for the volume that LAME takes
 * away.
 */
#include "audio/mp3/mp3encoder.h"

#include <windows.h>
#include <BladeMP3EncDLL.h>
#include <atomic>
#include <mutex>

#include "common/files/paths.h"
#include "framework/wide.h"

namespace {

struct
{
    BEINITSTREAM initStream;
    BEENCODECHUNKFLOATS16NI encodeChunk;
    BEDEINITSTREAM deinitStream;
    BECLOSESTREAM closeStream;
} lame;
// Becomes true only after all four pointers are set, so Init can test it without the lock.
std::atomic<bool> isLoaded;
std::mutex setUp; // LAME initialises shared tables at the start of each stream

template<class Function>
bool Bind(Function& function, HMODULE library, const char* name)
{
    return (function = reinterpret_cast<Function>(GetProcAddress(library, name)));
}

BE_CONFIG Configuration(int bitRate, int sampleRate, int resampleRate)
{
    // The library reads this structure by its layout in memory, so any other packing has to stop
    // the build.
    static_assert(sizeof(BE_CONFIG) == 331);
    BE_CONFIG config;
    ZeroMemory(&config, sizeof config);
    config.dwConfig = BE_CONFIG_LAME;
    auto& values = config.format.LHV1;
    values.dwStructVersion = 1;
    values.dwStructSize = sizeof config;
    values.dwSampleRate = DWORD(sampleRate);
    values.dwReSampleRate = DWORD(resampleRate);
    values.nMode = BE_MP3_MODE_JSTEREO;
    values.dwBitrate = DWORD(bitRate);
    values.nPreset = LQP_NOPRESET; // LQP_CBR would reduce the volume to 90%
    values.dwMpegVersion = bitRate > 32 ? MPEG1 : MPEG2;
    values.bPrivate = values.bCopyright = values.bOriginal = TRUE;
    values.bNoRes = TRUE; // makes frames independent of each other
    return config;
}

// LAME reduces the volume except at the highest bit rates, and no setting prevents it. Returns the factor.
float LibraryLevel(int bitRate, int fileRate)
{
    if (bitRate < 176 || fileRate <= 24000) return 0.95f; // the maximum at these rates is 160 kbit/s
    return bitRate < 208 ? 0.97f : bitRate < 240 ? 0.98f : 1;
}

// LAME doesn't know the size of its buffer, so this allocates enough for the worst case.
template<class Call>
bool AddOutput(std::vector<uint8_t>& output, size_t room, Call call)
{
    // Remembers a position, not a pointer, because the resize may move the buffer. The second
    // resize keeps what the call reported as written; if that is 0, the output has its old length
    // again.
    const size_t had = output.size();
    output.resize(had + room);
    DWORD bytes = 0;
    const bool done = call(&output[had], &bytes) == BE_ERR_SUCCESSFUL;
    output.resize(had + bytes);
    return done;
}

} // namespace

bool LoadLameEncoder(const CString& folder)
{
    const std::lock_guard lock(setUp);
    if (isLoaded) return true;
    const HMODULE library =
        LoadLibraryW(Wide((folder.empty() ? GetModuleFolder() : folder) + "\\lame_enc.dll").c_str());
    if (!library) return false;
    isLoaded = Bind(lame.initStream, library, "beInitStream") &&
               Bind(lame.encodeChunk, library, "beEncodeChunkFloatS16NI") &&
               Bind(lame.deinitStream, library, "beDeinitStream") &&
               Bind(lame.closeStream, library, "beCloseStream");
    // `isLoaded` stays false, so a later call can try another folder. After success the library is
    // kept, because the pointers lead into it.
    if (!isLoaded) FreeLibrary(library);
    return isLoaded;
}

void Mp3Encoder::CloseStream::operator()(void* stream) const
{
    lame.closeStream(stream);
}

bool Mp3Encoder::Init(int bitRate, int sampleRate, int resampleRate)
{
    // Ends the previous stream first. If anything below fails, there is no stream, and EncodeChunk
    // and Finish return false.
    stream.reset();
    if (!isLoaded || bitRate <= 0 || sampleRate < 4000 || resampleRate < 0) return false;
    BE_CONFIG config = Configuration(bitRate, sampleRate, resampleRate);
    // A `resampleRate` of 0 keeps the input's rate. For 192 kbit/s at 44100 Hz the level is 0.97,
    // so the samples are multiplied by about 1.03.
    gain = 1 / LibraryLevel(bitRate, resampleRate ? resampleRate : sampleRate);
    DWORD samples = 0, bufferBytes = 0;
    HBE_STREAM opened = nullptr;
    const std::lock_guard lock(setUp);
    const bool done = lame.initStream(&config, &samples, &bufferBytes, &opened) == BE_ERR_SUCCESSFUL;
    // Takes ownership before the result is examined, so that a handle returned along with an error
    // is closed too.
    stream.reset(opened);
    if (!done) stream.reset();
    return done;
}

bool Mp3Encoder::EncodeChunk(std::span<const int16_t> samples, std::vector<uint8_t>& output)
{
    // Counts pairs of left and right; a single sample left over at the end is ignored.
    const size_t count = samples.size() / 2;
    std::vector<float> left(count), right(count);
    for (size_t i = 0; i < count; ++i) {
        // The values keep the scale of 16-bit samples. As floats they can exceed its limits after
        // the gain without wrapping around.
        left[i] = gain * samples[2 * i];
        right[i] = gain * samples[2 * i + 1];
    }
    // The worst case is 320 kbit/s from 4000 Hz: five bytes per sample.
    const size_t room = 5 * samples.size() + 7200;
    // For 1152 pairs, `room` is 5 * 2304 + 7200 = 18720 bytes.
    return stream && AddOutput(output, room, [&](BYTE* buffer, DWORD* bytes) {
               return lame.encodeChunk(stream.get(), DWORD(count), left.data(), right.data(), buffer, bytes);
           });
}

bool Mp3Encoder::Finish(std::vector<uint8_t>& output)
{
    // The local owner closes the stream on return, after the last bytes are fetched and even if
    // that fails. Until the next Init, further calls return false.
    const auto ended = std::move(stream);
    return ended && AddOutput(output, 32768, [&](BYTE* buffer, DWORD* bytes) {
               return lame.deinitStream(ended.get(), buffer, bytes);
           });
}
