/*
 * The caller's pictures pass through a bounded channel to one worker thread, which encodes them in
 * order until the channel is closed or a picture fails.
 */
#include "spare/editor/render/encodequeue.h"

bool EncodeQueue::Start(const CString& path)
{
    if (!encoder.InitLibraries() || encoder.Start(path) < 0) return false;
    worker = CThread([this](std::stop_token) { EncodeFrames(); });
    return true;
}

void EncodeQueue::EncodeFrames()
{
    BitmapPixels pixels;
    while (const auto frame = frames.Take()) {
        failed = !CopyBitmapPixels(**frame, PixelFormat32bppRGB, pixels) ||
                 encoder.EncodeFrame({reinterpret_cast<const BYTE*>(pixels.bytes.data()), pixels.width,
                                      pixels.height, pixels.stride}) < 0;
        if (failed) return frames.Close();
    }
}

bool EncodeQueue::Finish()
{
    frames.Close();
    // There is no lock for `failed`. Joining first makes the worker's last write to it visible
    // below.
    worker.Join();
    return !failed && encoder.Finish() > 0;
}
