// Writes the formats of FFmpeg. Pictures and sound are encoded once, in parallel, directly into the file.
#include "editor/project/mediaimport.h"
#include "editor/render/export/exportwriter.h"
#include "editor/render/sound/soundmixer.h"
#include "media/mediaencoder.h"

namespace {

void Append(CStringArray& list, const CStringArray& more)
{
    list.insert(list.end(), more.begin(), more.end());
}

// A "-f" among the options beats the extension of the path, and the last one counts if there are
// several. Returns null if FFmpeg knows no such format.
const AVOutputFormat* FindFormat(const ExportSettings& settings)
{
    const char* name = nullptr;
    // Comparing i + 1 skips a "-f" at the very end, which has no value, and also holds for an
    // empty list.
    for (size_t i = 0; i + 1 < settings.options.size(); ++i) {
        if (settings.options[i] == "-f") name = settings.options[i + 1].c_str();
    }
    return av_guess_format(name, name ? nullptr : settings.outputPath.c_str(), nullptr);
}

bool IsNamed(const AVOutputFormat& format, const char* name)
{
    return CString(format.name) == name;
}

// Some formats can't be written without pictures or without sound.
bool NeedsPictures(const AVOutputFormat& format)
{
    return IsNamed(format, "dv") || IsNamed(format, "psp");
}
// StreamsOf then asks for a sound stream even if the project has no audio clips.
bool NeedsSound(const AVOutputFormat& format)
{
    return IsNamed(format, "psp");
}

// Without timestamps, players show everything in the order of the file.
bool HasTimeStamps(const AVOutputFormat& format)
{
    return !IsNamed(format, "avi");
}

// Audio formats may have a codec for cover pictures, which doesn't count.
bool TakesPictures(const AVOutputFormat& format, const CString& path)
{
    return format.video_codec != AV_CODEC_ID_NONE && format.video_codec != AV_CODEC_ID_PNG &&
           ClassifyMediaFile(path) != ItemKind::Audio;
}

constexpr double KeyFrameSeconds = 5;

struct RateLimit
{
    int rate = 0, buffer = 0; // kbit/s and kbit; 0 means that there is none
};

// Returns what the players of the film can decode. Otherwise, a noisy part could need more.
RateLimit LimitOf(const ExportSettings& settings)
{
    constexpr std::pair<const char*, RateLimit> levels[]{
        {"3.0", {10000, 10000}}, {"3.1", {14000, 14000}}, {"4.1", {50000, 62500}}, {"4.2", {50000, 62500}}};
    // The level is compared as text. One that isn't in the table leads on to the test for MPEG
    // encoders, and with other encoders there is no limit.
    const auto option = std::ranges::find(settings.options, "-level");
    for (const auto& [level, limit] : levels)
        if (option != settings.options.end() && *std::next(option) == level) return limit;
    if (settings.videoEncoder != "mpeg1video" && settings.videoEncoder != "mpeg2video") return {};
    const auto fits = [&](int width, int height) {
        return settings.width <= width && settings.height <= height;
    };
    // Both sides must fit. So 720 x 576 gets the first limit, 1280 x 720 the second, and 1920 x
    // 1080 the last.
    if (fits(720, 576)) return {15000, 1835};
    return fits(1440, 1152) ? RateLimit{60000, 7340} : RateLimit{80000, 9781};
}

CStringArray VideoOptions(const ExportSettings& settings, const AVOutputFormat& format)
{
    CStringArray options;
    const bool isChosen = !settings.videoEncoder.empty();
    if (isChosen) options = {"-c:v", settings.videoEncoder};
    // Without a chosen encoder, the default one of the format decides, so the H.264 options also
    // apply to formats that use it by themselves.
    const bool isH264 = isChosen ? settings.videoEncoder == "libx264" || settings.videoEncoder == "h264"
                                 : format.video_codec == AV_CODEC_ID_H264;
    // Many players only jump to key frames, and the encoder's own distance is 250 pictures.
    if (isH264) {
        // 30 frames per second give a distance of 150 pictures. Above 50 the upper bound of 250
        // takes over, and a very low rate that rounds to 0 still gives 1.
        const int distance = std::clamp(int(std::lround(KeyFrameSeconds * settings.frameRate)), 1, 250);
        Append(options, {"-preset", "veryfast", "-g", Format("%d", distance)});
    }
    // B-frames are delayed by a frame.
    if (isH264 && !HasTimeStamps(format)) Append(options, {"-bf", "0"});
    // The bitrate of the settings comes first, then a "-b:v" among the free options. Only without
    // both does the encoder get a quality instead.
    const int rate = settings.videoBitrate;
    if (rate > 0)
        Append(options, {"-b:v", Format("%dk", rate)});
    else if (std::ranges::find(settings.options, "-b:v") == settings.options.end())
        Append(options, isH264 ? CStringArray{"-crf", "18"} : CStringArray{"-q:v", "2"});
    RateLimit limit = LimitOf(settings);
    // A chosen bitrate is also the maximum, with a buffer of two seconds at most. At level 4.1,
    // 20000 kbit/s get a buffer of 40000, but 40000 kbit/s only get 62500 instead of 80000.
    if (rate > 0) limit = {rate, limit.buffer > 0 ? std::min(2 * rate, limit.buffer) : 2 * rate};
    if (limit.rate > 0)
        Append(options, {"-maxrate", Format("%dk", limit.rate), "-bufsize", Format("%dk", limit.buffer)});
    return options;
}

CStringArray AudioOptions(const ExportSettings& settings)
{
    CStringArray options;
    if (!settings.audioEncoder.empty()) options = {"-c:a", settings.audioEncoder};
    if (settings.audioBitrate > 0) Append(options, {"-b:a", Format("%dk", settings.audioBitrate)});
    return options;
}

// The sizes in a WAV file have 32 bits, except in its variant for long sounds, which fewer programs read.
bool IsTooLongForWav(const ExportSettings& settings, int64_t lengthMs)
{
    // The extra megabyte leaves room for headers. Stereo at 48000 Hz takes 192,000 bytes per
    // second, so the limit is reached after about 6.2 hours.
    constexpr int64_t bytesPerSample = 2, otherBytes = 1 << 20;
    const int64_t samples = lengthMs * settings.sampleRate / 1000 * settings.channels;
    return samples * bytesPerSample + otherBytes > UINT32_MAX;
}

// Changes its own copy of the settings. This must happen before the MediaWriter is constructed,
// because its constructor looks for the format in the options that are appended here.
ExportSettings WithRulesOfFormat(ExportSettings settings, int64_t lengthMs)
{
    // The requested size and sound format are overruled here, whatever they are.
    if (HasExtension(settings.outputPath, ".3gp")) {
        settings.width = 352;
        settings.height = 288;
        settings.sampleRate = 8000;
        settings.channels = 1;
    }
    // The sound headers of FLV only know a few sample rates, and 44100 Hz is one of them.
    if (HasExtension(settings.outputPath, ".flv")) settings.sampleRate = 44100;
    if (HasExtension(settings.outputPath, ".wav") && IsTooLongForWav(settings, lengthMs))
        Append(settings.options, {"-rf64", "always"});
    // The usual container of ".mpg" is that of MPEG-1, in which players expect no other video.
    if (HasExtension(settings.outputPath, ".mpg") && settings.videoEncoder == "mpeg2video")
        Append(settings.options, {"-f", "vob"});
    return settings;
}

// Passes pictures and sound to one encoder. The constructor starts it and then publishes the size,
// clock and sound format that it really uses, so callers must go by these members and not by the
// settings. Each frame goes through Prepare before AddFrame.
class MediaWriter : public ExportWriter
{
public:
    MediaWriter(const ExportSettings& settings, const ProjectContent& content) : path(settings.outputPath)
    {
        // The libraries must be ready before FindFormat calls them.
        if (InitFFmpegLibraries() != 0) throw ExportFailure{FFmpegLibraryFault()};
        const AVOutputFormat* const format = FindFormat(settings);
        if (!format) throw ExportFailure{"The format of \"" + path + "\" is unknown."};
        const auto [withPictures, withSound] = StreamsOf(settings, content);
        if (!withPictures && NeedsPictures(*format))
            throw ExportFailure{"This format needs pictures, and the project has none."};
        // If there are pictures that can't be used here, only sound could have filled the file, so
        // the message names that.
        if (!withPictures && !withSound)
            throw ExportFailure{HasPictures(content) ? "The project has no sound."
                                                     : "The project has no pictures."};

        // Encoders that halve the resolution of the colours need even sides. Clearing the lowest
        // bit turns 853 into 852, and a side of 1 would become 0, so 2 is the minimum.
        encoder.width = std::max(settings.width & ~1, 2);
        encoder.height = std::max(settings.height & ~1, 2);
        encoder.frameRate = settings.frameRate;
        encoder.sampleRate = withSound ? settings.sampleRate : 0;
        encoder.channels = settings.channels;
        encoder.options = withPictures ? VideoOptions(settings, *format) : CStringArray{"-vn"};
        Append(encoder.options, withSound ? AudioOptions(settings) : CStringArray{"-an"});
        Append(encoder.options, settings.options);
        // The encoders exist only after the start, and the lines below read their actual values.
        Check(encoder.Start(path));
        Describe({settings.width, settings.height});
        // The delay of the encoder would make the sound late in such a file, so as much is cut
        // from its beginning. A padding of 1105 with two channels makes 2210 samples.
        if (!HasTimeStamps(*format) && withSound)
            early = size_t(encoder.SoundEncoder()->initial_padding) * sound.channels;
    }

