/*
 * Frame numbers are converted to the times and rates that the media classes use. AviFile probes
 * the streams, opens the reader and then seeks by time for each requested frame. AviWriter creates
 * its encoder at the first picture, whose size it needs, and gives it up in Close.
 */
#include "spare/formats/avi.h"

#include <cmath>

#include "media/mediaprobes.h"

int GetAviDuration(const CString& path)
{
    return int(std::min<int64_t>(GetMediaDuration(path), INT32_MAX));
}

bool AviFile::Open(const CString& path)
{
    Close();
    MediaInfo info;
    std::vector<AudioStreamInfo> sounds;
    std::vector<VideoStreamInfo> videos;
    ProbeMediaInfo(path, info, sounds, videos);
    if (videos.empty() || !reader.Open(path)) return false;
    streamCount = int(sounds.size() + videos.size());
    video = videos.front();
    video.frameCount = int(std::lround(video.endMs / 1000.0 * video.frameRate));
    return true;
}

void AviFile::Close()
{
    reader.Close();
    streamCount = 0;
    video = {};
}

ImagePtr AviFile::GetFrame(int number)
{
    ImagePtr picture;
    // Aiming a quarter into the frame keeps rounding from hitting the previous one: frame 3 at 25
    // per second is sought at 130 ms, between 120 and 160.
    if (number >= 0 && number < video.frameCount &&
        reader.SeekTo((number + 0.25) * 1000 / video.frameRate) > 0)
        reader.GetFrameBitmap(video.streamIndex, picture);
    return picture;
}

bool AviWriter::Open(const CString& newPath, int newFrameMs)
{
    encoder = nullptr;
    path = newPath;
    frameMs = newFrameMs;
    return !path.empty() && frameMs > 0;
}

bool AviWriter::AddFrame(Gdiplus::Bitmap& picture)
{
    if (frameMs <= 0 || !CopyBitmapPixels(picture, PixelFormat32bppPARGB, pixels)) return false;
    if (!encoder) {
        encoder = std::make_unique<MediaEncoder>();
        encoder->width = pixels.width;
        encoder->height = pixels.height;
        encoder->frameRate = 1000.0 / frameMs;
        encoder->options = options;
        encoder->options.insert(encoder->options.begin(), {"-f", "avi"});
        encoder->Start(path);
    }
    const auto* const rows = reinterpret_cast<const BYTE*>(pixels.bytes.data());
    return encoder->EncodeFrame({rows, pixels.width, pixels.height, pixels.stride}) == 0;
}

bool AviWriter::Close()
{
    // AddFrame now fails until Open sets a duration again. If no picture was added, there is no
    // encoder and the result is false.
    frameMs = 0;
    const auto finished = std::move(encoder);
    return finished && finished->Finish();
}
