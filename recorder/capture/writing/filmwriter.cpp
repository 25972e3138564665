#include "recorder/capture/writing/filmwriter.h"

#include <algorithm>
#include <cmath>

#include "common/drawing/fitting.h"
#include "common/files/drives.h"
#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/text/strings.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "framework/writefault.h"
#include "media/damagesearch.h"
#include "media/engine/codecs.h"
#include "media/engine/libraries.h"
#include "media/frameconversion.h"
#include "media/mediaprobes.h"
#include "media/mediareader.h"
#include "media/repeatedsounds.h"
#include "recorder/settings/outputformat.h"

namespace {

struct FilmFormat
{
    OutputFormat format;
    // An unfinished MP4 or 3GP file can't be played, so another format is used until the end.
    const char* partEnding;
    const char *pictureOptions, *soundOptions;
    CSize size; // for formats that only support one size
    double highestRate = INFINITY;
};

const FilmFormat FilmFormats[] = {
    {OutputFormat::Avi, ".part.avi", "-c:v mpeg4 -q:v 2", "-b:a 128k"},
    {OutputFormat::Wmv, ".part.wmv", "-c:v wmv2 -q:v 2", "-b:a 128k"},
    {OutputFormat::Flv, ".part.flv", "-c:v flv -q:v 2", "-ar 44100 -b:a 128k -flvflags add_keyframe_index"},
    {OutputFormat::Mp4, ".part.mkv", "-c:v libx264 -preset superfast -bf 0 -threads 4 -crf 20",
     "-movflags +faststart"},
    {OutputFormat::ThreeGp, ".part.mkv", "-c:v h263 -b:v 384k -maxrate 384k -bufsize 768k",
     "-ar 8000 -ac 1 -b:a 12200", CSize(352, 288), 30}};

// Returns how many pictures become one of the film, so that its rate isn't too high.
int StepFor(const FilmFormat& format, double frameRate)
{
    constexpr double rounding = 0.001;
    return std::max(int(std::ceil(frameRate / format.highestRate - rounding)), 1);
}

const FilmFormat* FilmFormatOf(const CString& path)
{
    const OutputFormatInfo* const info = FormatOfPath(path);
    for (const FilmFormat& film : FilmFormats)
        if (info && film.format == info->format) return &film;
    return nullptr;
}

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

CStringArray operator+(CStringArray arguments, std::string_view more)
{
    for (CString& word : SplitString(more, " ")) arguments.push_back(std::move(word));
    return arguments;
}

CStringArray WithEncoders(const CStringArray& inputs, const CString& target)
{
    const FilmFormat* const format = EncodingFor(target);
    if (!format) return inputs + "-y -q:v 2";
    // Phone films may have 10 bits, which few players can show in H.264. Frequent key frames allow seeking.
    return inputs + "-y -pix_fmt yuv420p -force_key_frames expr:gte(t,n_forced*2)" + format->pictureOptions +
           format->soundOptions;
}

CString PicturesFileOf(const CString& target)
{
    return WithoutExtension(target) + FilmFormatOf(target)->partEnding;
}

CString SoundFileOf(const CString& target)
{
    return WithoutExtension(target) + ".part.mp3";
}

CString PackedSoundOf(const CString& target)
{
    return WithoutExtension(target) + ".part.m4a";
}

// Parts of an interrupted recording end within a frame, but aren't a source that the user has chosen.
enum class Inputs
{
    Source,
    OwnParts
};

bool RunEngine(CStringArray arguments, const CString& target, const ProgressCallback& onProgress,
               Inputs inputs = Inputs::Source)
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

// `sound` is the path of one of the two files, or empty.
bool JoinParts(const CString& target, const CString& sound, const ProgressCallback& onProgress)
{
    CStringArray arguments{"-y", "-i", PicturesFileOf(target)};
    if (!sound.empty()) arguments.insert(arguments.end(), {"-i", sound});
    arguments = arguments + (sound == PackedSoundOf(target) ? "-c copy" : "-vcodec copy");
    // PartsOf reads it to find the parts of a recording, also after the user has changed their names.
    if (const CString title = GetFileTitleOfPath(target); IsRecordingTitle(title))
        arguments = arguments + "-metadata" + ("comment=" + title);
    if (!RunEngine(arguments + FilmFormatOf(target)->soundOptions, target, onProgress, Inputs::OwnParts))
        return false;
    // A virus scanner may still read them. They would never be deleted later.
    for (const CString& part : {PicturesFileOf(target), sound})
        if (!part.empty() && CanBeReplaced(part)) ForceDeleteFile(part);
    return true;
}

} // namespace

