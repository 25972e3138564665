// Sample films for the benchmarks of the editor.
#pragma once

#include "framework/file.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/craftedfiles.h"
#include "tests/support/media.h"

// Encodes a test picture at 30 frames per second with a stereo tone. A failure is noted with
// EXPECT, because ASSERT can't be used in a function that returns a value.
inline std::vector<TimelineItem> Film(const ProjectFixture& fixture, const char* name, const char* size,
                                      int seconds)
{
    const CString path = fixture.SourcePath(name);
    EXPECT_EQ(0,
              RunFFmpeg(Format(
                  "-f lavfi -i testsrc2=s=%s:r=30 -f lavfi -i sine=r=44100 -t %d -ac 2 -preset veryfast %s",
                  size, seconds, path.c_str())));
    return BuildItemsFromMedia(path);
}

// Returns a recording of hours with black pictures and MP3 sound. It is made in a moment.
inline std::vector<TimelineItem> LongRecording(const ProjectFixture& fixture, const char* name, int seconds,
                                               int rate)
{
    const CString minute = fixture.SourcePath("minute.mp3"), sound = fixture.SourcePath("sound.mp3"),
                  path = fixture.SourcePath(name);
    EXPECT_EQ(0, RunFFmpeg("-f lavfi -i sine=r=44100 -t 60 -ac 2 -b:a 128k " + minute));
    // The loop count doesn't include the first pass: three hours give 180 repeats, 181 minutes in
    // all, which -t cuts to 10,800 s. Copying avoids encoding them again.
    EXPECT_EQ(0, RunFFmpeg(Format("-stream_loop %d -i %s -t %d -c copy %s", seconds / 60, minute.c_str(),
                                  seconds, sound.c_str())));
    const std::optional<CString> mp3 = ReadWholeFile(sound, 1 << 30);
    // Without the sound nothing is written. Three hours at 5 frames per second are 54,000 black
    // pictures.
    EXPECT_TRUE(mp3 &&
                ReplaceWholeFile(path, BlankRecording(320, 240, seconds * rate, rate, {}, mp3.value_or(""))));
    return BuildItemsFromMedia(path);
}
