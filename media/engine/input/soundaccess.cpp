/*
 * Delivers the sound of one stream as interleaved 16-bit samples, in consecutive ranges from the
 * last seek position. SeekDecode only notes a time, and the next DecodeAudioRange carries it out
 * through StartAt. Its loop reads a frame, compares its time with the sound so far, converts it
 * into `ready` and copies from there. A gap between frames becomes `silence`, and an overlap
 * becomes `surplus`, which Convert drops.
 */
#include "media/engine/input/soundaccess.h"

#include <algorithm>
#include <numbers>
#include <numeric>

#include "media/engine/input/soundtimes.h"

// After a seek, decoders need some sound before they return correct samples.
static constexpr int64_t leadIn = AV_TIME_BASE / 2;

// Returns by what the library reduces surround sound, so that no sum of its channels can be too large. The
// same factor makes a mono mix the mean of the two channels of a stereo mix.
static double ReductionOf(const AVChannelLayout& surround)
{
    // The limit of 1000 keeps the library from scaling the matrix down itself, which would hide
    // the sum.
    constexpr double center = 1 / std::numbers::sqrt2, sides = center, bass = 0, unlimited = 1000;
    AVChannelLayout stereo{};
    av_channel_layout_default(&stereo, 2);
    // The library always writes as many rows and columns as it knows channels.
    constexpr size_t MostChannels = 64;
    std::vector<double> shares(size_t(surround.nb_channels) * MostChannels + MostChannels);
    if (swr_build_matrix2(&surround, &stereo, center, sides, bass, unlimited, 1, shares.data(),
                          surround.nb_channels, AV_MATRIX_ENCODING_NONE, nullptr) < 0)
        return 1;
    // The first row holds the shares of the left output. For 5.1 sound they add up to 1 + 0.707 +
    // 0.707 = 2.41.
    return std::max(std::accumulate(shares.begin(), shares.begin() + surround.nb_channels, 0.0), 1.0);
}

int SoundAccess::OpenInput(const CString& path, int sampleRate, int channelCount, std::stop_token stop)
{
    CloseInput();
    return Begin(input.Open(path, std::move(stop)), sampleRate, channelCount);
}

int SoundAccess::OpenInput(EmbeddedFile file, int sampleRate, int channelCount)
{
    CloseInput();
    return Begin(input.Open(std::move(file)), sampleRate, channelCount);
}

// Takes the result of opening the input.
int SoundAccess::Begin(int result, int sampleRate, int channelCount)
{
    if (result >= 0) result = ChooseStream(-1);
    if (result < 0) {
        CloseInput();
        return result;
    }
    const AVCodecParameters& source = *input.Stream().codecpar;
    rate = sampleRate > 0 ? sampleRate : source.sample_rate;
    channels = channelCount > 0 ? channelCount : source.ch_layout.nb_channels;
    if (rate > 0 && rate <= 768000 && channels > 0 && channels <= 64) {
        frame = NewFrame();
        return 0;
    }
    CloseInput();
    return AVERROR_INVALIDDATA;
}

void SoundAccess::CloseInput()
{
    input.Close();
    resampler.reset();
    SeekDecode(0);
}

// Takes microseconds from the start of the file. Several calls in a row cost only one seek, to the
// last time.
void SoundAccess::SeekDecode(int64_t time)
{
    seekTime = std::max<int64_t>(time, 0);
    seekIsDue = true;
}

int SoundAccess::ChooseStream(int index)
{
    if (!input.HasStream(index, AVMEDIA_TYPE_AUDIO)) index = input.BestStream(AVMEDIA_TYPE_AUDIO);
    if (index < 0) return index;
    if (index == input.ChosenStream()) return 0;
    // Continues another stream at the position of the current one.
    if (!seekIsDue) SeekDecode(seekTime + asked);
    // This leaves another stream at its start, so the seek must be due by now.
    return input.ChooseStream(index);
}

