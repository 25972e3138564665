// What the options of a command line set: EngineOptions for the whole job, FileOptions for one of its files.
#pragma once

#include <climits>

#include "media/engine/ffmpeg.h"

// An option for some streams of a file: "-b:v" has the specifier "v". Of several that match the last one
// counts.
template<class T>
struct StreamValue
{
    CString specifier;
    T value;
};
template<class T>
using StreamValues = std::vector<StreamValue<T>>;

enum VideoSync
{
    SyncAutomatic = -1,
    SyncPassthrough = 0,
    SyncConstantRate = 1,
    SyncVariableRate = 2,
    SyncDrop = 255
};

struct EngineOptions
{
    bool overwrite = false;
    bool neverOverwrite = false;
    float audioDriftThreshold = 0.1f;
    float dtsDeltaThreshold = 10;
    float dtsErrorThreshold = 3600 * 30;
    int audioVolume = 256;
    int audioSyncMethod = 0;
    int videoSyncMethod = SyncAutomatic;
    bool deinterlace = false;
    bool packetDump = false;
    bool hexDump = false;
    bool copyTs = false;
    int copyTb = -1;
    bool debugTs = false;
    bool exitOnError = false;
    bool printStats = true;
    bool intraOnly = false;
    int intraDcPrecision = 8;
    bool psnr = false;
    bool qpHistogram = false;
    bool benchmark = false, benchmarkAll = false;
    int bitsPerRawSample = 0;
    CString videoStatsFile;
    CString progressUrl;
    CStringArray filterGraphs;
    bool isPushed = false; // the pictures come from the caller
    bool inPlace = false;  // outputs grow under their own names, and stay whatever happens
    // Stops a read that would wait for ever.
    AVIOInterruptCB interrupt{};
    bool IsStopped() const { return interrupt.callback && interrupt.callback(interrupt.opaque); }
    bool ignored = false; // options that change nothing any more
    int ignoredNumber = 0;
    CString ignoredText;
};

// "-map 0:1" chooses a stream, "-map [label]" the output of a filter graph.
struct StreamMap
{
    int file = -1;
    int stream = -1;
    CString label;
    bool disabled = false; // by a later "-map -0:1"
};

// "-map_channel": -1 stands for silence as the channel, and for any as the output.
struct AudioChannelMap
{
    int file = -1, stream = -1, channel = -1;
    int outputFile = -1, outputStream = -1;
};

struct FileOptions
{
    CString format;
    int64_t startTime = 0; // microseconds, as all times here
    int64_t recordingTime = INT64_MAX;
    int64_t stopTime = INT64_MAX;
    int64_t inputTsOffset = 0;
    int64_t limitFileSize = INT64_MAX;
    bool rateEmulation = false;
    bool shortest = false;
    float muxPreload = 0; // seconds
    float muxMaxDelay = 0.7f;
    bool videoDisable = false, audioDisable = false, subtitleDisable = false, dataDisable = false;

    std::vector<StreamMap> streamMaps;
    std::vector<AudioChannelMap> audioChannelMaps;
    CStringArray attachments;
    std::vector<int> streamIds; // by the stream's place in the output

    StreamValues<CString> codecNames, frameRates, frameSizes, framePixelFormats, frameAspectRatios;
    StreamValues<CString> filters, codecTags, sampleFormats, bitstreamFilters, presets, metadata;
    StreamValues<CString> forcedKeyFrames, rcOverrides, intraMatrices, interMatrices, passLogFiles,
        dumpAttachments;
    StreamValues<CString> channelLayouts;
    StreamValues<int> audioChannels, audioSampleRates, topFieldFirst, passes, guessLayoutMax;
    StreamValues<int64_t> maxFrames;
    StreamValues<double> qscales, tsScales;
    StreamValues<int> copyPriorStart, reinitFilters;
    StreamValues<bool> copyInitialNonKeyframes, forceFps, fixSubDuration;

    Dictionary codecOptions, formatOptions, scalerOptions; // those that the libraries know
    bool ignored = false;
    int ignoredNumber = 0;
    StreamValues<CString> ignoredTexts;
};

// Ends the job when the specifier is none.
bool MatchesStream(AVFormatContext* context, AVStream* stream, const CString& specifier);

template<class T>
T ValueFor(const StreamValues<T>& values, AVFormatContext* context, AVStream* stream, T otherwise = {})
{
    for (const auto& [specifier, value] : values)
        if (MatchesStream(context, stream, specifier)) otherwise = value;
    return otherwise;
}

// The options that a codec takes for one stream. Without a codec the one that the libraries would choose
// counts.
Dictionary FilterCodecOptions(const Dictionary& options, AVFormatContext* context, AVStream* stream,
                              AVCodecID id, const AVCodec* codec);
// Ends the job when the libraries left an option over.
void CheckUnusedOptions(const Dictionary& options);

// Numbers may have a suffix such as "k". Both end the job on bad input; the name is for the message.
double ParseNumber(const CString& name, const CString& text, double minimum, double maximum, bool whole);
int64_t ParseTime(const CString& name, const CString& text, bool isDuration = true);
