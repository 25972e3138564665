/*
 * Turns a command line for the engine into Mp3EngineOptions. ParseEngineOptions lets getopt_long
 * split the words and gives each option to an OptionTaker, which checks the value and stores it.
 * Some options change the defaults of others, and two flags in OptionTaker remember what was
 * chosen explicitly, so that the order on the command line doesn't matter for these. Faults, as
 * well as the version and licence texts, go to EngineDie, and the code after those calls relies on
 * it not returning. What remains after the options is the list of files.
 */
#include "spare/audio/mp3engine/engineoptions.h"

#include <getopt.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <string_view>

#include "editor/resource.h"

namespace {

constexpr char versionText[] =
    "the MP3 engine of " PRODUCT_NAME " " PRODUCT_VERSION_TEXT "\n"
    "It decodes with the FFmpeg libraries. --license tells what you may do with it.";
constexpr char licenceText[] =
    "Vestrel is free software. You may use, study, change and pass it on under the GNU General Public\n"
    "License, version 3 or, at your option, any later version. There is no warranty, as far as the law\n"
    "permits that.\n"
    "The product's folder contains the licence as licences/GPL-3, and the source code as source.zip.";

// Options without a letter.
enum LongOption
{
    // Starts above every character code, so that these values can't collide with the option
    // letters in the same switch.
    AncillaryOutput = 256,
    DisplayTime,
    Downsample,
    FadeIn,
    License,
    ConsoleKeys,
    NoConsoleKeys
};

// One colon marks a required value and two an optional one. An optional value must be attached:
// "-r3" repeats three times, while "-r 3" leaves "3" as a file name.
constexpr char letters[] = "vqQio:b:R:da:A:G::12mSs:t:zr::TVh";
// Long names with a letter share its case in Take, so a new synonym needs only a line here.
// getopt_long also accepts unambiguous beginnings of these names. The empty entry ends the table.
constexpr option longOptions[]{
    {"adjust-volume", required_argument, nullptr, 'A'},
    {"amplify", required_argument, nullptr, 'a'},
    {"ancillary-output", required_argument, nullptr, AncillaryOutput},
    {"attenuate", required_argument, nullptr, 'a'},
    {"bit-depth", required_argument, nullptr, 'b'},
    {"display-time", required_argument, nullptr, DisplayTime},
    {"downsample", no_argument, nullptr, Downsample},
    {"fade-in", optional_argument, nullptr, FadeIn},
    {"help", no_argument, nullptr, 'h'},
    {"ignore-crc", no_argument, nullptr, 'i'},
    {"left", no_argument, nullptr, '1'},
    {"license", no_argument, nullptr, License},
    {"mono", no_argument, nullptr, 'm'},
    {"no-dither", no_argument, nullptr, 'd'},
    {"output", required_argument, nullptr, 'o'},
    {"pre-amp", required_argument, nullptr, 'a'},
    {"quiet", no_argument, nullptr, 'q'},
    {"repeat", optional_argument, nullptr, 'r'},
    {"replay-gain", optional_argument, nullptr, 'G'},
    {"right", no_argument, nullptr, '2'},
    {"sample-rate", required_argument, nullptr, 'R'},
    {"show-tags-only", no_argument, nullptr, 'T'},
    {"shuffle", no_argument, nullptr, 'z'},
    {"start", required_argument, nullptr, 's'},
    {"stereo", no_argument, nullptr, 'S'},
    {"time", required_argument, nullptr, 't'},
    {"verbose", no_argument, nullptr, 'v'},
    {"version", no_argument, nullptr, 'V'},
    {"very-quiet", no_argument, nullptr, 'Q'},
    {"tty-control", no_argument, nullptr, ConsoleKeys},
    {"no-tty-control", no_argument, nullptr, NoConsoleKeys},
    {},
};

// Returns the index of the first word that starts with the text, which must not be empty.
int FindAbbreviated(const CString& text, std::initializer_list<std::string_view> words, const char* fault)
{
    const auto found =
        std::ranges::find_if(words, [&](std::string_view word) { return word.starts_with(text); });
    // An empty text would match the first word, so it is refused separately. For "cur", the words
    // of --display-time give index 1.
    if (text.empty() || found == words.end()) EngineDie(Format(fault, text.c_str()));
    return int(found - words.begin());
}

int ParsePositive(const CString& text, const char* fault)
{
    // Reads the leading number and ignores what follows, so "16bit" gives 16. A text without a
    // number gives 0 and is refused.
    const long number = std::strtol(text.c_str(), nullptr, 10);
    if (number <= 0 || number > INT32_MAX) EngineDie(Format(fault, text.c_str()));
    return int(number);
}

// Applies a single option.
class OptionTaker
{
public:
    void Take(int code, const CString& value, bool hasValue);

