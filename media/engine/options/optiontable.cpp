/*
 * Connects the name of each option with its target, which is either a field of the job's or a
 * file's options or a handler. FindOption looks up the entry, and ApplyOption lets a Store visit
 * the target, where the type of the field selects the conversion. The same type also tells whether
 * an option belongs to a file and whether it can be negated, so an entry doesn't have to state
 * either. Handlers may call ApplyOption again with another name.
 */
#include "media/engine/options/optiontable.h"

#include <cmath>

#include "media/engine/log.h"
#include "media/engine/options/optionhandlers.h"

namespace {

using E = EngineOptions;
using F = FileOptions;
constexpr auto Time = OptionEntry::Time;
constexpr auto NoArgument = OptionEntry::NoArgument;

// A plain function is a handler for a file, while JobHandler marks one for the whole job.
// ParsedOption keeps pointers to these entries, which stay valid because the array is static. A
// field needs a type for which Store has a Read function. "i" is absent because SplitCommandLine
// handles it itself.
const OptionEntry options[] = {
    // Options for the whole job.
    {"y", &E::overwrite},
    {"n", &E::neverOverwrite},
    {"progress", &E::progressUrl},
    {"stats", &E::printStats},
    {"dump", &E::packetDump},
    {"hex", &E::hexDump},
    {"debug_ts", &E::debugTs},
    {"xerror", &E::exitOnError},
    {"in_place", &E::inPlace},
    {"vsync", JobHandler{ApplyVideoSync}},
    {"async", &E::audioSyncMethod},
    {"adrift_threshold", &E::audioDriftThreshold},
    {"copyts", &E::copyTs},
    {"copytb", &E::copyTb},
    {"dts_delta_threshold", &E::dtsDeltaThreshold},
    {"dts_error_threshold", &E::dtsErrorThreshold},
    {"vol", &E::audioVolume},
    {"deinterlace", JobHandler{ApplyDeinterlace}, NoArgument},
    {"intra", &E::intraOnly},
    {"dc", &E::intraDcPrecision},
    {"psnr", &E::psnr},
    {"qphist", &E::qpHistogram},
    {"benchmark", &E::benchmark},
    {"benchmark_all", &E::benchmarkAll},
    {"timelimit", JobHandler{WarnOfTimeLimit}},
    {"bits_per_raw_sample", &E::bitsPerRawSample},
    {"vstats", JobHandler{ApplyVideoStats}, NoArgument},
    {"vstats_file", &E::videoStatsFile},
    {"filter_complex", &E::filterGraphs},
    {"sameq", JobHandler{RefuseSameQuality}, NoArgument},
    {"same_quant", JobHandler{RefuseSameQuality}, NoArgument},
    {"stdin", &E::stdinInteraction},
    {"report", &E::ignored}, // handled earlier
    // These have no effect, because the report contains all lines, and there is no console.
    {"loglevel", &E::ignoredText},
    {"v", &E::ignoredText},
    {"d", &E::ignored},
    {"isync", &E::ignored},
    {"vdt", &E::ignoredNumber},

    // Options for one file.
    {"f", &F::format},
    {"ss", &F::startTime, Time},
    {"t", &F::recordingTime, Time},
    {"to", &F::stopTime, Time},
    {"itsoffset", &F::inputTsOffset, Time},
    {"fs", &F::limitFileSize},
    {"re", &F::rateEmulation},
    {"shortest", &F::shortest},
    {"muxdelay", &F::muxMaxDelay},
    {"muxpreload", &F::muxPreload},
    {"vn", &F::videoDisable},
    {"an", &F::audioDisable},
    {"sn", &F::subtitleDisable},
    {"dn", &F::dataDisable},
    {"attach", &F::attachments},
    {"map", ApplyMap},
    {"map_channel", ApplyMapChannel},
    {"target", ApplyTarget},
    {"streamid", ApplyStreamId},
    {"timestamp", ApplyTimestamp},
    {"timecode", ApplyTimecode},
    {"map_chapters", &F::ignoredNumber},

    // Options for some streams of a file.
    {"c", &F::codecNames},
    {"codec", &F::codecNames},
    {"pre", &F::presets},
    {"metadata", &F::metadata},
    {"frames", &F::maxFrames},
    {"tag", &F::codecTags},
    {"q", &F::qscales},
    {"filter", &F::filters},
    {"bsf", &F::bitstreamFilters},
    {"itsscale", &F::tsScales},
    {"copyinkf", &F::copyInitialNonKeyframes},
    {"copypriorss", &F::copyPriorStart},
    {"dump_attachment", &F::dumpAttachments},
    {"r", &F::frameRates},
    {"s", &F::frameSizes},
    {"aspect", &F::frameAspectRatios},
    {"pix_fmt", &F::framePixelFormats},
    {"rc_override", &F::rcOverrides},
    {"pass", &F::passes},
    {"passlogfile", &F::passLogFiles},
    {"intra_matrix", &F::intraMatrices},
    {"inter_matrix", &F::interMatrices},
    {"top", &F::topFieldFirst},
    {"force_fps", &F::forceFps},
    {"force_key_frames", &F::forcedKeyFrames},
    {"ar", &F::audioSampleRates},
    {"ac", &F::audioChannels},
    {"sample_fmt", &F::sampleFormats},
    {"guess_layout_max", &F::guessLayoutMax},
    {"fix_sub_duration", &F::fixSubDuration},
    {"map_metadata", &F::ignoredTexts},
    {"reinit_filter", &F::reinitFilters},

    // Alternative names.
    {"vcodec", ApplyForMedia},
    {"acodec", ApplyForMedia},
    {"scodec", ApplyForMedia},
    {"dcodec", ApplyForMedia},
    {"vf", ApplyForMedia},
    {"af", ApplyForMedia},
    {"vframes", ApplyForMedia},
    {"aframes", ApplyForMedia},
    {"dframes", ApplyForMedia},
    {"aq", ApplyForMedia},
    {"vtag", ApplyForMedia},
    {"atag", ApplyForMedia},
    {"stag", ApplyForMedia},
    {"vbsf", ApplyForMedia},
    {"absf", ApplyForMedia},
    {"qscale", ApplyQscale},
    {"b", ApplyCodecOption},
    {"profile", ApplyCodecOption},
    {"channel_layout", ApplyChannelLayout},
    {"vc", ApplyDeviceOption},
    {"tvstd", ApplyDeviceOption},
    {"vpre", ApplyPreset},
    {"apre", ApplyPreset},
    {"spre", ApplyPreset},
    {"fpre", ApplyPreset},
};

// With infinite bounds, the range check of ParseNumber refuses only NaN.
constexpr double noLimit = HUGE_VAL;

// Converts the text to the type of the target and stores it.
struct Store
{
    // References are enough, since a Store exists only during one call of ApplyOption.
    OptionScope& scope;
    const OptionEntry& option;
    const CString& key;
    const CString& text;

