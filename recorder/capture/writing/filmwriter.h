// Writes an AVI, WMV, MP4, FLV or 3GP file. Pictures and sound grow in two files beside it, NAME.part.*,
// which can be played whenever the program ends; they are joined at last.
#pragma once

#include <atomic>

#include "audio/mp3/mp3writer.h"
#include "framework/progresscallback.h"
#include "media/mediaencoder.h"
#include "recfile/overlays/dibcanvas.h"
#include "recorder/capture/writing/filmchoices.h"

class FilmWriter
{
public:
    explicit FilmWriter(const FilmChoices& choices = {}) : choices(choices) {}

    // Sides of an odd length lose their last pixels. A sample rate of 0 makes a silent film.
    bool Open(const CString& target, CSize size, double frameRate, int sampleRate, int channels);
    bool AddPicture(const DibCanvas& picture);
    // The same in two steps. Another thread may take the first, while this one encodes the picture before.
    FramePtr Convert(const DibCanvas& picture) const;
    bool AddConverted(const AVFrame& picture);
    bool RepeatPicture() { return Repeat(choices.rateFactor); }
    // The same without any work, when another picture will follow.
    bool SkipPicture() { return encoder.SkipFrame() >= 0; }
    // A thread of its own may add the sound.
    bool AddSound(std::span<const int16_t> samples);
    int64_t BytesWritten() const;

    bool Close();
    // After Close. The film takes its name, over an older file, and the two parts go; after a failure they
    // stay.
    bool Join(const ProgressCallback& onProgress) const;
    // Closes and deletes the parts.
    void Discard();

    CString PicturesFile() const;

    // Before Open. Without it the sound of an MP4 file gets its last form at once: that is quicker and loses
    // less, but its part cannot be played before Close.
    bool mustOutliveCrash = true;

private:
    bool OpenSound(int sampleRate, int channels);
    bool Repeat(int frames);
    EncoderFrame PixelsOf(const DibCanvas& picture) const;

    const FilmChoices choices;
    CString target;
    CSize size;
    bool hasSound = false, isSoundPacked = false;
    MediaEncoder encoder, packedSound;
    Mp3Writer sound;
};

// Set by a conversion whose source was cut off or had unreadable parts: its result holds what could be read.
// Whoever tells the user of the work clears it before.
inline std::atomic<bool> ConvertedDamagedSource = false;

// These replace an older target only by a complete one.

// Turns any film into one of these formats.
bool ConvertFilm(const CString& source, const CString& target, const ProgressCallback& onProgress);
// Only the engine's inputs and their options, such as "-ss", "2", "-i", source: the target's format names the
// encoders.
bool EncodeFilm(const CStringArray& inputs, const CString& target, const ProgressCallback& onProgress);
// Likewise, but the pictures are copied as they are.
bool AddSoundToFilm(const CString& film, const CString& sound, const CString& target,
                    const ProgressCallback& onProgress);

// The files of pictures that a recorder has left in the folder, and making a film of one: its path, or no
// text. No file is replaced.
CStringArray ListUnfinishedFilms(const CString& folder);
CString RecoverFilm(const CString& picturesFile);