    Mp3EngineOptions options;

private:
    void TakeOutput(const CString& path);
    void TakeReplayGain(const CString& kind, bool hasKind);

    // Set by an explicit -a and by either console key option. They keep a later -G, -q, -Q or -o
    // from replacing that choice with its own default.
    bool hasPreamplification = false, choseKeys = false;
};

// Applies one option at a time in the order of the command line, so the last of several channel or
// verbosity options wins. hasValue distinguishes a missing optional value from an empty one.
void OptionTaker::Take(int code, const CString& value, bool hasValue)
{
    switch (code) {
    case 'v':
        options.verbosity = 1;
        break;
    case 'q':
    case 'Q':
        options.verbosity = code == 'q' ? -1 : -2;
        // Quiet modes also switch off the keys, unless they were requested before. A request that
        // comes later sets them again by itself.
        if (!choseKeys) options.hasConsoleKeys = false;
        break;
    case 'i':
        options.ignoresCrc = true;
        break;
    case 'o':
        TakeOutput(value);
        break;
    case 'b':
        options.bitDepth = ParsePositive(value, "invalid bit depth \"%s\"");
        break;
    case 'R':
        options.sampleRate = ParseHertz(value);
        break;
    case 'd':
        options.dithers = false;
        break;
    case 'a':
        options.amplification = ParseDecibels(value);
        hasPreamplification = true;
        break;
    case 'A':
        options.volumeAdjustment = ParseDecibels(value);
        options.ignoresVolumeTags = true;
        break;
    case 'G':
        TakeReplayGain(value, hasValue);
        break;
    case '1':
        options.channels = Mp3EngineOptions::Left;
        break;
    case '2':
        options.channels = Mp3EngineOptions::Right;
        break;
    case 'm':
        options.channels = Mp3EngineOptions::Mono;
        break;
    case 'S':
        options.channels = Mp3EngineOptions::Stereo;
        break;
    case 's':
        options.start = ParseTimeOption(value, false, "start time");
        options.hasStart = true;
        break;
    case 't':
        // Holds the playing time for now. ParseEngineOptions turns it into the stop time when all
        // options are known.
        options.stop = ParseTimeOption(value, true, "playing time");
        options.hasStop = true;
        break;
    case 'z':
        options.shuffles = true;
        break;
    case 'r':
        // Without a count, -1 is stored, which no given count can produce because those must be
        // positive.
        options.repeat = hasValue ? ParsePositive(value, "invalid repeat count \"%s\"") : -1;
        break;
    case 'T':
        options.showsTagsOnly = true;
        break;
    case AncillaryOutput:
        // A path that is already stored shows that the option was given before.
        if (!options.ancillaryPath.empty()) EngineDie("multiple output destinations not supported");
        options.ancillaryPath = value;
        break;
    case DisplayTime: {
        // Must have the same order as the words below, because the index of the word selects the
        // entry.
        constexpr Mp3EngineOptions::ShownTime times[]{Mp3EngineOptions::Remaining, Mp3EngineOptions::Current,
                                                      Mp3EngineOptions::Overall};
        options.shownTime = times[FindAbbreviated(value, {"remaining", "current", "overall"},
                                                  "invalid display time argument \"%s\"")];
        break;
    }
    case Downsample:
        options.halvesRate = true;
        break;
    case FadeIn:
        // Without a value, the fade lasts five seconds.
        options.fadeIn = ParseTimeOption(hasValue ? value : "0:05", true, "fade-in time");
        break;
    case ConsoleKeys:
    case NoConsoleKeys:
        options.hasConsoleKeys = code == ConsoleKeys;
        choseKeys = true;
        break;
    case 'V':
        EngineDie(versionText);
    case License:
        EngineDie(licenceText);
    default:
        // Also receives the "?" that getopt_long returns for an unknown option or a missing value.
        EngineDie("unknown option, or one without its value");
    }
}

// Ignores the type of output before the path, as in "avi:C:\a.mp3", because the engine chooses it.
void OptionTaker::TakeOutput(const CString& path)
{
    if (options.hasOutput) EngineDie("multiple output destinations not supported");
    options.hasOutput = true;
    // For "avi:C:\a.mp3" this keeps "C:\a.mp3". Without a colon, npos + 1 wraps to 0 and the whole
    // text is kept.
    options.outputPath = path.substr(path.find(':') + 1);
    if (!choseKeys) options.hasConsoleKeys = false;
}

void OptionTaker::TakeReplayGain(const CString& kind, bool hasKind)
{
    constexpr double usualAmplification = 6;
    options.usesReplayGain = true;
    // Index 0 is "audiophile", and abbreviations such as "a" are enough. Without a kind, or with
    // "radio", the preference stays as it was.
    if (hasKind && FindAbbreviated(kind, {"audiophile", "radio"}, "invalid Replay Gain argument \"%s\"") == 0)
        options.prefersAudiophileGain = true;
    // Replay Gain brings its own amplification of 6 dB, but a value from -a is kept whether it
    // comes before or after -G.
    if (!hasPreamplification) options.amplification = usualAmplification;
}

} // namespace

