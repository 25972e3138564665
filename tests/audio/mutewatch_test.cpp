#include "audio/capture/mutewatch.h"

#include <gtest/gtest.h>

TEST(MuteWatch, TellsNoiseFromSpeech)
{
    struct Part
    {
        double seconds;
        int loudness;
        bool IsSpeech() const { return seconds >= 1 && loudness > 1000; }
    };
    const struct
    {
        const char* name;
        std::vector<Part> parts;
        const char* note;              // how long there was almost no sound, or null
        const char* unseenNote = note; // if the user wasn't told meanwhile
    } cases[]{{"The battery is empty in the middle.", {{60, 9000}, {300, 10}}, "0:05:00"},
              {"The headset in the jack is muted from the start.", {{200, 10}}, "0:03:20"},
              {"It is only muted for a moment.", {{60, 9000}, {150, 10}, {60, 9000}, {150, 0}}, nullptr},
              {"The user shows something for a while and then goes on to speak.",
               {{60, 9000}, {590, 0}, {60, 9000}},
               nullptr,
               "0:09:50"},
              {"It is muted by accident for ten minutes.", {{60, 9000}, {600, 0}, {60, 9000}}, "0:10:00"},
              {"The muted microphone is bumped at the end.", {{60, 9000}, {200, 10}, {.5, 32000}}, "0:03:20"},
              {"The device clicks when it opens.", {{.2, 32000}, {200, 10}}, "0:03:20"},
              {"Somebody who once bumped the microphone speaks quietly, now and then.",
               {{1, 32000}, {170, 10}, {1, 150}, {170, 10}, {1, 150}, {170, 10}},
               nullptr},
              {"The microphone hears the room while the user works.", {{10, 9000}, {600, 60}}, nullptr}};
    constexpr int Rate = 100, Blocks = 10, Offset = 200; // Some sound cards add a constant.
    for (const auto& [name, parts, note, unseenNote] : cases) {
        SCOPED_TRACE(name);
        MuteWatch watch;
        watch.Start(Rate, 1);
        for (const Part& part : parts)
            for (int block = 0; block < part.seconds * Blocks; ++block) {
                Samples samples(Rate / Blocks, int16_t(Offset + part.loudness));
                for (int i = 0; i < Rate / Blocks; i += 2) samples[i] = int16_t(Offset - part.loudness);
                watch.Hear(samples, true);
            }
        EXPECT_EQ(note && !parts.back().IsSpeech(), watch.IsMuted());
        EXPECT_EQ(parts.front().IsSpeech(), watch.HasHeardSound());
        for (const auto& [wasShown, expected] : {std::pair(true, note), {false, unseenNote}}) {
            const CString text = watch.Note(wasShown);
            EXPECT_EQ(expected ? CString("The sound input delivered almost no sound for ") + expected : "",
                      text.substr(0, text.find('.')));
        }
    }
}