int SoundAccess::StartAt(int64_t time)
{
    seekIsDue = false;
    asked = delivered = 0;
    ready.clear();
    readyStart = 0;
    silence = surplus = 0;
    isPlaced = ended = false;
    resampler.reset();
    av_frame_unref(frame.get());

    const AVStream& stream = input.Stream();
    // Starts half a second early: for 2 s in a file that starts at 0, with the time base 1/48000,
    // at 72000. PlaceFrame counts the lead-in as surplus.
    const int64_t from = av_rescale_q(time - leadIn + input.Start(), AV_TIME_BASE_Q, stream.time_base);
    return input.HasNoIndex() && time > leadIn ? input.SkipTo(from) : input.SeekBefore(from);
}

int SoundAccess::DecodeAudioRange(int stream, int64_t microseconds, std::vector<int16_t>& samples)
{
    samples.clear();
    if (!input.IsOpen() || microseconds < 0) return AVERROR(EINVAL);
    int result = ChooseStream(stream);
    if (result >= 0 && seekIsDue) result = StartAt(seekTime);
    if (result == AVERROR_EOF)
        ended = true;
    else if (result < 0)
        return result;

    // Adds up all requests since the seek, so that fractions of a sample aren't lost.
    asked += microseconds;
    // At 44100 Hz, two requests of 33333 microseconds get 1469 and 1470 samples, because the total
    // of 2939.97 is rounded down, not each request.
    const int64_t wanted = av_rescale_rnd(asked, rate, AV_TIME_BASE, AV_ROUND_DOWN) - delivered;
    // The order matters: `ready` holds what comes before the silence, and the waiting frame what
    // comes after it. Another frame is read only when all are used up.
    for (int64_t left = wanted; left > 0;) {
        if (const size_t taken = TakeReady(samples, size_t(left))) {
            left -= int64_t(taken);
        } else if (silence > 0) {
            const int64_t count = std::min(silence, left);
            samples.resize(samples.size() + size_t(count) * channels);
            silence -= count;
            left -= count;
        } else if (frame->nb_samples > 0) {
            Convert(frame.get());
            av_frame_unref(frame.get());
        } else if (ended) {
            break;
        } else if (result = ReadNextFrame(); result < 0) {
            return result;
        }
    }
    delivered += int64_t(samples.size()) / channels;
    // A first request of 10 microseconds at 48000 Hz makes 0.48 samples, so it returns none
    // without being the end.
    return samples.empty() && wanted > 0 ? AVERROR_EOF : 0;
}

size_t SoundAccess::TakeReady(std::vector<int16_t>& samples, size_t wanted)
{
    const size_t count = std::min(wanted, (ready.size() - readyStart) / channels);
    const auto from = ready.begin() + ptrdiff_t(readyStart);
    samples.insert(samples.end(), from, from + ptrdiff_t(count * channels));
    readyStart += count * channels;
    if (readyStart == ready.size()) {
        ready.clear();
        readyStart = 0;
    }
    return count;
}

int SoundAccess::ReadNextFrame()
{
    const int result = input.ReadFrame(*frame);
    if (result == AVERROR_EOF) {
        // The loop checks `ended` only after `ready` is empty, so these last samples are still
        // delivered.
        Convert(nullptr);
        ended = true;
        return 0;
    }
    if (result < 0) return result;
    // Must come before PlaceFrame, which calculates with the sourceRate of this frame.
    if (const int prepared = PrepareResampler(); prepared < 0) {
        av_frame_unref(frame.get());
        return prepared;
    }
    PlaceFrame();
    return 0;
}

// Compares the time of the frame with the end of the previous sound.
void SoundAccess::PlaceFrame()
{
    // Counts output samples from the start of the file. Scaling the total of the input, not each
    // frame, keeps rounding errors from adding up.
    const int64_t expected = isPlaced ? anchor + av_rescale(convertedIn, rate, sourceRate)
                                      : av_rescale(seekTime, rate, AV_TIME_BASE);
    int64_t begins = expected;
    if (frame->best_effort_timestamp != AV_NOPTS_VALUE) {
        const AVRational timeBase = input.Stream().time_base;
        begins = av_rescale_q(frame->best_effort_timestamp, timeBase, {1, rate}) -
                 av_rescale(input.Start(), rate, AV_TIME_BASE);
    }
    // After a seek to 2 s at 48000 Hz, a frame from 1.5 s gives 72000 - 96000 = -24000, which
    // becomes surplus.
    int64_t gap = begins - expected;
    if (isPlaced) {
        // In formats whose times may be discontinuous, a large jump doesn't mean silence.
        const bool isLeap = std::abs(gap) > 10ll * rate && (input.File().iformat->flags & AVFMT_TS_DISCONT);
        // Ignores deviations up to about 30 ms, or 1454 samples at 48000 Hz. The anchor stays, so
        // a slow drift adds up until it is corrected at once.
        if (std::abs(gap) <= rate / 33 || isLeap || HasGaplessSound(input.File())) return;
        // Moves the sound before the gap into `ready`, so that the silence follows it.
        Convert(nullptr);
    }
    isPlaced = true;
    anchor = begins;
    convertedIn = 0;
    if (gap > 0) {
        // Sound still to be dropped shortens the gap: a surplus of 1000 and a gap of 3000 leave
        // 2000 samples of silence.
        const int64_t left = std::min(surplus, gap);
        surplus -= left;
        silence += gap - left;
    } else {
        surplus -= gap;
    }
}

