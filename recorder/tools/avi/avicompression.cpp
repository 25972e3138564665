#include "recorder/tools/avi/avicompression.h"

#include "common/files/paths.h"
#include "common/text/strings.h"
#include "media/engine/codecs.h"
#include "media/engine/conversionengine.h"
#include "media/engine/input/mediainput.h"
#include "media/frameconversion.h"
#include "media/repeatedsounds.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/files/relatedfiles.h"

namespace {

// These settings create no B-frames, because AVI can't store their times.
constexpr AviCompressor Compressors[] = {
    {"MPEG-4 (plays almost everywhere)", "-c:v mpeg4 -q:v 5 -g 250 -pix_fmt yuv420p", "tv",
     AviCompressor::OfSize},
    {"H.264 (small files)", "-c:v libx264 -preset faster -crf 25 -bf 0 -pix_fmt yuv420p", "tv",
     AviCompressor::OfSize},
    {"Windows Media Video 8", "-c:v wmv2 -q:v 5 -g 250 -pix_fmt yuv420p", "tv", AviCompressor::OfSize},
    {"Motion JPEG (for editing, large files)", "-c:v mjpeg -q:v 4 -pix_fmt yuvj420p", "auto",
     AviCompressor::OfTelevision},
    {"FFV1 (lossless, very large files)", "-c:v ffv1", "auto", AviCompressor::OfSource}};

// Most of these encoders can't store that pixels aren't square, and some only accept even sides.
constexpr char Shape[] = "-vf scale=iw*sar:ih:out_range=%s%s,setsar=1,"
                         "crop=trunc(iw/2)*2:trunc(ih/2)*2:0:0";

// Returns the options for the shape and the colours. Most of the formats can't store their matrix.
CString PictureOptions(const AviCompressor& compressor, const std::vector<VideoStreamInfo>& video)
{
    if (compressor.matrix == AviCompressor::OfSource) return Format(Shape, compressor.range, "");
    if (compressor.matrix == AviCompressor::OfTelevision)
        return Format(Shape, compressor.range, ":out_color_matrix=bt601,format=yuvj420p");
    const bool isLarge =
        !video.empty() && UsualMatrix(video[0].width & ~1, video[0].height & ~1) == AVCOL_SPC_BT709;
    const CString settled =
        Format(":out_color_matrix=%s,format=yuv420p,setparams=range=tv", isLarge ? "bt709" : "bt601");
    return Format(Shape, compressor.range, settled.c_str()) + " -color_range tv -colorspace " +
           (isLarge ? "bt709" : "smpte170m");
}

// Returns whether the sound of an AVI file begins after the pictures. The copy would begin with them.
bool HasLateSound(const CString& source, const std::vector<AudioStreamInfo>& sounds)
{
    constexpr double audibleSeconds = 0.02;
    MediaInput input;
    return input.Open(source) >= 0 && std::ranges::any_of(sounds, [&](const AudioStreamInfo& sound) {
               if (input.ChooseStream(sound.streamIndex) < 0 || input.SeekBefore(INT64_MIN) < 0) return false;
               const std::vector<int64_t> times = input.ReadTimes(1);
               return !times.empty() &&
                      double(times.front()) * av_q2d(input.Stream().time_base) > audibleSeconds;
           });
}

// Copies the sound of AVI files. The sound of other files may not be possible in AVI, whose players only play
// the first one.
CString SoundOptions(const CString& source, const FileFacts& facts)
{
    if (facts.audio.empty()) return "-an";
    if (HasExtension(source, ".avi") && !HasLateSound(source, facts.audio)) return "-map 0:a -c:a copy";
    const CString encoder = " -c:a libmp3lame -b:a 128k";
    if (facts.audio.size() == 1 && facts.audio.front().channels <= 2) return "-map 0:a" + encoder;
    return "-filter_complex " + MixOfSounds(0, source, facts.milliseconds, facts.audio) +
           "[sound] -map [sound]" + encoder;
}

} // namespace

std::span<const AviCompressor> AviCompressors()
{
    return Compressors;
}

AviCompression::Result AviCompression::Run(const ProgressCallback& onProgress) const
{
    if (InitFFmpegLibraries() != 0) return Failed;
    const FileFacts facts = ReadFileFacts(source);
    const CString options = Format("-map 0:v:0 %s %s %s -f avi", Compressors[compressor].options,
                                   PictureOptions(Compressors[compressor], facts.video).c_str(),
                                   keepSound ? SoundOptions(source, facts).c_str() : "-an");
    ConversionEngine engine;
    engine.convertHdr = HdrConverter();
    engine.repairsPictures = true;
    engine.stopIsFailure = true;
    engine.progressCallback = [&](int64_t done, int64_t total) {
        if (!onProgress(total > 0 ? std::min(double(done) / total, 1.0) : 0)) engine.stopRequested = true;
    };
    const auto encode = [&](const CString& unfinished, const ProgressCallback&) {
        CStringArray arguments = SplitString(options, " ");
        arguments.insert(arguments.begin(), {"-i", source});
        arguments.push_back(unfinished);
        return engine.Main(arguments) >= 0;
    };
    if (!WriteNewFilm(destination, {source}, encode, onProgress)) return Failed;
    return engine.SourceWasDamaged() ? SourceIsDamaged : Complete;
}
