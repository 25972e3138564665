#include "recorder/tools/convertrecording.h"

#include <cmath>

#include "common/drawing/imagefiles.h"
#include "common/files/paths.h"
#include "formats/swfexporter.h"
#include "recfile/recordingdocument.h"
#include "recfile/recordingreader.h"
#include "recfile/editing/selfplayingexe.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/files/picturefeed.h"
#include "recorder/tools/longwork.h"

namespace {

// The share of the pictures in the progress. The rest is combining them with the sound.
constexpr double PicturesShare = 0.9;
constexpr int64_t SoundPieceMs = 1000;

bool WriteSound(RecordingDocument& sound, int64_t lengthMs, FilmWriter& film, std::stop_token stop)
{
    std::vector<int16_t> samples;
    for (int64_t at = 0; at < lengthMs; at += SoundPieceMs)
        if (stop.stop_requested() ||
            !sound.GetMixedAudio(at, std::min(SoundPieceMs, lengthMs - at), samples) ||
            !film.AddSound(samples))
            return false;
    return true;
}

bool WritePictures(RecordingReader& reader, FilmWriter& film, const ProgressCallback& onProgress)
{
    const int count = reader.video.frameCount;
    PictureFeed feed(reader, film);
    for (int frame = 0; frame < count; ++frame) {
        const FramePtr picture = feed.Next();
        if (!picture || !film.AddConverted(*picture) || !onProgress(PicturesShare * frame / count))
            return false;
    }
    return true;
}

// Uses one thread each for reading the pictures, encoding them and the sound.
bool ToFilm(RecordingReader& reader, const CString& source, const CString& target,
            const ProgressCallback& onProgress, const FilmChoices& choices)
{
    const VideoStreamInfo& video = reader.video;
    RecordingDocument sound;
    const bool hasSound = sound.Open(source) && !sound.Streams().empty();
    sound.outputRate = hasSound ? 44100 : 0;
    sound.outputChannels = 2;
    FilmWriter film(choices);
    film.mustOutliveCrash = false;
    if (!film.Open(target, {video.width, video.height}, video.frameRate, sound.outputRate,
                   sound.outputChannels))
        return false;

    bool isSoundGood = false;
    CThread soundWriter([&](std::stop_token stop) {
        const int64_t lengthMs = ConvertRecordingTime(video.frameCount, false, video.frameRate);
        isSoundGood = !hasSound || WriteSound(sound, lengthMs, film, stop);
    });
    bool isGood = WritePictures(reader, film, onProgress);
    while (isGood && WaitForSingleObject(soundWriter.Handle(), 100) == WAIT_TIMEOUT)
        isGood = onProgress(PicturesShare);
    soundWriter = {};
    if (isGood && isSoundGood && film.Close() && film.Join(PartOfWork(onProgress, PicturesShare, 1)))
        return true;
    film.Discard();
    return false;
}

// The frame rate of a Flash movie is a whole number.
bool ToFlash(RecordingReader& reader, const CString& target, const ProgressCallback& onProgress)
{
    const VideoStreamInfo& video = reader.video;
    const int rate = std::max(int(std::lround(video.frameRate)), 1);
    const int count = std::max(int(std::lround(video.frameCount * rate / video.frameRate)), 1);
    SwfExporter movie;
    bool isGood = movie.Open(target, video.width, video.height, 0, rate);
    std::vector<uint32_t> shown;
    CString jpeg;
    for (int frame = 0; isGood && frame < count; ++frame) {
        reader.Seek(int64_t(frame * double(video.frameRate) / rate), true);
        const std::shared_ptr<const DibCanvas> canvas = reader.Compose();
        if (!canvas) return false;
        if (reader.ShowedDamagedFrame()) ConvertedDamagedSource = true;
        // Most of the time, the picture doesn't change.
        if (const auto pixels = canvas->Pixels(); !std::ranges::equal(pixels, shown)) {
            shown.assign(pixels.begin(), pixels.end());
            Gdiplus::Bitmap picture(video.width, video.height, 4 * video.width, PixelFormat32bppRGB,
                                    reinterpret_cast<BYTE*>(shown.data()));
            jpeg = EncodeImageAs(picture, "image/jpeg");
        }
        isGood = movie.AddJpegFrame(jpeg, video.width, video.height) && onProgress(double(frame) / count);
    }
    return isGood && movie.Close();
}

bool ToSelfPlaying(const CString& source, const CString& target, const ProgressCallback& onProgress)
{
    const CString folder = GetModuleFolder();
    return BuildSelfPlayingExe(target, {folder + "\\PlayerEnv.dat", source},
                               folder + "\\Player\\WqzPlayer.exe", onProgress);
}

} // namespace

bool ConvertRecording(const CString& source, const CString& target, const ProgressCallback& onProgress,
                      const FilmChoices& choices)
{
    const OutputFormatInfo* const format = FormatOfPath(target);
    if (!format) return false;
    if (format == FormatOfPath(source)) return CopySafely(source, target, onProgress);
    RecordingReader reader;
    if (!reader.Open(source)) return ConvertFilm(source, target, onProgress);
    if (reader.LacksFrames()) ConvertedDamagedSource = true;
    reader.ringsClicks = reader.overlays->player.playControls[PlayerWindowBlock::ClickReminder];
    switch (format->format) {
    case OutputFormat::Wqz: {
        const RecordingPlace place = LocateRecording(source).value_or(RecordingPlace());
        return CopySafely(source, target, onProgress, place.position, place.bytes);
    }
    case OutputFormat::Exe:
        return ToSelfPlaying(source, target, onProgress);
    case OutputFormat::Swf:
        return ToFlash(reader, target, onProgress);
    default:
        return ToFilm(reader, source, target, onProgress, choices);
    }
}