int SoundAccess::PrepareResampler()
{
    AVChannelLayout layout{};
    if (frame->ch_layout.order == AV_CHANNEL_ORDER_UNSPEC)
        av_channel_layout_default(&layout, frame->ch_layout.nb_channels);
    else if (const int result = av_channel_layout_copy(&layout, &frame->ch_layout); result < 0)
        return result;
    if (resampler && frame->format == sourceFormat && frame->sample_rate == sourceRate &&
        !av_channel_layout_compare(&layout, &sourceLayout)) {
        av_channel_layout_uninit(&layout);
        return 0;
    }
    // Finishes the old sound with its own settings. The anchor then moves to its end, which must
    // happen before sourceRate changes.
    Convert(nullptr);
    if (isPlaced) anchor += av_rescale(convertedIn, rate, sourceRate);
    convertedIn = 0;
    av_channel_layout_uninit(&sourceLayout);
    sourceLayout = layout;
    sourceFormat = frame->format;
    sourceRate = frame->sample_rate;

    AVChannelLayout target{};
    av_channel_layout_default(&target, channels);
    SwrContext* context = nullptr;
    int result = swr_alloc_set_opts2(&context, &target, AV_SAMPLE_FMT_S16, rate, &sourceLayout,
                                     AVSampleFormat(sourceFormat), sourceRate, 0, nullptr);
    resampler.reset(context);
    // Players send mono to both speakers at full level, but the library would reduce it by 3 dB.
    constexpr double ToBoth[]{1, 1};
    if (result >= 0 && sourceLayout.nb_channels == 1 && channels == 2)
        result = swr_set_matrix(context, ToBoth, 1);
    if (result >= 0) result = swr_init(context);
    // Otherwise the next frame of the same format would pass the comparison above and use a
    // resampler without initialization.
    if (result < 0) resampler.reset();
    gainOfPlayers = sourceLayout.nb_channels > 2 && channels <= 2 ? ReductionOf(sourceLayout) : 1;
    return result;
}

// With null, writes the samples that remain in the resampler, and resets it.
void SoundAccess::Convert(const AVFrame* source)
{
    if (!resampler) return;
    // This upper limit includes samples held back in the resampler. The buffer is cut to the real
    // number below.
    const int room = swr_get_out_samples(resampler.get(), source ? source->nb_samples : 0);
    if (room > 0) {
        const size_t before = ready.size();
        ready.resize(before + size_t(room) * channels);
        uint8_t* target = reinterpret_cast<uint8_t*>(ready.data() + before);
        const int made = swr_convert(resampler.get(), &target, room,
                                     source ? const_cast<const uint8_t**>(source->extended_data) : nullptr,
                                     source ? source->nb_samples : 0);
        // With a surplus of 24000 and 1024 new samples, drops all of them and leaves 22976. An
        // error counts as no samples.
        const int64_t left = std::clamp<int64_t>(surplus, 0, std::max(made, 0));
        surplus -= left;
        ready.erase(ready.begin() + ptrdiff_t(before), ready.begin() + ptrdiff_t(before + left * channels));
        ready.resize(before + size_t(std::max(made, 0) - left) * channels);
    }
    // A flushed resampler must be initialized again before it takes more sound. convertedIn stays
    // then, because PrepareResampler still moves the anchor by it.
    if (source)
        convertedIn += source->nb_samples;
    else
        swr_init(resampler.get());
}
