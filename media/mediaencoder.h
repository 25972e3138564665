// Writes a film from pictures that the program has composed.
//
// The name of the file sets its format. The options set the encoder and the quality, and the members or a
// sample film set the size and the rate. The colours are converted and tagged so that players show them
// correctly.
#pragma once

#include <span>

#include "media/engine/conversionengine.h"
#include "media/frameconversion.h"

class MediaEncoder
{
public:
    // Loads the FFmpeg libraries from the folder (by default the program's own), unless they are already
    // loaded.
    int InitLibraries(const CString& folder = {});

    // Returns 0, or a negative code; all later calls then fail, too. An existing file is replaced at the end.
    int Start(const CString& output);
    // Encodes the next picture, which can have any size. A picture of another shape gets black bars. Returns
    // 0 or a negative code.
    int EncodeFrame(const EncoderFrame& picture);
    // Encodes the last picture again, without another conversion.
    int RepeatFrame();
    // Repeats the last picture at no cost if the rate is variable ("-vsync", "vfr"). Another one must follow.
    int SkipFrame() { return engine.SkipFrame(lastStream); }
    // Converts a picture for EncodeDecoded, which is the slow part of EncodeFrame. Any number of threads may
    // call it at the same time. Returns null after a failure.
    FramePtr Convert(const EncoderFrame& picture) const;
    // Does the same faster for a picture that differs only in these rows from the one that became `former`.
    FramePtr ConvertChanged(const EncoderFrame& picture, const RowBands& changed,
                            const AVFrame& former) const;
    // Takes a decoded picture without a conversion. Takes() returns whether the encoder accepts its format.
    bool Takes(const AVFrame& decoded) const;
    int EncodeDecoded(const AVFrame& decoded);
    // Encodes the next interleaved samples, with the rate and the channels of SoundEncoder.
    int EncodeSound(std::span<const int16_t> samples);
    // Completes the file. Returns 1, or 0 if there is no file. `beforeKeep` is called when only the final
    // name is missing. If it throws, the file is deleted.
    int Finish(const std::function<void()>& beforeKeep = {});

    // After Start: return the encoders with the actual size and rates, or null for a missing stream.
    const AVCodecContext* PictureEncoder() const { return engine.PushEncoder(StreamOf(AVMEDIA_TYPE_VIDEO)); }
    const AVCodecContext* SoundEncoder() const { return engine.PushEncoder(StreamOf(AVMEDIA_TYPE_AUDIO)); }

    // Returns how large the film is so far.
    int64_t WrittenBytes() const { return engine.WrittenBytes(); }
    // Returns why the last call failed.
    const CString& Message() const { return engine.Message(); }

    // Set these members before you call Start.
    int width = 0, height = 0;
    double frameRate = 25;
    // With a sample rate, the file gets sound in this format, or in the closest one that its encoder
    // supports.
    int sampleRate = 0, channels = 2;
    // Instead of these, a short film with the wanted size and rate. It must exist until the film is finished.
    CString pushInputPath;
    // The options of an output in FFmpeg's command line, such as "-c:v", "wmv2", "-b:v", "1000k". By default,
    // the film uses the format's usual encoder at its best quality.
    CStringArray options;
    // Stretches pictures of another shape, instead of adding bars.
    bool stretches = false;
    // Writes the file under its final name. What was written remains after a failure.
    bool inPlace = false;

private:
    int StreamOf(AVMediaType type) const;
    int EncodeWaitingSound(bool toItsEnd);

    ConversionEngine engine;
    mutable FrameScaler scaler;
    mutable FramePool pool, framedPool;
    FramePtr frame; // the last converted picture
    int lastStream = 0;
    ResamplerPtr resampler;
    std::vector<int16_t> waitingSound; // less than one frame of the encoder
};