double Mp3EngineOptions::TotalDecibels()
{
    // Limits the sum, and takes the excess from the amplification alone. The volume adjustment
    // stays as it was, and both parts still add up to the returned total.
    const double total = std::clamp(volumeAdjustment + amplification, LeastDecibels, MostDecibels);
    amplification = total - volumeAdjustment;
    return total;
}

Mp3EngineOptions ParseEngineOptions(const CStringArray& arguments, bool hasConsole)
{
    static std::mutex mutex; // getopt stores its position in global variables
    const std::lock_guard lock(mutex);
    // getopt_long needs writable strings and reorders the pointers, so it works on a copy. The
    // copy must live until the files have been taken from it.
    CStringArray words = arguments;
    std::vector<char*> pointers;
    for (CString& word : words) pointers.push_back(word.data());
    const int count = int(pointers.size());
    // Ends the list with a null pointer, as in the argv of a program. It isn't included in the
    // count.
    pointers.push_back(nullptr);

    OptionTaker taker;
    taker.options.hasConsoleKeys = hasConsole;
    // With 0, getopt starts over and forgets its position from an earlier call. Clearing opterr
    // keeps it from printing messages of its own.
    optind = 0;
    opterr = 0;
    for (int code; (code = getopt_long(count, pointers.data(), letters, longOptions, nullptr)) != -1;)
        taker.Take(code, optarg ? optarg : "", optarg != nullptr);
    // getopt_long has moved the files behind the options, and optind is the first of them. The
    // minimum keeps the range valid for an empty command line, and the end leaves out the null
    // pointer.
    taker.options.files.assign(pointers.begin() + std::min(optind, count), pointers.end() - 1);
    // Waits until the loop is over, because -t may come before -s. A start of 10 seconds and a
    // playing time of 5 stop at 15.
    if (taker.options.hasStop) taker.options.stop += taker.options.start;
    return taker.options;
}

void EngineWarn(const CString& program, const CString& message)
{
    // The message is an argument and not the format, so a percent sign in a file name is printed
    // unchanged.
    std::fprintf(stderr, "%s: %s\n", program.c_str(), message.c_str());
}
