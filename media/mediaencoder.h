// Writes a film of pictures that the program composes itself.
//
// Its format follows from its name, its encoder and quality from the options, its size and rate from the
// members or from a sample. The colours are converted and tagged so that a player shows those that went in.
#pragma once

#include <span>

#include "media/engine/conversionengine.h"
#include "media/frameconversion.h"

class MediaEncoder
{
public:
    // Loads the FFmpeg libraries from the folder, or from the program's own one, unless that was done before.
    int InitLibraries(const CString& folder = {});

    // 0, or a negative code; all later calls then fail too. A file of that name is written over in the end.
    int Start(const CString& output);
    // The film's next picture, in any size: 0 or a negative code. The same one may come again.
    int EncodeFrame(const EncoderFrame& picture);
    // The last picture once more, without converting it again.
    int RepeatFrame();
    // The same without any work, in a film of a variable rate ("-vsync", "vfr"). It must not be the last one.
    int SkipFrame() { return engine.SkipFrame(lastStream); }
    // The picture in the encoder's size and colours, for EncodeDecoded: the costly part of EncodeFrame, which
    // any number of threads may do at once. Null when it cannot be done.
    FramePtr Convert(const EncoderFrame& picture) const;
    // A decoded picture as it is, which costs nothing and loses nothing. Only for one that the encoder takes.
    bool Takes(const AVFrame& decoded) const;
    int EncodeDecoded(const AVFrame& decoded);
    // The next samples, with their channels in turn, in the rate and channels of SoundEncoder.
    int EncodeSound(std::span<const int16_t> samples);
    // Completes the file. 1, or 0 when there is none.
    int Finish();

    // After Start: the size and rates that the file really gets. Null for a stream that it does not have.
    const AVCodecContext* PictureEncoder() const { return engine.PushEncoder(StreamOf(AVMEDIA_TYPE_VIDEO)); }
    const AVCodecContext* SoundEncoder() const { return engine.PushEncoder(StreamOf(AVMEDIA_TYPE_AUDIO)); }

    // Why the last call failed.
    const CString& Message() const { return engine.Message(); }

    // The caller sets these before it starts.
    int width = 0, height = 0;
    double frameRate = 25;
    // With a sample rate the file gets sound: in this format, or the nearest one that its encoder takes.
    int sampleRate = 0, channels = 2;
    // In their place: a short film of that size and rate, which must stay until the film is finished.
    CString pushInputPath;
    // Those of an output in FFmpeg's command line, such as "-c:v", "wmv2", "-b:v", "1000k". Without any the
    // film gets the format's usual encoder at its best quality.
    CStringArray options;
    // The file grows under its own name, and what was written stays whatever happens.
    bool inPlace = false;

private:
    int StreamOf(AVMediaType type) const;
    int EncodeWaitingSound(bool toItsEnd);

    ConversionEngine engine;
    mutable FrameScaler scaler;
    mutable FramePool pool;
    FramePtr frame; // the last one that was converted
    int lastStream = 0;
    ResamplerPtr resampler;
    std::vector<int16_t> waitingSound; // less than a frame of the encoder
};