    // SplitCommandLine supplies "1" for a plain boolean option and "0" for a negated one. Any
    // other whole number in the range of int also counts as true.
    void Read(bool& value) const { value = ParseNumber(key, text, INT_MIN, INT_MAX, true) != 0; }
    void Read(int& value) const { value = static_cast<int>(ParseNumber(key, text, INT_MIN, INT_MAX, true)); }
    void Read(float& value) const
    {
        value = static_cast<float>(ParseNumber(key, text, -noLimit, noLimit, false));
    }
    void Read(double& value) const { value = ParseNumber(key, text, -noLimit, noLimit, false); }
    void Read(CString& value) const { value = text; }
    void Read(int64_t& value) const
    {
        // Slightly below 2^63, about 9.223e18. INT64_MAX itself would be rounded up to 2^63 as a
        // double, and converting that back would overflow.
        constexpr double largest = 9.2e18;
        // The form decides the unit: "-ss 1.5" is a time and gives 1500000, while "-fs 10M" is a
        // number and gives 10000000.
        value = option.form == Time ? ParseTime(key, text)
                                    : static_cast<int64_t>(ParseNumber(key, text, -largest, largest, true));
    }
    // Repeated options add to the list instead of replacing the value.
    void Read(CStringArray& value) const { value.push_back(text); }
    // Appends an entry and reads the text into its value with the overload for T. "q:v" with "2"
    // adds the specifier "v" and the value 2. Without a colon the specifier is empty, which
    // matches every stream. Earlier entries stay, and ValueFor picks the last one that matches.
    template<class T>
    void Read(StreamValues<T>& values) const
    {
        const size_t colon = key.find(':');
        Read(values.emplace_back(colon == CString::npos ? CString() : key.substr(colon + 1), T{}).value);
    }

