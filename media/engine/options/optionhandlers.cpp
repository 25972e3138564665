/*
 * Carries out options whose text must be checked, rewritten or compared with the inputs. Some
 * handlers translate an old or short name and pass it back to ApplyOption, while others write
 * directly to the options of the file or the job. The map handlers look up streams in the inputs
 * of the scope, so those inputs must be there before the maps of an output are applied. Invalid
 * text ends the job.
 */
#include "media/engine/options/optionhandlers.h"

#include <cstdio>
#include <cstdlib>

#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"
#include "media/engine/options/commandline.h"

namespace {

// Returns ":a" for "b:a", or an empty string if there is no colon.
CString SpecifierOf(const CString& key)
{
    const size_t colon = key.find(':');
    return colon == CString::npos ? CString() : key.substr(colon);
}

// Returns the number and the text after it.
std::pair<long, CString> SplitNumber(const CString& text)
{
    // "0:a" gives 0 and ":a". Text without a leading number gives -1, which FindFile rejects. Base
    // 0 also accepts hexadecimal and octal numbers.
    char* end = nullptr;
    const long number = std::strtol(text.c_str(), &end, 0);
    return {end == text.c_str() ? -1 : number, end};
}

// Returns null for a negative index or one past the last input, so callers can report the error in
// their own words. The scope keeps ownership of the file.
InputFile* FindFile(const OptionScope& scope, long index)
{
    return index >= 0 && static_cast<size_t>(index) < scope.inputs.size() ? scope.inputs[index].get()
                                                                          : nullptr;
}

// Returns the indexes of the matching streams in ascending order. The specifier may keep the colon
// that SplitNumber leaves in front; an empty one matches every stream of the file.
std::vector<int> FindStreams(const InputFile& file, CString specifier)
{
    if (specifier.starts_with(':')) specifier.erase(0, 1);
    std::vector<int> found;
    for (int i = 0; i < static_cast<int>(file.streams.size()); ++i)
        if (MatchesStream(file.context.get(), file.streams[i]->stream, specifier)) found.push_back(i);
    return found;
}

// Streams are synchronised by their times. The stream after the comma must exist, but is only reported.
CString SyncStreamOf(const OptionScope& scope, const CString& map)
{
    const size_t comma = map.find(',');
    if (comma == CString::npos) return {};
    // For "0:1,0:2" this splits "0:2" into file 0 and the specifier ":2".
    const auto [index, specifier] = SplitNumber(map.substr(comma + 1));
    const InputFile* file = FindFile(scope, index);
    if (!file) Fail(AVERROR(EINVAL), "Invalid sync file index: %ld.", index);
    const std::vector<int> found = FindStreams(*file, specifier);
    if (found.empty())
        Fail(AVERROR(EINVAL), "Sync stream specification in map %s does not match any streams.", map.c_str());
    // If several streams match, the first one counts.
    return file->streams[found.front()]->Name();
}

} // namespace

// Names are compared without regard to case. Other text must be a whole number from -1 to 2, so
// 255 can only be chosen by the name "drop".
void ApplyVideoSync(OptionScope& scope, const CString& key, const CString& value)
{
    constexpr std::pair<const char*, VideoSync> names[] = {{"cfr", SyncConstantRate},
                                                           {"vfr", SyncVariableRate},
                                                           {"passthrough", SyncPassthrough},
                                                           {"drop", SyncDrop}};
    for (const auto& [name, method] : names)
        if (!av_strcasecmp(value.c_str(), name)) {
            scope.engine.videoSyncMethod = method;
            return;
        }
    scope.engine.videoSyncMethod =
        static_cast<int>(ParseNumber(key, value, SyncAutomatic, SyncVariableRate, true));
}

void ApplyVideoStats(OptionScope& scope, const CString&, const CString&)
{
    // At 14:05:09 the name is "vstats_140509.log".
    const std::tm now = LocalTime();
    scope.engine.videoStatsFile = Format("vstats_%02d%02d%02d.log", now.tm_hour, now.tm_min, now.tm_sec);
}

void ApplyDeinterlace(OptionScope& scope, const CString& key, const CString&)
{
    Log(AV_LOG_WARNING, "-%s is deprecated, use -filter:v yadif instead\n", key.c_str());
    scope.engine.deinterlace = true;
}

void WarnOfTimeLimit(OptionScope&, const CString& key, const CString&)
{
    Log(AV_LOG_WARNING, "-%s not implemented on this OS\n", key.c_str());
}

void RefuseSameQuality(OptionScope&, const CString& key, const CString&)
{
    Fail(AVERROR(EINVAL),
         "Option '%s' was removed. If you are looking for an option to preserve the quality (which is not "
         "what -%s was "
         "for), use -qscale 0 or an equivalent quality factor option.",
         key.c_str(), key.c_str());
}

