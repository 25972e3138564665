/*
 * Builds an FFmpeg command line whose inputs only describe the film, and then pushes converted
 * pictures and sound into the engine's encoders. Start must come first, because the encoders
 * determine the size, pixel format and colours of each conversion. Pictures are converted, framed
 * with bars if necessary, and kept for repetition. Sound waits until it fills a frame of its
 * encoder, and Finish sends the rest. Conversions share only the scaler and the pools, which have
 * their own locks; the kept picture and the waiting sound have none.
 */
#include "media/mediaencoder.h"

#include <cmath>

#include "common/drawing/fitting.h"
#include "media/engine/input/framerepair.h"
#include "media/framerate.h"

// Sets everything but the size.
static void Describe(AVFrame& picture, const AVCodecContext& encoder)
{
    picture.format = encoder.pix_fmt;
    picture.colorspace = encoder.colorspace;
    picture.color_range = encoder.color_range;
}

int MediaEncoder::InitLibraries(const CString& folder)
{
    return InitFFmpegLibraries(folder) == 0;
}

int MediaEncoder::Start(const CString& output)
{
    // Nothing of a former film may get into this one: its picture could be repeated, its sound
    // would come first, and its resampler may produce another sample format.
    frame.reset();
    resampler.reset();
    waitingSound.clear();
    CStringArray arguments{"-y", "-i", pushInputPath};
    const AVRational rate = ExactFrameRate(frameRate);
    // Without a sample film, a generated source supplies the size and rate. For 640 x 480 at
    // 29.97, it is "nullsrc=s=640x480:r=30000/1001".
    if (pushInputPath.empty())
        arguments = {"-y", "-f", "lavfi", "-i",
                     Format("nullsrc=s=%dx%d:r=%d/%d", width, height, rate.num, rate.den)};
    if (sampleRate > 0)
        arguments.insert(arguments.end(),
                         {"-f", "lavfi", "-i", Format("anullsrc=r=%d:cl=%dc", sampleRate, channels)});
    if (inPlace) arguments.push_back("-in_place");
    // A single option of the caller is enough to drop both of these defaults.
    if (options.empty()) arguments.insert(arguments.end(), {"-q:a", "0", "-q:v", "0"});
    arguments.insert(arguments.end(), options.begin(), options.end());
    arguments.push_back(output);
    return engine.StartPushMode(arguments);
}

FramePtr MediaEncoder::Convert(const EncoderFrame& picture) const
{
    const AVCodecContext* encoder = engine.PushEncoder(picture.stream);
    if (!encoder || encoder->codec_type != AVMEDIA_TYPE_VIDEO) return nullptr;
    const CSize size(encoder->width, encoder->height);
    const CRect place = stretches ? CRect({}, size) : PlaceInFrame({picture.width, picture.height}, size);
    const auto take = [&](FramePool& from, CSize wanted) {
        FramePtr taken = from.Take(wanted.cx, wanted.cy, encoder->pix_fmt);
        if (taken) Describe(*taken, *encoder);
        return taken;
    };
    // Has only the size of the visible part. The bars need a second, larger frame, which comes
    // from a pool of its own because a pool remembers one size.
    FramePtr converted = take(pool, place.Size());
    if (!converted || ScaleFrameToBuffer(picture, scaler, *converted) < 0) return nullptr;
    if (place.Size() == size) return converted;
    FramePtr framed = take(framedPool, size);
    return framed && AddBars(*converted, place.left, place.top, *framed) >= 0 ? std::move(framed) : nullptr;
}

FramePtr MediaEncoder::ConvertChanged(const EncoderFrame& picture, const RowBands& changed,
                                      const AVFrame& former) const
{
    // The clone refers to the same pixels as `former`, so nothing is copied.
    if (changed.IsEmpty()) return FramePtr(av_frame_clone(&former));
    // Rows correspond only if the picture was neither scaled nor framed. Otherwise, all of it is
    // converted again.
    if (picture.width != former.width || picture.height != former.height) return Convert(picture);
    const AVCodecContext* encoder = engine.PushEncoder(picture.stream);
    FramePtr converted =
        encoder ? pool.Take(former.width, former.height, AVPixelFormat(former.format)) : nullptr;
    if (!converted) return nullptr;
    Describe(*converted, *encoder);
    return ConvertChangedRows(picture, changed, former, *converted) ? std::move(converted) : Convert(picture);
}

