#include "editor/render/sound/tempofilter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int StepMs = 12, RadiusMs = 7; // enough for the deepest voices
constexpr int AttackMs = 8;              // how long a sudden sound is played unchanged
constexpr int MarginSteps = 8;           // more than fragments can reach beyond the sound

} // namespace

TempoFilter::TempoFilter(const PcmFormat& format, int percent)
    : channels(format.channels), percent(percent), millisecond(std::max(format.sampleRate / 1000, 1)),
      step(StepMs * millisecond), radius(RadiusMs * millisecond),
      source(size_t(MarginSteps * step) * channels), first(-MarginSteps * step), written(-step), next(-step)
{
}

void TempoFilter::Pass(std::span<const int16_t> samples, std::vector<int16_t>& output)
{
    source.insert(source.end(), samples.begin(), samples.end());
    received += int64_t(samples.size()) / channels;
    const bool isEnd = samples.empty();
    if (isEnd) source.resize(source.size() + size_t(MarginSteps * step) * channels);
    FindOnsets();
    const int64_t length = PlaceOf(received);
    while ((!isEnd || written < length) && std::max(WantedStart() + radius, next) + 3 * step <= searched)
        AddFragment(ChooseStart(), output);
    if (isEnd) output.resize(output.size() - size_t(std::max<int64_t>(written - length, 0)) * channels);
    const int64_t needed = std::min(next, WantedStart() - radius - step);
    source.erase(source.begin(), source.begin() + std::max<int64_t>(needed - first, 0) * channels);
    first = std::max(first, needed);
}

// Compares the high frequencies of each millisecond with those just before it. The periods of a deep voice
// are shorter than that, so they aren't onsets.
void TempoFilter::FindOnsets()
{
    constexpr int audible = 40, sudden = 4;
    const int64_t end = first + int64_t(source.size()) / channels;
    for (; searched + millisecond <= end; searched += millisecond) {
        int level = 0;
        const int16_t* const samples = SampleAt(searched);
        for (int64_t i = 0; i < millisecond * channels; ++i)
            level = std::max(level, std::abs(samples[i] - samples[i - channels]));
        if (level > std::max(audible, sudden * std::ranges::max(levels))) onsets.push_back(searched);
        levels[size_t(searched / millisecond) % levels.size()] = level;
    }
}

// The fragment that contains the next onset starts early enough to have replaced the previous one there. The
// fragments before it end before the onset, and those after it start behind it. So it is neither repeated nor
// left out.
int64_t TempoFilter::ChooseStart()
{
    const auto isReached = [this](int64_t onset, int64_t length) {
        return PlaceOf(onset) < written + length + millisecond;
    };
    while (!onsets.empty() && isReached(onsets.front(), step)) onsets.pop_front();
    if (!onsets.empty() && isReached(onsets.front(), 2 * step)) {
        playedOnset = onsets.front();
        onsets.pop_front();
        return playedOnset - (PlaceOf(playedOnset) - written);
    }
    const int64_t attackEnd = playedOnset + AttackMs * millisecond;
    if (next < attackEnd) return next;
    const int64_t latest = onsets.empty() ? INT64_MAX : onsets.front() - millisecond - 2 * step;
    const int64_t to = std::min(WantedStart() + radius, latest);
    return FindContinuation(std::min(std::max(WantedStart() - radius, attackEnd), to), to);
}

// Prefers the wanted start if others are hardly better. The first search only looks at some samples.
int64_t TempoFilter::FindContinuation(int64_t from, int64_t to) const
{
    constexpr int coarse = 4;
    int64_t found = from;
    const auto search = [&](int64_t begin, int64_t end, int distance) {
        double best = -2;
        for (int64_t position = begin; position <= end; position += distance) {
            const double away = double(std::abs(position - WantedStart())) / double(radius);
            const double quality = Likeness(position, distance) - 0.1 * away;
            if (quality <= best) continue;
            best = quality;
            found = position;
        }
    };
    search(from, to, coarse);
    search(std::max(found - coarse, from), std::min(found + coarse, to), 1);
    return found;
}

// Compares the sound at this position with the continuation of the previous fragment. Returns 1 for the same
// sound, and 0 for silence.
double TempoFilter::Likeness(int64_t position, int distance) const
{
    const int16_t *one = SampleAt(next), *other = SampleAt(position);
    float product = 0, energies[2]{};
    for (int64_t i = 0; i < step * channels; i += distance * channels) {
        product += float(one[i]) * float(other[i]);
        energies[0] += float(one[i]) * float(one[i]);
        energies[1] += float(other[i]) * float(other[i]);
    }
    return product / (std::sqrt(double(energies[0]) * energies[1]) + 1);
}

void TempoFilter::AddFragment(int64_t start, std::vector<int16_t>& output)
{
    const int16_t *ending = SampleAt(next), *beginning = SampleAt(start);
    for (int64_t i = 0; written >= 0 && i < step; ++i) {
        const double share = 0.5 - 0.5 * std::cos(std::numbers::pi * (double(i) + 0.5) / double(step));
        for (int channel = 0; channel < channels; ++channel, ++ending, ++beginning)
            output.push_back(int16_t(std::lround(std::lerp(*ending, *beginning, share))));
    }
    next = start + step;
    written += step;
}