// The first letter of the key becomes the specifier: "acodec" turns into "codec:a", and "aq" into
// "q:a".
void ApplyForMedia(OptionScope& scope, const CString& key, const CString& value)
{
    const CString name = key.substr(1, key.find(':') - 1);
    // "vf" leaves only "f", which in the table is the format of the file, so it must be renamed to
    // "filter".
    ApplyOption(scope, (name == "f" ? "filter" : name) + ":" + key[0], value);
}

// Passes the value on under the name "q": "qscale:a" becomes "q:a", and a plain "qscale" becomes
// "q:v".
void ApplyQscale(OptionScope& scope, const CString& key, const CString& value)
{
    CString specifier = SpecifierOf(key);
    if (specifier.empty()) {
        Log(AV_LOG_WARNING, "Please use -q:a or -q:v, -qscale is ambiguous\n");
        specifier = ":v";
    }
    ApplyOption(scope, "q" + specifier, value);
}

// Stores the value under its own name for the codec instead of in a field. Without a specifier it
// is meant for video, so "b" becomes "b:v".
void ApplyCodecOption(OptionScope& scope, const CString& key, const CString& value)
{
    const bool isAmbiguous = SpecifierOf(key).empty();
    if (isAmbiguous)
        Log(AV_LOG_WARNING, "Please use -%s:a or -%s:v, -%s is ambiguous\n", key.c_str(), key.c_str(),
            key.c_str());
    scope.file->codecOptions.Set(isAmbiguous ? key + ":v" : key, value);
}

// Translates "vc" to "channel" and the other key, "tvstd", to "standard". These are options of the
// libraries, so they are routed like a key that isn't in the table, but straight into the
// dictionaries of the file.
void ApplyDeviceOption(OptionScope& scope, const CString& key, const CString& value)
{
    const CString name = key == "vc" ? "channel" : "standard";
    Log(AV_LOG_WARNING, "This option is deprecated, use -%s.\n", name.c_str());
    FileOptions& options = *scope.file;
    if (!RouteLibraryOption(name, value, options.codecOptions, options.formatOptions, options.scalerOptions))
        Fail(AVERROR_OPTION_NOT_FOUND, "Failed to set value '%s' for option '%s'", value.c_str(),
             key.c_str());
}

void ApplyChannelLayout(OptionScope& scope, const CString& key, const CString& value)
{
    // The layout is parsed only to check the text, and released again because a parsed layout can
    // own memory. The text itself is stored.
    AVChannelLayout layout{};
    if (av_channel_layout_from_string(&layout, value.c_str()) < 0)
        Fail(AVERROR(EINVAL), "Unknown channel layout: %s", value.c_str());
    av_channel_layout_uninit(&layout);
    const CString specifier = SpecifierOf(key);
    // The specifier is stored without its colon, as for all stream values.
    scope.file->channelLayouts.push_back({specifier.empty() ? specifier : specifier.substr(1), value});
}

void ApplyTimestamp(OptionScope& scope, const CString& key, const CString& value)
{
    Log(AV_LOG_WARNING, "%s is deprecated, set the 'creation_time' metadata tag instead.\n", key.c_str());
    // The text is read as a date, which gives microseconds since 1970. 86400000000 becomes 86400
    // seconds and thus "creation_time=1970-01-02T00:00:00+0000".
    const std::time_t seconds = ParseTime(key, value, false) / AV_TIME_BASE;
    char text[64] = {};
    const std::tm* utc = std::gmtime(&seconds);
    // gmtime returns null for a time it can't represent, and strftime returns 0 if the text
    // doesn't fit. Both end the job.
    if (!utc || !std::strftime(text, sizeof text, "creation_time=%Y-%m-%dT%H:%M:%S+0000", utc))
        Fail(AVERROR(EINVAL), "Invalid date specification for %s: %s", key.c_str(), value.c_str());
    ApplyOption(scope, "metadata", text);
}

// The timecode is stored twice: as global metadata of the file and as an option for the codec.
void ApplyTimecode(OptionScope& scope, const CString&, const CString& value)
{
    ApplyOption(scope, "metadata:g", "timecode=" + value);
    scope.file->codecOptions.Set("gop_timecode", value);
}

void ApplyStreamId(OptionScope& scope, const CString& key, const CString& value)
{
    const size_t colon = value.find(':');
    if (colon == CString::npos)
        Fail(AVERROR(EINVAL), "Invalid value '%s' for option '%s', required syntax is 'index:value'",
             value.c_str(), key.c_str());
    // The upper limit also bounds how far the list below can grow.
    const auto index = static_cast<size_t>(ParseNumber(key, value.substr(0, colon), 0, 1023, true));
    std::vector<int>& ids = scope.file->streamIds;
    // "2:33" on an empty list creates three entries, of which the first two are 0. A shorter list
    // is extended, and a longer one keeps its other entries.
    if (ids.size() <= index) ids.resize(index + 1);
    ids[index] = static_cast<int>(ParseNumber(key, value.substr(colon + 1), 0, INT_MAX, true));
}

