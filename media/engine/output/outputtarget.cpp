/*
 * Expands a target such as "pal-dvd" into the codec, size, rate and container options it stands
 * for. ApplyTarget takes the norm from a prefix or lets GuessNorm derive it from the input
 * streams. It then hands over to SetDisc, which works from the table of discs, or to SetDv, and
 * sets the frame rate last. Settings go through ApplyOption like typed options, or directly into
 * the dictionaries of the scope's file.
 */
#include <algorithm>

#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"
#include "media/engine/options/optionhandlers.h"

namespace {

// ApplyTarget uses the value as an index into its frame rates, so the order of the first three
// must match that array. NoNorm has no entry there.
enum Norm
{
    Pal,
    Ntsc,
    Film,
    NoNorm
};

// Values are kept as text because they are passed on as option values. A null channels or muxRate
// leaves that option untouched.
struct DiscFormat
{
    const char* name;
    const char *videoCodec, *audioCodec;
    const char *palSize, *ntscSize;
    const char *videoRate, *maxRate, *minRate, *bufferSize, *audioRate;
    const char *sampleRate, *channels;
    const char *packetSize, *muxRate;
};

constexpr DiscFormat discs[] = {
    {"vcd", "mpeg1video", "mp2", "352x288", "352x240", "1150000", "1150000", "1150000", "327680", "224000",
     "44100", "2", "2324", "1411200"},
    {"svcd", "mpeg2video", "mp2", "480x576", "480x480", "2040000", "2516000", "0", "1835008", "224000",
     "44100", nullptr, "2324", nullptr},
    {"dvd", "mpeg2video", "ac3", "720x576", "720x480", "6000000", "9000000", "0", "1835008", "448000",
     "48000", nullptr, "2048", "10080000"},
};

Norm GuessNorm(const InputFiles& files)
{
    for (auto& file : files)
        for (auto& stream : file->streams) {
            const AVRational rate = stream->stream->r_frame_rate;
            if (stream->Type() != AVMEDIA_TYPE_VIDEO || !rate.den) continue;
            // Truncates to thousandths, so 30000/1001 gives 29970 and 24000/1001 gives 23976. The
            // 64-bit factor keeps the product from overflowing.
            const int64_t thousandths = rate.num * int64_t{1000} / rate.den;
            const Norm norm = thousandths == 25000                           ? Pal
                              : thousandths == 29970 || thousandths == 23976 ? Ntsc
                                                                             : NoNorm;
            // The search goes on after an unknown rate, such as 30/1 with 30000, so the first
            // stream with a known rate decides.
            if (norm == NoNorm) continue;
            Log(AV_LOG_INFO, "Assuming %s for target.\n", norm == Pal ? "PAL" : "NTSC");
            return norm;
        }
    return NoNorm;
}

// Film has no sizes of its own and shares the NTSC size and the "g" value of 18.
void SetDisc(OptionScope& scope, const DiscFormat& disc, Norm norm)
{
    const auto set = [&](const char* key, const char* value) {
        if (value) ApplyOption(scope, key, value);
    };
    set("c:v", disc.videoCodec);
    set("c:a", disc.audioCodec);
    set("f", disc.name);
    set("s", norm == Pal ? disc.palSize : disc.ntscSize);
    set("ar", disc.sampleRate);
    set("ac", disc.channels);
    // Compares addresses, so "vcd" must stay the first row and disc must refer to the table
    // itself, not to a copy.
    const bool isVcd = &disc == discs;
    if (!isVcd) set("pix_fmt", "yuv420p");

    FileOptions& options = *scope.file;
    // Options from the command line have already been set, wherever they were, and have priority.
    options.codecOptions.Set("g", norm == Pal ? "15" : "18", AV_DICT_DONT_OVERWRITE);
    options.codecOptions.Set("b:v", disc.videoRate);
    options.codecOptions.Set("maxrate", disc.maxRate, AV_DICT_DONT_OVERWRITE);
    options.codecOptions.Set("minrate", disc.minRate, AV_DICT_DONT_OVERWRITE);
    options.codecOptions.Set("bufsize", disc.bufferSize, AV_DICT_DONT_OVERWRITE);
    options.codecOptions.Set("b:a", disc.audioRate);
    options.formatOptions.Set("packetsize", disc.packetSize);
    if (disc.muxRate) options.formatOptions.Set("muxrate", disc.muxRate);
    if (isVcd) options.muxPreload = 0.44f;
    if (CString(disc.name) == "svcd") options.codecOptions.Set("scan_offset", "1");
}

void SetDv(OptionScope& scope, const CString& target, Norm norm)
{
    const char* pixelFormat = target.starts_with("dv50") ? "yuv422p" : norm == Pal ? "yuv420p" : "yuv411p";
    for (const auto& [key, value] : {std::pair{"f", "dv"},
                                     {"s", norm == Pal ? "720x576" : "720x480"},
                                     {"pix_fmt", pixelFormat},
                                     {"ar", "48000"},
                                     {"ac", "2"}})
        ApplyOption(scope, key, value);
}

} // namespace

void ApplyTarget(OptionScope& scope, const CString&, const CString& value)
{
    constexpr std::pair<const char*, Norm> prefixes[] = {{"pal-", Pal}, {"ntsc-", Ntsc}, {"film-", Film}};
    CString target = value;
    Norm norm = NoNorm;
    // Tests value, not the shortened target, so one prefix at most is removed: "ntsc-dvd" leaves
    // "dvd", but "pal-ntsc-dvd" leaves "ntsc-dvd", which is then unknown.
    for (const auto& [prefix, meant] : prefixes)
        if (value.starts_with(prefix)) {
            norm = meant;
            target = value.substr(CString(prefix).size());
        }
    if (norm == NoNorm) norm = GuessNorm(scope.inputs);
    // NoNorm must not get past this point, since it would index beyond the end of rates.
    if (norm == NoNorm)
        Fail(AVERROR(EINVAL), "Could not determine norm (PAL/NTSC/NTSC-Film) for target.\n"
                              "Please prefix target with \"pal-\", \"ntsc-\" or \"film-\",\n"
                              "or set a frame rate with \"-r xxx\".");

    // The table is searched before the test for "dv", because "dvd" begins with these letters too.
    const auto disc =
        std::ranges::find(discs, target, [](const DiscFormat& known) { return CString(known.name); });
    if (disc != std::end(discs))
        SetDisc(scope, *disc, norm);
    else if (target.starts_with("dv"))
        SetDv(scope, target, norm);
    else
        Fail(AVERROR(EINVAL), "Unknown target: %s", target.c_str());
    constexpr const char* rates[] = {"25", "30000/1001", "24000/1001"};
    ApplyOption(scope, "r", rates[norm]);
}