bool FilmWriter::Open(const CString& newTarget, CSize pictureSize, double frameRate, int sampleRate,
                      int channels)
{
    const FilmFormat* const format = FilmFormatOf(newTarget);
    if (!format || InitFFmpegLibraries() != 0) return false;
    target = newTarget;
    size = {int(pictureSize.cx & ~1), int(pictureSize.cy & ~1)};
    const CSize filmSize = format->size.cx ? format->size : choices.size.cx ? choices.size : size;
    encoder.width = filmSize.cx;
    encoder.height = filmSize.cy;
    encoder.stretches = choices.stretches;
    step = StepFor(*format, frameRate);
    encoder.frameRate = frameRate * choices.rateFactor / step;
    encoder.inPlace = true;
    // A key frame every two seconds and no delayed frames, for seeking and for the case of a crash.
    encoder.options = CStringArray{"-g", Format("%d", int(2 * encoder.frameRate))} +
                      "-pix_fmt yuv420p -flush_packets 1 -vsync vfr" + format->pictureOptions;
    if (choices.isCoarse) encoder.options = encoder.options + "-q:v 7";
    // Otherwise, the encoder would keep several pictures in the memory: one for each thread, and one to see
    // how long it is shown.
    if (mustOutliveCrash && HasFormat(target, OutputFormat::Mp4))
        encoder.options = encoder.options + "-thread_type slice -x264-params force-cfr=1";
    hasSound = sampleRate > 0;
    // Both take long to start.
    bool isSoundOpen = !hasSound;
    CThread opening;
    if (hasSound) opening = CThread([&](std::stop_token) { isSoundOpen = OpenSound(sampleRate, channels); });
    const bool isOpen = encoder.Start(PicturesFile()) >= 0;
    opening.Join();
    if (isOpen && isSoundOpen) return true;
    Discard();
    return false;
}

bool FilmWriter::OpenSound(int sampleRate, int channels)
{
    isSoundPacked = !mustOutliveCrash && HasFormat(target, OutputFormat::Mp4);
    sound.channels = packedSound.channels = channels;
    packedSound.sampleRate = sampleRate;
    packedSound.width = packedSound.height = 2;
    packedSound.options = {"-vn"};
    if (isSoundPacked) return packedSound.Start(PackedSoundOf(target)) >= 0;
    // It is encoded again at the end. MP3 allows less at low sample rates.
    const int kilobits = sampleRate >= 32000 ? 256 : 128;
    return sound.Open(SoundFileOf(target), kilobits, sampleRate);
}

EncoderFrame FilmWriter::PixelsOf(const DibCanvas& picture) const
{
    return {reinterpret_cast<const BYTE*>(picture.Pixels().data()), int(size.cx), int(size.cy),
            int(picture.Size().cx) * 4};
}

bool FilmWriter::AddPicture(const DibCanvas& picture)
{
    if (step == 1) return encoder.EncodeFrame(PixelsOf(picture)) >= 0 && Repeat(choices.rateFactor - 1);
    latest = Convert(picture);
    return latest && RepeatPicture();
}

bool FilmWriter::RepeatPicture()
{
    if (step == 1) return Repeat(choices.rateFactor);
    return IsLeftOut() || (latest && encoder.EncodeDecoded(*latest) >= 0);
}

FramePtr FilmWriter::Convert(const DibCanvas& picture) const
{
    return encoder.Convert(PixelsOf(picture));
}

FramePtr FilmWriter::ConvertChanged(const DibCanvas& picture, const RowBands& changed,
                                    const AVFrame& former) const
{
    return encoder.ConvertChanged(PixelsOf(picture), changed, former);
}

bool FilmWriter::AddConverted(const AVFrame& picture)
{
    if (IsLeftOut()) return true;
    for (int i = 0; i < choices.rateFactor; ++i)
        if (encoder.EncodeDecoded(picture) < 0) return false;
    return true;
}

bool FilmWriter::Repeat(int frames)
{
    while (frames > 0 && encoder.RepeatFrame() >= 0) --frames;
    return frames == 0;
}

bool FilmWriter::AddSound(std::span<const int16_t> samples)
{
    return isSoundPacked ? packedSound.EncodeSound(samples) >= 0
                         : sound.WritePcm(samples.data(), samples.size_bytes());
}

