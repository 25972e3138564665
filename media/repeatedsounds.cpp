#include "media/repeatedsounds.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <optional>
#include <span>

#include "media/engine/input/soundaccess.h"

namespace {

constexpr int SampleRate = 8000;
constexpr int PieceCount = 8, PieceMs = 2000;
constexpr int PieceLength = SampleRate * PieceMs / 1000;
constexpr int LongestDelay = SampleRate * 60 / 1000; // some encoders delay their sound

using Piece = std::vector<int16_t>;

// Removes high frequencies, in which a delay of less than a sample already makes a difference.
void Smooth(Piece& samples)
{
    constexpr size_t width = 8;
    for (size_t i = 0; i + width <= samples.size(); ++i)
        samples[i] = int16_t(std::reduce(&samples[i], &samples[i] + width, 0) / int(width));
}

Piece Listen(SoundAccess& film, int stream, int64_t fromMs)
{
    Piece piece;
    film.SeekDecode(fromMs * 1000);
    film.DecodeAudioRange(stream, PieceMs * 1000, piece);
    piece.resize(PieceLength);
    Smooth(piece);
    return piece;
}

// Returns the sum of the products of some samples.
int64_t Product(const int16_t* one, const int16_t* other, int count)
{
    int64_t sum = 0;
    for (int i = 0; i < count; ++i) sum += int(one[i]) * other[i];
    return sum;
}

// Returns by how many samples the second sound is later, or nothing if they have nothing in common.
std::optional<int> FindDelay(std::span<const Piece> first, std::span<const Piece> second,
                             int least = -LongestDelay, int most = LongestDelay)
{
    int64_t highest = 0;
    std::optional<int> delay;
    for (int tried = std::max(least, -LongestDelay); tried <= std::min(most, LongestDelay); ++tried) {
        int64_t product = 0;
        for (size_t i = 0; i < first.size(); ++i)
            product += Product(&first[i][LongestDelay], &second[i][size_t(LongestDelay + tried)],
                               PieceLength - 2 * LongestDelay);
        if (product <= highest) continue;
        highest = product;
        delay = tried;
    }
    return delay;
}

// The products of two sounds in a tenth of a second, in which a speaker can pause.
struct Moment
{
    double one = 0, other = 0, both = 0;
    Moment Swapped() const { return {other, one, both}; }
};

using Moments = std::vector<Moment>; // of a piece

Moments Compare(const Piece& first, const Piece& second, int usualDelay)
{
    constexpr int length = SampleRate / 10;
    constexpr int rounding = SampleRate / 500; // of the times in the file
    const int delay = FindDelay({&first, 1}, {&second, 1}, usualDelay - rounding, usualDelay + rounding)
                          .value_or(usualDelay);
    Moments moments;
    for (int i = LongestDelay; i + length <= PieceLength - LongestDelay; i += length) {
        const int16_t *const a = &first[size_t(i)], *const b = &second[size_t(i + delay)];
        moments.push_back(
            {double(Product(a, a, length)), double(Product(b, b, length)), double(Product(a, b, length))});
    }
    return moments;
}

// Returns a sum over all moments.
double Sum(const Moments& moments, const auto& value)
{
    return std::transform_reduce(moments.begin(), moments.end(), 0.0, std::plus(), value);
}

bool IsAudible(const Moments& piece, double Moment::*sound)
{
    constexpr double level = 30, samples = PieceLength - 2 * LongestDelay;
    return Sum(piece, std::mem_fn(sound)) > level * level * samples;
}

// Returns how much of one sound is missing in the other one, from 0 to 1.
//
// If the other sound is this one with something else, it changes exactly as much as this one wherever this
// one does, so that this one has nothing in common with the rest. That must be so at any time. On average, it
// may be a coincidence: if a microphone also hears the computer's sound, it depends on the speaker's level.
double MissingPart(const std::vector<Moments>& pieces)
{
    constexpr double tolerance = 0.1;
    double one = 0, both = 0;
    for (const Moments& piece : pieces) {
        one += Sum(piece, std::mem_fn(&Moment::one));
        both += Sum(piece, std::mem_fn(&Moment::both));
    }
    const double gain = both / one; // encoders may change it a little
    if (std::abs(gain - 1) > tolerance) return 1;
    std::optional<double> most;
    for (const Moments& piece : pieces) {
        if (!IsAudible(piece, &Moment::one)) continue;
        const double common =
            Sum(piece, [&](const Moment& moment) { return std::abs(moment.both - gain * moment.one); });
        const double possible = Sum(piece, [&](const Moment& moment) {
            const double rest = moment.other - 2 * gain * moment.both + gain * gain * moment.one;
            return std::sqrt(moment.one * std::max(rest, 0.0)) + tolerance * moment.one;
        });
        most = std::max(most.value_or(0), common / possible);
    }
    return most.value_or(1);
}

// Returns whether the sounds only differ in their level and their format.
bool AreAlike(const std::vector<Moments>& pieces)
{
    constexpr double least = 0.95;
    bool isHeard = false;
    for (const Moments& piece : pieces) {
        if (!IsAudible(piece, &Moment::one) && !IsAudible(piece, &Moment::other)) continue;
        const double equal =
            Sum(piece, [](const Moment& moment) { return std::sqrt(moment.one * moment.other); });
        // Both are 0 if one of the sounds is silent while the other one is heard.
        if (Sum(piece, std::mem_fn(&Moment::both)) <= least * equal) return false;
        isHeard = true;
    }
    return isHeard;
}

enum class Repeated
{
    None,
    First,
    Second
};

// Returns which of the sounds the other one contains. If in doubt, none: the user can delete a sound that is
// heard twice, but may not notice that one is missing.
Repeated FindRepeated(const std::vector<Moments>& pieces)
{
    constexpr double most = 0.2, loss = 0.03; // the latter is that of encoders
    std::vector<Moments> swapped = pieces;
    for (Moments& piece : swapped) std::ranges::transform(piece, piece.begin(), &Moment::Swapped);
    const double ofFirst = MissingPart(pieces), ofSecond = MissingPart(swapped);
    if (ofSecond < most && ofSecond <= ofFirst + loss) return Repeated::Second;
    if (ofFirst < most) return Repeated::First;
    return AreAlike(pieces) ? Repeated::Second : Repeated::None;
}

// Compares the pieces, and more of them if one of the sounds would be left out: in a long film, a voice may
// only be heard in a small part.
Repeated FindRepeated(const std::vector<Piece>& first, const std::vector<Piece>& second, int64_t durationMs,
                      const std::function<Piece(bool isFirst, int64_t fromMs)>& listen)
{
    const std::optional<int> delay = FindDelay(first, second);
    if (!delay) return Repeated::None;
    std::vector<Moments> pieces;
    for (size_t i = 0; i < first.size(); ++i) pieces.push_back(Compare(first[i], second[i], *delay));
    const int64_t distance = std::max<int64_t>(durationMs / 60, 60'000);
    Repeated result = FindRepeated(pieces);
    for (int64_t ms = distance / 2; ms + PieceMs < durationMs && result != Repeated::None; ms += distance) {
        pieces.push_back(Compare(listen(true, ms), listen(false, ms), *delay));
        result = FindRepeated(pieces);
    }
    return result;
}

} // namespace

void MarkRepeatedSounds(const CString& path, int64_t durationMs, std::vector<AudioStreamInfo>& sounds,
                        std::stop_token stop)
{
    if (std::ranges::count(sounds, false, &AudioStreamInfo::isAlternative) < 2) return;
    SoundAccess film;
    if (film.OpenInput(path, SampleRate, 1, std::move(stop)) < 0) return;
    std::vector<std::vector<Piece>> heard(sounds.size());
    for (size_t i = 0; i < sounds.size(); ++i)
        for (int piece = 0; piece < PieceCount && !sounds[i].isAlternative; ++piece)
            heard[i].push_back(Listen(film, sounds[i].streamIndex,
                                      std::max<int64_t>(durationMs - PieceMs, 0) * piece / (PieceCount - 1)));
    for (size_t i = 0; i < sounds.size(); ++i)
        for (size_t j = i + 1; j < sounds.size(); ++j) {
            if (sounds[i].isAlternative || sounds[j].isAlternative) continue;
            const auto listen = [&](bool isFirst, int64_t fromMs) {
                return Listen(film, sounds[isFirst ? i : j].streamIndex, fromMs);
            };
            const Repeated repeated = FindRepeated(heard[i], heard[j], durationMs, listen);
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