int MediaEncoder::EncodeFrame(const EncoderFrame& picture)
{
    if (!engine.PushEncoder(picture.stream)) return AVERROR_STREAM_NOT_FOUND;
    // After a failure, no picture is kept, so RepeatFrame fails too until another one is
    // converted.
    frame = Convert(picture);
    if (!frame) return AVERROR(EINVAL);
    lastStream = picture.stream;
    return RepeatFrame();
}

int MediaEncoder::RepeatFrame()
{
    return frame ? engine.PushFrame(lastStream, *frame) : AVERROR(EINVAL);
}

int MediaEncoder::StreamOf(AVMediaType type) const
{
    // The streams are numbered without gaps, so the first missing encoder ends the search.
    for (int stream = 0; const AVCodecContext* encoder = engine.PushEncoder(stream); ++stream)
        if (encoder->codec_type == type) return stream;
    return -1;
}

bool MediaEncoder::Takes(const AVFrame& decoded) const
{
    const AVCodecContext* encoder = PictureEncoder();
    if (!encoder) return false;
    // Only describes the encoder's format for the comparison, and has no pixels.
    AVFrame wanted{};
    wanted.width = encoder->width;
    wanted.height = encoder->height;
    Describe(wanted, *encoder);
    return FrameScaler::AreAlike(decoded, wanted);
}

int MediaEncoder::EncodeDecoded(const AVFrame& decoded)
{
    return Takes(decoded) ? engine.PushFrame(StreamOf(AVMEDIA_TYPE_VIDEO), decoded) : AVERROR(EINVAL);
}

int MediaEncoder::EncodeSound(std::span<const int16_t> samples)
{
    if (!SoundEncoder()) return AVERROR_STREAM_NOT_FOUND;
    waitingSound.insert(waitingSound.end(), samples.begin(), samples.end());
    return EncodeWaitingSound(false);
}

int MediaEncoder::EncodeWaitingSound(bool toItsEnd)
{
    const AVCodecContext& encoder = *SoundEncoder();
    const FramePtr sound = NewFrame();
    const size_t width = encoder.ch_layout.nb_channels;
    // Counts single values, not samples per channel: 1024 stereo samples are 2048 values. Encoders
    // that accept any length have a frame size of 0 and get blocks of 1024.
    const size_t whole = width * (encoder.frame_size ? encoder.frame_size : 1024);
    size_t done = 0;
    int result = 0;
    // At the end, one sample for each channel is enough, so the last block can be shorter than the
    // others.
    while (result >= 0 && waitingSound.size() - done >= (toItsEnd ? width : whole)) {
        // Releases the former block's buffer and clears all fields, so they must be set again
        // before av_frame_get_buffer, which calculates the memory from them.
        av_frame_unref(sound.get());
        sound->format = encoder.sample_fmt;
        sound->sample_rate = encoder.sample_rate;
        sound->nb_samples = int(std::min(whole, waitingSound.size() - done) / width);
        av_channel_layout_copy(&sound->ch_layout, &encoder.ch_layout);
        if (!resampler) { // only used to convert the sample format
            SwrContext* made = nullptr;
            swr_alloc_set_opts2(&made, &sound->ch_layout, encoder.sample_fmt, encoder.sample_rate,
                                &sound->ch_layout, AV_SAMPLE_FMT_S16, encoder.sample_rate, 0, nullptr);
            resampler.reset(made);
            if (!made || swr_init(made) < 0) {
                resampler.reset();
                return AVERROR(ENOMEM);
            }
        }
        auto from = reinterpret_cast<const uint8_t*>(&waitingSound[done]);
        result = av_frame_get_buffer(sound.get(), 0);
        if (result >= 0)
            result = swr_convert(resampler.get(), sound->extended_data, sound->nb_samples, &from,
                                 sound->nb_samples);
        if (result >= 0) result = engine.PushFrame(StreamOf(AVMEDIA_TYPE_AUDIO), *sound);
        done += sound->nb_samples * width;
    }
    // Removes everything at once after the loop. Of 5000 stereo values in blocks of 2048, 4096 are
    // gone and 904 wait for the next call.
    waitingSound.erase(waitingSound.begin(), waitingSound.begin() + done);
    return result;
}

int MediaEncoder::Finish(const std::function<void()>& beforeKeep)
{
    // The remaining sound must reach its encoder before the engine completes the file. If that
    // fails, `beforeKeep` isn't called.
    if (SoundEncoder() && EncodeWaitingSound(true) < 0) return 0;
    return engine.FinishPushMode(beforeKeep) == 0;
}
