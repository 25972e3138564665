/*
 * Finds the output module for a name and supplies sample sizes and encodings to the modules. A
 * type before a colon decides first, then device paths, and otherwise the extension. Types and
 * extensions are looked up in one table, whose entries also hold the function that makes the
 * module.
 */
#include "spare/audio/mp3engine/output/outputmodule.h"

#include <cctype>

#include "spare/audio/mp3engine/output/filemodules.h"

namespace {

struct NullModule : OutputModule
{
    bool Config(PcmFormat&) override { return true; }
    bool Play(const FixedSound& sound, AudioStatistics& statistics) override
    {
        const uint32_t before = statistics.clippedSamples;
        sound.ForEach([&](size_t, int32_t sample) { ClipSample(sample, statistics); });
        statistics.clippedSamples = before; // not a real clipping
        return true;
    }
};

template<class Module>
std::unique_ptr<OutputModule> Make()
{
    return std::make_unique<Module>();
}

// The words contain spaces at both ends.
struct Kind
{
    const char *types, *extensions;
    std::unique_ptr<OutputModule> (*make)();
};
constexpr Kind kinds[]{
    {" cdda ", " cdr cda cdda ", Make<CddaModule>},
    {" aiff ", " aif aiff ", Make<AiffModule>},
    {" wave wav ", " wav ", Make<WaveModule>},
    {" snd au ", " snd au ", Make<SndModule>},
    {" raw pcm ", " raw pcm out bin ", Make<RawModule>},
    {" hex ", " hex txt ", Make<HexModule>},
    {" null nul ", " ", Make<NullModule>},
};

std::unique_ptr<OutputModule> Find(CString word, const char* Kind::*words)
{
    for (char& letter : word) letter = char(std::tolower(uint8_t(letter)));
    // The spaces around the word prevent partial matches: "au" is found in " snd au ", but "a"
    // isn't. A word with a space is refused, because "snd au" would match two words at once.
    for (const Kind& kind : kinds)
        if (word.find(' ') == CString::npos && CString(kind.*words).find(" " + word + " ") != CString::npos)
            return kind.make();
    return nullptr;
}

} // namespace

std::unique_ptr<OutputModule> SelectOutputModule(CString& name)
{
    if (const size_t colon = name.find(':'); colon != CString::npos) {
        auto module = Find(name.substr(0, colon), &Kind::types);
        if (module) name.erase(0, colon + 1);
        return module;
    }
    // Must come before the test for "/dev/", which leads to the sound card.
    if (name == "/dev/null") return Make<NullModule>();
    if (name.empty() || name.starts_with("/dev/")) return MakeWaveOutModule();
    const size_t dot = name.rfind('.');
    return dot == CString::npos ? nullptr : Find(name.substr(dot + 1), &Kind::extensions);
}

int WholeBytesOf(int bits)
{
    // Rounds down, so 20 bits become 16. Less than 8 bits, including 0, also become 16.
    const int whole = bits & ~7;
    return whole <= 0 ? 16 : std::min(whole, 32);
}

const PcmEncoding& EncodingOf(size_t sampleBytes, bool isBigEndian)
{
    static constexpr PcmEncoding encodings[2][4]{{PcmU8, PcmS16Le, PcmS24Le, PcmS32Le},
                                                 {PcmS8, PcmS16Be, PcmS24Be, PcmS32Be}};
    // `sampleBytes` must be 1 to 4. Single bytes are unsigned in the first row and signed in the
    // big-endian one.
    return encodings[isBigEndian][sampleBytes - 1];
}
