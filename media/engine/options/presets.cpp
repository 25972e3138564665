/*
 * Finds preset files in a list of folders and turns their "key=value" lines into options. Both
 * kinds of preset take the same path: PresetFolders gives the folders, the caller builds candidate
 * paths in order of preference, OpenFirst takes the first one that opens, and ReadLines splits it.
 * A stream preset goes into the dictionary of one encoder and yields to what is already there.
 * ApplyPreset hands its lines to ApplyForMedia or RouteLibraryOption instead, and needs scope.file
 * to be set.
 */
#include "media/engine/options/presets.h"

#include <cstdlib>

#include "media/engine/log.h"
#include "media/engine/options/commandline.h"
#include "media/engine/options/optionhandlers.h"
#include "media/engine/output/localfile.h"

namespace {

// Returns the preset folders from the environment variable and the user's home folder, if they are set.
CStringArray PresetFolders(const char* variable, const char* folderInHome)
{
    CStringArray folders;
    if (const char* folder = std::getenv(variable)) folders.push_back(folder);
    // Comes second, so a file in the variable's folder wins. folderInHome has to begin with a
    // slash, because none is added here.
    if (const char* home = std::getenv("HOME")) folders.push_back(home + CString(folderInHome));
    return folders;
}

std::ifstream OpenFirst(const CStringArray& paths)
{
    for (const CString& path : paths)
        if (std::ifstream file(LocalPath(path)); file) return file;
    // A new stream without a file doesn't count as failed, so the bit is set by hand. Callers can
    // then rely on "!file".
    std::ifstream none;
    none.setstate(std::ios::failbit);
    return none;
}

// Calls the function with the key and the value of each line, or with the whole line if it has no "=".
template<class Line>
void ReadLines(std::ifstream& file, Line take)
{
    for (CString line; std::getline(file, line);) {
        if (line.ends_with('\r')) line.pop_back();
        if (line.empty() || line[0] == '#') continue;
        // Splits at the first "=", so "opts=a=1" gives the key "opts" and the value "a=1". Spaces
        // are kept. A line without "=" arrives with an empty key, which both callers reject.
        const size_t equals = line.find('=');
        take(line, equals == CString::npos ? CString() : line.substr(0, equals),
             equals == CString::npos ? CString() : line.substr(equals + 1));
    }
}

} // namespace

void ReadStreamPreset(const CString& preset, const char* codec, const CString& stream,
                      Dictionary& codecOptions)
{
    CStringArray paths;
    // The folder counts more than the name. For "fast" and libx264, the order is
    // libx264-fast.avpreset and fast.avpreset in the first folder, then the same two in the next.
    for (const CString& folder : PresetFolders("AVCONV_DATADIR", "/.avconv"))
        for (const CString& name : {codec + ("-" + preset), preset})
            paths.push_back(folder + "/" + name + ".avpreset");
    std::ifstream file = OpenFirst(paths);
    if (!file)
        Fail(AVERROR(ENOENT), "Preset %s specified for stream %s, but could not be opened.", preset.c_str(),
             stream.c_str());
    ReadLines(file, [&](const CString&, const CString& key, const CString& value) {
        if (key.empty()) Fail(AVERROR(EINVAL), "Invalid line found in the preset file.");
        // Options that are already set win over the preset, and if a key is repeated in the file,
        // its first line wins.
        codecOptions.Set(key, value, AV_DICT_DONT_OVERWRITE);
    });
}

std::ifstream FindPresetFile(const CString& preset, const CString& codec)
{
    CStringArray folders = PresetFolders("FFMPEG_DATADIR", "/.ffmpeg"), paths;
    folders.push_back(FFmpegFolder() + "/ffpresets");
    for (const CString& folder : folders) {
        paths.push_back(folder + "/" + preset + ".ffpreset");
        if (!codec.empty()) paths.push_back(folder + "/" + codec + "-" + preset + ".ffpreset");
    }
    return OpenFirst(paths);
}

// No codec is passed to FindPresetFile here, so it looks for "NAME.ffpreset" alone.
void ApplyPreset(OptionScope& scope, const CString& key, const CString& value)
{
    // "-fpre" contains the path of the file.
    std::ifstream file = key.starts_with('f') ? OpenFirst({value}) : FindPresetFile(value);
    if (!file) {
        if (value.starts_with("libx264-lossless")) Fail(AVERROR(ENOENT), "Please use -preset <speed> -qp 0");
        Fail(AVERROR(ENOENT), "File for preset '%s' not found", value.c_str());
    }
    ReadLines(file, [&](const CString& line, const CString& name, const CString& text) {
        if (name.empty() || text.empty())
            Fail(AVERROR(EINVAL), "%s: Invalid syntax: '%s'", value.c_str(), line.c_str());
        Log(AV_LOG_DEBUG, "ffpreset[%s]: set '%s' = '%s'\n", value.c_str(), name.c_str(), text.c_str());
        // These names choose a codec and are no options of a library, so they take another way
        // than the rest.
        if (name == "acodec" || name == "vcodec" || name == "scodec" || name == "dcodec")
            return ApplyForMedia(scope, name, text);
        FileOptions& options = *scope.file;
        if (!RouteLibraryOption(name, text, options.codecOptions, options.formatOptions,
                                options.scalerOptions))
            Fail(AVERROR_OPTION_NOT_FOUND, "%s: Invalid option or argument: '%s', parsed as '%s' = '%s'",
                 value.c_str(), line.c_str(), name.c_str(), text.c_str());
    });
}