    // Converts the picture to the colours of the encoder, unless it already has them.
    SharedPicture Prepare(SharedPicture frame) const override
    {
        if (frame->Decoded() && encoder.Takes(*frame->Decoded())) return frame;
        const SharedImage pixels = frame->Pixels();
        const AVCodecContext& wanted = *encoder.PictureEncoder();
        // The sides of the encoder are used with the stride of the image, so an extra row or
        // column of the image is not read. The image must not be smaller than that.
        const FramePtr converted = pixels->IsValid()
                                       ? encoder.Convert({reinterpret_cast<const BYTE*>(pixels->Row(0)),
                                                          wanted.width, wanted.height, int(pixels->Stride())})
                                       : nullptr;
        return converted ? std::make_shared<const Picture>(*converted, scaler, pixelShape) : PictureOf({});
    }

    // Expects the result of Prepare, since a frame that only has pixels can't be encoded here.
    void AddFrame(const SharedPicture& frame) override { Check(encoder.EncodeDecoded(*frame->Decoded())); }
    void AddSound(std::span<const int16_t> samples) override
    {
        // A block may be shorter than the delay, so the rest is carried over. With 2210 samples to
        // drop and blocks of 2000, the first is dropped entirely and the second loses 210.
        const size_t dropped = std::min(early, samples.size());
        early -= dropped;
        Check(encoder.EncodeSound(samples.subspan(dropped)));
    }
    int64_t WrittenBytes() const override { return encoder.WrittenBytes(); }
    // The encoder only returns success or failure here, so Check gets a general error and takes
    // the details from the encoder's message.
    void Finish() override { Check(encoder.Finish(beforeKeep) ? 0 : AVERROR_UNKNOWN); }

private:
    // The encoders may change the requested size and rates.
    void Describe(CSize asked)
    {
        if (const AVCodecContext* video = encoder.PictureEncoder()) {
            // Cuts off an odd last row or column, because scaling by one pixel would blur all texts.
            const auto side = [](int request, int given) { return request == given + 1 ? request : given; };
            // A request for 853 that was answered with 852 stays 853, and Prepare leaves out the
            // last column. For any other difference, the size of the encoder counts.
            size = {side(asked.cx, video->width), side(asked.cy, video->height)};
            // FFmpeg uses a numerator of 0 for an unknown shape, and the pixels then stay square.
            if (video->sample_aspect_ratio.num > 0) pixelShape = av_q2d(video->sample_aspect_ratio);
            clock = {video->framerate.num, video->framerate.den};
        }
        if (const AVCodecContext* audio = encoder.SoundEncoder())
            sound = {audio->ch_layout.nb_channels, 16, audio->sample_rate};
    }

