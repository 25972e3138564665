#include "spare/media/engine/decodedsound.h"

int ReadDecodedSound(MediaInput& input, int stream, DecodedSound& sound)
{
    if (!input.IsOpen() || !input.HasStream(stream, AVMEDIA_TYPE_AUDIO)) return AVERROR_STREAM_NOT_FOUND;
    if (input.ChosenStream() != stream || !input.HasDecoder())
        if (const int result = input.ChooseStream(stream); result < 0) return result;
    const FramePtr frame = NewFrame();
    if (const int result = input.ReadFrame(*frame); result < 0) return result;

    sound.format = AVSampleFormat(frame->format);
    sound.channels = frame->ch_layout.nb_channels;
    sound.sampleRate = frame->sample_rate;
    sound.sampleCount = frame->nb_samples;
    const bool isPlanar = av_sample_fmt_is_planar(sound.format);
    const size_t planeSize =
        size_t(sound.sampleCount) * av_get_bytes_per_sample(sound.format) * (isPlanar ? 1 : sound.channels);
    sound.samples.clear();
    for (int plane = 0; plane < (isPlanar ? sound.channels : 1); ++plane)
        sound.samples.insert(sound.samples.end(), frame->extended_data[plane],
                             frame->extended_data[plane] + planeSize);
    return 0;
}
