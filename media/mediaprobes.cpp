#include "media/mediaprobes.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "media/engine/input/frameturner.h"
#include "media/engine/input/mediainput.h"

namespace {

int32_t Limited(double value)
{
    return int32_t(std::clamp(value, 0.0, double(INT32_MAX)));
}

double FrameRateOf(const AVStream& stream)
{
    for (const AVRational rate : {stream.avg_frame_rate, stream.r_frame_rate})
        if (rate.num > 0 && rate.den > 0) return av_q2d(rate);
    return 0;
}

// Returns whether it is a rate such as 25, 12.5 or 29.97. The average of irregular pictures is another one.
bool IsRegular(double rate)
{
    const auto isWhole = [](double number) { return std::abs(number - std::round(number)) < 0.004; };
    return isWhole(rate * 4) || isWhole(rate * 1.001);
}

// Many phones and screen recorders omit pictures. In some formats, the rate of such a film is only that of
// its time stamps, for example 1000.
bool IsUneven(const AVStream& stream, int64_t durationMs)
{
    constexpr double leastDifference = 0.5; // in pictures, because the average is rounded
    constexpr double highestRate = 300;
    const double average = av_q2d(stream.avg_frame_rate), smallest = av_q2d(stream.r_frame_rate);
    return FrameRateOf(stream) > highestRate || !IsRegular(FrameRateOf(stream)) ||
           (average > 0 && smallest > 0 &&
            std::abs(smallest - average) * double(durationMs) / 1000 > leastDifference);
}

// The average rate of an uneven film can be low, although its moving parts have many pictures. So this
// returns a common rate that is near to that of the parts with the most pictures.
float CommonRate(MediaInput& input, int stream)
{
    constexpr double rates[]{15, 20, 24, 25, 30, 50, 60, 120}, usual = 30;
    constexpr double lowest = 12, highest = 150;
    constexpr int pictures = 300, share = 10;
    if (input.ChooseStream(stream) < 0 || input.SeekBefore(INT64_MIN) < 0) return usual;
    std::vector<int64_t> distances = input.ReadTimes(pictures);
    std::adjacent_difference(distances.begin(), distances.end(), distances.begin());
    if (!distances.empty()) distances.erase(distances.begin());
    std::erase(distances, 0);
    if (distances.empty()) return usual;
    std::ranges::sort(distances);
    const double seconds = double(distances[distances.size() / share]) * av_q2d(input.Stream().time_base);
    const double exact = av_q2d(input.Stream().r_frame_rate); // such as 29.97
    const auto isNearExact = [exact](double rate) {
        return IsRegular(exact) && std::abs(exact / rate - 1) < 0.02;
    };
    if (isNearExact(1 / seconds)) return float(exact);
    if (seconds < 1 / highest || seconds > 1 / lowest) return usual;
    const double rate =
        std::ranges::min(rates, {}, [&](double known) { return std::abs(std::log(known * seconds)); });
    return float(isNearExact(rate) ? exact : rate);
}

// Returns whether the stream is only a cover picture. In a film that was copied to Matroska, that is often an
// ordinary stream with a single picture.
bool IsCoverArt(const AVStream& stream)
{
    const AVCodecID codec = stream.codecpar->codec_id;
    const bool isPicture = codec == AV_CODEC_ID_PNG || codec == AV_CODEC_ID_MJPEG;
    return stream.disposition & AV_DISPOSITION_ATTACHED_PIC || (isPicture && stream.avg_frame_rate.num == 0);
}

// In many films, the sound starts a little earlier than the pictures.
void DescribeStart(const AVStream& stream, int64_t fileStart, VideoStreamInfo& info)
{
    if (stream.start_time == AV_NOPTS_VALUE) return;
    const int64_t start = av_rescale_q(stream.start_time, stream.time_base, AV_TIME_BASE_Q) - fileStart;
    info.startMs = Limited(double(start) / 1000);
    if (info.startMs * 1000LL != start) info.isUneven = true; // the exact times of the pictures are unknown
}

VideoStreamInfo DescribeVideo(const AVStream& stream, int64_t fileStart, int64_t fileDuration)
{
    VideoStreamInfo info;
    info.streamIndex = stream.index;
    info.width = stream.codecpar->width;
    info.height = stream.codecpar->height;
    if (LiesOnItsSide(stream)) std::swap(info.width, info.height);
    info.width = WidthInSquarePixels(info.width, PixelShape(stream));
    const double rate = FrameRateOf(stream);
    info.frameRate = float(rate);
    info.isUneven = IsUneven(stream, fileDuration);
    info.isMirrored = IsMirrored(stream);
    DescribeStart(stream, fileStart, info);
    if (rate > 0) info.endMs = Limited(double(stream.nb_frames) * 1000 / rate);
    // Trimmed films contain pictures that aren't shown.
    const int32_t most = Limited(double(fileDuration));
    if (info.endMs == 0 || info.endMs > most) info.endMs = most;
    return info;
}

// Returns milliseconds. For a film in several pieces, as our webcam recorder writes it, the file only counts
// the pictures of the first piece.
int32_t EndOfPictures(MediaInput& input, int stream, int64_t fileDuration)
{
    if (input.ChooseStream(stream) < 0) return 0;
    const AVRational timeBase = input.Stream().time_base, milliseconds{1, 1000};
    const int64_t start = input.Stream().start_time == AV_NOPTS_VALUE
                              ? av_rescale_q(input.Start(), AV_TIME_BASE_Q, timeBase)
                              : input.Stream().start_time;
    input.SeekBefore(start + av_rescale_q(fileDuration, milliseconds, timeBase));
    int64_t end = start;
    const FramePtr frame = NewFrame();
    while (input.ReadFrame(*frame) >= 0) end = std::max(end, frame->pts + frame->pkt_duration);
    return Limited(double(av_rescale_q(end - start, timeBase, milliseconds)));
}

bool IsSpeech(const AVFormatContext& file)
{
    const AVDictionaryEntry* const genre = av_dict_get(file.metadata, "genre", nullptr, 0);
    return genre && CString(genre->value) == "Speech";
}

AudioStreamInfo DescribeSound(const AVFormatContext& file, const AVStream& stream, int64_t fileDuration)
{
    AudioStreamInfo info;
    info.streamIndex = stream.index;
    info.sampleRate = stream.codecpar->sample_rate;
    info.channels = stream.codecpar->ch_layout.nb_channels;
    info.bits = 8 * info.channels;
    info.sampleFormat = stream.codecpar->format;
    const bool isKnown = stream.duration > 0 && file.nb_streams > 1;
    info.duration =
        float(isKnown ? double(stream.duration) * av_q2d(stream.time_base) : double(fileDuration) / 1000);
    info.isSpeech = IsSpeech(file);
    return info;
}

CString LanguageOf(const AVStream& stream)
{
    const AVDictionaryEntry* const language = av_dict_get(stream.metadata, "language", nullptr, 0);
    return language && strcmp(language->value, "und") ? language->value : "";
}

// Screen recorders store the microphone and the computer's sound as two streams, which belong together.
bool IsOtherVersion(const AVStream& sound, const AVStream& chosen)
{
    constexpr int versions = AV_DISPOSITION_DUB | AV_DISPOSITION_ORIGINAL | AV_DISPOSITION_COMMENT |
                             AV_DISPOSITION_KARAOKE | AV_DISPOSITION_HEARING_IMPAIRED |
                             AV_DISPOSITION_VISUAL_IMPAIRED | AV_DISPOSITION_CLEAN_EFFECTS;
    const CString language = LanguageOf(sound), chosenLanguage = LanguageOf(chosen);
    return (!language.empty() && !chosenLanguage.empty() && language != chosenLanguage) ||
           (sound.disposition ^ chosen.disposition) & versions;
}

// Some phones also store their sound in a format that only they can play.
void MarkAlternatives(const AVFormatContext& file, std::vector<AudioStreamInfo>& sounds)
{
    const auto streamOf = [&](const AudioStreamInfo& sound) -> const AVStream& {
        return *file.streams[sound.streamIndex];
    };
    const auto isPlayable = [&](const AudioStreamInfo& sound) {
        return avcodec_find_decoder(streamOf(sound).codecpar->codec_id) != nullptr;
    };
    // Players choose the first one that is marked as the default.
    auto chosen = std::ranges::find_if(sounds, [&](const AudioStreamInfo& sound) {
        return isPlayable(sound) && streamOf(sound).disposition & AV_DISPOSITION_DEFAULT;
    });
    if (chosen == sounds.end()) chosen = std::ranges::find_if(sounds, isPlayable);
    if (chosen == sounds.end()) return;
    for (AudioStreamInfo& sound : sounds)
        sound.isAlternative = !isPlayable(sound) || IsOtherVersion(streamOf(sound), streamOf(*chosen));
}

bool DescribeFile(MediaInput& input, const CString& path, std::stop_token stop, MediaInfo& info)
{
    if (input.Open(path, std::move(stop)) < 0) return false;
    const int64_t duration = input.MeasureDuration();
    if (duration < 0) return false;
    info.startMs = input.Start() / 1000;
    info.sourceRangeMs = info.lengthMs = duration / 1000;
    return true;
}

} // namespace

