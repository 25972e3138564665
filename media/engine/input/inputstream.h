// One stream of an input file: decodes it for the filter graphs and hands its packets to the streams that
// copy it.
#pragma once

#include <optional>

#include "media/engine/filtergraph.h"
#include "media/engine/input/aviindex.h"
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

    // The file leaves out the packets of streams that nobody uses.
    void Use();
    bool IsUsed() const { return isUsed; }
    // Opens the decoder unless it is open.
    void OpenDecoder();
    AVMediaType Type() const { return stream->codecpar->codec_type; }
    // Its times follow from the sound that was decoded, whatever the file says.
    bool CountsSamples() const;
    // As the messages name it: "#0:1".
    CString Name() const;

    // Takes the next packet, or null at the end of the file.
    void Process(const AVPacket* packet);

    InputFile& file;
    AVStream* const stream;
    const AVCodec* codec = nullptr;
    CodecContextPtr decoder;
    double tsScale = 1;
    // Otherwise filters keep their state when the pictures change their size, and get them in the old one.
    bool reinitsFilters;
    int64_t position = AV_NOPTS_VALUE;     // of the last packet, microseconds
    int64_t nextPosition = AV_NOPTS_VALUE; // where the next one should lie
    int64_t decodedFrames = 0;
    int64_t decodeErrors = 0;
    AviIndex aviIndex;

    // Whom this stream feeds.
    std::vector<FilterInput*> filters;
    std::vector<CopiedStream*> copies;
    std::vector<SubtitleStream*> subtitles;
    std::unique_ptr<SubtitleCanvas> canvas; // when filters take subtitles for a film

private:
    void FollowClock(const AVPacket& packet);
    void DecodeFrames(const AVPacket* packet);
    void DecodeSubtitles(const AVPacket* packet);
    void SetVideoTime(AVFrame& picture);
    void SetAudioTime(AVFrame& samples);
    void ReportDecodeError(int code);

    Dictionary options;
    int topFieldFirst;
    int guessLayoutMax;
    bool fixSubDuration;
    bool isUsed = false;
    FramePtr frame;
    int64_t nextPts = AV_NOPTS_VALUE;        // of a frame without a time, in the stream's time base
    int64_t lastSampleTime = AV_NOPTS_VALUE; // what av_rescale_delta remembers
    std::optional<Subtitle> held;            // until the next one tells how long it may stay
};
