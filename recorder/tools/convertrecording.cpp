/*
 * Converts recordings and their parts to the format that the target's extension names.
 * ConvertParts writes into drafts and passes them to KeepParts only when all parts are done. It
 * either joins the parts of a recording into one film or calls ConvertRecording for each of them.
 * ConvertRecording copies, builds a self-playing program, exports to Flash or encodes a film, for
 * which ToFilm writes pictures and sound on separate threads. A progress callback that returns
 * false cancels the work at any of these levels. After a failure, CauseOfFailedConversion looks
 * for a reason to show.
 */
#include "recorder/tools/convertrecording.h"

#include <cmath>

#include "common/drawing/imagefiles.h"
#include "common/files/downloaded.h"
#include "common/files/paths.h"
#include "formats/swfexporter.h"
#include "framework/filedraft.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "media/framegrabs.h"
#include "recfile/recordingdocument.h"
#include "recfile/recordingreader.h"
#include "recfile/sounddamage.h"
#include "recfile/editing/recordingpassword.h"
#include "recfile/editing/selfplayingexe.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/resource.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/tool.h"
#include "recorder/tools/files/picturefeed.h"
#include "recorder/tools/files/relatedfiles.h"
#include "recorder/tools/longwork.h"
#include "skin/windows/askwithcancel.h"

