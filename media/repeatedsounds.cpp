#include "media/repeatedsounds.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "media/engine/input/soundaccess.h"

namespace {

constexpr int SampleRate = 8000;
constexpr int PieceCount = 8, PieceMs = 2000;
constexpr int PieceLength = SampleRate * PieceMs / 1000;
constexpr int LongestDelay = SampleRate * 60 / 1000; // some encoders delay their sound

// Removes high frequencies, in which a delay of less than a sample already makes a difference.
void Smooth(std::vector<int16_t>& samples)
{
    constexpr size_t width = 8;
    for (size_t i = 0; i + width <= samples.size(); ++i)
        samples[i] = int16_t(std::reduce(&samples[i], &samples[i] + width, 0) / int(width));
}

// Returns pieces from the whole film, because a voice may only be heard in some of them.
std::vector<int16_t> Listen(SoundAccess& film, int stream, int64_t durationMs)
{
    std::vector<int16_t> pieces, piece;
    for (int i = 0; i < PieceCount; ++i) {
        film.SeekDecode(std::max<int64_t>(durationMs - PieceMs, 0) * i / (PieceCount - 1) * 1000);
        film.DecodeAudioRange(stream, PieceMs * 1000, piece);
        piece.resize(PieceLength);
        Smooth(piece);
        pieces.insert(pieces.end(), piece.begin(), piece.end());
    }
    return pieces;
}

// Returns the sum of the products of all samples, the second ones taken `delay` samples later.
double Product(const std::vector<int16_t>& one, const std::vector<int16_t>& other, int delay)
{
    int64_t sum = 0;
    for (int piece = 0; piece < PieceCount; ++piece) {
        const int16_t* const a = &one[size_t(piece) * PieceLength];
        const int16_t* const b = &other[size_t(piece) * PieceLength] + delay;
        for (int i = LongestDelay; i < PieceLength - LongestDelay; ++i) sum += int(a[i]) * b[i];
    }
    return double(sum);
}

enum class Repeated
{
    None,
    First,
    Second
};

// Returns which of the sounds the other one contains. If sound B is sound A with something else, B changes
// exactly as much as A wherever A does, so that their product is A's own. For independent sounds it is near
// 0.
Repeated FindRepeated(const std::vector<int16_t>& first, const std::vector<int16_t>& second)
{
    constexpr double tolerance = 0.1, leastLikeness = 0.1, same = 0.995, similar = 0.9;
    constexpr double loss = 0.01; // of encoders, which is no difference
    double both = 0;
    int delay = 0;
    for (int tried = -LongestDelay; tried <= LongestDelay; ++tried) {
        const double product = Product(first, second, tried);
        if (product <= both) continue;
        both = product;
        delay = tried;
    }
    if (both == 0) return Repeated::None;
    const std::vector<int16_t> moved = [&] {
        std::vector<int16_t> samples(second.size());
        for (size_t i = LongestDelay; i + LongestDelay < samples.size(); ++i)
            samples[i] = second[i + size_t(ptrdiff_t(delay))];
        return samples;
    }();
    const double ofFirst = std::abs(both / Product(first, first, 0) - 1),
                 ofSecond = std::abs(both / Product(moved, moved, 0) - 1);
    const double likeness = both / std::sqrt(Product(first, first, 0) * Product(moved, moved, 0));
    if (likeness > same) return Repeated::Second;
    if (likeness < leastLikeness) return Repeated::None;
    if (std::min(ofFirst, ofSecond) < tolerance)
        return ofFirst + loss < ofSecond ? Repeated::First : Repeated::Second;
    return likeness > similar ? Repeated::Second : Repeated::None;
}

} // namespace

void MarkRepeatedSounds(const CString& path, int64_t durationMs, std::vector<AudioStreamInfo>& sounds,
                        std::stop_token stop)
{
    if (std::ranges::count(sounds, false, &AudioStreamInfo::isAlternative) < 2) return;
    SoundAccess film;
    if (film.OpenInput(path, SampleRate, 1, std::move(stop)) < 0) return;
    std::vector<std::vector<int16_t>> heard;
    for (const AudioStreamInfo& sound : sounds)
        heard.push_back(sound.isAlternative ? std::vector<int16_t>()
                                            : Listen(film, sound.streamIndex, durationMs));
    for (size_t i = 0; i < sounds.size(); ++i)
        for (size_t j = i + 1; j < sounds.size(); ++j) {
            if (sounds[i].isAlternative || sounds[j].isAlternative) continue;
            const Repeated repeated = FindRepeated(heard[i], heard[j]);
            if (repeated != Repeated::None) sounds[repeated == Repeated::First ? i : j].isAlternative = 1;
        }
}

CString MixOfSounds(int input, const CString& path, int64_t durationMs, std::vector<AudioStreamInfo> sounds,
                    int channels)
{
    MarkRepeatedSounds(path, durationMs, sounds);
    const CString layout = Format("aformat=channel_layouts=%s", channels == 1 ? "mono" : "stereo");
    CString chains, labels;
    int count = 0;
    for (const AudioStreamInfo& sound : sounds) {
        if (sound.isAlternative) continue;
        // Players send mono to both speakers at full level, but the library would reduce it by 3 dB.
        const CString fit = sound.channels == 1 && channels == 2 ? "pan=stereo|c0=c0|c1=c0" : layout;
        const CString label = Format("[sound%d.%d]", input, sound.streamIndex);
        // Mixing ignores when the sounds start, so each one gets silence up to its start.
        chains +=
            Format("[%d:%d]aresample=async=1:min_hard_comp=0.03:first_pts=0,", input, sound.streamIndex) +
            fit + label + ";";
        labels += label;
        ++count;
    }
    return chains + labels + Format("amix=inputs=%d:normalize=0,alimiter=level=0:latency=1", count);
}
