// The values of a command line's options: EngineOptions for the whole job, and FileOptions for one file.
#pragma once

#include <climits>
#include <functional>

#include "media/engine/ffmpeg.h"

// An option for some streams of a file. In "-b:v", the stream specifier is "v". If several match, the last
// one is used.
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
    bool debugTs = true; // reports the times of all packets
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
    bool stdinInteraction = true; // only TranscodeWithKeyboard reads keys
    // Asks whether an existing file may be replaced. Programs with windows have asked before.
    std::function<bool(const CString& name)> mayReplace;
    bool isPushed = false; // The caller provides the pictures.
    bool inPlace = false;  // Outputs are written under their final names, and remain after a failure.
    // Interrupts reads that would wait forever.
    AVIOInterruptCB interrupt{};
    std::function<bool(const AVFrame& picture, AVFrame& pixels)> convertHdr; // see ConversionEngine
    bool repairsPictures = false;
    bool IsStopped() const { return interrupt.callback && interrupt.callback(interrupt.opaque); }
    bool ignored = false; // for options without any effect
    int ignoredNumber = 0;
    CString ignoredText;
};

// "-map 0:1" selects a stream, and "-map [label]" the output of a filter graph.
struct StreamMap
{
    int file = -1;
    int stream = -1;
    CString label;
    CString followed;      // the stream after the comma, if it is another one
    bool disabled = false; // by a later "-map -0:1"
};

// "-map_channel". -1 stands for silence as the channel, and for any stream as the output.
struct AudioChannelMap
{
    int file = -1, stream = -1, channel = -1;
    int outputFile = -1, outputStream = -1;
};

struct FileOptions
{
    CString format;
    int64_t startTime = 0; // in microseconds, like all times here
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
    std::vector<int> streamIds; // by the index of the stream in the output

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

    Dictionary codecOptions, formatOptions, scalerOptions; // options of the libraries
    bool ignored = false;
    int ignoredNumber = 0;
    StreamValues<CString> ignoredTexts;
};

// Ends the job if the specifier is invalid.
bool MatchesStream(AVFormatContext* context, AVStream* stream, const CString& specifier);

template<class T>
T ValueFor(const StreamValues<T>& values, AVFormatContext* context, AVStream* stream, T otherwise = {})
{
    for (const auto& [specifier, value] : values)
        if (MatchesStream(context, stream, specifier)) otherwise = value;
    return otherwise;
}

// Returns the options that the codec accepts for one stream. Without a codec, the default one of the
// libraries is used.
Dictionary FilterCodecOptions(const Dictionary& options, AVFormatContext* context, AVStream* stream,
                              AVCodecID id, const AVCodec* codec);
// Ends the job if the libraries haven't used an option.
void CheckUnusedOptions(const Dictionary& options);

// End the job if the text is invalid. Numbers may have a suffix such as "k".
double ParseNumber(const CString& name, const CString& text, double minimum, double maximum, bool whole);
int64_t ParseTime(const CString& name, const CString& text, bool isDuration = true);