    // std::visit selects one of these operators by the type of the target. This one serves the
    // fields of the job and works without a file in the scope.
    template<class T>
    void operator()(T EngineOptions::*field) const
    {
        Read(scope.engine.*field);
    }
    template<class T>
    void operator()(T FileOptions::*field) const
    {
        // The file pointer must be checked before the field is accessed through it.
        Require(scope.file, "the option has a file");
        Read(scope.file->*field);
    }
    void operator()(JobHandler handler) const { handler.apply(scope, key, text); }
    // Handlers for files use the file of the scope without checking it, so it is checked here for
    // all of them.
    void operator()(FileHandler handler) const
    {
        Require(scope.file, "the option has a file");
        handler(scope, key, text);
    }
};

// True for fields of FileOptions and for file handlers. Fields of EngineOptions and job handlers
// keep the default, false.
template<class T>
constexpr bool isForFile = false;
template<class T>
constexpr bool isForFile<T FileOptions::*> = true;
template<>
constexpr bool isForFile<FileHandler> = true;

template<class T>
constexpr bool isBoolean = false;
// Matches boolean fields of both EngineOptions and FileOptions.
template<class Options>
constexpr bool isBoolean<bool Options::*> = true;
// Boolean values for streams can be negated too: "-nocopyinkf" stores false.
template<>
constexpr bool isBoolean<StreamValues<bool> FileOptions::*> = true;

} // namespace

// Only the type of the target matters, not its value. SplitCommandLine uses the answer to choose
// between the pending group of a file and the options of the job.
bool OptionEntry::IsForFile() const
{
    return std::visit([]<class T>(const T&) { return isForFile<T>; }, target);
}

// Decides whether SplitCommandLine accepts the option with "no" in front. Handlers are never
// boolean, even those without an argument, so "-nodeinterlace" is not recognised.
bool OptionEntry::IsBoolean() const
{
    return std::visit([]<class T>(const T&) { return isBoolean<T>; }, target);
}

// Compares only the part before the first colon, so "codec:a:0" finds "codec". The comparison is
// exact and respects case. Returns null for an unknown name, which lets SplitCommandLine try the
// libraries next.
const OptionEntry* FindOption(const CString& key)
{
    const std::string_view name = std::string_view(key).substr(0, key.find(':'));
    for (const OptionEntry& option : options)
        if (name == option.name) return &option;
    return nullptr;
}

// The key is passed on with its specifier, because stream values and several handlers read it from
// there.
void ApplyOption(OptionScope& scope, const OptionEntry& option, const CString& key, const CString& value)
{
    std::visit(Store{scope, option, key, value}, option.target);
}

// Lets handlers apply another option by name, such as "filter:v" for "vf". Unlike in
// SplitCommandLine, the libraries aren't tried, so a name outside the table ends the job.
void ApplyOption(OptionScope& scope, const CString& key, const CString& value)
{
    const OptionEntry* option = FindOption(key);
    if (!option) Fail(AVERROR(EINVAL), "Unrecognized option '%s'", key.c_str());
    ApplyOption(scope, *option, key, value);
}