    void Check(int result) const
    {
        if (result >= 0) return;
        const CString& message = encoder.Message();
        // A full disk may show only in the text of the encoder while the result is a general
        // error, so both are searched.
        const bool isFull =
            result == AVERROR(ENOSPC) || message.find(ErrorText(AVERROR(ENOSPC))) != CString::npos;
        FailToWrite(path, isFull ? "the disk is full." : message.empty() ? ErrorText(result) : message);
    }

    const CString path;
    MediaEncoder encoder;
    size_t early = 0; // samples that are replaced by the encoder's delay
    const std::shared_ptr<FrameScaler> scaler = std::make_shared<FrameScaler>(); // shared with the pictures
};

} // namespace

FilmStreams StreamsOf(const ExportSettings& settings, const ProjectContent& content)
{
    const CString& path = settings.outputPath;
    const bool hasSound = HasClips(content.sequence, TrackType::Audio);
    if (HasExtension(path, ".swf")) return {HasPictures(content), false};
    // The program's own formats have pictures even if the project has nothing visible.
    for (const char* own : {".wqz", ".wqn", ".exe"})
        if (HasExtension(path, own)) return {true, hasSound && !settings.noAudio};
    // Here a missing library or an unknown format only means that there are no streams, whereas
    // the constructor of MediaWriter throws.
    const AVOutputFormat* const format = InitFFmpegLibraries() == 0 ? FindFormat(settings) : nullptr;
    if (!format) return {};
    const bool withPictures = !settings.noVideo && HasPictures(content) && TakesPictures(*format, path);
    if (!withPictures && NeedsPictures(*format)) return {};
    // A chosen sound encoder counts even if the format has no default one.
    const bool takesSound = format->audio_codec != AV_CODEC_ID_NONE || !settings.audioEncoder.empty();
    return {withPictures, !settings.noAudio && takesSound && (hasSound || NeedsSound(*format))};
}

std::unique_ptr<ExportWriter> OpenMediaWriter(const ExportSettings& settings, const ProjectContent& content)
{
    return std::make_unique<MediaWriter>(WithRulesOfFormat(settings, content.GetDuration()), content);
}