// Adds one map for each matching stream, or disables earlier maps if the value starts with a dash.
// A label in brackets is stored without looking for its filter graph.
void ApplyMap(OptionScope& scope, const CString&, const CString& value)
{
    std::vector<StreamMap>& maps = scope.file->streamMaps;
    const bool isNegative = value.starts_with('-');
    // This runs before the forms are told apart, so an invalid sync stream ends the job for labels
    // and negative maps too.
    const CString followed = SyncStreamOf(scope, value);
    // Cuts off the dash and the part after the comma: "-0:1,0:2" has its comma at 4, so 3
    // characters from position 1 remain, "0:1". Without a comma, the length is still large enough
    // to reach the end.
    const CString text = value.substr(isNegative, value.find(',') - isNegative);
    if (text.starts_with('[')) {
        const CString label = text.substr(1, text.find(']') - 1);
        if (label.empty()) Fail(AVERROR(EINVAL), "Invalid output link label: %s.", text.c_str());
        maps.emplace_back().label = label;
        return;
    }
    const auto [index, specifier] = SplitNumber(text);
    const InputFile* file = FindFile(scope, index);
    if (!file) Fail(AVERROR(EINVAL), "Invalid input file index: %ld.", index);

    bool isFound = false;
    for (const int stream : FindStreams(*file, specifier)) {
        if (!isNegative) {
            // A stream that is synchronised to itself needs no entry.
            const bool isItself = followed == file->streams[stream]->Name();
            maps.push_back({file->index, stream, {}, isItself ? CString() : followed, false});
            isFound = true;
            continue;
        }
        // Only maps that are already in the list are disabled, so a later positive map can select
        // the stream again. Maps with a label have the file -1 and never match.
        for (StreamMap& map : maps)
            if (map.file == index && map.stream == stream) map.disabled = isFound = true;
    }
    // A negative map also ends the job if no earlier map selected one of its streams.
    if (!isFound) Fail(AVERROR(EINVAL), "Stream map '%s' matches no streams.", value.c_str());
}

void ApplyMapChannel(OptionScope& scope, const CString&, const CString& value)
{
    AudioChannelMap map;
    // "-1:0.1" means silence, and "0.1.0:0.1" means the first channel of an input stream.
    int count = std::sscanf(value.c_str(), "%d:%d.%d", &map.channel, &map.outputFile, &map.outputStream);
    // "-1" fills one number and "-1:0.1" fills three. "0.1.0" also fills one, since the scan stops
    // at the dot, but its channel is 0 and it continues below.
    if ((count == 1 || count == 3) && map.channel == -1) {
        scope.file->audioChannelMaps.push_back(map);
        return;
    }
    // The first scan may have written to the map, so it starts again from the defaults.
    map = {};
    count = std::sscanf(value.c_str(), "%d.%d.%d:%d.%d", &map.file, &map.stream, &map.channel,
                        &map.outputFile, &map.outputStream);
    // Three numbers name only the source and leave the output at -1, for any stream. Five also
    // name the output file and stream. Four would be an output file without a stream.
    if (count != 3 && count != 5)
        Fail(AVERROR(EINVAL), "Syntax error, mapchan usage: [file.stream.channel|-1][:syncfile:syncstream]");
    const InputFile* file = FindFile(scope, map.file);
    if (!file) Fail(AVERROR(EINVAL), "mapchan: invalid input file index: %d", map.file);
    // The index must be checked before the parameters of the stream are read.
    if (map.stream < 0 || static_cast<size_t>(map.stream) >= file->streams.size())
        Fail(AVERROR(EINVAL), "mapchan: invalid input file stream index #%d.%d", map.file, map.stream);
    const AVCodecParameters& parameters = *file->streams[map.stream]->stream->codecpar;
    if (parameters.codec_type != AVMEDIA_TYPE_AUDIO)
        Fail(AVERROR(EINVAL), "mapchan: stream #%d.%d is not an audio stream.", map.file, map.stream);
    // A negative channel is invalid here, because silence is only accepted in the short form
    // above.
    if (map.channel < 0 || map.channel >= parameters.ch_layout.nb_channels)
        Fail(AVERROR(EINVAL), "mapchan: invalid audio channel #%d.%d.%d", map.file, map.stream, map.channel);
    scope.file->audioChannelMaps.push_back(map);
}
