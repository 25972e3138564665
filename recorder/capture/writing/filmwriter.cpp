/*
 * Encodes pictures and sound into two part files beside the target, then lets the engine join
 * them. Open comes first, then the calls that add, repeat or skip pictures, then Close and Join,
 * or Discard to give up. If step is above 1, a counter shared by these picture calls decides which
 * pictures are encoded. The functions at the end find, delete or join parts that were left behind,
 * and derive their paths from the same naming rules.
 */
#include "recorder/capture/writing/filmwriter.h"

#include <algorithm>
#include <cmath>

#include "common/files/drives.h"
#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/text/strings.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "framework/writefault.h"
#include "media/engine/libraries.h"
#include "media/mediareader.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/conversion/filmformat.h"

namespace {

// The ending of the target must belong to a film format, because the result of the lookup is used
// unchecked. Open tests this before it stores the target.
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

// `sound` is the path of one of the two files, or empty.
bool JoinParts(const CString& target, const CString& sound, const ProgressCallback& onProgress)
{
    CStringArray arguments{"-y", "-i", PicturesFileOf(target)};
    if (!sound.empty()) arguments.insert(arguments.end(), {"-i", sound});
    // Packed sound already has its final format, so both streams are copied. Otherwise only the
    // pictures are copied, and MP3 sound is encoded again.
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
    // Clearing the lowest bit makes the numbers even, as yuv420p needs: 1367 x 769 becomes 1366 x
    // 768.
    size = {int(pictureSize.cx & ~1), int(pictureSize.cy & ~1)};
    // A size fixed by the format wins over the chosen one, and that wins over the size of the
    // pictures.
    const CSize filmSize = format->size.cx ? format->size : choices.size.cx ? choices.size : size;
    encoder.width = filmSize.cx;
    encoder.height = filmSize.cy;
    encoder.stretches = choices.stretches;
    // With a step of 2, 30 pictures per second and a rate factor of 1, the encoder runs at 15 and
    // gets the pictures 0, 2, 4 and so on.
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
    // The thread writes to the local isSoundOpen, so it must have ended before the value is read
    // or the method returns.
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
    // The stride is that of the whole picture, while width and height are the even ones. Of a row
    // of 1367 pixels, 5468 bytes long, the encoder uses the first 5464.
    return {reinterpret_cast<const BYTE*>(picture.Pixels().data()), int(size.cx), int(size.cy),
            int(picture.Size().cx) * 4};
}

bool FilmWriter::AddPicture(const DibCanvas& picture)
{
    // With a rate factor of 3, the picture is encoded once and repeated twice.
    if (step == 1) return encoder.EncodeFrame(PixelsOf(picture)) >= 0 && Repeat(choices.rateFactor - 1);
    // Converted even if RepeatPicture then leaves it out, because a later repeat may be the one
    // that is encoded and needs the newest picture.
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
    // A picture that is left out counts as a success.
    if (IsLeftOut()) return true;
    for (int i = 0; i < choices.rateFactor; ++i)
        if (encoder.EncodeDecoded(picture) < 0) return false;
    return true;
}

// Returns true at once for zero frames, which is what AddPicture asks for with a rate factor of 1.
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
    // If the free space can't be found out, infinity lets the test pass. A film of 3221225472
    // bytes needs 3072 MB.
    const double free = GetDiskFreeMB(GetFolderOfPath(target)).value_or(INFINITY);
    const bool hasRoom = double(encoder.WrittenBytes()) / (1 << 20) <= free;
    if (!hasRoom) NoteWriteError(DiskIsFull);
    return hasRoom;
}

bool FilmWriter::Close()
{
    const bool soundIsWhole = !hasSound || (isSoundPacked ? packedSound.Finish() : sound.Close());
    // Finish stands on the left of the &&, so the pictures are also finished when the sound has
    // failed.
    return encoder.Finish() && soundIsWhole;
}

bool FilmWriter::Join(const ProgressCallback& onProgress) const
{
    // Packed sound is tested first, because hasSound is true for it as well.
    return JoinParts(target,
                     isSoundPacked ? PackedSoundOf(target)
                     : hasSound    ? SoundFileOf(target)
                                   : "",
                     onProgress);
}

void FilmWriter::Discard()
{
    // The parts must be closed before they are deleted. Whether closing them worked no longer
    // matters.
    std::ignore = Close();
    ForceDeleteFile(PicturesFile());
    if (hasSound) ForceDeleteFile(SoundFileOf(target));
    if (isSoundPacked) ForceDeleteFile(PackedSoundOf(target));
}

CString FilmWriter::PicturesFile() const
{
    return PicturesFileOf(target);
}

CStringArray ListUnfinishedFilms(const CString& folder)
{
    CStringArray files;
    // The pattern also finds the sound parts. Only names that start with a recording title and end
    // like a pictures file are kept.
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
    // One readable frame is enough to keep the file.
    if (MediaReader reader; reader.Open(picturesFile) && reader.GetFrameAtTime(-1, 0)) return false;
    // Removes both endings of NAME.part.*. SoundFileOf replaces the .mp4 added below, so it gives
    // NAME.part.mp3 whatever the film's format was.
    const CString title = WithoutExtension(WithoutExtension(picturesFile));
    ForceDeleteFile(SoundFileOf(title + ".mp4"));
    return ForceDeleteFile(picturesFile);
}

// Two formats start with the same bytes, but only the right one accepts the pictures without conversion.
CString RecoverFilm(const CString& picturesFile, const std::stop_token& stop)
{
    // Several formats can share a part ending, so the loop goes on after a failed join. The parts
    // are still there then, because JoinParts deletes them only after a success.
    for (const FilmFormat& film : FilmFormats) {
        if (!picturesFile.ends_with(film.partEnding)) continue;
        const CString target =
            WithoutExtension(WithoutExtension(picturesFile)) + InfoOf(film.format).extension;
        // An existing film is not replaced, and the result is an empty text.
        if (FileExists(target)) break;
        const CString sound = SoundFileOf(target);
        // A missing or empty sound file gives a silent film instead of a failure.
        if (JoinParts(target, GetFileSizeByName(sound) > 0 ? sound : "",
                      [&](double) { return !stop.stop_requested(); }))
            return target;
    }
    return {};
}
