// Reads media files, but not our own recordings: either pictures as bitmaps or sound as samples, from any
// time on. Use a reader for one purpose and on one thread at a time. Several readers can work in
// parallel.
#pragma once

#include <vector>

#include "media/engine/input/decoderslot.h"
#include "media/engine/input/frameaccess.h"
#include "media/engine/input/soundaccess.h"
#include "media/framereader.h"

class MediaReader : public FrameReader
{
public:
    // Loads the FFmpeg libraries from the folder (by default the program's own), unless they are already
    // loaded.
    int InitLibraries(const CString& folder = {});

    // Opens a file for pictures. Returns 1, or 0 if it can't be read. An open reader keeps its file. When the
    // token is stopped, nothing more is read from it.
    int Open(const CString& path, std::stop_token stop = {});
    int Close();

    // Decides whether films are mirrored if they say so, which is the default. Call it before the first
    // picture is read.
    void SetMirroring(bool mirrors) { pictures.mirrors = mirrors; }

    // Returns when the first picture starts and the last one ends, in milliseconds. In some formats, the
    // sound starts earlier and ends later.
    std::pair<int64_t, int64_t> MeasurePictures(int64_t fileMs);

    // Continues reading at this time of the file, in milliseconds. Returns 1, or -1 if no file is open.
    // Seeking forward in small steps costs no more than reading on, and keeps films with a variable rate in
    // sync with their sound.
    int SeekTo(double milliseconds);

    // Reads the next picture. The bitmap is null at the end of the stream (result 0) or after a failure
    // (negative code). With skipBlack, it skips pictures that are completely black and transparent.
    int GetFrameBitmap(int stream, ImagePtr& bitmap, bool skipBlack = false);
    // An index without a video stream selects the main one.
    ImagePtr GetFrameAtTime(int stream, int64_t milliseconds) override;

    // Only tests and unused code call these.

    // Opens a file for 16-bit sound with this rate and number of channels. Returns 1 or 0.
    int ExtractAudioToTempWav(const CString& path, int sampleRate, int channels);
    // Reads the next interleaved samples. The duration is exact, except at the end. There are no samples if
    // nothing is left, or after a failure; the result is then negative.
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
