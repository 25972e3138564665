/*
 * Walks the arguments once and sorts them into options of the job and groups for the files.
 * Options of a file are collected in a pending group until a file name closes it, so they must
 * precede the name. A key is sought first in the table of the engine, then among the options of
 * the libraries, and last as a negated boolean. ApplyOptions then carries out the stored options.
 */
#include "media/engine/options/commandline.h"

#include "media/engine/log.h"

namespace {

// The address of a class pointer stands in for an object here, so options can be looked up without
// creating a context.
const AVOption* FindLibraryOption(const AVClass* options, const char* name, int flags = 0)
{
    return av_opt_find(&options, name, nullptr, 0, AV_OPT_SEARCH_FAKE_OBJ | flags);
}

// Several flags are combined: "-flags +a -flags +b".
void SetLibraryOption(Dictionary& options, const CString& key, const CString& value, const AVOption& option)
{
    options.Set(key, value, option.type == AV_OPT_TYPE_FLAGS ? AV_DICT_APPEND : 0);
}

} // namespace

// Codec and format options are tried independently, so an option that both know goes into both
// dictionaries.
bool RouteLibraryOption(const CString& key, const CString& value, Dictionary& codecOptions,
                        Dictionary& formatOptions, Dictionary& scalerOptions)
{
    // "b:v" is looked up as "b", but stored with its specifier, which FilterCodecOptions needs
    // later.
    const CString name = key.substr(0, key.find(':'));
    const AVClass* codecs = avcodec_get_class();
    const AVOption* option = FindLibraryOption(codecs, name.c_str(), AV_OPT_SEARCH_CHILDREN);
    // Accepts names with a media prefix: "ab" is found as "b". The check for an empty name matters
    // because strchr would also match the terminating null character.
    if (!option && !name.empty() && strchr("vas", name[0]))
        option = FindLibraryOption(codecs, name.c_str() + 1);
    bool taken = false;
    if (option) {
        SetLibraryOption(codecOptions, key, value, *option);
        taken = true;
    }
    if (const AVOption* format =
            FindLibraryOption(avformat_get_class(), key.c_str(), AV_OPT_SEARCH_CHILDREN)) {
        SetLibraryOption(formatOptions, key, value, *format);
        taken = true;
    }
    if (taken) return true;

    if (!FindLibraryOption(sws_get_class(), key.c_str())) return false;
    // Setting the value on a temporary context ends the job at once if the value is invalid.
    const ScalerPtr scaler(sws_alloc_context());
    const int result = scaler ? av_opt_set(scaler.get(), key.c_str(), value.c_str(), 0) : AVERROR(ENOMEM);
    if (result < 0) Fail(result, "Error setting option %s.", key.c_str());
    scalerOptions.Set(key, value);
    return true;
}

CommandLine SplitCommandLine(const CStringArray& arguments)
{
    Log(AV_LOG_DEBUG, "Splitting the command line.\n");
    CommandLine line;
    FileGroup group; // the options for the next file

    const auto finish = [&](std::vector<FileGroup>& files, const CString& name) {
        Log(AV_LOG_DEBUG, "Reading option '%s' ... matched as %s.\n", name.c_str(),
            &files == &line.inputs ? "input file" : "output file");
        group.name = name;
        files.push_back(std::move(group));
        // The next file must start without the options of this one.
        group = {};
    };
    const auto add = [&](const OptionEntry& entry, const CString& key, const CString& value) {
        Log(AV_LOG_DEBUG, "Reading option '-%s' ... matched as option '%s' with argument '%s'.\n",
            key.c_str(), entry.name, value.c_str());
        (entry.IsForFile() ? group.options : line.options).push_back({&entry, key, value});
    };

    for (size_t i = 0; i < arguments.size(); ++i) {
        const CString* next = i + 1 < arguments.size() ? &arguments[i + 1] : nullptr;
        // After "--", even a name that starts with a dash is an output, as in "-- -a.mp4".
        if (arguments[i] == "--" && next) {
            finish(line.outputs, *next);
            ++i;
            continue;
        }
        if (!arguments[i].starts_with('-') || arguments[i] == "-") {
            finish(line.outputs, arguments[i]);
            continue;
        }
        const CString key = arguments[i].substr(1);
        const OptionEntry* entry = FindOption(key);
        // "i" has no entry in the table, so it reaches the branch that closes an input. The next
        // argument is taken even if it starts with a dash, as in "-itsoffset -5".
        if (key == "i" || (entry && entry->TakesArgument())) {
            if (!next) Fail(AVERROR(EINVAL), "Missing argument for option '%s'.", key.c_str());
            if (entry)
                add(*entry, key, *next);
            else
                finish(line.inputs, *next);
            ++i;
        } else if (entry) {
            add(*entry, key, "1");
        } else if (next && RouteLibraryOption(key, *next, group.codecOptions, group.formatOptions,
                                              group.scalerOptions)) {
            Log(AV_LOG_DEBUG, "Reading option '-%s' ... matched as AVOption with argument '%s'.\n",
                key.c_str(), next->c_str());
            ++i;
        } else {
            // "-nostats" becomes "stats" with the value "0". This comes last, so that an option
            // whose own name starts with "no" is found first.
            const OptionEntry* negated = key.starts_with("no") ? FindOption(key.substr(2)) : nullptr;
            if (!negated || !negated->IsBoolean())
                Fail(AVERROR_OPTION_NOT_FOUND, "Unrecognized option '%s'.", key.c_str());
            add(*negated, key.substr(2), "0");
        }
    }
    // Options after the last file name belong to no file and are not part of the result.
    if (!group.options.empty() || !group.codecOptions.empty() || !group.formatOptions.empty())
        Log(AV_LOG_WARNING, "Trailing options were found on the command line.\n");
    Log(AV_LOG_DEBUG, "Finished splitting the command line.\n");
    return line;
}

// Keeps the order of the command line, which matters: a negative "-map" affects only earlier maps,
// and the last matching stream value wins.
void ApplyOptions(OptionScope& scope, const std::vector<ParsedOption>& options)
{
    for (const auto& [entry, key, value] : options) {
        Log(AV_LOG_DEBUG, "Applying option %s with argument %s.\n", key.c_str(), value.c_str());
        ApplyOption(scope, *entry, key, value);
    }
}
