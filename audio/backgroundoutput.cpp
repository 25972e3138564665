/*
 * Opens and starts the output on a separate thread, which shares ownership of the stream with this
 * object. The flags under the stream's lock settle whether a stop or pause arrived before playback
 * began.
 */
#include "audio/backgroundoutput.h"

void BackgroundOutput::Start(const PcmFormat& format, decltype(WaveOutput::refillCallback) refill,
                             decltype(WaveOutput::openDevice) openDevice)
{
    Stop();
    stream = std::make_shared<Stream>();
    stream->output.refillCallback = std::move(refill);
    stream->output.openDevice = std::move(openDevice);
    CThread([stream = stream, format](std::stop_token) {
        stream->output.OpenOutput(format);
        const std::lock_guard guard(stream->lock);
        // Stop may have come while the device was being opened, so nothing may start now.
        if (stream->isStopped) return;
        if (stream->isPaused) stream->output.Pause();
        stream->output.StartStream();
        stream->isPlaying = true;
    }).Release();
}

void BackgroundOutput::Stop()
{
    if (!stream) return;
    {
        const std::lock_guard guard(stream->lock);
        stream->isStopped = true;
        stream->output.SignalStop();
    }
    MakeBackground<std::shared_ptr<Stream>>(std::move(stream)).reset();
}

void BackgroundOutput::SetPaused(bool paused)
{
    if (!stream) return;
    const std::lock_guard guard(stream->lock);
    stream->isPaused = paused;
    // Before playback starts, the flag alone is enough, because the thread applies it.
    if (stream->isPlaying) paused ? stream->output.Pause() : stream->output.Resume();
}
