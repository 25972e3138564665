// Reads a media file that is not one of our own recordings: its pictures as bitmaps or its sound as samples,
// from any time on. One reader serves one purpose and one thread at a time; any number of them work side by
// side.
#pragma once

#include <vector>

#include "media/engine/input/decoderslot.h"
#include "media/engine/input/frameaccess.h"
#include "media/engine/input/soundaccess.h"
#include "media/framereader.h"

class MediaReader : public FrameReader
{
public:
    // Loads the FFmpeg libraries from the folder, or from the program's own one, unless that was done before.
    int InitLibraries(const CString& folder = {});

    // For pictures. 1, or 0 when the file cannot be read. An open reader keeps its file.
    int Open(const CString& path);
    // For sound of this sample rate and channel count, 16 bits a sample. 1 or 0.
    int ExtractAudioToTempWav(const CString& path, int sampleRate, int channels);
    int Close();

    // What is read next is what is shown or heard at this time of the file, in milliseconds. 1, or -1 when no
    // file is open. Going from time to time costs no more than reading on, and keeps films of an uneven rate
    // to their sound.
    int SeekTo(double milliseconds);

    // The stream's next picture. No bitmap comes at the end of the stream (0) or on a failure (a negative
    // code). On demand it passes over some pictures that are wholly black and transparent.
    int GetFrameBitmap(int stream, ImagePtr& bitmap, bool skipBlack = false);
    // An index that names no video stream means the file's main one.
    ImagePtr GetFrameAtTime(int stream, int64_t milliseconds) override;

    // The next stretch of sound, interleaved: exactly as long as asked, shorter only at the end. No samples
    // come when nothing is left or on a failure; the result is then negative.
    int ReadAudio(int stream, int64_t microseconds, std::vector<int16_t>& samples,
                  int64_t& deliveredMilliseconds);

private:
    FrameAccess pictures;
    SoundAccess sound;
    BitmapConverter converter;
    DecoderSlot slot{[this] {
        pictures.Rest();
        converter = {};
    }};
};
