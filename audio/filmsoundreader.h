// Reads the sound of a film for playing, as loud as other players play it. Surround sound becomes stereo, and
// several sounds are mixed, since screen recorders can store the microphone and the computer's sound
// separately.
#pragma once

#include <deque>
#include <optional>

#include "audio/limitedmix.h"
#include "media/engine/input/soundaccess.h"

class FilmSoundReader
{
public:
    static constexpr PcmFormat Format{2, 16, 44100};

    bool Open(const CString& path);
    // Returns the interleaved samples of this time. After the end, it returns none.
    std::vector<int16_t> Read(int64_t fromMs, int64_t lengthMs);

private:
    struct Source
    {
        int stream = -1;
        SoundAccess sound;
    };

    void Add(std::span<int32_t> sums);

    std::deque<Source> sources;
    std::optional<LimitedMix> mix;
    int64_t next = -1;      // the time at which the mix continues
    int64_t framesLeft = 0; // that were read but not yet returned
    bool hasEnded = false;
};
