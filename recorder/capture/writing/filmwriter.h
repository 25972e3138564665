// Writes an AVI, WMV, MP4, FLV or 3GP file. Pictures and sound are first written to two separate files,
// NAME.part.*, which remain playable if the program ends unexpectedly. They are joined at the end.
#pragma once

#include <atomic>
#include <functional>
#include <stop_token>

#include "audio/mp3/mp3writer.h"
#include "framework/progresscallback.h"
#include "media/mediaencoder.h"
#include "recfile/overlays/dibcanvas.h"
#include "recorder/capture/writing/filmchoices.h"

class FilmWriter
{
public:
    explicit FilmWriter(const FilmChoices& choices = {}) : choices(choices) {}

    // If the width or height is odd, the last pixels are cut off. A sample rate of 0 makes a silent film.
    bool Open(const CString& target, CSize size, double frameRate, int sampleRate, int channels);
    bool AddPicture(const DibCanvas& picture);
    // Do the same as AddPicture in two steps. Another thread can already convert the next picture while this
    // one is being encoded.
    FramePtr Convert(const DibCanvas& picture) const;
    // The picture differs only in these rows from the one that became `former`.
    FramePtr ConvertChanged(const DibCanvas& picture, const RowBands& changed, const AVFrame& former) const;
    bool AddConverted(const AVFrame& picture);
    bool RepeatPicture();
    // Does the same without any work if another picture follows.
    bool SkipPicture() { return IsLeftOut() || encoder.SkipFrame() >= 0; }
    // The sound can be added on another thread.
    bool AddSound(std::span<const int16_t> samples);
    int64_t BytesWritten() const;
    // Join needs room for a second copy of the film. Returns false if the disk no longer has it.
    bool HasRoomToJoin() const;

    [[nodiscard]] bool Close();
    // Call it after Close. Gives the film its final name, replaces an existing one, and deletes the two
    // parts. After a failure, the parts are kept.
    [[nodiscard]] bool Join(const ProgressCallback& onProgress) const;
    // Closes and deletes the parts.
    void Discard();

    CString PicturesFile() const;

    // Set it before you call Open. If it is false, the sound of an MP4 file gets its final format
    // immediately. That is faster and loses less quality, but its part isn't playable before Close.
    bool mustOutliveCrash = true;

private:
    bool OpenSound(int sampleRate, int channels);
    bool Repeat(int frames);
    bool IsLeftOut() { return pictures++ % step != 0; }
    EncoderFrame PixelsOf(const DibCanvas& picture) const;

    const FilmChoices choices;
    CString target;
    CSize size;
    bool hasSound = false, isSoundPacked = false;
    int step = 1;         // Only each of these pictures is encoded, because the format has a lower rate.
    int64_t pictures = 0; // so far
    FramePtr latest;      // if the rate is lower
    MediaEncoder encoder, packedSound;
    Mp3Writer sound;
};

// Set by a conversion if the source was truncated or partly unreadable. The result then contains the readable
// parts. Reset it before you start a conversion whose result is shown to the user.
inline std::atomic<bool> ConvertedDamagedSource = false;

// Runs the work, and meanwhile looks for damage in the films that the work doesn't notice, between these
// times in milliseconds. The search may take longer, so the work must report its progress to the callback
// that it gets. Returns the result of the work, or false if `onProgress` ends the search.
bool RunAndFindDamage(const CStringArray& films, const ProgressCallback& onProgress,
                      const std::function<bool(const ProgressCallback& onProgress)>& work, int64_t fromMs = 0,
                      int64_t toMs = -1);

// These functions replace an existing target only by a complete film.

// Converts any film to one of these formats.
[[nodiscard]] bool ConvertFilm(const CString& source, const CString& target,
                               const ProgressCallback& onProgress);
// Takes only the engine's inputs and their options, such as "-ss", "2", "-i", source. The format of the
// target determines the encoders.
[[nodiscard]] bool EncodeFilm(const CStringArray& inputs, const CString& target,
                              const ProgressCallback& onProgress);
// Returns the engine's video filter for films whose frames have another size than the pictures. It adds black
// bars if the shape differs, and uses the colour matrix and the range that players assume for the size.
CString FitFilter(CSize picture, CSize frame);
// Returns whether films of this format are always smaller, as those for old phones.
bool ShrinksPictures(const CString& path, CSize picture);
// Returns false for formats that can only be read, such as WebM.
bool CanWriteFilm(const CString& path);
// Encodes the part of a film between these times, in milliseconds; -1 stands for the end. Pictures that start
// after `lastMs` are left out. Without it, one that starts just before the end of an uneven film's part could
// replace the last one, because the times are rounded to whole frames.
[[nodiscard]] bool EncodePart(const CString& film, int64_t fromMs, int64_t toMs, const CString& target,
                              const ProgressCallback& onProgress, int64_t lastMs = -1);
// Replaces the sound of a film, and copies the pictures without encoding them.
[[nodiscard]] bool AddSoundToFilm(const CString& film, const CString& sound, const CString& target,
                                  const ProgressCallback& onProgress);

// The first lists files with pictures that an interrupted recorder has left in the folder. The second makes a
// film from one and returns its path, or an empty text. No file is replaced. If it is stopped, the unfinished
// film is kept for the next time.
CStringArray ListUnfinishedFilms(const CString& folder);
CString RecoverFilm(const CString& picturesFile, const std::stop_token& stop = {});
// Deletes what is left of a film if it contains no picture. Returns whether it did.
bool DeleteFilmWithoutPictures(const CString& picturesFile);