void ProbeMediaInfo(const CString& path, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                    std::vector<VideoStreamInfo>& video, std::stop_token stop)
{
    MediaInput input;
    if (!DescribeFile(input, path, std::move(stop), info)) return;
    const AVFormatContext& file = input.File();
    info.formatName = WholeCharacters(file.iformat->name, 19);
    for (unsigned i = 0; i < file.nb_streams; ++i) {
        const AVStream& stream = *file.streams[i];
        if (input.HasStream(int(i), AVMEDIA_TYPE_VIDEO) && !IsCoverArt(stream))
            video.push_back(DescribeVideo(stream, input.Start(), info.lengthMs));
        if (input.HasStream(int(i), AVMEDIA_TYPE_AUDIO))
            audio.push_back(DescribeSound(file, stream, info.lengthMs));
    }
    MarkAlternatives(file, audio);
    for (VideoStreamInfo& stream : video) {
        if (IsUneven(*file.streams[stream.streamIndex], info.lengthMs))
            stream.frameRate = CommonRate(input, stream.streamIndex);
        if (stream.endMs < info.lengthMs)
            stream.endMs =
                std::max(stream.endMs, std::min(EndOfPictures(input, stream.streamIndex, info.lengthMs),
                                                Limited(double(info.lengthMs))));
    }
}

void ProbeAudioInfo(const CString& path, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                    std::stop_token stop)
{
    MediaInput input;
    if (!DescribeFile(input, path, std::move(stop), info)) return;
    const AVFormatContext& file = input.File();
    for (unsigned i = 0; i < file.nb_streams; ++i) {
        if (!input.HasStream(int(i), AVMEDIA_TYPE_AUDIO)) continue;
        const AVStream& stream = *file.streams[i];
        audio.push_back(DescribeSound(file, stream, info.lengthMs));
        if (stream.start_time != AV_NOPTS_VALUE)
            audio.back().startMs = Limited(double(stream.start_time) * av_q2d(stream.time_base) * 1000);
    }
}

int64_t GetMediaDuration(const CString& path)
{
    MediaInput input;
    return input.Open(path) < 0 ? 0 : input.MeasureDuration() / 1000;
}

CString GetMediaComment(const CString& path)
{
    MediaInput input;
    if (input.Open(path) < 0) return {};
    const AVDictionaryEntry* const comment = av_dict_get(input.File().metadata, "comment", nullptr, 0);
    return comment ? comment->value : "";
}