int64_t FilmWriter::BytesWritten() const
{
    return encoder.WrittenBytes() + sound.BytesWritten();
}

bool FilmWriter::HasRoomToJoin() const
{
    const double free = GetDiskFreeMB(GetFolderOfPath(target)).value_or(INFINITY);
    const bool hasRoom = double(encoder.WrittenBytes()) / (1 << 20) <= free;
    if (!hasRoom) NoteWriteError(DiskIsFull);
    return hasRoom;
}

bool FilmWriter::Close()
{
    const bool soundIsWhole = !hasSound || (isSoundPacked ? packedSound.Finish() : sound.Close());
    return encoder.Finish() && soundIsWhole;
}

bool FilmWriter::Join(const ProgressCallback& onProgress) const
{
    return JoinParts(target,
                     isSoundPacked ? PackedSoundOf(target)
                     : hasSound    ? SoundFileOf(target)
                                   : "",
                     onProgress);
}

void FilmWriter::Discard()
{
    std::ignore = Close();
    ForceDeleteFile(PicturesFile());
    if (hasSound) ForceDeleteFile(SoundFileOf(target));
    if (isSoundPacked) ForceDeleteFile(PackedSoundOf(target));
}

CString FilmWriter::PicturesFile() const
{
    return PicturesFileOf(target);
}

bool RunAndFindDamage(const CStringArray& films, const ProgressCallback& onProgress,
                      const std::function<bool(const ProgressCallback& onProgress)>& work, int64_t fromMs,
                      int64_t toMs)
{
    std::atomic<double> searched = 0;
    const auto search = [&](std::stop_token stop) {
        for (size_t i = 0; i < films.size(); ++i) {
            const auto report = [&](double done) { searched = (double(i) + done) / double(films.size()); };
            if (IsFilmDamaged(films[i], stop, fromMs, toMs, report)) ConvertedDamagedSource = true;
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

// The encoder also chooses the largest one if there are several.
static VideoStreamInfo LargestPictureOf(const std::vector<VideoStreamInfo>& video)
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

// Returns the start of a video filter that moves all pictures after this time far behind the end of the part.
// Unlike with a shorter part, the picture before is then shown until the end. The first picture stays,
// because a film needs one.
static CString DelayAfter(int64_t milliseconds)
{
    return Format("setpts=PTS+gt(T\\,%.3f)*gt(N\\,0)*1000/TB,", double(milliseconds) / 1000);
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
    return format && RunAndFindDamage({film}, onProgress, [&](const ProgressCallback& report) {
               return RunEngine(inputs + "-map 0:v -map 1:a -vcodec copy" + format->soundOptions, target,
                                report);
           });
}

CStringArray ListUnfinishedFilms(const CString& folder)
{
    CStringArray files;
    for (const CString& name : ListFilesInFolder(folder, "*.part.*"))
        if (IsRecordingTitle(name.substr(0, name.find('.'))) &&
            std::ranges::any_of(FilmFormats,
                                [&](const FilmFormat& film) { return name.ends_with(film.partEnding); }))
            files.push_back(folder + "\\" + name);
    return files;
}

bool DeleteFilmWithoutPictures(const CString& picturesFile)
{
    constexpr int64_t mostWithoutPictures = 1 << 16; // A larger file is damaged, and may still be repaired.
    if (!OpenFileForRead(picturesFile) || GetFileSizeByName(picturesFile) > mostWithoutPictures) return false;
    if (MediaReader reader; reader.Open(picturesFile) && reader.GetFrameAtTime(-1, 0)) return false;
    const CString title = WithoutExtension(WithoutExtension(picturesFile));
    ForceDeleteFile(SoundFileOf(title + ".mp4"));
    return ForceDeleteFile(picturesFile);
}

// Two formats start with the same bytes, but only the right one accepts the pictures without conversion.
CString RecoverFilm(const CString& picturesFile, const std::stop_token& stop)
{
    for (const FilmFormat& film : FilmFormats) {
        if (!picturesFile.ends_with(film.partEnding)) continue;
        const CString target =
            WithoutExtension(WithoutExtension(picturesFile)) + InfoOf(film.format).extension;
        if (FileExists(target)) break;
        const CString sound = SoundFileOf(target);
        if (JoinParts(target, GetFileSizeByName(sound) > 0 ? sound : "",
                      [&](double) { return !stop.stop_requested(); }))
            return target;
    }
    return {};
}
