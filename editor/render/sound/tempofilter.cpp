#include "editor/render/sound/tempofilter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double StepSeconds = 0.012, LeastRadiusSeconds = 0.007; // enough for the deepest voices

// A loud sound that two fragments contain must coincide in them, so the radius grows with the change of
// speed.
int64_t RadiusFor(int sampleRate, int percent)
{
    return int64_t(sampleRate * std::max(LeastRadiusSeconds, StepSeconds * std::abs(percent - 100) / 100));
}

} // namespace

TempoFilter::TempoFilter(const PcmFormat& format, int percent)
    : channels(format.channels), percent(percent), step(int64_t(format.sampleRate * StepSeconds)),
      radius(RadiusFor(format.sampleRate, percent)), source(size_t(step + radius) * channels),
      first(-step - radius)
{
}

void TempoFilter::Pass(std::span<const int16_t> samples, std::vector<int16_t>& output)
{
    source.insert(source.end(), samples.begin(), samples.end());
    received += int64_t(samples.size()) / channels;
    const bool isEnd = samples.empty();
    if (isEnd) source.resize(source.size() + size_t(3 * step + 2 * radius) * channels);
    const int64_t available = first + int64_t(source.size()) / channels, length = received * 100 / percent;
    while (!isEnd || written < length) {
        const int64_t wanted = (written + step) * percent / 100 - step;
        if (std::max(wanted + radius, next) + step > available) break;
        AddFragment(FindContinuation(wanted), output);
    }
    if (isEnd) output.resize(output.size() - size_t(std::max<int64_t>(written - length, 0)) * channels);
    const int64_t needed = std::min(next, (written + step) * percent / 100 - step - radius);
    source.erase(source.begin(), source.begin() + std::max<int64_t>(needed - first, 0) * channels);
    first = std::max(first, needed);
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

// Prefers the wanted position if others are hardly better. The first search only looks at some samples.
int64_t TempoFilter::FindContinuation(int64_t wanted) const
{
    constexpr int coarse = 4;
    int64_t found = wanted;
    const auto search = [&](int64_t from, int64_t to, int distance) {
        double best = -1;
        for (int64_t position = from; position <= to; position += distance) {
            const double away = double(std::abs(position - wanted)) / double(radius);
            const double quality = Likeness(position, distance) - 0.1 * away;
            if (quality <= best) continue;
            best = quality;
            found = position;
        }
    };
    search(wanted - radius / coarse * coarse, wanted + radius, coarse);
    search(std::max(found - coarse, wanted - radius), std::min(found + coarse, wanted + radius), 1);
    return found;
}

void TempoFilter::AddFragment(int64_t start, std::vector<int16_t>& output)
{
    const int16_t *ending = SampleAt(next), *beginning = SampleAt(start);
    for (int64_t i = 0; i < step; ++i) {
        const double share = 0.5 - 0.5 * std::cos(std::numbers::pi * (double(i) + 0.5) / double(step));
        for (int channel = 0; channel < channels; ++channel, ++ending, ++beginning)
            output.push_back(int16_t(std::lround(std::lerp(*ending, *beginning, share))));
    }
    next = start + step;
    written += step;
}
