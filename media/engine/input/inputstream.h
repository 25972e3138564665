// A stream of an input file. Decodes it for the filter graphs, and passes its packets to the streams that
// copy it.
#pragma once

#include <optional>

#include "media/engine/filtergraph.h"
#include "media/engine/input/aviindex.h"
#include "media/engine/input/avitimes.h"
#include "media/engine/input/subtitlecanvas.h"
#include "media/engine/options/options.h"

class CopiedStream;
class InputFile;
class SubtitleStream;

struct Subtitle : AVSubtitle
{
    Subtitle() : AVSubtitle{} {}
    Subtitle(Subtitle&& other) noexcept
        : AVSubtitle(std::exchange(static_cast<AVSubtitle&>(other), AVSubtitle{}))
    {
    }
    Subtitle& operator=(Subtitle&& other) noexcept
    {
        std::swap(static_cast<AVSubtitle&>(*this), static_cast<AVSubtitle&>(other));
        return *this;
    }
    ~Subtitle() { avsubtitle_free(this); }
};

class InputStream
{
public:
    InputStream(InputFile& file, AVStream* stream, const FileOptions& options);

    // Call it for every stream that is needed. The packets of other streams are dropped.
    void Use();
    bool IsUsed() const { return isUsed; }
    // Opens the decoder unless it is already open.
    void OpenDecoder();
    AVMediaType Type() const { return stream->codecpar->codec_type; }
    // Returns whether its times are counted from the decoded samples and not taken from the file.
    bool CountsSamples() const;
    // Returns the time at which the last decoded frame ends, in microseconds, or AV_NOPTS_VALUE if there was
    // none. The next frame gets it if it has no time of its own.
    int64_t NextPts() const;
    // Returns the name for messages, such as "#0:1".
    CString Name() const;

    // Processes the next packet, or null at the end of the file.
    void Process(const AVPacket* packet);

    InputFile& file;
    AVStream* const stream;
    const AVCodec* codec = nullptr;
    CodecContextPtr decoder;
    double tsScale = 1;
    // If false, filters keep their state when the picture size changes, and get all pictures in the first
    // size.
    bool reinitsFilters;
    int64_t position = AV_NOPTS_VALUE;     // of the last packet, in microseconds
    int64_t nextPosition = AV_NOPTS_VALUE; // the expected position of the next packet
    int64_t decodedFrames = 0;
    int64_t decodeErrors = 0;
    AviIndex aviIndex;
    // If an AVI file ends with repetitions of a picture, which have no packets, it is sent once more with
    // this time.
    int64_t lastPictureTime = AV_NOPTS_VALUE;

    // The receivers of this stream.
    std::vector<FilterInput*> filters;
    std::vector<CopiedStream*> copies;
    std::vector<SubtitleStream*> subtitles;
    std::unique_ptr<SubtitleCanvas> canvas; // for filters that draw subtitles on a film

private:
    bool IsNeeded() const;
    void FollowClock(const AVPacket& packet);
    void DecodeFrames(const AVPacket* packet);
    void DecodeSubtitles(const AVPacket* packet);
    void SetVideoTime(AVFrame& picture);
    void SetAudioTime(AVFrame& samples);
    void ReportDecodeError(int code);
    bool HasDamagedFrames() const;

    Dictionary options;
    int topFieldFirst;
    int guessLayoutMax;
    bool fixSubDuration;
    bool isUsed = false;
    bool frameEndsWrong = false;          // The log sets it for MP3 sound, if "-err_detect buffer" was given.
    int wrongEnds = 0, mostWrongEnds = 0; // how many frames in a row
    FramePtr frame;
    const bool isAvi;
    AviTimes aviTimes;
    FramePtr lastPicture;                    // of an AVI file
    int64_t nextPts = AV_NOPTS_VALUE;        // of a frame without a time, in the stream's time base
    int64_t lastSampleTime = AV_NOPTS_VALUE; // the state of av_rescale_delta
    std::optional<Subtitle> held;            // waits until the next one tells its duration
};