namespace {

// The share of the pictures in the progress. The rest is combining them with the sound.
constexpr double PicturesShare = 0.9;
// The sound is mixed in pieces of this length, which limits the memory and lets a stop take effect
// between two pieces.
constexpr int64_t SoundPieceMs = 1000;
constexpr int SoundRate = 44100, SoundChannels = 2;

// Returns whether a film can show both parts.
bool FitsInFilm(const VideoStreamInfo& part, const VideoStreamInfo& first)
{
    // ToFilm opens the film with the size and rate of the first part, so all others must match
    // them exactly.
    return part.width == first.width && part.height == first.height && part.frameRate == first.frameRate;
}

// A recording, or a part of one that was split.
struct Source
{
    // Only unreadable pictures are a failure. Missing sound just leaves hasSound false, and an
    // incomplete recording is converted as far as it goes, with ConvertedDamagedSource set.
    bool Open(const CString& recording)
    {
        path = recording;
        if (!reader.Open(path)) return false;
        if (reader.IsIncomplete()) ConvertedDamagedSource = true;
        hasSound = sound.Open(path) && !sound.Streams().empty();
        return true;
    }
    CString path;
    // Pictures and sound are opened separately, so that ToFilm can read them on two threads at
    // once.
    RecordingReader reader;
    RecordingDocument sound;
    bool hasSound = false;
};
using Sources = std::vector<std::unique_ptr<Source>>;

int FrameCountOf(const Sources& sources)
{
    int count = 0;
    for (const auto& source : sources) count += source->reader.video.frameCount;
    return count;
}

// The sound is as long as the pictures.
bool WriteSound(Source& source, FilmWriter& film, const std::stop_token& stop)
{
    const VideoStreamInfo& video = source.reader.video;
    const int64_t lengthMs = ConvertRecordingTime(video.frameCount, false, video.frameRate);
    // All parts must deliver the format that ToFilm gave to FilmWriter::Open, whatever they were
    // recorded with.
    source.sound.outputRate = SoundRate;
    source.sound.outputChannels = SoundChannels;
    std::vector<int16_t> samples;
    // A length of 2500 ms gives pieces of 1000, 1000 and 500 ms.
    for (int64_t at = 0; at < lengthMs; at += SoundPieceMs) {
        const int64_t piece = std::min(SoundPieceMs, lengthMs - at);
        // A silent part gets zeros, or the sound of the next part would begin too early. The
        // division comes before the channels, so the count stays a multiple of them: 333 ms give
        // 14685 * 2 = 29370 samples.
        if (!source.hasSound) samples.assign(size_t(piece * SoundRate / 1000 * SoundChannels), 0);
        if (stop.stop_requested() || (source.hasSound && !source.sound.GetMixedAudio(at, piece, samples)) ||
            !film.AddSound(samples))
            return false;
    }
    // Damaged sound is reported through the flag and doesn't make the conversion fail.
    if (IsSoundDamaged(source.path, stop)) ConvertedDamagedSource = true;
    return true;
}

bool WritePictures(int count, PictureFeed feed, FilmWriter& film, const ProgressCallback& onProgress)
{
    // Checks the disk about 20 times: for 1000 pictures, at 0, 51, 102 and so on. Adding 1 keeps
    // the divisor above zero for fewer than 20 pictures.
    const int checkedPart = count / 20 + 1;
    for (int written = 0; written < count; ++written) {
        // Don't let the user wait for the last picture to learn that the disk is too small.
        if (written % checkedPart == 0 && !film.HasRoomToJoin()) return false;
        // The feed must deliver exactly count pictures, so a missing one is a failure.
        const FramePtr picture = feed.Next();
        if (!picture || !film.AddConverted(*picture) || !onProgress(PicturesShare * written / count))
            return false;
    }
    return true;
}

// Uses one thread each for reading the pictures, encoding them and the sound.
bool ToFilm(const Sources& sources, const CString& target, const ProgressCallback& onProgress,
            const FilmChoices& choices)
{
    const VideoStreamInfo& video = sources.front()->reader.video;
    const bool hasSound = std::ranges::any_of(sources, [](const auto& source) { return source->hasSound; });
    FilmWriter film(choices);
    film.mustOutliveCrash = false;
    if (!film.Open(target, {video.width, video.height}, video.frameRate, hasSound ? SoundRate : 0,
                   SoundChannels))
        return false;

    // The sound thread writes this plain bool, so it is read only after that thread has ended. It
    // is declared before the thread because the thread refers to it.
    bool isSoundGood = false;
    CThread soundWriter([&](std::stop_token stop) {
        isSoundGood = !hasSound || std::ranges::all_of(sources, [&](const auto& source) {
            return WriteSound(*source, film, stop);
        });
    });
    // The same order as for the sound, so that pictures and sound of each part meet.
    std::vector<RecordingReader*> readers;
    for (const auto& source : sources) readers.push_back(&source->reader);
    bool isGood = WritePictures(FrameCountOf(sources), PictureFeed(readers, film), film, onProgress);
    // The sound may take longer than the pictures. Calling the callback about every 100 ms keeps
    // cancelling possible, while the progress stays at 0.9.
    while (isGood && WaitForSingleObject(soundWriter.Handle(), 100) == WAIT_TIMEOUT)
        isGood = onProgress(PicturesShare);
    // The thread also uses film, so it must be gone before the film is closed, joined or
    // discarded.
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
    const int rate = FlashRateFor(video.frameRate, double(video.frameCount) / video.frameRate);
    // Keeps the duration although the rate changes. At 12.5 pictures per second, 100 pictures last
    // 8 seconds; if the limit allows a rate of 13, the movie gets 104 frames. Even the shortest
    // recording gets one.
    const int count = std::max(int(std::lround(video.frameCount * rate / video.frameRate)), 1);
    SwfExporter movie;
    bool isGood = movie.Open(target, video.width, video.height, 0, rate);
    std::vector<uint32_t> shown;
    CString jpeg;
    for (int frame = 0; isGood && frame < count; ++frame) {
        // Finds the picture shown at the same time. In the example above, frame 26 shows picture
        // 26 * 12.5 / 13 = 25.
        reader.Seek(int64_t(frame * double(video.frameRate) / rate), true);
        const std::shared_ptr<const DibCanvas> canvas = reader.Compose();
        if (!canvas) return false;
        if (reader.ShowedDamagedFrame()) ConvertedDamagedSource = true;
        // Most of the time, the picture doesn't change.
        if (const auto pixels = canvas->Pixels(); !std::ranges::equal(pixels, shown)) {
            // This copy serves the next comparison and also holds the pixels of the bitmap below,
            // which GDI+ doesn't copy. It is empty at first, so the first frame is always encoded.
            shown.assign(pixels.begin(), pixels.end());
            Gdiplus::Bitmap picture(video.width, video.height, 4 * video.width, PixelFormat32bppRGB,
                                    reinterpret_cast<BYTE*>(shown.data()));
            jpeg = EncodeImageAs(picture, "image/jpeg");
        }
        // An unchanged picture is added again with the JPEG data already made.
        isGood = movie.AddJpegFrame(jpeg, video.width, video.height) && onProgress(double(frame) / count);
    }
    return isGood && movie.Close();
}

bool ToSelfPlaying(const CString& source, const CString& target, const ProgressCallback& onProgress)
{
    return BuildSelfPlayingExe(target, {GetModuleFolder() + "\\PlayerEnv.dat", source}, PlayerProgram(),
                               onProgress);
}

} // namespace

// Tries the cheapest way first: a source with the target's format is copied without being opened,
// even if it is a film. A source that can't be opened as a recording is then treated as a film.
bool ConvertRecording(const CString& source, const CString& target, const ProgressCallback& onProgress,
                      const FilmChoices& choices)
{
    const OutputFormatInfo* const format = FormatOfPath(target);
    // An unknown extension must end here, or two unknown formats would compare as equal below.
    if (!format) return false;
    if (format == FormatOfPath(source)) {
        if (!CopySafely(source, target, onProgress)) return false;
        CopyDownloadMark(source, target); // A copy of a stranger's program isn't the user's own.
        return true;
    }
    Sources sources;
    if (!sources.emplace_back(std::make_unique<Source>())->Open(source))
        return ConvertFilm(source, target, onProgress);
    switch (format->format) {
    case OutputFormat::Wqz: {
        // Recordings with this extension were already copied above. Here the recording lies inside
        // another file, such as a self-playing program, so only its range is copied.
        const RecordingPlace place = LocateRecording(source).value_or(RecordingPlace());
        return CopySafely(source, target, onProgress, place.position, place.bytes);
    }
    case OutputFormat::Exe:
        return ToSelfPlaying(source, target, onProgress);
    case OutputFormat::Swf:
        return ToFlash(sources.front()->reader, target, onProgress);
    default:
        return ToFilm(sources, target, onProgress, choices);
    }
}

