#include "recorder/conversion/filmconverter.h"

#include <algorithm>

#include "common/drawing/fitting.h"
#include "media/damagesearch.h"
#include "media/engine/codecs.h"
#include "media/engine/conversionengine.h"
#include "media/engine/libraries.h"
#include "media/frameconversion.h"
#include "media/mediaprobes.h"
#include "media/repeatedsounds.h"
#include "recorder/conversion/filmformat.h"

namespace {

// Returns null for an unknown extension.
const AVOutputFormat* ContainerOf(const CString& path)
{
    return InitFFmpegLibraries() == 0 ? av_guess_format(nullptr, path.c_str(), nullptr) : nullptr;
}

// Also returns a format for other files with H.264, such as those of cameras. Their sound has no fixed bit
// rate, because it may have six channels.
const FilmFormat* EncodingFor(const CString& path)
{
    static const FilmFormat other{OutputFormat::Mp4, nullptr, "-c:v libx264 -preset superfast -bf 0 -crf 20",
                                  ""};
    if (const FilmFormat* const own = FilmFormatOf(path)) return own;
    const AVOutputFormat* const container = ContainerOf(path);
    return container && container->video_codec == AV_CODEC_ID_H264 ? &other : nullptr;
}

// Returns whether the encoder of the file's usual sound format takes more than two channels.
bool TakesSurroundSound(const CString& path)
{
    const AVOutputFormat* const container = ContainerOf(path);
    constexpr AVCodecID codecs[]{AV_CODEC_ID_AAC, AV_CODEC_ID_AC3, AV_CODEC_ID_VORBIS, AV_CODEC_ID_OPUS,
                                 AV_CODEC_ID_FLAC};
    return container && std::ranges::find(codecs, container->audio_codec) != std::end(codecs);
}

CStringArray WithEncoders(const CStringArray& inputs, const CString& target)
{
    const FilmFormat* const format = EncodingFor(target);
    if (!format) return inputs + "-y -q:v 2";
    // Phone films may have 10 bits, which few players can show in H.264. Frequent key frames allow seeking.
    return inputs + "-y -pix_fmt yuv420p -force_key_frames expr:gte(t,n_forced*2)" + format->pictureOptions +
           format->soundOptions;
}

// The encoder also chooses the largest one if there are several.
VideoStreamInfo LargestPictureOf(const std::vector<VideoStreamInfo>& video)
{
    VideoStreamInfo largest;
    for (const VideoStreamInfo& stream : video)
        if (int64_t(stream.width) * stream.height > int64_t(largest.width) * largest.height) largest = stream;
    return largest;
}

// An odd size becomes even, which can make the difference.
static bool HasMatrixOfTelevision(CSize frame)
{
    return UsualMatrix(frame.cx & ~1, frame.cy & ~1) != AVCOL_SPC_BT709;
}

// Returns the start of a video filter that moves all pictures after this time far behind the end of the part.
// Unlike with a shorter part, the picture before is then shown until the end. The first picture stays,
// because a film needs one.
CString DelayAfter(int64_t milliseconds)
{
    return Format("setpts=PTS+gt(T\\,%.3f)*gt(N\\,0)*1000/TB,", double(milliseconds) / 1000);
}

} // namespace

bool RunEngine(CStringArray arguments, const CString& target, const ProgressCallback& onProgress,
               Inputs inputs)
{
    if (InitFFmpegLibraries() != 0) return false;
    ConversionEngine engine;
    engine.stopIsFailure = true;
    engine.convertHdr = HdrConverter();
    engine.repairsPictures = true;
    engine.progressCallback = [&](int64_t done, int64_t total) {
        if (!onProgress(total > 0 ? std::min(double(done) / total, 1.0) : 0)) engine.stopRequested = true;
    };
    arguments.push_back(target);
    const bool isDone = engine.Main(arguments) >= 0;
    if (inputs == Inputs::Source && engine.SourceWasDamaged()) ConvertedDamagedSource = true;
    return isDone;
}

bool RunAndFindDamage(const CStringArray& films, const ProgressCallback& onProgress,
                      const std::function<bool(const ProgressCallback& onProgress)>& work, int64_t fromMs,
                      int64_t toMs, const CString& streams)
{
    std::atomic<double> searched = 0;
    const auto search = [&](std::stop_token stop) {
        for (size_t i = 0; i < films.size(); ++i) {
            const auto report = [&](double done) { searched = (double(i) + done) / double(films.size()); };
            if (IsFilmDamaged(films[i], stop, fromMs, toMs, report, streams)) ConvertedDamagedSource = true;
        }
        searched = 1;
    };
    const ProgressCallback reportSlower = [&](double done) {
        return !onProgress || onProgress(std::min<double>(done, searched));
    };
    return RunWithSearch([&] { return work(reportSlower); }, search, reportSlower) && reportSlower(1);
}

