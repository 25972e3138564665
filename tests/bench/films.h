// Sample films for the benchmarks of the editor.
#pragma once

#include "tests/editor/render/projectfixture.h"
#include "tests/support/media.h"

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
