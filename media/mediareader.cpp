/*
 * Passes calls on to two independent inputs, one for pictures and one for sound, and turns the
 * callers' milliseconds into the inputs' microseconds. Pictures go from the decoder through the
 * converter into a bitmap, while samples are handed out as decoded. Calls that measure, seek or
 * read pictures hold a use of the slot until they return; sound does without.
 */
#include "media/mediareader.h"

#include <algorithm>

int MediaReader::InitLibraries(const CString& folder)
{
    return InitFFmpegLibraries(folder) == 0;
}

int MediaReader::Open(const CString& path, std::stop_token stop)
{
    // An open input decides this at once, so another path is ignored until Close is called.
    return pictures.Input().IsOpen() || pictures.OpenInput(path, std::move(stop)) >= 0;
}

int MediaReader::ExtractAudioToTempWav(const CString& path, int sampleRate, int channels)
{
    return sound.OpenInput(path, sampleRate, channels) >= 0;
}

// The result is -1 even if all went well, so it says nothing about failure.
int MediaReader::Close()
{
    slot.Leave();
    pictures.CloseInput();
    sound.CloseInput();
    return -1;
}

std::pair<int64_t, int64_t> MediaReader::MeasurePictures(int64_t fileMs)
{
    const auto used = slot.Use();
    const auto [start, end] = pictures.MeasurePictures(fileMs * 1000);
    return {start / 1000, end / 1000};
}

int MediaReader::SeekTo(double milliseconds)
{
    if (!pictures.Input().IsOpen() && !sound.Input().IsOpen()) return -1;
    constexpr double longest = 1e12; // 30 years; NaN becomes the start
    // The limit keeps the product at 1e15, which fits into 64 bits. Fractions survive: 1500.25
    // becomes 1500250.
    const int64_t time = milliseconds > 0 ? int64_t(std::min(milliseconds, longest) * 1000) : 0;
    if (pictures.Input().IsOpen()) {
        const auto used = slot.Use();
        pictures.SeekDecode(time);
    }
    if (sound.Input().IsOpen()) sound.SeekDecode(time);
    return 1;
}

// Opaque black is 0xFF000000, so it isn't empty. A bitmap that can't be locked counts as filled,
// and is kept.
static bool IsEmpty(Gdiplus::Bitmap& bitmap)
{
    const Gdiplus::Rect whole(0, 0, int(bitmap.GetWidth()), int(bitmap.GetHeight()));
    Gdiplus::BitmapData bits{};
    if (bitmap.LockBits(&whole, Gdiplus::ImageLockModeRead, PixelFormat32bppARGB, &bits) != Gdiplus::Ok)
        return false;
    const DWORD* pixels = static_cast<const DWORD*>(bits.Scan0);
    const DWORD* end = pixels + size_t(whole.Width) * whole.Height;
    const bool empty = std::all_of(pixels, end, [](DWORD pixel) { return pixel == 0; });
    bitmap.UnlockBits(&bits);
    return empty;
}

int MediaReader::GetFrameBitmap(int stream, ImagePtr& bitmap, bool skipBlack)
{
    bitmap.reset();
    if (!pictures.Input().IsOpen()) return AVERROR_STREAM_NOT_FOUND;
    const auto used = slot.Use();
    constexpr int most = 250; // limited, because the caller's windows are blocked
    for (int skipped = 0;; ++skipped) {
        const AVFrame* frame = nullptr;
        int result = pictures.ReadDecodedFrame(stream, frame);
        if (result >= 0)
            result = converter.FrameToGdiplusBitmap(*frame, bitmap, PixelShape(pictures.Input().Stream()));
        if (result < 0) return result == AVERROR_EOF ? 0 : result;
        // After 250 skipped pictures, the next one is returned even if it is empty.
        if (!skipBlack || skipped == most || !IsEmpty(*bitmap)) return 0;
        // Without this, the end of the stream would leave the last empty picture instead of null.
        bitmap.reset();
    }
}

ImagePtr MediaReader::GetFrameAtTime(int stream, int64_t milliseconds)
{
    const MediaInput& input = pictures.Input();
    if (!input.HasStream(stream, AVMEDIA_TYPE_VIDEO)) stream = input.BestStream(AVMEDIA_TYPE_VIDEO);
    ImagePtr bitmap;
    if (SeekTo(double(milliseconds)) == 1) GetFrameBitmap(stream, bitmap, true);
    return bitmap;
}

int MediaReader::ReadAudio(int stream, int64_t microseconds, std::vector<int16_t>& samples,
                           int64_t& deliveredMilliseconds)
{
    const int result = sound.DecodeAudioRange(stream, microseconds, samples);
    const int64_t frames = samples.empty() ? 0 : int64_t(samples.size()) / sound.Channels();
    // For example, 88200 stereo samples are 44100 frames, or 1000 ms at 44100 Hz.
    deliveredMilliseconds = frames ? av_rescale(frames, 1000, sound.SampleRate()) : 0;
    return result;
}