// Returns false if the parts can't be shown in the same film.
static bool JoinInFilm(const CStringArray& parts, const CString& target, const ProgressCallback& onProgress,
                       const FilmChoices& choices)
{
    Sources sources;
    // All parts are opened and compared before anything is written. The first one is compared with
    // itself and passes.
    for (const CString& part : parts)
        if (!sources.emplace_back(std::make_unique<Source>())->Open(part) ||
            !FitsInFilm(sources.back()->reader.video, sources.front()->reader.video))
            return false;
    return ToFilm(sources, target, onProgress, choices);
}

// Returns no paths if a part fails or the user cancels.
CStringArray ConvertParts(const CStringArray& parts, const CString& target,
                          const ProgressCallback& onProgress, const FilmChoices& choices)
{
    const OutputFormatInfo* const format = FormatOfPath(target);
    // An older film is only replaced when all parts are complete.
    std::list<FileDraft> files;
    if (parts.size() > 1 && format && format->isEncoded && IsRecordingName(parts.front())) {
        const auto join = [&](const CString& unfinished, const ProgressCallback& progress) {
            return JoinInFilm(parts, unfinished, progress, choices);
        };
        if (!WriteBeside(files.emplace_back(target).Path(), join, onProgress)) return {};
        // The last chance to cancel before the draft takes the place of an older film.
        return onProgress(1) ? KeepParts(files, target) : CStringArray();
    }
    for (const CString& part : parts) {
        // Counted before the next draft is added. For the third of four parts, done is 2, so its
        // progress runs from 0.5 to 0.75.
        const double count = double(parts.size()), done = double(files.size());
        const auto convert = [&](const CString& unfinished, const ProgressCallback& progress) {
            return ConvertRecording(part, unfinished, progress, choices);
        };
        if (!WriteBeside(files.emplace_back(target).Path(), convert,
                         PartOfWork(onProgress, done / count, (done + 1) / count)))
            return {};
    }
    return onProgress(1) ? KeepParts(files, target) : CStringArray();
}

// Returns lines for a message, or an empty text.
static CString ObstacleToConversion(const CStringArray& parts, const CString& target)
{
    const OutputFormatInfo* const format = FormatOfPath(target);
    std::optional<VideoStreamInfo> first;
    for (const CString& part : parts) {
        const std::vector<VideoStreamInfo> video = ReadFileFacts(part).video;
        const RecordingError state = CheckRecordingPassword(part);
        // An ordinary film isn't a recording and passes. Any state other than these two counts as
        // encrypted.
        const bool isEncrypted = state != RecordingError::None && state != RecordingError::NotARecording;
        // The order matters: a missing file would also seem unreadable, and video.front() is only
        // valid once video.empty() has been ruled out.
        const int reason = !FileExists(part) ? IDS_FILE_MISSING
                           : isEncrypted     ? IDS_RECORDING_IS_ENCRYPTED
                           : video.empty()   ? IDS_FILE_UNREADABLE
                           : first && format && format->isEncoded && !FitsInFilm(video.front(), *first)
                               ? IDS_PART_DIFFERS
                               : 0;
        if (reason) return "\n" + LoadText(reason) + "\n" + part;
        // Reached only without an obstacle, so there is a first stream.
        if (!first) first = video.front();
    }
    return {};
}

// A recorded write fault comes first, since it explains the failure without reading the files
// again. The text is empty if nothing is found or the user cancels.
CString CauseOfFailedConversion(const CString& source, const CString& target)
{
    const CString cause = TakeWriteFault();
    if (!cause.empty()) return cause;
    return AskWithCancel(LoadText(IDS_PREPARING),
                         [=] { return ObstacleToConversion(PartsOf(source), target); })
        .value_or("");
}

// Limits the rate so that the whole length fits into MaxFrames. If MaxFrames / seconds is 8.6 for
// a recording with 15 pictures per second, the movie gets 8, because rounding up would exceed the
// limit.
int FlashRateFor(double frameRate, double seconds)
{
    // Lengths below a second count as one, which also avoids dividing by zero. The inner clamp
    // gives at least 1, since std::clamp needs an upper bound that isn't below the lower one: a
    // rate of 0.4 rounds to 0 and becomes 1.
    return std::clamp(int(SwfExporter::MaxFrames / std::max(seconds, 1.0)), 1,
                      std::clamp(int(std::lround(frameRate)), 1, 255));
}
