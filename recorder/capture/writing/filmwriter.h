// Writes an AVI, WMV, MP4, FLV or 3GP file. Pictures and sound are first written to two separate files,
// NAME.part.*, which remain playable if the program ends unexpectedly. They are joined at the end.
#pragma once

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

// The first lists files with pictures that an interrupted recorder has left in the folder. The second makes a
// film from one and returns its path, or an empty text. No file is replaced. If it is stopped, the unfinished
// film is kept for the next time.
CStringArray ListUnfinishedFilms(const CString& folder);
CString RecoverFilm(const CString& picturesFile, const std::stop_token& stop = {});
// Deletes what is left of a film if it contains no picture. Returns whether it did.
bool DeleteFilmWithoutPictures(const CString& picturesFile);