bool ConvertFilm(const CString& source, const CString& target, const ProgressCallback& onProgress)
{
    return FilmFormatOf(target) && EncodePart(source, 0, -1, target, onProgress);
}

CString FitFilter(CSize picture, CSize frame)
{
    // Colours are stored for blocks of 2*2 pixels, so a last odd column or row is cut off.
    for (CSize* size : {&picture, &frame}) *size = CSize(size->cx & ~1, size->cy & ~1);
    const CRect place = PlaceInFrame(picture, frame);
    // Otherwise, later filters may convert pixels of the screen with another matrix, and the range twice.
    const CString settled = "format=yuv420p,setparams=range=tv";
    return "crop=trunc(iw/2)*2:trunc(ih/2)*2:0:0," +
           Format("scale=%d:%d:out_color_matrix=%s:out_range=tv,%s,pad=%ld:%ld:%ld:%ld,setsar=1",
                  place.Width(), place.Height(), HasMatrixOfTelevision(frame) ? "bt601" : "bt709",
                  settled.c_str(), frame.cx, frame.cy, place.left, place.top);
}

bool ShrinksPictures(const CString& path, CSize picture)
{
    const FilmFormat* const format = FilmFormatOf(path);
    return format && format->size.cx > 0 && (picture.cx > format->size.cx || picture.cy > format->size.cy);
}

bool CanWriteFilm(const CString& path)
{
    return EncodingFor(path) != nullptr;
}

bool EncodePart(const CString& film, int64_t fromMs, int64_t toMs, const CString& target,
                const ProgressCallback& onProgress, int64_t lastMs)
{
    const auto seconds = [](int64_t milliseconds) { return Format("%.3f", double(milliseconds) / 1000); };
    CStringArray inputs{"-i", film};
    if (fromMs > 0) inputs.insert(inputs.begin(), {"-ss", seconds(fromMs)});
    if (toMs >= 0) inputs.insert(inputs.end(), {"-t", seconds(toMs - fromMs)});
    MediaInfo info;
    std::vector<AudioStreamInfo> audio;
    std::vector<VideoStreamInfo> video;
    ProbeMediaInfo(film, info, audio, video);
    const FilmFormat* const format = EncodingFor(target);
    // Windows' players have no sound above this rate, although it could be stored.
    constexpr int highestRate = 48000;
    if (std::ranges::any_of(audio, [](const auto& sound) { return sound.sampleRate > highestRate; }))
        inputs = inputs + Format("-ar %d", highestRate);
    const VideoStreamInfo pictures = LargestPictureOf(video);
    const CSize picture = format ? CSize(pictures.width, pictures.height) : CSize();
    // The encoder's own filter doesn't keep loud surround sound from being cut off in a stereo film.
    const bool isMixed =
        audio.size() > 1 || (!audio.empty() && audio.front().channels > 2 && !TakesSurroundSound(target));
    if (isMixed && pictures.width > 0) {
        inputs.insert(inputs.end(),
                      {"-filter_complex", MixOfSounds(0, film, info.lengthMs, audio) + "[sound]"});
        inputs = inputs + Format("-map 0:%d -map [sound]", pictures.streamIndex);
    }
    if (picture.cx > 0) {
        const CSize frame = format->size.cx > 0 ? format->size : picture;
        const double rate = video.front().frameRate;
        if (const int step = StepFor(*format, rate); step > 1)
            inputs = inputs + Format("-r %.3f", rate / step);
        inputs = inputs + "-vf" +
                 ((lastMs >= 0 ? DelayAfter(lastMs - fromMs) : "") + FitFilter(picture, frame)) +
                 "-color_range tv -colorspace" + (HasMatrixOfTelevision(frame) ? "smpte170m" : "bt709");
    }
    const auto encode = [&](const ProgressCallback& report) { return EncodeFilm(inputs, target, report); };
    return HasFormat(film, OutputFormat::Wmv) ? RunAndFindDamage({film}, onProgress, encode, fromMs, toMs)
                                              : encode(onProgress);
}

bool EncodeFilm(const CStringArray& inputs, const CString& target, const ProgressCallback& onProgress)
{
    return RunEngine(WithEncoders(inputs, target), target, onProgress);
}

bool AddSoundToFilm(const CString& film, const CString& sound, const CString& target,
                    const ProgressCallback& onProgress)
{
    const FilmFormat* const format = FilmFormatOf(target);
    const CStringArray inputs{"-y", "-i", film, "-i", sound};
    const auto write = [&](const ProgressCallback& report) {
        return RunEngine(inputs + "-map 0:v -map 1:a -vcodec copy" + format->soundOptions, target, report);
    };
    return format && RunAndFindDamage({film}, onProgress, write, 0, -1, "0:v");
}
